// The items that the pop-up menus of the quote table and of the option board have in common.
#pragma once

#include <functional>

#include "marketdata/block/block.h"

namespace vexa {

class TMenuItem;
class TMultiViewChild;

// For 变换画面: the three charts, and the news.
void AddChartAndNewsItems(TMenuItem& menu, TMultiViewChild& view);
// 加入自选, which lists the user's blocks, and 加入预警 for the view's instrument.
void AddOwnBlockAndAlarmItems(TMenuItem& menu, TMultiViewChild& view,
                              const std::function<void(BlockId)>& add_to_block);
// 编辑栏目, 打印 and 属性.
void AddTableSetupItems(TMenuItem& menu, TMultiViewChild& view, std::function<void()> edit_columns);

}  // namespace vexa
