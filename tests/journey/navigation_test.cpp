// Which view a command leads to, and what that view is told. Plain views stand for the charts.
#include "core/settings/cycle_order.h"
#include "core/settings/frame_options.h"
#include "marketdata/block/block_group.h"
#include "quote/table/quote_table.h"
#include "quote/tabs/report_tabs.h"
#include "shell/commands/command_executor.h"
#include "shell/commands/view_navigator.h"
#include "support/gui/modal_script.h"
#include "support/platform/waiting.h"
#include "support/shell/terminal.h"
#include "support/sim/stored_quotes.h"
#include "support/ui/user.h"
#include "views/panes/view_switching.h"

namespace vexa {
namespace {

using enum Command;

class PlainChart : public TMultiViewChild {
 public:
  using TMultiViewChild::TMultiViewChild;

  void Notify(const ViewNotice& notice) override {
    if (notice.code == NoticeCode::kShowStock) attr_.stock = notice.stock;
  }
  void SwitchPeriod(ChartCycle period) override { attr_.period = static_cast<uint8_t>(period); }
};

class NavigationJourney : public testing::Test {
 protected:
  void SetUp() override {
    for (const ViewType type :
         {ViewType::kTrend, ViewType::kKLine, ViewType::kBackground, ViewType::kRanking}) {
      terminal_.view_kinds().Register<PlainChart>(type);
    }
    ASSERT_TRUE(terminal_.Start());
    table().ShowRowsAndSelect(kRow);
    stock_ = table().selected_stock();
  }

  TMultiViewChild& view() { return terminal_.active_view(); }
  TReport& table() { return dynamic_cast<TReport&>(view()); }
  ChartCycle period() { return ChartCycle{view().attr().period}; }
  const VIEW_ATTR_15& Run(Command command) {
    terminal_.frame().commands().ExecuteCommand(command);
    DrainEvents();
    return view().attr();
  }

