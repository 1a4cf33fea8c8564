#include "views/view_menu_items.h"

#include "core/keys/hot_keys.h"
#include "core/settings/frame_options.h"
#include "core/text.h"
#include "marketdata/block/block_group.h"
#include "ui/window/menu_item.h"
#include "views/panes/multi_view_main.h"
#include "views/records/stored_names.h"
#include "views/user_blocks.h"

namespace vexa {
namespace {

QString AlarmCaption() {
  constexpr Command kCommand = Command::kAlarmSettings;
  return HotKeyOf(kCommand).empty() ? "加入预警(&A)" : CaptionWithHotKey("加入预警", kCommand);
}

}  // namespace

void AddOwnBlockItems(TMenuItem& menu, const std::function<void(BlockId)>& add) {
  for (const BLOCK* block : UserBlocks()) {
    menu.Add(DoubleAmpersands(block->name.ToQString()), [add, identity = block->identity] {
      const BlockId id = Blocks().FindBlockIdByIdentity(identity);
      if (id != BlockId::kNone) add(id);
    });
  }
}

TMenuItem& AddAlarmItem(TMenuItem& menu, TMultiViewChild& view) {
  // The view may move on under the open menu.
  return menu.Add(AlarmCaption(), [&view, text = StockTextOf(view.attr().stock)] {
    if (const auto stock = FindStockByText(text)) view.page().host().AddAlarm(view, *stock);
  });
}

TMenuItem& AddLinkItem(TMenuItem& menu, TMultiViewChild& view) {
  const auto toggle = [&view] {
    view.set_linked(!view.linked());
    if (!view.linked()) FrameOptions::Current().link_views = false;
  };
  return menu.Add("联动(&S)", toggle).SetChecked(view.linked());
}

}  // namespace vexa
