// The quote block as a list of what to paint and where: title, order book and the chosen items.
#pragma once

#include <array>
#include <vector>

#include "chart/figures/quote_items.h"
#include "marketdata/market/detail_items.h"
#include "platform/gui/paint/rect.h"
#include "views/child_view.h"

namespace vexa {

// Places in QuoteLayout::zones. The asks run towards the best, and the bids away from it.
namespace quote_zone {
inline constexpr int kAsk1 = 4;
inline constexpr int kBid1 = 5;
inline constexpr int kConversion = 17;
inline constexpr int kAsk6 = 22;
inline constexpr int kBid6 = 23;
inline constexpr int kCount = 28;
}  // namespace quote_zone

struct QuoteLayout {
  struct Fill {
    bool operator==(const Fill&) const = default;
    Rect rect;
    ThemeColor color;
  };
  struct Text {
    bool operator==(const Text&) const = default;
    Rect rect;
    QString text;
    Font font;
    ThemeColor color;
  };
  // What can be clicked. It is empty when its item does not show.
  struct Zone {
    bool operator==(const Zone&) const = default;
    Rect rect;
    // As it is stored; 0 for none.
    int32_t price = 0;
  };

  bool operator==(const QuoteLayout&) const = default;
  std::optional<int> ZoneAt(QPoint point) const;

  std::vector<Fill> fills;
  std::vector<Text> texts;
  std::array<Zone, quote_zone::kCount> zones;
  int height = 0;
};

struct QuoteLook {
  const ViewFonts& fonts;
  int width;
  const DetailItems& items;
  // Levels 6 to 10, where the market has them.
  bool deep_book = true;
  // Rows move closer together rather than go beyond it.
  int wanted_height = INT_MAX;
  // Rows that would go beyond it are left out.
  int most_height = INT_MAX;
};

QuoteLayout LayOutQuoteBlock(const QuoteSource& source, const QuoteLook& look);

}  // namespace vexa
