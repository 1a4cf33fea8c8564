// The colours, fonts and measures that the order panels share.
#pragma once

#include "platform/gui/paint/font.h"
#include "platform/os/color.h"

namespace vexa {

inline constexpr QSize kOrderPanelSize(330, 204);
inline constexpr int kPanelMargin = 8;
inline constexpr int kTightPanelSpacing = 5;
inline constexpr int kLabelSpacing = 2;
inline constexpr int kPanelFieldHeight = 23;
// Of the figures of a price or a volume.
inline constexpr int kPanelNumberHeight = 16;

inline constexpr Color kPanelInk = ToColor(0x733B00);
inline constexpr Color kPanelRise = ToColor(0x0707EF);
inline constexpr Color kPanelFall = ToColor(0x058F08);
inline constexpr Color kBuyCaption = ToColor(0x0909BD);
inline constexpr Color kSellCaption = ToColor(0x028A08);

inline const QFont& BoldPanelFont(int pixels) {
  return Font(u"宋体", -pixels, kFontBold).ToQFont();
}

}  // namespace vexa
