// The options that are written on a chart's instrument, in the order that all charts share.
#pragma once

#include <vector>

#include "chart/price_display.h"
#include "core/settings/theme_roles.h"

namespace vexa {

enum class RelatedColumn { kName, kPrice, kChange, kChangePercent };
inline constexpr int kRelatedColumnCount = 4;

struct RelatedOrder {
  // It lasts for the run.
  static RelatedOrder& Current();

  // Another column starts ascending; the same one turns round.
  void SortBy(RelatedColumn clicked) {
    ascending = clicked != column || !ascending;
    column = clicked;
  }

  RelatedColumn column = RelatedColumn::kName;
  bool ascending = true;
};

// Those that lack the figure come last, either way.
std::vector<STKPTR> BuildRelatedOptions(STKPTR underlying, RelatedOrder order);

struct RelatedCell {
  QString text;
  ThemeColor color = ThemeColor::kLabel;
};

RelatedCell RelatedOptionCell(STKPTR option, RelatedColumn column, const PriceDisplay& display);

}  // namespace vexa
