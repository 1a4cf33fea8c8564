// The six orders of the classic entry and of the quick-deal bar.
#pragma once

#include <array>

#include "tradegw/codes.h"

namespace vexa {

struct EntryOrder {
  const char* caption;
  TradeDirection direction;
  OffsetFlag offset;
  const char* classic_name;
  const char* bar_name;
};

// In the order of the keys 1 to 6.
enum EntryOrderIndex {
  kKeyBuyOpen,
  kKeySellToday,
  kKeySellClose,
  kKeySellOpen,
  kKeyBuyToday,
  kKeyBuyClose
};
inline constexpr std::array<EntryOrder, 6> kEntryOrders = {{
    {"买开仓", TradeDirection::kBuy, OffsetFlag::kOpen, "XPButton32", "XPButton42"},
    {"卖平今", TradeDirection::kSell, OffsetFlag::kCloseToday, "XPButton2", "XPButton45"},
    {"卖平仓", TradeDirection::kSell, OffsetFlag::kClose, "XPButton35", "XPButton47"},
    {"卖开仓", TradeDirection::kSell, OffsetFlag::kOpen, "XPButton33", "XPButton43"},
    {"买平今", TradeDirection::kBuy, OffsetFlag::kCloseToday, "XPButton34", "XPButton44"},
    {"买平仓", TradeDirection::kBuy, OffsetFlag::kClose, "XPButton37", "XPButton46"},
}};

constexpr EntryOrderIndex CloseOrderOf(TradeDirection direction) {
  return direction == TradeDirection::kBuy ? kKeyBuyClose : kKeySellClose;
}

}  // namespace vexa
