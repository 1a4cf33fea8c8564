#include "shell/commands/command_executor.h"

#include <QPointer>

#include "chart/kline/input/kline_periods.h"
#include "dialogs/blocks/block_list_dialog.h"
#include "marketdata/block/block_group.h"
#include "marketdata/market/lookups.h"
#include "quote/sorting/report_sorter.h"
#include "quote/table/quote_table.h"
#include "shell/commands/frame_commands.h"
#include "shell/commands/outside_programs.h"
#include "shell/commands/view_navigator.h"
#include "views/records/stored_names.h"
#include "views/user_blocks.h"
#include "views/view_host.h"

namespace vexa {
namespace {

using enum Command;
using Action = void (*)(const CommandTargets& on, Command command);

// In the order of each of the three runs of commands that show them.
constexpr const char* kExchangeBlocks[] = {
    "SYSBLK_SHSE_上证A股", "SYSBLK_SHSE_上证B股", "SYSBLK_SHSE_上证国债",
    "SYSBLK_SZSE_深证A股", "SYSBLK_SZSE_深证B股", "SYSBLK_SZSE_深证国债",
};

int Offset(Command command, Command first) {
  return static_cast<int>(command) - static_cast<int>(first);
}

BlockId ExchangeBlock(Command command, Command first) {
  return Blocks().FindBlockIdByIdentity(Gbk(QString(kExchangeBlocks[Offset(command, first)])));
}

void SetPeriod(const CommandTargets& on, Command command) {
  const auto* bars = std::ranges::find(kKLinePeriods, command, &KLinePeriod::key);
  on.navigator.SetActivePeriod(bars == std::end(kKLinePeriods) ? ChartCycle::kTick : bars->period);
}

void ShowExchangeBlock(const CommandTargets& on, Command command) {
  const BlockId block = ExchangeBlock(command, kShanghaiA);
  if (block != BlockId::kNone) on.navigator.OpenBlockInQuoteView(block);
}

void ShowExchangeBlockByChange(const CommandTargets& on, Command command) {
  const BlockId block = ExchangeBlock(command, kShanghaiAByChange);
  if (block == BlockId::kNone) return;
  if (TReport* table = on.navigator.OpenBlockInQuoteView(block)) {
    Post(table->handle(), SortByColumn{ColumnId::kChangePercent});
  }
}

void ShowRanking(const CommandTargets& on, Command command) {
  on.navigator.ShowRanking(command == kFuturesRanking
                               ? Blocks().FindBlockIdByIdentity(kHotFuturesIdentity)
                               : ExchangeBlock(command, kShanghaiARanking));
}

void ShowIndex(const CommandTargets& on, Command command) {
  const bool shanghai = command < kShenzhenIndex;
  const auto market = FindMarketIndexByCode(shanghai ? market_code::kShse : market_code::kSzse);
  const IDS* index = FindStockByCode(shanghai ? GbkView("000001") : GbkView("399001"), market);
  if (index) on.navigator.ShowTrendOf(STKPTR::FromNameRecord(index));
}

// The view knows whether the command applies to it.
void PassToView(const CommandTargets& on, Command command) {
  if (TMultiViewChild* view = on.navigator.active_view()) view->RunCommand(command);
}

void AddToOwnBlock(const CommandTargets& on, Command) {
  const QPointer<TMultiViewChild> view = on.navigator.active_view();
  if (!view || !(IsQuoteList(view->type()) || IsChart(view->type()))) return;
  // Behind the dialog the rows may be sorted again, or a new name table may come.
  const TReport* table = on.navigator.ActiveQuoteTable();
  const StockText text = StockTextOf(table ? table->selected_stock() : view->attr().stock);
  const auto block = TEdtBlk::PickUserBlock(on.window, "加入自选板块");
  const auto stock = FindStockByText(text);
  if (block && stock && view && view->active()) {
    AddStockToBlock(on.host, *block, *stock);
  }
}

void ToggleInfoMarks(const CommandTargets& on, Command) {
  TMultiViewChild* view = on.navigator.active_view();
  if (view) view->Notify({.code = NoticeCode::kToggleInfoMarks});
}

template <auto kMember, auto... kArguments>
void Navigate(const CommandTargets& on, Command) {
  (on.navigator.*kMember)(kArguments...);
}

template <int kStep>
void StepActivePeriod(const CommandTargets& on, Command) {
  StepPeriod(on.window, on.navigator, kStep);
}

struct CommandRow {
  Command first;
  Command last;
  Action action;
};

// What is missing here is bound by its owner. The news commands only keep their keys.
constexpr CommandRow kCommands[] = {
    {kTickChart, kTickChart, SetPeriod},
    {kMinute1, kAnyDays, SetPeriod},
    {kShanghaiA, kShenzhenBonds, ShowExchangeBlock},
    {kShanghaiAByChange, kShenzhenBondsByChange, ShowExchangeBlockByChange},
    {kTickList, kPriceVolumeTyped, PassToView},
    {kShanghaiIndex, kShenzhenIndexTyped, ShowIndex},
    {kSwitchChart, kSwitchChartTyped, Navigate<&ViewNavigator::SwitchChart>},
    {kOwnBlock, kOwnBlockTyped, Navigate<&ViewNavigator::ShowOwnBlock>},
    {kZoomPane, kZoomPaneTyped, Navigate<&ViewNavigator::TogglePaneZoom>},
    {kNextCycle, kNextCycleTyped, StepActivePeriod<+1>},
    {kBackground, kBackgroundTyped, Navigate<&ViewNavigator::ShowBackground>},
    {kInfoMines, kInfoMines, ToggleInfoMarks},
    {kShanghaiARanking, kShenzhenBondsRanking, ShowRanking},
    {kQuotePaging, kQuotePaging,
     [](auto& on, Command) { AskForQuotePaging(on.window, on.pulses); }},
    {kFullScreen, kFullScreen, [](auto& on, Command) { ToggleFullScreen(on.window); }},
    {kClosePane, kClosePane, Navigate<&ViewNavigator::PostToPage, Msg::kClosePane>},
    {kRefreshData, kRefreshData, PassToView},
    {kAddBlockTab, kCloseBlockTab, PassToView},
    {kAddToOwnBlock, kAddToOwnBlock, AddToOwnBlock},
    {kInfoPanel, kOverlay, PassToView},
    {kArbitrage, kReverseAxis, PassToView},
    {kPreviousCycle, kPreviousCycle, StepActivePeriod<-1>},
    {kExit, kExit, [](auto& on, Command) { on.window.close(); }},
    {kPreviousIndicator, kNextIndicator2, PassToView},
    {kTrendChart, kTrendChart, Navigate<&ViewNavigator::PostToPage, Msg::kShowTrendChart>},
    {kExternalTrading, kExternalTrading, [](auto&, Command) { StartTradingProgram(0); }},
    {kFuturesRanking, kFuturesRanking, ShowRanking},
};

Action FindAction(const CommandTargets& on, Command command) {
  if (!on.navigator.HasPage()) return nullptr;
  for (const CommandRow& row : kCommands) {
    if (command >= row.first && command <= row.last) return row.action;
  }
  return nullptr;
}

}  // namespace

bool CommandExecutor::IsAvailable(Command command) const {
  return bound_.contains(command) || FindAction(targets_, command);
}

void CommandExecutor::ExecuteCommand(Command command) {
  if (const auto bound = bound_.find(command); bound != bound_.end()) {
    bound->second();
  } else if (const Action action = FindAction(targets_, command)) {
    action(targets_, command);
  }
}

}  // namespace vexa
