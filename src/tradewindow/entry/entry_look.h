// What the faces of the ticket share in their look.
#pragma once

#include "platform/os/color.h"
#include "tradegw/codes.h"

namespace vexa {

inline constexpr Color kEntryDisabledInk = ToColor(0x99A8AC);
inline constexpr int kEntryHedgeWidth = 58;
inline constexpr int kEntryPriceTypeWidth = 68;

constexpr Color EntryInkOf(TradeDirection direction) {
  return direction == TradeDirection::kBuy ? Color::kRed : Color::kGreen;
}

}  // namespace vexa
