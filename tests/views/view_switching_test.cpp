/*
 * Drives a page of views through menu messages and direct window calls, then checks which view is
 * shown and what it carries. A test usually shows a table, runs a few messages and reads the
 * attributes of the view that `Run` returns. Through `Probe(...).edit()` it alters a view in
 * between, as a user would, so that the next switch has something to carry over. The early tests
 * stay in one pane and its history; later ones add linked panes, zooming, settings and blocks.
 * Googletest builds a new fixture for each test, so the order of messages matters only within one
 * test.
 */
#include "views/panes/view_switching.h"

#include "core/settings/frame_options.h"
#include "support/gui/modal_script.h"
#include "ui/controls/edits/xp_edit.h"
#include "views/page_fixture.h"

namespace vexa {
namespace {

using enum ViewType;
using testing::ElementsAre;

class ViewSwitching : public PageFixture {
 protected:
  // Copies the record types of the active pane in stored order, oldest first, so the record that
  // going back takes next is the last element.
  std::vector<ViewType> History() {
    std::vector<ViewType> types;
    for (const VIEW_ATTR_15& record : page_.active().pane().history.records()) {
      types.push_back(record.type);
    }
    return types;
  }
};

TEST_F(ViewSwitching, GoingBackRestoresTheTableOnTheInstrumentReachedMeanwhile) {
  ProbeView& table = ShowTable();
  table.edit().columns = {1, 6};
  table.set_linked(true);
  // Taken while the table is still shown, so the view that comes back can be compared by value and
  // not through the old reference.
  const uint32_t number = table.number();

  ProbeView& chart = Probe(page_.Run(Msg::kShowKLineChart));
  EXPECT_EQ(chart.attr().stock, copper_);
  EXPECT_TRUE(chart.attr().property_flags & kOpenedFromReportProperty);
  chart.edit().stock = gold_;

  TMultiViewChild& back = page_.Run(Msg::kGoBack);
  EXPECT_EQ(back.type(), kReport);
  EXPECT_THAT(back.attr().columns, ElementsAre(1, 6));
  EXPECT_EQ(back.attr().stock, gold_);
  EXPECT_TRUE(back.linked());
  EXPECT_EQ(back.number(), number);
  // With the history used up, another step back keeps the very same table object.
  EXPECT_EQ(&page_.Run(Msg::kGoBack), &back);
}

TEST_F(ViewSwitching, TheInstrumentComesAlongFromChartToChartWithItsPlaceInTheList) {
  ShowTable();
  page_.Run(Msg::kShowTrendChart);
  VIEW_ATTR_15& bars = Probe(page_.Run(Msg::kShowKLineChart)).edit();
  bars.stock = gold_;
  // The list position 1 is set along with the instrument, because the trend chart must take over
  // both.
  bars.stock_list = StockListOf(Blocks().FindBlockById(metal_block_)->items, 1);
  const VIEW_ATTR_15& trend = page_.Run(Msg::kGoBack).attr();
  EXPECT_EQ(std::tuple(trend.type, trend.stock, trend.stock_list.current),
            std::tuple(kTrend, gold_, 1));
}

TEST_F(ViewSwitching, AChartComesBackAsItWasUnlessTheListsRowWasChosen) {
  ShowTable();
  page_.Run(Msg::kShowKLineChart);
  // Both rounds start from a K-line chart on copper. With `chosen` false the list's gold is
  // ignored and copper returns; with true the chart comes back on gold.
  for (const bool chosen : {false, true}) {
    VIEW_ATTR_15& list = Probe(page_.Run(Msg::kShowQuoteTable)).edit();
    list.stock = gold_;
    list.stock_chosen = chosen;
    EXPECT_EQ(page_.Run(Msg::kGoBack).attr().stock, chosen ? gold_ : copper_);
  }
}

TEST_F(ViewSwitching, KLinesLookAsTheUserLeftThemWhateverCameBetween) {
  ShowTable();
  // Each way starts and ends at a K-line chart, through a table, a trend chart, the news or steps
  // back.
  const std::vector<Msg> ways[] = {
      {Msg::kShowQuoteTable, Msg::kGoBack},
      {Msg::kShowQuoteTable, Msg::kShowKLineChart},
      {Msg::kShowQuoteTable, Msg::kShowTrendChart, Msg::kShowKLineChart},
      {Msg::kGoBack, Msg::kGoBack, Msg::kShowTrendChart, Msg::kShowNews, Msg::kShowKLineChart},
  };
  page_.Run(Msg::kShowTrendChart);
  page_.Run(Msg::kShowKLineChart);
  // The period is raised before use, so the rounds take 2, 3, 4 and 5, and a look left over from
  // an earlier round would fail the check.
  for (int period = 1; const std::vector<Msg>& way : ways) {
    Probe(page_.active()).edit().period = ++period;
    Probe(page_.active()).edit().chart_look = period;
    for (const Msg step : way) page_.Run(step);
    const VIEW_ATTR_15& bars = page_.active().attr();
    EXPECT_EQ(bars.type, kKLine);
    EXPECT_EQ(bars.period, period);
    EXPECT_EQ(std::any_cast<int>(bars.chart_look), period);
  }
  page_.Run(Msg::kShowQuoteTable);
  // Opening with explicit attributes takes the period from them, yet `chart_look` still holds a
  // value.
  OpenView(window(), DefaultViewAttr(kKLine));
  EXPECT_EQ(page_.active().attr().period, DefaultViewAttr(kKLine).period);
  EXPECT_TRUE(page_.active().attr().chart_look.has_value());
}

TEST_F(ViewSwitching, GoingBackUsesUpNoMoreThanItShows) {
  ShowTable();
  page_.Run(Msg::kShowTrendChart);
  page_.Run(Msg::kShowKLineChart);
  VIEW_ATTR_15 other = DefaultViewAttr(kTrend);
  other.stock = gold_;
  // A second trend view now stands on top of table, trend and K-lines. Three steps back must show
  // K-lines, the older trend and the table, one record each, with gold passed along throughout.
  window().ReplaceView(page_.active(), other);
  for (const ViewType expected : {kKLine, kTrend, kReport}) {
    const VIEW_ATTR_15& shown = page_.Run(Msg::kGoBack).attr();
    EXPECT_EQ(std::tuple(shown.type, shown.stock), std::tuple(expected, gold_));
  }
}

TEST_F(ViewSwitching, AListTakesOnlyWhatItHasWhateverItsMarket) {
  ShowTable();
  Probe(page_.Run(Msg::kShowKLineChart)).edit().stock = sugar_;
  EXPECT_EQ(page_.Run(Msg::kGoBack).attr().stock, sugar_) << "in another tab";
  // The table does not have this instrument, so it stays on sugar from the step before.
  Probe(page_.Run(Msg::kShowKLineChart)).edit().stock = TestStore::Stock("600000");
  EXPECT_EQ(page_.Run(Msg::kGoBack).attr().stock, sugar_);
}

TEST_F(ViewSwitching, TheHistoryKeepsTheFirstTableAndTheNewestOfEachKind) {
  ShowTable();
  Probe(page_.Run(Msg::kShowKLineChart)).edit().period = 5;
  page_.Run(Msg::kShowNews);
  EXPECT_EQ(page_.Run(Msg::kShowKLineChart).attr().period, 5);
  page_.Run(Msg::kShowQuoteTable);
  page_.Run(Msg::kShowTickChart);
  // Five views were left: table, K-lines, news, K-lines, table. The older K-line record gives way
  // to the newer one, while the first table stays beside the latest.
  EXPECT_THAT(History(), ElementsAre(kReport, kNews, kKLine, kReport));

  // Four records serve the first four steps; the fifth finds none and stays on the table.
  for (ViewType expected : {kReport, kKLine, kNews, kReport, kReport}) {
    EXPECT_EQ(page_.Run(Msg::kGoBack).type(), expected);
  }
}

TEST_F(ViewSwitching, BackWithoutAHistoryLeadsToATableOfTheViewsBlock) {
  VIEW_ATTR_15 attr = DefaultViewAttr(kKLine);
  attr.stock = sugar_;
  attr.current_block = sugar_block_;
  page_.Show(attr);
  const VIEW_ATTR_15& table = page_.Run(Msg::kGoBack).attr();
  EXPECT_EQ(std::tuple(table.type, table.stock, table.current_block),
            std::tuple(kReport, sugar_, sugar_block_));
  // The chart that was left is not recorded when the table is made for want of a history.
  EXPECT_TRUE(History().empty());
}

TEST_F(ViewSwitching, ATrendViewChangesItsModeInPlace) {
  ShowTable();
  TMultiViewChild& trend = page_.Run(Msg::kShowTickChart);
  EXPECT_TRUE(trend.attr().InTickMode());
  // Tick and trend charts share one view type, so the same object must come back with only its
  // mode changed.
  EXPECT_EQ(&page_.Run(Msg::kShowTrendChart), &trend);
  EXPECT_FALSE(trend.attr().InTickMode());
}

TEST_F(ViewSwitching, NoChartOpensOnAnUnknownInstrument) {
  ShowTable().edit().stock = {};
  EXPECT_EQ(page_.Run(Msg::kShowKLineChart).type(), kReport);
}

TEST_F(ViewSwitching, ALinkedChartTakesTheInstrumentInsteadOfTheActivePane) {
  ProbeView& table = ShowTable();
  page_.Run(Msg::kSplitVertically);
  ProbeView& chart = Probe(window().ReplaceView(*window().views()[1], DefaultViewAttr(kKLine)));
  chart.set_linked(true);
  EXPECT_EQ(window().FindViewOfType(kKLine, TMultiViewMain::Among::kLinked), &chart);

  VIEW_ATTR_15 wanted = DefaultViewAttr(kTrend);
  wanted.stock = gold_;
  OpenView(window(), wanted);
  // The linked K-line view gets the instrument as a notice although a trend chart was asked for.
  // The assertion stops the test before an empty list could be indexed.
  ASSERT_EQ(chart.notices.size(), 1u);
  EXPECT_EQ(chart.notices[0].stock, gold_);
  EXPECT_TRUE(table.active());

  // Without a linked chart the active pane opens the view itself, and the frame option decides
  // between tick and trend mode.
  chart.set_linked(false);
  OpenView(window(), wanted);
  EXPECT_EQ(page_.active().attr().stock, gold_);
  EXPECT_EQ(page_.active().attr().InTickMode(), FrameOptions::Current().tick_chart_first);
}

// A table with a linked view of the news, and linked K-lines that have taken the place of minutes.
TEST_F(ViewSwitching, BackFromAViewThatTheUserWasLedToLeadsToTheTableWhereHeWas) {
  FrameOptions::Current().trend_chart_first = false;
  TMultiViewChild& table = ShowTable();
  const auto add_pane = [&](std::initializer_list<ViewType> shown) {
    window().Split(table, Side::kRight);
    TMultiViewChild* view = window().views().back();
    // `ReplaceView` returns the new view, so the pointer has to follow it; for two types the first
    // ends up in that pane's history.
    for (const ViewType type : shown) view = &window().ReplaceView(*view, DefaultViewAttr(type));
    return view;
  };
  TMultiViewChild* news = add_pane({kNews});
  TMultiViewChild* chart = add_pane({kTrend, kKLine});
  chart->set_linked(true);

  const std::function<void()> ways[] = {
      [&] { ShowFoundStock(window(), gold_); },
      [&] {
        for (TMultiViewChild* view : {chart, news, chart}) TurnTo(*view);
      },
      [&] {
        window().Zoom(table, true);
        OpenView(window(), PreferredChartOf(gold_, metal_block_));
      },
  };
  for (const auto& lead : ways) {
    table.Activate();
    lead();
    DrainEvents();
    ASSERT_TRUE(chart->active());
    const bool zoomed = chart->zoomed();
    // The first press returns to the table and the second must stay there.
    for (int presses = 0; presses < 2; ++presses) ASSERT_EQ(&page_.Run(Msg::kGoBack), &table);
    EXPECT_EQ(table.zoomed(), zoomed);
    EXPECT_THAT(window().views(), ElementsAre(&table, news, chart));
  }

  // Activated directly, the chart goes back within its own pane to the trend view first. Only the
  // next press leads to the table, and the pane keeps its trend view.
  chart->Activate();
  EXPECT_EQ(page_.Run(Msg::kGoBack).type(), kTrend) << "he has come there by himself";
  EXPECT_EQ(&page_.Run(Msg::kGoBack), &table);
  EXPECT_EQ(window().views().back()->type(), kTrend);
}

TEST_F(ViewSwitching, AWebPageNeedsItsSettingAndShowsTheTypedAddress) {
  ShowTable();
  page_.Run(Msg::kShowNews);
  page_.Run(Msg::kShowQuoteTable);
  EXPECT_EQ(page_.Run(Msg::kShowWebPage).type(), kReport);

  ConfigureMgr::GetInstance().SetInt(ConfigFile::kSetting, "Option", "EnableCreateWebPage", 1);
  // The script has to be in place before the message runs, since it fills in and accepts the
  // dialog.
  ModalScript script;
  script.OnDialog([](QDialog& dialog) {
    dialog.findChild<TXPEdit*>()->setText("http://127.0.0.1/a");
    dialog.accept();
  });
  EXPECT_EQ(page_.Run(Msg::kShowWebPage).attr().web_address.view(), "http://127.0.0.1/a");
}

TEST_F(ViewSwitching, DefaultsSkipBlocksAndIndicatorsThatDoNotExist) {
  ConfigureMgr& settings = ConfigureMgr::GetInstance();
  settings.SetString(ConfigFile::kSetting, "Parameter", "SysBlocks", "ab gone sugar  metal");
  settings.SetString(ConfigFile::kDefUi, "UI", "MainGraph", "nope, MA");
  // MA is accepted over the main graph but not as a window of its own, so K and RSI make two
  // windows.
  settings.SetString(ConfigFile::kDefUi, "UI", "SubGraph", "MA, RSI,nope");

  const VIEW_ATTR_15 table = DefaultViewAttr(kReport);
  EXPECT_THAT(table.blocks, ElementsAre(sugar_block_, metal_block_));
  EXPECT_EQ(table.stock, sugar_);
  MVCDATA_17 data;
  data.NameUsualFormulas();
  const ChartData& chart = data.chart;
  EXPECT_EQ(chart.windows.count, 2u);
  EXPECT_EQ(chart.windows.indicators[0] + "/" + chart.windows.indicators[1], "K/RSI");
  EXPECT_EQ(chart.overlay_indicators[0].view(), "MA");
}

TEST_F(ViewSwitching, SteppingThroughABlockWrapsAround) {
  EXPECT_EQ(NextStockInBlock(metal_block_, gold_), copper_);
  EXPECT_EQ(PrevStockInBlock(metal_block_, copper_), gold_);
  // An instrument outside the block is returned unchanged.
  EXPECT_EQ(NextStockInBlock(metal_block_, sugar_), sugar_);
}

TEST_F(ViewSwitching, AnInstrumentIsAddedToTheChosenBlockOnce) {
  ProbeView& table = ShowTable();
  page_.block_to_choose = Blocks().AddUserBlock("mine")->id;
  ChooseBlockAndAddStock(table, gold_);
  // The second call still sends a notice, but the reloaded block holds gold once.
  ChooseBlockAndAddStock(table, gold_);
  EXPECT_EQ(table.notices.size(), 2u);
  EXPECT_EQ(table.notices.back().block, page_.block_to_choose);

  Blocks().ReloadAll();
  EXPECT_THAT(Blocks().FindBlockByName("mine")->items, ElementsAre(gold_));
}

}  // namespace
}  // namespace vexa
