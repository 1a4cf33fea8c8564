// The items that the pop-up menus of tables and charts have in common.
#pragma once

#include <functional>

#include "marketdata/block/block.h"

namespace vexa {

class TMenuItem;
class TMultiViewChild;

// For 加入自选: the user's blocks, or the one that he gets by choosing it. A new name table may
// come while the menu is open, so `add` gets the chosen one's id of that moment.
void AddOwnBlockItems(TMenuItem& menu, const std::function<void(BlockId)>& add);
// 加入预警 for the view's instrument.
TMenuItem& AddAlarmItem(TMenuItem& menu, TMultiViewChild& view);
// 联动, as it is now.
TMenuItem& AddLinkItem(TMenuItem& menu, TMultiViewChild& view);

}  // namespace vexa
