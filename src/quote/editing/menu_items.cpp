/*
 * Adds groups of items to a pop-up menu that the caller is building. Each item gets a caption, a
 * fixed name and an action on the view, and the actions run only when an item is invoked.
 */
#include "quote/editing/menu_items.h"

#include "core/keys/hot_keys.h"
#include "ui/window/menu_item.h"
#include "views/panes/multi_view_main.h"
#include "views/view_menu_items.h"

namespace vexa {

void AddChartAndNewsItems(TMenuItem& menu, TMultiViewChild& view) {
  // The command is copied into the action but the view is held by reference, so the view must
  // outlive the menu's items.
  const auto add = [&](const char* name, const QString& caption, Msg command) {
    menu.Add(caption, [&view, command] { view.PostToPage(command); }).SetName(name);
  };
  add("T1", "闪电图(&T)", Msg::kShowTickChart);
  add("M1", "分时图(&M)", Msg::kShowTrendChart);
  add("KK1", "K线图(&K)", Msg::kShowKLineChart);
  menu.AddSeparator();
  add("N6", "新闻资讯", Msg::kShowNews);
}

void AddOwnBlockAndAlarmItems(TMenuItem& menu, TMultiViewChild& view,
                              const std::function<void(BlockId)>& add_to_block) {
  AddOwnBlockItems(menu.Add(CaptionWithHotKey("加入自选", Command::kAddToOwnBlock)).SetName("A1"),
                   add_to_block);
  AddAlarmItem(menu, view).SetName("N8");
}

void AddTableSetupItems(TMenuItem& menu, TMultiViewChild& view,
                        std::function<void()> edit_columns) {
  menu.Add("编辑栏目(&E)", std::move(edit_columns)).SetName("N10");
  menu.Add("打印(&P)", [&view] { view.Print(); }).SetName("N11");
  menu.AddSeparator();
  // The page and its host are looked up when the item is chosen, not when the menu is built.
  menu.Add("属性(&O)", [&view] { view.page().host().EditOptions(view); }).SetName("O1");
}

}  // namespace vexa
