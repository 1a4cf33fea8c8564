/*
 * Builds the menu items that tables and charts share. An item's closure runs after the menu was
 * built, so it keeps a block's identity or a stock's text and looks the object up when chosen. The
 * view is held by reference and must outlive the menu.
 */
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
  const auto add_to = [add](BlockId id) {
    if (id != BlockId::kNone) add(id);
  };
  for (const BLOCK* block : UserBlocks()) {
    menu.Add(DoubleAmpersands(block->name.ToQString()), [add_to, identity = block->identity] {
      add_to(Blocks().FindBlockIdByIdentity(identity));
    });
  }
  // This counts the whole menu, so the caller must pass an empty one for the fallback to mean that
  // there are no user blocks.
  if (menu.Count() == 0) {
    menu.Add(kFirstUserBlockName, [add_to] { add_to(FindOrCreateUserBlock()); });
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
    // Unlinking one view also clears the frame-wide setting, while linking one does not set it.
    if (!view.linked()) FrameOptions::Current().link_views = false;
  };
  return menu.Add("联动(&S)", toggle).SetChecked(view.linked());
}

}  // namespace vexa
