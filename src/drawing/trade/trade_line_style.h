// How the lines of orders and of positions look. The user sets one style for each side of each.
#pragma once

#include "core/settings/setting_changes.h"
#include "platform/os/color.h"

namespace vexa {

enum class TradeLineKind { kBuyOrder, kSellOrder, kLongPosition, kShortPosition };

constexpr bool IsPositionLine(TradeLineKind kind) { return kind >= TradeLineKind::kLongPosition; }

// As CreateLinePen takes them.
struct TradeLineStyle {
  bool operator==(const TradeLineStyle&) const = default;

  int style = 0;
  int width = 0;
  Color color{};
};

// Until the user has chosen a colour, it is the theme's.
TradeLineStyle LoadTradeLineStyle(TradeLineKind kind);
SettingChanges TradeLineStyleChanges(TradeLineKind kind, const TradeLineStyle& style);

}  // namespace vexa
