// The main menu's ways into the K-line chart. The chart does the work and holds the state.
#include "chart/kline/input/kline_menus.h"
#include "chart/kline/input/kline_periods.h"
#include "chart/kline/kline_chart.h"
#include "marketdata/market/market_table.h"
#include "shell/menus/chart_items.h"
#include "shell/menus/frame_menus.h"
#include "shell/menus/menu_bindings.h"

namespace vexa {
namespace {

struct AnalysisItem {
  MenuId id;
  KLineAction action;
  // Gives the item a radio mark. The checked test is bound to the other items as well.
  bool is_choice = false;
};

// The bound handlers keep references to these rows, so the table needs static storage. A copy
// local to the binding function would leave them dangling.
constexpr AnalysisItem kAnalysisItems[] = {
    {MenuId::kNoExRights, KLineAction::kNoExRights, true},
    {MenuId::kForwardAdjust, KLineAction::kForwardAdjust, true},
    {MenuId::kBackwardAdjust, KLineAction::kBackwardAdjust, true},
    {MenuId::kFormulaParameters, KLineAction::kParameters},
    {MenuId::kRelativeAxis, KLineAction::kRelativeAxis, true},
    {MenuId::kAbsoluteAxis, KLineAction::kAbsoluteAxis, true},
    {MenuId::kZoneStatistics, KLineAction::kZoneStatistics},
    {MenuId::kValueAxis, KLineAction::kValueAxis, true},
    {MenuId::kPercentageAxis, KLineAction::kPercentageAxis, true},
    {MenuId::kReverseAxis, KLineAction::kReverseAxis},
    {MenuId::kReverseSubCharts, KLineAction::kReverseSubCharts},
    {MenuId::kReferenceLines, KLineAction::kReferenceLines},
};

// These are offered whatever the active pane shows.
constexpr std::pair<MenuId, Command> kChartFeatureItems[] = {
    {MenuId::kFeatureOverlay, Command::kOverlay},
    {MenuId::kFeatureArbitrage, Command::kArbitrage},
    {MenuId::kFeatureManager, Command::kIndicatorManager},
};

// Null when there is no active view or it is of another kind; the callers below rely on that
// instead of testing the view's type.
TTechForm* ActiveKLineChart(const ViewNavigator& navigator) {
  return qobject_cast<TTechForm*>(navigator.active_view());
}

// The intraday chart has overlays of its own.
void RunChartFeature(ViewNavigator& navigator, Command command) {
  TMultiViewChild* view = navigator.active_view();
  // A chart of either kind takes the overlay command itself. The other two commands go on to the
  // K-line chart, so arbitrage chosen in an intraday chart changes the view first.
  if (view && IsChart(view->type()) && command == Command::kOverlay)
    return view->RunCommand(command);
  RunInChart<TTechForm>(navigator, ViewType::kKLine,
                        [command](TTechForm& chart) { chart.RunCommand(command); });
}

// The name is copied into an owning string because the work is posted and runs after this callback
// has returned, when the view of the name may no longer be valid.
void ListFormulas(TMenuItem& menu, ViewNavigator& navigator) {
  AddFormulaGroups(menu, [&navigator](GbkView name) {
    RunInChart<TTechForm>(navigator, ViewType::kKLine,
                          [name = Gbk(name)](TTechForm& chart) { chart.SetPaneIndicator(name); });
  });
}

// Without a K-line chart all three are hidden. The overlay axis item has no action of its own in
// the table, so the relative axis answers for it.
void ShowItemsThatApply(FrameMenus& menus, TTechForm* chart) {
  const auto available = [chart](KLineAction action) {
    return chart && chart->commands().IsAvailable(action);
  };
  const TMarketData* market = chart ? FindMarketByIndex(chart->attr().stock.market) : nullptr;
  menus.Item(MenuId::kExRights).SetVisible(market && market->kind() == MarketKind::kDomesticStocks);
  menus.Item(MenuId::kOverlayAxis).SetVisible(available(KLineAction::kRelativeAxis));
  menus.Item(MenuId::kPercentageAxis).SetVisible(available(KLineAction::kPercentageAxis));
}

// The active chart is looked up at each call, not at binding, since the user can change the view
// between two openings of the menu. Without a K-line chart the tests give false and the run does
// nothing.
void BindAnalysisItem(FrameMenus& menus, ViewNavigator& navigator, const AnalysisItem& item) {
  // Turns a member function of the chart's commands into a test for this item. The inner lambda
  // copies the member pointer, as the parameter is gone once ask returns.
  const auto ask = [&](bool (KLineCommands::*question)(KLineAction) const) {
    return [&navigator, &item, question] {
      TTechForm* chart = ActiveKLineChart(navigator);
      return chart && (chart->commands().*question)(item.action);
    };
  };
  const auto run = [&navigator, &item] {
    if (TTechForm* chart = ActiveKLineChart(navigator)) chart->commands().Run(item.action);
  };
  menus.Bind(item.id, run, ask(&KLineCommands::IsChecked), ask(&KLineCommands::IsAvailable));
  // Item() runs the tests just bound, so they must already cope with there being no active chart.
  if (item.is_choice) menus.Item(item.id).SetRadioItem();
}

}  // namespace

void BindAnalysisItems(FrameMenus& menus, ViewNavigator& navigator) {
  // Runs as the menu opens, so the visible items follow the chart that is active at that moment.
  menus.Bind(MenuId::kAnalysis, [&] { ShowItemsThatApply(menus, ActiveKLineChart(navigator)); });
  for (const AnalysisItem& item : kAnalysisItems) BindAnalysisItem(menus, navigator, item);
  for (const KLinePeriod& item : kKLinePeriods) {
    // The capture refers to the element in the period table, not to a loop variable, because the
    // loop takes it by reference. Taking it by value would leave the test with a dangling
    // reference.
    menus.CheckWhen(item.key, [&] {
      const TTechForm* chart = ActiveKLineChart(navigator);
      return chart && ChartCycle{chart->attr().period} == item.period;
    });
  }
  for (const auto& [id, command] : kChartFeatureItems) {
    menus.Bind(id, [&navigator, command = command] { RunChartFeature(navigator, command); });
  }
  // The same formula list hangs under both items. It is filled once, here, and not at each
  // opening.
  for (const MenuId id : {MenuId::kFormulas, MenuId::kFeatureFormulas}) {
    ListFormulas(menus.Item(id), navigator);
  }
}

}  // namespace vexa
