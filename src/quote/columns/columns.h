// The one table of columns, which painting, sorting, printing and the column editor all read.
#pragma once

#include <optional>
#include <span>

#include <QStringView>

#include "core/settings/theme_roles.h"
#include "marketdata/column_id.h"
#include "marketdata/market/quote_notice.h"

namespace vexa {

struct ColumnSource;

inline constexpr int kColumnCount = 99;

enum class CellFormat : uint8_t {
  kRowNumber,
  kName,
  kCode,
  kPrice,          // With the instrument's decimals.
  kPositivePrice,  // Likewise, but only above 0.
  kSettlement,
  kLots,    // Divided by the volume unit.
  kAmount,  // In 万 and 亿 on stock markets, else as kLots.
  kInteger,
  kTwoPlaces,
  kFourPlaces,
  kSignedTwoPlaces,
  kSignedThreePlaces,
  kTime,  // The value is a PackedTickTime.
  kDate,  // The value is a PackedDateTime.
  kExerciseStyle,
  kBidAndAsk,
  kBidAndAskVolume,
};

// The colour of a cell's text: a fixed one, or rising, level or falling by some comparison.
enum class Tint : uint8_t {
  kPlain,
  kDim,
  kName,
  kVolume,
  kLastVolume,
  kAmount,
  kAgainstReference,
  kLastAgainstReference,
  kAgainstPrevSettlement,
  kSign,
  kSignOfHundredths,
  kRisingFromZero,
};

enum class SortRule : uint8_t {
  // Most instruments of a block are not streamed, so only the server has their live figures.
  kServer,
  kOrder,
  kName,
  kCode,
  kValueOrZero,
  // By these three, rows without such a value come last in both directions.
  kValue,
  kPositiveValue,
  kValidDate,
};

struct QuoteColumn {
  ColumnId id;
  QStringView title;
  // Null for a column that has no figure.
  std::optional<double> (*value)(const ColumnSource&);
  CellFormat format;
  Tint tint = Tint::kPlain;
  SortRule sort = SortRule::kServer;
  // The change that makes its cell flash, if any does.
  QuoteChanges flash = {};
};

// In the order of their ids.
std::span<const QuoteColumn> AllColumns();
constexpr bool IsKnownColumn(ColumnId id) { return static_cast<unsigned>(id) < kColumnCount; }
// An unknown id gives a column without a title or a value.
const QuoteColumn& ColumnOf(ColumnId id);
// As a view's attributes hold it. An unknown id stays unknown.
constexpr uint8_t ToColumnByte(ColumnId id) {
  return IsKnownColumn(id) ? static_cast<uint8_t>(id) : UINT8_MAX;
}

inline QStringView ColumnTitle(ColumnId id) { return ColumnOf(id).title; }
// Spot markets have their own words for six of the columns.
QStringView SpotColumnTitle(ColumnId id);
// Whether a double click on its title sorts by it.
bool SortsByTitle(ColumnId id);

// Nothing when the instrument has no such figure.
std::optional<double> GetColumnValue(const ColumnSource& source, ColumnId id);
std::optional<double> GetColumnValue(STKPTR stock, ColumnId id);

}  // namespace vexa