  static constexpr int kRow = 4;
  Terminal terminal_;
  STKPTR stock_;
};

TEST_F(NavigationJourney, TheInstrumentAndItsListFollowFromViewToView) {
  const size_t rows = table().rows().count();
  const std::pair<Command, ViewType> steps[] = {
      {kWeek, ViewType::kKLine},        {kSwitchChart, ViewType::kTrend},
      {kSwitchChart, ViewType::kKLine}, {kBackground, ViewType::kBackground},
      {kTickChart, ViewType::kTrend},   {kAnyDays, ViewType::kKLine}};
  for (const auto& [command, type] : steps) {
    SCOPED_TRACE(static_cast<int>(command));
    const VIEW_ATTR_15& attr = Run(command);
    EXPECT_EQ(attr.type, type);
    EXPECT_EQ(attr.stock, stock_);
    ASSERT_TRUE(attr.stock_list.items);
    EXPECT_EQ(attr.stock_list.items->size(), rows);
    EXPECT_EQ(attr.stock_list.current, kRow);
    if (type == ViewType::kKLine) {
      EXPECT_EQ(period(), command == kAnyDays ? ChartCycle::kAnyDays : ChartCycle::kWeek);
    }
  }

  FrameOptions::Current().tick_chart_first = false;
  EXPECT_EQ(Run(kShanghaiIndex).stock, StoredStock(sim_stock::kShanghaiIndex));
  EXPECT_FALSE(view().attr().InTickMode());
  EXPECT_EQ(Run(kShenzhenIndex).stock, StoredStock({market_code::kSzse, "399001"}));
  EXPECT_EQ(Run(kShenzhenBRanking).current_block,
            Blocks().FindBlockIdByIdentity("SYSBLK_SZSE_深证B股"_gbk));
}

TEST_F(NavigationJourney, EachPeriodCommandShowsItsPeriod) {
  using Cycle = ChartCycle;
  const std::pair<Command, Cycle> cases[] = {{kMinute1, Cycle::kMinute1},
                                             {kMinute3, Cycle::kMinute3},
                                             {kMinute5, Cycle::kMinute5},
                                             {kMinute15, Cycle::kMinute15},
                                             {kMinute30, Cycle::kMinute30},
                                             {kMinute60, Cycle::kMinute60},
                                             {kMinute120, Cycle::kMinute120},
                                             {kMinute240, Cycle::kMinute240},
                                             {kDay, Cycle::kDay},
                                             {kMonth, Cycle::kMonth},
                                             {kQuarter, Cycle::kQuarter},
                                             {kAnyMinutes, Cycle::kAnyMinutes}};
  for (const auto& [command, cycle] : cases) EXPECT_EQ(Cycle{Run(command).period}, cycle);
}

TEST_F(NavigationJourney, PreferringTicksSwitchesAChartOfThePageButNotANewOne) {
  FrameOptions::Current().tick_chart_first = true;
  for (const Command command : {kSwitchChart, kShanghaiIndex}) {
    SCOPED_TRACE(static_cast<int>(command));
    EXPECT_FALSE(Run(command).InTickMode());
    EXPECT_EQ(view().type(), ViewType::kTrend);
  }
  view().set_linked(true);
  EXPECT_TRUE(Run(kShenzhenIndex).InTickMode());

  view().set_linked(false);
  Run(kSwitchChart);
  FrameOptions::Current().tick_chart_first = false;
  EXPECT_FALSE(Run(kSwitchChart).InTickMode()) << "although the pane's last one showed ticks";
}

TEST_F(NavigationJourney, AViewOfThePageIsUsedAgainOnlyIfItIsLinkedOrATable) {
  TReport& quotes = table();
  terminal_.page().Split(quotes, Side::kRight);
  TMultiViewChild& chart = terminal_.page().ReplaceView(*terminal_.page().views().back(),
                                                        DefaultViewAttr(ViewType::kKLine));
  chart.set_linked(true);
  quotes.Activate();
  terminal_.page().Zoom(quotes, true);
  EXPECT_EQ(Run(kWeek).stock, stock_);
  EXPECT_EQ(&view(), &chart);
  EXPECT_EQ(period(), ChartCycle::kWeek);
  EXPECT_TRUE(chart.zoomed());

  Run(kShenzhenA);
  EXPECT_EQ(&view(), &quotes);
  EXPECT_EQ(table().current_block()->name.ToQString(), "深证A股");

  chart.set_linked(false);
  Run(kDay);
  EXPECT_NE(&view(), &chart);
  EXPECT_EQ(view().type(), ViewType::kKLine);

  // Without a table, the active pane becomes one.
  Run(kShanghaiB);
  EXPECT_EQ(table().current_block()->name.ToQString(), "上证B股");
  Run(kDay);
  terminal_.frame().navigator().ShowBlock(Blocks().FindBlockIdByIdentity("SYSBLK_DCE"));
  DrainEvents();
  EXPECT_EQ(table().current_block()->identity.view(), "SYSBLK_DCE");
}

TEST_F(NavigationJourney, ThePeriodCycleStepsOverHiddenPeriodsAndWrapsAround) {
  for (ChartPeriod& entry : ChartPeriodOrder()) entry.visible = false;
  Run(kMinute5);
  ModalScript script;
  script.OnDialogPress("取消");  // The dialog in which the order is set.
  Run(kNextCycle);
  EXPECT_EQ(terminal_.prompts().TakeTexts().value(0), "请先设定周期循环次序。  ");

  ChartPeriodOrder() = {{{ChartCycle::kDay, true},
                         {ChartCycle::kMinute5, false},
                         {ChartCycle::kWeek, true},
                         {ChartCycle::kMonth, true}}};
  const std::pair<Command, ChartCycle> steps[] = {{kNextCycle, ChartCycle::kWeek},
                                                  {kPreviousCycle, ChartCycle::kDay},
                                                  {kPreviousCycle, ChartCycle::kMonth},
                                                  {kNextCycle, ChartCycle::kDay}};
  for (const auto& [command, expected] : steps) {
    Run(command);
    EXPECT_EQ(period(), expected);
  }
  Run(kMonth);
  Run(kTrendChart);
  Run(kPreviousCycle);
  EXPECT_EQ(period(), ChartCycle::kDay) << "from the minute trend, always the first";
}

TEST(ALookAtAList, LeavesTheChartBehindItAlone) {
  Terminal terminal;
  ASSERT_TRUE(terminal.Start());
  ShowFoundStock(terminal.page(), StoredStock(sim_stock::kCopper));
  for (const Command list : {kOwnBlock, kShanghaiAByChange, kShanghaiARanking}) {
    SCOPED_TRACE(static_cast<int>(list));
    terminal.frame().commands().ExecuteCommand(list);
    DrainEvents();
    EXPECT_FALSE(IsChart(terminal.active_view().type()));
    PressKey(Qt::Key_Escape);
    DrainEvents();
    EXPECT_TRUE(IsChart(terminal.active_view().type()));
    EXPECT_EQ(terminal.active_view().attr().stock, StoredStock(sim_stock::kCopper));
  }
}

}  // namespace
}  // namespace vexa
