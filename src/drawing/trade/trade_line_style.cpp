/*
 * Keeps the look of order and position lines in the chart's settings, with one section for each
 * kind. Loading puts a default in place of an unknown style or an unreadable colour; saving is
 * expressed as a set of changes that is returned to the caller.
 */
#include "drawing/trade/trade_line_style.h"

#include <algorithm>

#include "core/settings/theme.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

// By kind.
constexpr GbkView kTradeLineSections[] = {"BuyCommisionLine", "SellCommisionLine",
                                          "BuyPositionLine", "SellPositionLine"};
// By style.
constexpr GbkView kTradeLineStyleNames[] = {"Solid", "Dash", "Dot", "DashDot", "DashDotDot"};
constexpr int kUsualPositionLineWidth = 2;
constexpr int kStoredColorBase = 16;

GbkView TradeLineSection(TradeLineKind kind) { return kTradeLineSections[static_cast<int>(kind)]; }

int ParseTradeLineStyle(GbkView name) {
  const auto* found = std::ranges::find(kTradeLineStyleNames, name);
  // An unknown name reads as 0, a solid line.
  return found == std::end(kTradeLineStyleNames) ? 0
                                                 : static_cast<int>(found - kTradeLineStyleNames);
}

GbkView TradeLineStyleName(int style) {
  // A style outside the table is stored as solid, which is also how CreateLinePen treats it.
  return kTradeLineStyleNames[style > 0 && style < std::ssize(kTradeLineStyleNames) ? style : 0];
}

}  // namespace

TradeLineStyle LoadTradeLineStyle(TradeLineKind kind) {
  const ConfigureMgr& settings = ConfigureMgr::GetInstance();
  const GbkView section = TradeLineSection(kind);
  const bool position = IsPositionLine(kind);

  bool chosen = false;
  // toUInt clears `chosen` when the text is no hexadecimal number, and the theme's colour is used.
  const uint color = settings.GetString(ConfigFile::kChart, section, "Color")
                         .ToQString()
                         .toUInt(&chosen, kStoredColorBase);
  return {
      ParseTradeLineStyle(settings.GetString(ConfigFile::kChart, section, "Style")),
      settings.GetInt(ConfigFile::kChart, section, "Width", position ? kUsualPositionLineWidth : 0),
      chosen ? ToColor(color)
             : ThemeColors[position ? ThemeColor::kPositionLine : ThemeColor::kOrderLine]};
}

// The colour is included even if it came from the theme, so once these changes are saved the line
// no longer follows the theme.
SettingChanges TradeLineStyleChanges(TradeLineKind kind, const TradeLineStyle& style) {
  return SettingChanges(ConfigFile::kChart, TradeLineSection(kind))
      .SetString("Style", TradeLineStyleName(style.style))
      .SetInt("Width", style.width)
      .SetString("Color", FormatGbk("%06x", ToInt(style.color)));
}

}  // namespace vexa
