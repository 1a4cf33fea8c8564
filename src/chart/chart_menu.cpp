#include "chart/chart_menu.h"

#include "chart/chart_view.h"
#include "chart/panel/info_panel.h"
#include "core/keys/hot_keys.h"
#include "marketdata/block/block_group.h"
#include "marketdata/market/lookups.h"
#include "views/modal_scope.h"
#include "views/panes/multi_view_main.h"
#include "views/records/stored_names.h"
#include "views/user_blocks.h"
#include "views/view_menu_items.h"

namespace vexa {
namespace {

constexpr struct {
  const char* name;
  const char* caption;
  Msg message;
  Command key = Command::kNone;
  bool ends_group = false;
} kChartScreens[] = {
    {"Repfm", "报价画面(&P)", Msg::kShowQuoteTable},
    {"TstlReptfm1", "期权报价(&O)", Msg::kShowOptionBoard, Command::kNone, true},
    {"Tickfm", "闪电图", Msg::kShowTickChart, Command::kTickChart},
    {"Minfm", "分时图(&M)", Msg::kShowTrendChart},
    {"Keckfm", "K线图", Msg::kShowKLineChart, Command::kSwitchChart, true},
    {"Newsfm", "新闻资讯", Msg::kShowNews},
};

constexpr std::pair<const char*, const char*> kChartLayouts[] = {{"N7", "一图组合(&1)"},
                                                                 {"N8", "二图组合(&2)"},
                                                                 {"N9", "三图组合(&3)"},
                                                                 {"N10", "四图组合(&4)"}};

void PickOtherStock(TDrawView& view) {
  const ModalScope modal;
  const auto picked = view.page().host().PickStock(
      view, {.block = view.attr().current_block, .stock = view.attr().stock});
  if (!picked || view.closed()) return;
  const BLOCK* own = Blocks().FindBlockById(view.attr().current_block);
  const bool stays = own && own->Contains(picked->stock);
  view.Notify({.code = NoticeCode::kShowStock,
               .stock = picked->stock,
               .block = stays ? own->id : Blocks().FindBlockOfStock(picked->stock)});
  view.SyncOrderPanel();
}

}  // namespace

ChartMenu::ChartMenu(TDrawView& view) : view_(view), root_(&view) {
  root_.SetName("PopupMenu1");
  root_
      .Add("后退          ESC",
           [&view] {
             PostKey(view.focusWidget() ? *view.focusWidget() : view, VirtualKey::kEscape);
           })
      .SetName("Back");
  root_.AddSeparator();
  AddScreens(root_.Add("变换画面(&G)").SetName("Changeform"));
  root_.Add("变更商品(&T)", [&view] { PickOtherStock(view); }).SetName("N2");
  root_.AddSeparator();
  root_.Add("技术分析(&R)").SetName("Nanaly").Add("变更参数(&P)").SetName("N3").SetEnabled(false);
  AddLayouts(root_.Add("视图组合(&N)").SetName("N6"));
  root_.Add(CaptionWithHotKey("信息窗口", Command::kInfoPanel), [&view] { view.ToggleInfoPanel(); })
      .SetName("N5")
      .SetChecked(view.panel_wanted());
  root_.Add("大单提取(&F)", [&view] { view.panel().EditBigVolume(); }).SetName("dadantiqu");
  root_.AddSeparator();
  AddUserBlocks(root_.Add(CaptionWithHotKey("加入自选", Command::kAddToOwnBlock)).SetName("AddBk"));
  AddAlarmItem(root_, view).SetName("A2");
  AddLinkItem(root_, view).SetName("NSync");
  root_.AddSeparator();
  root_.Add("打印(&P)", [&view] { view.Print(); }).SetName("prt").SetVisible(false);
  root_.Add("属性(&O)", [&view] { view.page().host().EditOptions(view); }).SetName("NProperty");

  const StockTypeInfo* type = GetStockType(view.attr().stock);
  for (const char* name : {"Tickfm", "dadantiqu"}) {
    Item(name).SetVisible(!type || !IsIndexKind(type->kind));
  }
  for (const char* name : {"AddBk", "A2"}) Item(name).SetEnabled(type);
}

TMenuItem& ChartMenu::Item(const char* name) const {
  return *root_.findChild<TMenuItem*>(QString::fromLatin1(name));
}

TMenuItem& ChartMenu::InsertBefore(const char* name, QString caption, TMenuItem::Handler on_click) {
  const TMenuItem& next = Item(name);
  const auto& siblings = next.Parent()->Items();
  const int index = static_cast<int>(std::ranges::find(siblings, &next) - siblings.begin());
  return next.Parent()->Insert(index, std::move(caption), std::move(on_click));
}

TMenuItem& ChartMenu::Bind(const char* name, TMenuItem::Handler on_click) {
  TMenuItem& item = Item(name);
  QObject::connect(&item, &TMenuItem::OnClick, &item, std::move(on_click));
  return item;
}

void ChartMenu::AddScreens(TMenuItem& menu) {
  for (const auto& screen : kChartScreens) {
    menu.Add(CaptionWithHotKey(screen.caption, screen.key),
             [this, &screen] { view_.PostToPage(screen.message); })
        .SetName(screen.name);
    if (screen.ends_group) menu.AddSeparator();
  }
  const auto add_command = [&](const char* name, const char* caption, Command command) {
    menu.Add(CaptionWithHotKey(caption, command), [this, command] { view_.RunCommand(command); })
        .SetName(name);
  };
  add_command("Detailfm", "成交报表", Command::kTickList);
  add_command("Barfm", "价量分布", Command::kPriceVolume);
}

void ChartMenu::AddLayouts(TMenuItem& menu) {
  for (const auto& [name, caption] : kChartLayouts) {
    TMenuItem& item = menu.Add(caption);
    item.SetName(name).SetTag(menu.Count()).SetRadioItem(1);
  }
}

void ChartMenu::AddUserBlocks(TMenuItem& menu) {
  // The chart may turn its page under the menu, or a new name table may come.
  AddOwnBlockItems(menu, [this, text = StockTextOf(view_.attr().stock)](BlockId id) {
    if (const auto stock = FindStockByText(text)) AddStockToBlock(view_.page().host(), id, *stock);
  });
}

}  // namespace vexa
