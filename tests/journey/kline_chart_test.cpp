// The K-line chart on live data: periods, history, paging and refreshing.
#include <QKeyEvent>
#include <QWindow>

#include "chart/kline/input/kline_periods.h"
#include "chart/kline/paint/kline_dates.h"
#include "core/process_values.h"
#include "journey/kline_journey.h"
#include "marketdata/history/files/history_files.h"
#include "shell/chrome/frame_chrome.h"
#include "shell/chrome/tool_bar.h"
#include "shell/commands/command_executor.h"
#include "support/gui/modal_script.h"
#include "support/marketdata/history_aids.h"
#include "support/shell/menu_user.h"
#include "trend/trend_chart.h"
#include "ui/window/tool_tip.h"
#include "views/pages/page_store.h"

namespace vexa {
namespace {

using sim_stock::kCopper;
using sim_stock::kGold;
using sim_stock::kPingAnBank;
using sim_stock::kRebar;
using testing::Contains;

// Checks the chart against a running simulator: a test opens a chart, pushes prices or changes
// what the simulator and the files hold, waits, and compares the model with the quotes. Waiting
// comes in kinds: WaitForBars needs a last close equal to the simulator's price, WaitForHistory a
// series that painting no longer lengthens, and WaitForReplies only an empty request queue. Older
// bars are put in front of the series, so positions shift while times stay valid. For that reason
// the tests remember a time, or count back from the newest bar as LastAverage does with its second
// argument.
double LastAverage(const TTechForm& chart, int back = 0) {
  // The averages are the formula chained behind the main one, so the main pane must hold a second
  // formula, as K+MA does.
  const CVxIndex2& averages = *chart.model().panes().Head(0).next;
  return averages.lines()[0].GetValue(0, averages.PointCount() - 1 - back);
}

TEST_F(KLineJourney, FromATableToADayChartThatFollowsThePriceInEveryPeriod) {
  ShowFoundStock(terminal_.page(), StoredStock(kCopper));
  DrainEvents();
  // Starts from the table with the instrument selected; F5 has to open its chart.
  Press(Qt::Key_F5);
  ASSERT_TRUE(WaitForBars(kCopper));
  ASSERT_TRUE(terminal_.WaitForStream(kCopper));
  EXPECT_EQ(FormulasOf(chart()), "K+MA VOL MACD");
  EXPECT_GT(bars().size(), 100);
  EXPECT_EQ(int32_t{bars().back().high}, simulator_.Quote(kCopper).high);

  for (const KLinePeriod& item : kKLinePeriods) {
    SCOPED_TRACE(item.caption);
    // Only these two periods ask for a number, and get 7. The others must bring up no dialog and
    // so have no handler.
    const bool asks = item.period == ChartCycle::kAnyDays || item.period == ChartCycle::kAnyMinutes;
    std::function<void(QDialog&)> answer = [](QDialog& dialog) {
      ShowActive(dialog);
      TypeText("7");
      PressKey(Qt::Key_Return);
    };
    ChooseFromMainMenu(terminal_.frame(), {"分析", "分析周期", item.caption},
                       asks ? answer : nullptr);
    EXPECT_EQ(model().data().period(), MapCycleToAgentKind(item.period, 7));
    // A new price in each period: WaitForBars returns only when the last bar of that period closes
    // at it.
    simulator_.PushPrice(kCopper, simulator_.Quote(kCopper).last + 10, 1);
    ASSERT_TRUE(WaitForBars(kCopper));
    EXPECT_TRUE(terminal_.frame().chrome().tool_bar().PeriodButton(item.period).Down());
  }
  // The loop has ended on the free number of minutes, so that entry has the star. Only its
  // beginning is compared, as the caption goes on.
  EXPECT_THAT(
      ShownCaptions(terminal_.frame(), {"分析", "分析周期"}),
      Contains(testing::Truly([](const QString& each) { return each.startsWith("*任意分"); })));
}

TEST_F(KLineJourney, TradesAtOnePriceAddVolumeAndBarsAndAnIdleChartRests) {
  ASSERT_TRUE(Open(kCopper, ChartCycle::kMinute1));
  ASSERT_TRUE(terminal_.WaitForStream(kCopper));
  // Without this, late history could lengthen the series and be taken for the new bar.
  ASSERT_TRUE(WaitForHistory());
  const size_t count = bars().size();
  // A minute later, so the trade opens a bar of its own at position count, with its 8 as the whole
  // volume.
  simulator_.AdvanceClock(std::chrono::minutes(1));
  simulator_.PushPrice(kCopper, simulator_.Quote(kCopper).last, 8);
  // The price has not changed, so WaitForBars would be content before the trade arrives. The
  // stored quote is waited for instead.
  ASSERT_TRUE(WaitUntil([&] { return StoreHasQuote(simulator_, kCopper); }));
  ASSERT_TRUE(WaitForReplies());
  terminal_.PassSeconds(1);
  ASSERT_EQ(bars().size(), count + 1);
  EXPECT_EQ(model().panes().Head(1).lines()[0].GetValue(0, count), 8);

  // Paints what is still due, so that the count afterwards can only rise through needless
  // rendering.
  chart().grab();
  const int renders = chart().render_count();
  terminal_.PassSeconds(3);
  chart().grab();
  EXPECT_EQ(chart().render_count(), renders);

  model().viewport().SetZoomLevel(0);
  std::optional<int> today;
  ASSERT_TRUE(WaitUntil([&] {
    model().data().RequestOlderBars();
    DrainEvents();
    today = FirstPositionOfToday(model());
    return today.has_value();
  }));
  // The trading day of 11 March begins with the night session on the evening before, so its first
  // minute is 21:01 on 10 March.
  EXPECT_EQ(model().data().time_axis()[*today], PackedDateTime(2026, 3, 10, 21, 1));
}

TEST_F(KLineJourney, ANewlyOpenedChartIsFullAndHasTheFiguresOfTheWholeHistory) {
  // Gathers the value of each line of each formula at one bar. The bar is found by its time, since
  // its position changes with each page of older bars.
  const auto figures_at = [&](PackedDateTime time) {
    std::vector<double> figures;
    for (const CVxIndex2* index : model().panes().All()) {
      for (const CVxIndexLine& line : index->lines()) {
        figures.push_back(line.Series(0)[FirstBarFrom(bars(), time)]);
      }
    }
    return figures;
  };
  for (const ChartCycle period : {ChartCycle::kWeek, ChartCycle::kDay, ChartCycle::kMinute240}) {
    SCOPED_TRACE(static_cast<int>(period));
    ASSERT_TRUE(Open(kPingAnBank, period));
    ASSERT_TRUE(WaitForHistory());
    // Bars must lie to the left of the first visible one, or the chart would have nothing to
    // compute its averages from.
    ASSERT_GT(model().viewport().FirstVisibleBar(), 0);
    const PackedDateTime first = model().data().time_axis()[model().viewport().FirstVisibleBar()];
    const std::vector<double> figures = figures_at(first);
    // Ten more pages must not alter the figures at that bar. An exponential average depends on all
    // earlier bars, if ever more faintly, hence the tolerance instead of equality.
    for (int page = 0; page < 10; ++page) {
      model().data().RequestOlderBars();
      ASSERT_TRUE(WaitForReplies());
    }
    EXPECT_THAT(figures, testing::Pointwise(testing::DoubleNear(1e-4), figures_at(first)));
  }
}

TEST_F(KLineJourney, ScrollingLeftFetchesOlderBars) {
  ASSERT_TRUE(Open(kCopper, ChartCycle::kMinute5));
  // More than three screens are needed, so that half a screen to the left does not reach the
  // start.
  ASSERT_TRUE(WaitUntil([&] {
    model().data().RequestOlderBars();
    DrainEvents();
    return model().data().position_count() > 3 * model().viewport().SlotCount();
  }));
  ASSERT_TRUE(WaitForReplies());
  const PackedDateTime oldest = bars().front().time;
  const int first = model().viewport().FirstVisibleBar();
  // Shift+Left goes back by half the slots of the screen.
  Press(Qt::Key_Left, Qt::ShiftModifier);
  EXPECT_EQ(model().viewport().FirstVisibleBar(), first - model().viewport().SlotCount() / 2);

  const QPoint on_dates = model().layout().Dates().Center();
  PressMouse(chart().surface(), on_dates);
  // Dragging the dates to the left brings newer bars in. 62 pixels come to 10 bars, so a bar takes
  // about six here.
  MoveMouse(chart().surface(), on_dates - QPoint(62, 0));
  ReleaseMouse(chart().surface(), on_dates - QPoint(62, 0));
  EXPECT_EQ(model().viewport().FirstVisibleBar(), first - model().viewport().SlotCount() / 2 + 10);

  const auto first_shown = [&] {
    return model().data().time_axis()[model().viewport().FirstVisibleBar()];
  };
  // Older bars may come while it still scrolls.
  while (first_shown().value() > oldest.value()) PressKey(Qt::Key_Left, Qt::ControlModifier);
  const PackedDateTime reached = first_shown();
  // The older bars have pushed up the positions by now. The formulas must cover them, and the view
  // must still begin at the time it had reached.
  ASSERT_TRUE(WaitUntil([&] { return bars().front().time.value() < oldest.value(); }));
  EXPECT_EQ(model().panes().Head(2).PointCount(), bars().size());
  EXPECT_EQ(first_shown(), reached);
}

TEST_F(KLineJourney, AFullSeriesSlidesWithItsIndicators) {
  constexpr int kRoom = 40;
  const IntSetting most_bars{ConfigFile::kSetting, "Parameter", "MaxDataRecords", 0};
  // The limit must be stored and loaded before the chart opens, which then fills up to exactly 40
  // bars.
  ASSERT_TRUE(most_bars.Set(kRoom));
  LoadMaxDataRecords();
  ASSERT_TRUE(Open(kCopper, ChartCycle::kMinute1));
  ASSERT_TRUE(terminal_.WaitForStream(kCopper));
  ASSERT_EQ(bars().size(), kRoom);
  const PackedDateTime second = bars()[1].time;
  const double average = LastAverage(chart());

  // The new minute needs a place in a full series: the oldest bar drops out, the second becomes
  // the first, and the count stays at 40.
  simulator_.AdvanceClock(std::chrono::minutes(1));
  simulator_.PushPrice(kCopper, simulator_.Quote(kCopper).last + 500, 8);
  ASSERT_TRUE(WaitForBars(kCopper));
  EXPECT_EQ(model().data().position_count(), kRoom);
  EXPECT_EQ(model().data().time_axis().front(), second);
  // The bar that was last is now one back and must keep its average. A formula that had not slid
  // with the bars would show a neighbour's value.
  EXPECT_DOUBLE_EQ(LastAverage(chart(), 1), average);
  EXPECT_EQ(model().panes().Head(1).lines()[0].GetValue(0, kRoom - 1), 8);
}

TEST_F(KLineJourney, AHeldPagingKeyLoadsOnlyWhereItIsLetGo) {
  ASSERT_TRUE(Open(kCopper));
  const auto send = [&](QEvent::Type type, bool repeated) {
    // Built by hand, as the test has to set the repeat flag of each event.
    QKeyEvent event(type, Qt::Key_PageDown, Qt::NoModifier, {}, repeated);
    QCoreApplication::sendEvent(terminal_.frame().windowHandle(), &event);
    DrainEvents();
  };
  // A held key arrives as pairs of release and press marked as repeats. Such a release must not
  // count as letting go.
  send(QEvent::KeyPress, false);
  send(QEvent::KeyRelease, true);
  send(QEvent::KeyPress, true);
  // The chart has already moved on to another instrument, but the data agents still serve copper
  // until the real release.
  const STKPTR reached = chart().attr().stock;
  EXPECT_NE(reached, StoredStock(kCopper));
  EXPECT_THAT(CDataAgent::InstrumentsInUse(), testing::Each(StoredStock(kCopper)));

  send(QEvent::KeyRelease, false);
  EXPECT_THAT(CDataAgent::InstrumentsInUse(), testing::Each(reached));
  EXPECT_TRUE(WaitUntil([&] { return model().data().stock() == reached && bars().size() > 1; }));
}

TEST_F(KLineJourney, TheWheelPagesAndEnterOpensTheDayAtTheCrossHair) {
  ASSERT_TRUE(Open(kCopper));
  const auto turn_wheel = [&](int delta) {
    TurnWheelOver(chart().surface(), delta);
    DrainEvents();
  };
  // 120 is one notch of the wheel: down goes to the next instrument, up comes back.
  turn_wheel(-120);
  EXPECT_NE(model().data().stock(), StoredStock(kCopper));
  turn_wheel(120);
  ASSERT_TRUE(WaitForBars(kCopper));

  Press(Qt::Key_Up);
  EXPECT_EQ(model().viewport().zoom_level(), 17);
  // The fourth bar from the end, so that Enter cannot pass by simply opening the newest day.
  const int position = model().data().position_count() - 4;
  DoubleClick(chart().surface(), QPoint(model().XOf(position), 100));
  EXPECT_EQ(chart().chart_cursor().CursorBar(model()), position);
  const DateTimeFields day = DateTimeFields::FromPacked(bars()[position].time);
  Press(Qt::Key_Return);
  EXPECT_EQ(dynamic_cast<TRendForm&>(terminal_.active_view()).days().range().last, day);
}

TEST_F(KLineJourney, TwoChartsOfOneShareKeepTheirOwnAdjustment) {
  ASSERT_TRUE(Open(kPingAnBank));
  // Kept for the upper chart, as chart() means the lower one from the next line on.
  TTechForm& plain = chart();
  ASSERT_TRUE(OpenBelow(kPingAnBank));
  ASSERT_FALSE(model().data().weights().empty());
  // Reaches the active, lower chart only.
  Press(Qt::Key_V, Qt::ControlModifier);
  // Counted back from the newest bar this gives position 4, the first with a full average of five:
  // with 100 bars, 95 back from position 99.
  const int oldest = static_cast<int>(bars().size()) - 5;
  const double plain_then = LastAverage(plain, oldest);
  const double adjusted_then = LastAverage(chart(), oldest);
  // Forward adjustment leaves the newest prices alone and lowers those before an ex-rights day.
  EXPECT_LT(adjusted_then, plain_then);

  ASSERT_TRUE(terminal_.WaitForStream(kPingAnBank));
  const double before = LastAverage(plain);
  const IDS& name = *model().data().record();
  simulator_.PushPrice(kPingAnBank, simulator_.Quote(kPingAnBank).last + 50, 100);
  ASSERT_TRUE(WaitForBars(kPingAnBank));
  // Only the last of the five closes has risen, so the average gains a fifth of the 50, converted
  // to a price. The old averages of both charts stay exactly as they were.
  EXPECT_NEAR(LastAverage(plain), before + name.ToPrice(50) / 5, 1e-9);
  EXPECT_EQ(LastAverage(plain, oldest), plain_then);
  EXPECT_EQ(LastAverage(chart(), oldest), adjusted_then);

  // Walks back from the newest bar to the nearest one with an ex-rights day. It needs such a bar
  // in the loaded series, as nothing else ends the loop.
  const auto axis = model().data().time_axis();
  int marked = model().data().position_count() - 1;
  while (!model().data().weights().HasWeightInRange(RangeOfPositions(axis, marked, marked, true))) {
    --marked;
  }
  model().viewport().Reveal(marked);
  // The mark is hit just above the lower edge of the main plot.
  MoveMouse(chart().surface(), QPoint(model().XOf(marked), model().layout().Plot(0).bottom - 2));
  const EToolTip* tip = nullptr;
  ASSERT_TRUE(WaitUntil([&] {
    for (const EToolTip* each : terminal_.frame().findChildren<EToolTip*>()) {
      if (each->isVisible()) tip = each;
    }
    return tip != nullptr;
  }));
  EXPECT_TRUE(tip->lines().front().startsWith("除权日"));
}

TEST_F(KLineJourney, EachOfTheTwoChartsOfAPaneComesBackAsItWasLeft) {
  ASSERT_TRUE(Open(kPingAnBank, ChartCycle::kWeek));
  Press(Qt::Key_V, Qt::ControlModifier);
  Press(Qt::Key_Up);
  // Scrolls away from the newest bar, so that the weekly chart has a place of its own to come back
  // to.
  Press(Qt::Key_Left, Qt::ControlModifier);
  const int zoom = model().viewport().zoom_level();
  const int first = model().viewport().FirstVisibleBar();
  ASSERT_GT(model().data().position_count() - 1, model().viewport().LastVisibleBar());
  const auto expect_bars = [&](ChartCycle period) {
    ASSERT_EQ(terminal_.active_view().type(), ViewType::kKLine);
    EXPECT_EQ(model().data().cycle().cycle, period);
    EXPECT_EQ(model().data().ex_rights(), ExRights::kForward);
    EXPECT_EQ(model().viewport().zoom_level(), zoom);
    // A chart which follows the newest bar has no place. Zoom and adjustment carry over to another
    // period, but the place belongs to the weeks alone.
    const bool is_place =
        !model().viewport().following() && model().viewport().FirstVisibleBar() == first;
    EXPECT_EQ(is_place, period == ChartCycle::kWeek);
  };
  const auto expect_days = [&](int count) {
    const auto* trend = dynamic_cast<TRendForm*>(&terminal_.active_view());
    ASSERT_TRUE(trend);
    EXPECT_EQ(trend->days().range().days, count);
  };
  Press(Qt::Key_F5);
  // Two presses of Down go from one day to three, which tells the kept trend chart from a new one.
  for (int presses = 0; presses < 2; ++presses) Press(Qt::Key_Down);
  // Each round starts and ends on the trend chart. Both ways in and both ways back are tried, and
  // either chart must be as it was left.
  for (const Qt::Key there : {Qt::Key_F5, Qt::Key_Return}) {
    SCOPED_TRACE(there);
    Press(there);
    expect_bars(ChartCycle::kWeek);
    for (const Qt::Key back : {Qt::Key_F5, Qt::Key_Escape}) {
      SCOPED_TRACE(back);
      Press(back);
      expect_days(3);
      Press(Qt::Key_F5);
      expect_bars(ChartCycle::kWeek);
    }
    Press(Qt::Key_F5);
  }
  terminal_.frame().commands().ExecuteCommand(Command::kMonth);
  DrainEvents();
  expect_bars(ChartCycle::kMonth);

  // SavePage is not called: going to the shipped page has to save this one under its path, for the
  // second step to bring it back.
  terminal_.page().set_path(UserPagePath(0));
  for (const Path& page : {SystemPagePath(1), UserPagePath(0)}) {
    ASSERT_TRUE(OpenPage(terminal_.page(), page));
    DrainEvents();
  }
  expect_bars(ChartCycle::kMonth);
}

TEST_F(KLineJourney, ARefreshFetchesTheBarsAgainThoughAnotherChartHoldsThem) {
  ASSERT_TRUE(Open(kCopper));
  TTechForm& other = chart();
  ASSERT_TRUE(OpenBelow(kCopper) && WaitForReplies());
  const std::vector<ShownBar> served = Shown(bars());
  // Puts a single bar in the file and has it loaded, so that the chart shrinks to two bars and the
  // refresh has something to restore.
  WriteBars(StoredStock(kCopper), KLineFileType::kDay, {{{2026, 3, 10}, 1, 3, 1, 2, 5}});
  CDataAgent::ReloadInstrument(StoredStock(kCopper));
  ASSERT_TRUE(WaitUntil([&] { return bars().size() == 2; }));

  terminal_.frame().commands().ExecuteCommand(Command::kRefreshData);
  ASSERT_TRUE(WaitUntil([&] { return Shown(bars()) == served; }));
  // The other chart shows the same instrument and must get the fetched bars too.
  EXPECT_TRUE(WaitUntil([&] { return Shown(other.model().data().bars()) == served; }));
}

TEST_F(KLineJourney, ANewNameTableMovesOrDropsItsInstruments) {
  ASSERT_TRUE(Open(kGold));
  chart().commands().ToggleOverlay(StoredStock(kCopper));
  chart().commands().ToggleOverlay(StoredStock(kRebar));
  // Scrolled away on purpose, since a chart which follows the newest bar could not show a lost
  // place.
  Press(Qt::Key_Left, Qt::ControlModifier);
  simulator_.RemoveInstrument(kCopper);
  ASSERT_TRUE(FetchNameTable());
  ASSERT_TRUE(WaitForBars(kGold));
  EXPECT_FALSE(model().viewport().following()) << "it stays where the user has scrolled to";
  ASSERT_EQ(model().overlays().size(), 1);
  // The stock is looked up afresh, as the new table may have moved it. The overlay and its agent
  // have to agree on it.
  EXPECT_EQ(model().overlays()[0].stock, StoredStock(kRebar));
  EXPECT_EQ(model().overlays()[0].series.agent()->stock(), StoredStock(kRebar));

  // This time the chart's own instrument goes. The chart is left with no positions and must still
  // paint.
  simulator_.RemoveInstrument(kGold);
  ASSERT_TRUE(FetchNameTable());
  chart().grab();
  EXPECT_EQ(model().data().position_count(), 0);
}

}  // namespace
}  // namespace vexa
