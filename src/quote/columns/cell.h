// What a cell of a quote table says, and in which colours. Making one allocates nothing.
//
//   if (const auto source = ColumnSource::Of(stock)) {
//     for (ColumnId id : columns) Draw(MakeCell(*source, id, context));
//   }
#pragma once

#include "quote/columns/cell_text.h"
#include "quote/columns/column_source.h"
#include "quote/columns/columns.h"

namespace vexa {

inline constexpr QStringView kNoValueText = u"---";

// What is the same for all cells of a row.
struct CellContext {
  int row_number = 0;
  // The row's changes that are recent enough to flash.
  QuoteChanges fresh = {};
  // Whether volumes, bids and asks flash by a fill, as the last price always does.
  bool invert_display = false;
  // Whether a price at its limit is filled.
  bool mark_limits = false;
};

struct Cell {
  bool IsPair() const { return !second_text.empty(); }

  CellText text;
  ThemeColor color = ThemeColor::kLevel;
  // Covers the row's background.
  std::optional<ThemeColor> fill;
  // The right half of "bid / ask".
  CellText second_text;
  ThemeColor second_color = ThemeColor::kLevel;
};

Cell MakeCell(const ColumnSource& source, ColumnId id, const CellContext& context = {});

}  // namespace vexa
