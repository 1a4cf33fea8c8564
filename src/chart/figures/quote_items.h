// The figures that the quote block can show, each with its label, text and colour.
#pragma once

#include "chart/price_display.h"
#include "core/settings/theme_roles.h"
#include "marketdata/history/data_agent.h"

namespace vexa {

// The numbers are those of the settings' lists. Deeper levels follow the one named.
enum class QuoteItem : uint8_t {
  kLast = 1,
  kAverage = 2,
  kChange = 3,
  kPrevSettlement = 4,
  kChangePercent = 5,
  kOpen = 6,
  kVolume = 7,
  kHigh = 8,
  kLastVolume = 9,
  kLow = 10,
  kAmountOrInterest = 11,
  kPaceOrInterestChange = 12,
  kBid1 = 17,
  kAsk1 = 27,
  kLimitUp = 37,
  kLimitDown = 38,
  kPrevClose = 43,
  kAmount = 52,
  // No list names these; the block adds them to a book of ten levels.
  kBid6 = 53,
  kAsk6 = 63,
};

inline constexpr int kQuoteItemCount = 72;
// The prices of so many levels are followed by their volumes.
inline constexpr int kListedLevels = 5;

constexpr QuoteItem operator+(QuoteItem item, int offset) {
  return static_cast<QuoteItem>(static_cast<int>(item) + offset);
}

// A line parts items of different groups.
enum class ItemGroup { kUnlabelled, kAsks, kBids, kGeneral, kBookAverages };

struct QuoteSource {
  bool IsIndex() const { return stock.market.IsIndexType(stock.name.type); }

  LoadedStock stock;
  const PriceDisplay& display;
  // It may be an agent without data.
  const CDataAgent& trend;
};

struct ItemValue {
  QString text = QStringLiteral("---");
  ThemeColor color = ThemeColor::kLevel;
  // For a price that is set: as it is stored.
  int32_t price = 0;
};

// An unknown item has no label and no value.
ItemValue FormatQuoteItem(const QuoteSource& source, QuoteItem item);
QString QuoteItemLabel(const QuoteSource& source, QuoteItem item);
ItemGroup QuoteItemGroup(QuoteItem item);

}  // namespace vexa
