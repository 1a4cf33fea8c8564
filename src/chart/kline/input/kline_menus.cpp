/*
 * Builds the chart's context menu and its popups from the state of the view at the moment of
 * opening. Most entries are rows that pair a caption with a KLineAction; InsertActionItem turns a
 * row into an item that asks the view's commands whether it is checked and available, and runs the
 * action through them when clicked. Checks and visibility are set once, so each menu is built
 * afresh instead of being kept up to date. The popups live on the stack and hold references to the
 * view, so they rely on Popup lasting until the choice has run.
 */
#include "chart/kline/input/kline_menus.h"

#include "chart/chart_menu.h"
#include "chart/kline/input/kline_periods.h"
#include "chart/kline/kline_chart.h"
#include "core/keys/hot_keys.h"
#include "core/text.h"
#include "marketdata/codes/configured_instruments.h"
#include "marketdata/market/market_table.h"
#include "views/records/stored_names.h"

namespace vexa {
namespace {

// Counted in characters; formula names are padded to this width.
constexpr int kFormulaNameColumn = 16;

struct KLineMenuRow {
  const char* name;
  const char* caption;
  KLineAction action;
  Command key = Command::kNone;
};

// An action that is not available is left out.
TMenuItem& InsertActionItem(TTechForm& view, TMenuItem& menu, int index, const KLineMenuRow& row) {
  // The action is copied into the handler, because the row belongs to a temporary list that is
  // gone by the time of the click.
  KLineCommands& commands = view.commands();
  return menu
      .Insert(index, CaptionWithHotKey(row.caption, row.key),
              [&commands, action = row.action] { commands.Run(action); })
      .SetName(row.name)
      .SetChecked(commands.IsChecked(row.action))
      .SetVisible(commands.IsAvailable(row.action));
}

void AddActionItems(TTechForm& view, TMenuItem& menu, std::initializer_list<KLineMenuRow> rows) {
  for (const KLineMenuRow& row : rows) InsertActionItem(view, menu, menu.Count(), row);
}

// Every item in the menu becomes a radio item, so the choice needs a submenu of its own, and
// separators are put in afterwards.
void AddActionChoice(TTechForm& view, TMenuItem& menu, std::initializer_list<KLineMenuRow> rows) {
  AddActionItems(view, menu, rows);
  for (TMenuItem* item : menu.Items()) item->SetRadioItem();
}

void AddPeriodItems(TTechForm& view, TMenuItem& menu) {
  for (const auto& item : kKLinePeriods) {
    // The handler may hold the item by reference, since kKLinePeriods lasts as long as the
    // program.
    menu.Add(CaptionWithHotKey(item.caption, item.key), [&] { view.SwitchPeriod(item.period); })
        .SetName(item.name)
        .SetRadioItem()
        .SetChecked(item.period == view.model().data().cycle().cycle);
  }
}

void FillAnalysisMenu(TTechForm& view, TMenuItem& menu) {
  using enum KLineAction;
  // The submenu comes with the chart menu, so what it held is dropped before it is filled.
  menu.Clear();
  AddActionChoice(view, menu.Add("主图坐标(&C)").SetName("C1"),
                  {{"V1", "数值坐标(&V)", kValueAxis}, {"P1", "百分比坐标(&P)", kPercentageAxis}});
  AddActionItems(view, menu.Add("坐标反转(&E)").SetName("N36"),
                 {{"N37", "启用", kReverseAxis, Command::kReverseAxis},
                  {"N39", "反转副图(&S)", kReverseSubCharts}});
  menu.AddSeparator();
  AddActionItems(view, menu,
                 {{"EraseIdx", "删除指标(&D)", kDeleteIndicator},
                  {"N3", "指标参数(&P)", kParameters},
                  {"R3", "参考线(&R)", kReferenceLines}});
  menu.AddSeparator();
  AddActionItems(view, menu, {{"N30", "指标管理", kManageFormulas, Command::kIndicatorManager}});
  menu.AddSeparator();
  AddFormulaGroups(menu, [&view](GbkView name) { view.SetPaneIndicator(name); });
}

void FillPaneCountMenu(TTechForm& view, TMenuItem& menu) {
  menu.Add("五图组合(&5)").SetName("N18");
  menu.Add("六图组合(&6)").SetName("N19");
  // An item's place gives its pane count: the item at index 0 sets one pane, the one at index 4
  // sets five. The two items added above therefore depend on four standing before them.
  for (int count = 1; count <= menu.Count(); ++count) {
    TMenuItem& item = menu.Item(count - 1);
    item.SetRadioItem(1).SetChecked(count == view.model().panes().count());
    QObject::connect(&item, &TMenuItem::OnClick, &view,
                     [&view, count] { view.commands().SetPaneCount(count); });
  }
}

bool HasCodePrefix(const IDS& record, GbkView prefix) {
  return EqualsIgnoringCase(record.code.view().Left(prefix.size()), prefix);
}

// Of one variety. Empty unless the instrument belongs to it, or is the one laid over it.
std::vector<const IDS*> FastOverlaysOf(GbkView variety, const IDS& shown) {
  // The usual instrument is compared by address, so it counts as the one shown only if both are
  // the same name record.
  const IDS* usual = FindFastOverlapStock(variety);
  if (!HasCodePrefix(shown, variety) && usual != &shown) return {};
  std::vector<const IDS*> records;
  // A code of 0 stands for the usual instrument, any other for a market whose instruments are
  // filtered by the variety's prefix. Unknown markets are passed over, and the setting's order
  // becomes the menu's.
  for (const uint16_t code : GetFastOverlapSetting(variety)) {
    if (code == 0 && usual) records.push_back(usual);
    const TMarketData* market = code == 0 ? nullptr : FindMarketByCode(code);
    if (!market) continue;
    for (const IDS& record : market->instruments()) {
      if (HasCodePrefix(record, variety)) records.push_back(&record);
    }
  }
  return records;
}

// A new name table may come under the menu, so its items hold codes.
void FillInstrumentMenu(TTechForm& view, TMenuItem& menu, std::span<const IDS* const> records) {
  for (const IDS* record : records) {
    const STKPTR stock = STKPTR::FromNameRecord(record);
    // The text is looked up again on the click, and nothing happens if the instrument is no longer
    // found.
    const auto toggle = [&view, text = StockTextOf(stock)] {
      if (const auto found = FindStockByText(text)) view.commands().ToggleOverlay(*found);
    };
    // A single ampersand in a name would be taken as the mark of a shortcut letter.
    menu.Add(DoubleAmpersands(record->name.ToQString()), toggle)
        .SetChecked(view.model().data().IsOverlaid(stock));
  }
  // The separator sets this group off from what the caller adds next, so an empty group must not
  // leave one.
  if (!records.empty()) menu.AddSeparator();
}

}  // namespace

void AddKLineMenuItems(TTechForm& view, ChartMenu& menu) {
  using enum KLineAction;
  menu.Item("Keckfm").SetVisible(false);
  menu.Item("Barfm").SetVisible(false);
  menu.Item("prt").SetVisible(true);
  FillAnalysisMenu(view, menu.Item("Nanaly").SetVisible(!view.bar_list_shown()));
  FillPaneCountMenu(view, menu.Item("N6").SetVisible(!view.bar_list_shown()));

  AddPeriodItems(view, menu.InsertBefore("N6", "变换周期(&C)").SetName("N1"));
  TMenuItem& rights = menu.InsertBefore("N6", "除权状态(&W)").SetName("NWeight");
  AddActionChoice(view, rights,
                  {{"N25", "不除权(&R)", kNoExRights},
                   {"N27", "前复权", kForwardAdjust, Command::kForwardAdjust},
                   {"N28", "后复权", kBackwardAdjust, Command::kBackwardAdjust}});
  // Index 1 falls between the unadjusted state and the two adjusted ones.
  rights.Insert(1, "-");

  TMenuItem& root = *menu.Item("N2").Parent();
  // Looked up after the insertions above, which could shift it. Each later item goes in at
  // ++place, so they follow N2 in the order written; hidden items take up a place too.
  int place =
      static_cast<int>(std::ranges::find(root.Items(), &menu.Item("N2")) - root.Items().begin());
  InsertActionItem(view, root, ++place, {"N29", "商品叠加", kOverlay, Command::kOverlay});
  TMenuItem& axis = root.Insert(++place, "叠加坐标(&D)").SetName("D1");
  AddActionChoice(view, axis.SetVisible(view.model().data().HasOverlays()),
                  {{"R1", "相对坐标(&R)", kRelativeAxis}, {"R2", "绝对坐标(&A)", kAbsoluteAxis}});
  InsertActionItem(view, root, ++place, {"N20", "套利分析", kArbitrage, Command::kArbitrage});
  // This overrides what InsertActionItem has set: the item shows whenever nothing is laid over the
  // chart, and is greyed instead of hidden while the action is unavailable.
  InsertActionItem(view, root, ++place, {"NZoneStat", "区间统计(&Q)", kZoneStatistics})
      .SetVisible(view.model().overlays().empty())
      .SetEnabled(view.commands().IsAvailable(kZoneStatistics));
}

void PopupPeriodMenu(TTechForm& view, QPoint global) {
  TPopupMenu menu(&view);
  AddPeriodItems(view, menu);
  menu.Popup(global);
}

void PopupIndicatorMenu(TTechForm& view, QPoint global) {
  using enum KLineAction;
  TPopupMenu menu(&view);
  menu.SetName("PopupMenu2");
  // Kept in sight but greyed when the indicator cannot be deleted, unlike the items below, which
  // are left out.
  InsertActionItem(view, menu, 0, {"D2", "删除指标(&D)", kDeleteIndicator})
      .SetVisible(true)
      .SetEnabled(view.commands().IsAvailable(kDeleteIndicator));
  menu.AddSeparator();
  AddActionItems(view, menu,
                 {{"P2", "指标参数(&P)", kParameters}, {"F1", "修改公式(&F)", kEditFormula}});
  menu.Popup(global);
}

void PopupOverlayMenu(TTechForm& view, QPoint global) {
  const KLineData& data = view.model().data();
  if (!data.record()) return;
  TPopupMenu menu(&view);
  for (const Gbk& variety : ConfigureMgr::GetInstance().GetSectionKeys(
           ConfigFile::kSetting, "FastOverlap", "0401,0403,0404")) {
    FillInstrumentMenu(view, menu, FastOverlaysOf(variety, *data.record()));
  }
  // No configured variety fits the instrument, so the menu offers the present overlays, each
  // checked and ready to be taken off.
  if (menu.Count() == 0) {
    std::vector<const IDS*> records;
    for (const KLineOverlay& overlay : data.overlays())
      records.push_back(GetNameRecord(overlay.stock));
    // An overlay whose stock has no name record cannot be listed.
    std::erase(records, nullptr);
    FillInstrumentMenu(view, menu, records);
  }
  AddActionItems(view, menu, {{"", "选择商品 (&S)", KLineAction::kOverlay}});
  menu.Add("取消叠加 (&C)", [&view] { view.commands().RemoveOverlays(); })
      .SetEnabled(!data.overlays().empty());
  menu.Popup(global);
}

ZoneChoice AskWhatToDoWithZone(TTechForm& view, QPoint global) {
  // The handlers write to this local while Popup runs; closing the menu without a choice leaves
  // kNothing.
  ZoneChoice choice = ZoneChoice::kNothing;
  TPopupMenu menu(&view);
  menu.Add("区间放大 (&Z)", [&choice] { choice = ZoneChoice::kZoom; });
  menu.Add("区间统计 (&S)", [&choice] { choice = ZoneChoice::kStatistics; })
      .SetVisible(view.commands().IsAvailable(KLineAction::kZoneStatistics));
  menu.Popup(global);
  return choice;
}

void AddFormulaGroups(TMenuItem& menu, const std::function<void(GbkView name)>& choose) {
  for (int group = 0; group < ZqCalc_GetGroupCount(); ++group) {
    TMenuItem& submenu = menu.Add(ZqCalc_GetGroupName(group));
    for (const Formula* formula : ListedFormulasOf(ZqCalc_GetGroupID(group))) {
      // Padding lines up the display names: a name of 4 characters gets 12 spaces, and one longer
      // than 16 is not cut. The handler copies both the callback and the name, as it outlives this
      // call.
      submenu.Add(formula->name.ToQString().leftJustified(kFormulaNameColumn) +
                      formula->display_name.ToQString(),
                  [choose, name = formula->name] { choose(name); });
    }
  }
}

}  // namespace vexa
