/*
 * Drives the candle chart on a test page by keys, clicks, commands and notices, and reads the
 * outcome from its model, legends, grids and painted window. A test writes bars to the history
 * files, opens the chart on them, acts and compares. Bars or events written while the chart is
 * open have to be announced, by the data agent or a notice, and queued messages drained before the
 * result is checked. Where a test sets up a history server, the chart's requests for bars are
 * recorded there and counted.
 */
#include "chart/kline/kline_chart.h"

#include <QScreen>

#include "chart/kline/bar_list.h"
#include "chart/kline/paint/kline_dates.h"
#include "chart/kline/paint/kline_floating.h"
#include "chart/kline/paint/kline_legends.h"
#include "drawing/control/drawn_lines.h"
#include "indicator/dialogs/formula_dialogs.h"
#include "marketdata/calendar/display_zone.h"
#include "support/calc/calc_scope.h"
#include "support/gui/modal_script.h"
#include "support/marketdata/history_aids.h"
#include "support/marketdata/test_store.h"
#include "support/platform/scripted_prompts.h"
#include "support/platform/waiting.h"
#include "support/printers.h"
#include "support/ui/controls.h"
#include "support/ui/user.h"
#include "support/views/test_page.h"
#include "ui/controls/edits/xp_edit.h"
#include "views/view_paint.h"
#include "views/view_settings.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// On bars that the test writes, with no server.
class KLineChart : public testing::Test {
 protected:
  KLineChart() { ZqCalc_Init(); }

  static ViewFactory Factory() {
    ViewFactory factory;
    factory.Register<TTechForm>(ViewType::kKLine);
    return factory;
  }

  // One for each day from 1 September on; a close of 0 leaves its day out.
  static void WriteCloses(STKPTR stock, const std::vector<int>& closes) {
    std::vector<ShownBar> bars;
    PackedDateTime day(2025, 9, 1);
    for (const int close : closes) {
      // The other prices follow from the close: the open is 10 below it, the high 20 above and the
      // low 20 below. Volume is 100 and open interest 50 throughout.
      if (close != 0) bars.push_back({day, close - 10, close + 20, close - 20, close, 100, 50});
      // The day moves on for a left-out close too, and weekends are not skipped, so an index in
      // the list is a number of days after 1 September: {1000, 0, 1200} gives bars on the 1st and
      // the 3rd.
      day = PackedDateNextDay(day);
    }
    WriteBars(stock, KLineFileType::kDay, bars);
  }

  static std::vector<int> Rising(int count, int from, int step) {
    std::vector<int> closes;
    for (int i = 0; i < count; ++i) closes.push_back(from + i * step);
    return closes;
  }

  // Opens the chart on 010101. The length counts the days or minutes in a bar of the kAny periods.
  // The focus is needed for the key presses that follow, and the grab paints the chart once so
  // that its layout exists.
  TTechForm& Open(ChartCycle period = ChartCycle::kDay, int length = 1) {
    VIEW_ATTR_15 attr = DefaultViewAttr(ViewType::kKLine);
    attr.stock = copper_;
    attr.period = static_cast<uint8_t>(period);
    attr.first_row_or_multiplier = length;
    page_.Show(attr).setFocus();
    chart().grab();
    return chart();
  }

  TTechForm& chart() { return static_cast<TTechForm&>(page_.active()); }
  KLineModel& model() { return chart().model(); }

  void Key(Qt::Key key, Qt::KeyboardModifiers modifiers = Qt::NoModifier) {
    // Whatever the key left in the queue is handled before the grab, so a test sees the chart
    // settled and painted.
    PressKey(key, modifiers);
    DrainEvents();
    chart().grab();
  }

  void Pick(Command command, const PickedStock& picked) {
    // Has to be set first, as the command asks the page for its stock.
    page_.stock_to_pick = picked;
    chart().RunCommand(command);
    chart().grab();
    DrainEvents();
  }

  // Joins the trimmed runs of all entries of a pane with bars between them. Without a position,
  // the legend gives the latest values.
  std::string Legend(int pane, std::optional<int> position = {}) {
    QStringList texts;
    for (const LegendEntry& entry : LegendOf(model(), pane, position)) {
      for (const TextRun& run : entry.runs) texts << run.text.trimmed();
    }
    return texts.join('|').toStdString();
  }

  QStringList DataWindowAt(int position) {
    const DataWindow window = DataWindowOf(model().data(), position);
    // The heading comes first, so the value of row n stands at n + 1.
    QStringList texts{window.heading};
    for (const DataWindow::Row& row : window.rows) texts << row.value;
    return texts;
  }

  TestStore store_{CoreHome::Content::kShipped};
  CalcScope registries_;
  ScriptedPrompts prompts_;
  TestPage page_{Factory()};
  // Both are looked up in the store, which must therefore be declared above them.
  const STKPTR copper_ = store_.Stock("010101");
  const STKPTR other_ = store_.Stock("010102");
};

TEST_F(KLineChart, WritesLegendsAndTheDataWindowOfABar) {
  WriteCloses(copper_, Rising(5, 1000, 100));
  Open();
  EXPECT_EQ(KLineTitle(model().data()), "沪铜2701(CU2701)<日线>");
  // Five closes from 1000 to 1400 average 1200. The longer averages have too few bars and show
  // dashes.
  EXPECT_EQ(Legend(0, 4), "K|MA5:1200|MA10:---|MA20:---|MA60:---");
  EXPECT_THAT(Legend(2, 0), testing::StartsWith("MACD(12,26,9)|DIFF:0.0000|"));
  EXPECT_EQ(PositionDateText(model().data(), 1), "2025-09-02(二)");
  // The second close is 1100, so the open is 1090, the high 1120 and the low 1080; the change is
  // 100 on the close of 1000 before it.
  EXPECT_THAT(DataWindowAt(1), ElementsAre("20250902", "1090", "1120", "1080", "1100", "100", "50",
                                           "+100", "+10.00%", "0"));
  // The first bar has no close before it, so neither the change nor its percentage can be given.
  EXPECT_THAT(DataWindowAt(0).mid(7, 2), ElementsAre("------", "------"));
  // Position 5 is one past the last bar; even the heading turns to dashes.
  EXPECT_THAT(DataWindowAt(5), testing::Each("------"));
}

TEST_F(KLineChart, ListsTurnoverInTensOfThousandsWhereverItsTitleSaysSo) {
  const STKPTR euro = store_.Stock("EURUSD");
  const KLineBar day{
      .time = {2026, 10, 12}, .close = 1, .volume = 1, .open_interest = 7, .amount = 123456};
  // Written as a whole record so that the amount can be set. 123456 in tens of thousands is
  // 12.3456, shown as 12.35.
  ASSERT_TRUE(FileOf(euro, KLineFileType::kDay).WriteFrom(0, ByteView::Of(day)));
  Open();
  // The chart opens on copper, and the notice moves it to the pair.
  chart().Notify({.code = NoticeCode::kShowStock, .stock = euro});
  const KLineBarList list(model().data(), chart());
  EXPECT_EQ(list.CellAt(6, 0).text + ' ' + list.CellAt(6, 1).text, "成交额(万) 12.35");
}

TEST_F(KLineChart, KeepsADaysDateInEveryZone) {
  WriteCloses(copper_, Rising(40, 1000, 1));
  CReferMgr& zones = CReferMgr::GetInstance();
  const PackedDateTime midnight(2025, 9, 1);
  // Looks for a display zone in which midnight of 1 September falls earlier, on 31 August. A day
  // that was wrongly converted would then show the wrong date. The assertion ends the search if no
  // zone is left to try.
  for (int i = 0; zones.ExchangeToDisplay(copper_.market, midnight) >= midnight; ++i) {
    ASSERT_LT(i, zones.GetReferCount());
    zones.SelectReference(i);
  }
  Open();
  const std::vector<DateLabel> labels = DateLabelsOf(model(), Font());
  ASSERT_EQ(labels.size(), 2);
  // Forty days from 1 September run to 10 October. The first label has the year, the second just
  // the month, centred on 1 October, which is position 30.
  EXPECT_EQ(labels[0].text + ' ' + labels[1].text, "202509 10");
  EXPECT_EQ(labels[1].left + Font().Width("10") / 2, model().XOf(30));

  // The dialog is modal, so its handler has to be in place before the command opens it.
  ModalScript script;
  script.OnDialog([](QDialog& dialog) {
    EXPECT_EQ(Find<TXPEdit>(dialog, "XPEdit1").text(), "2025-09-01");
    EXPECT_EQ(Find<TXPEdit>(dialog, "XPEdit2").text(), "2025-10-10");
  });
  chart().commands().Run(KLineAction::kZoneStatistics);
}

TEST_F(KLineChart, TheKeysCrossHairLiesOnTheCloseAndReadsIt) {
  WriteCloses(copper_, Rising(30, 1000, 2));
  Open();
  for (const bool reversed : {false, true}) {
    if (reversed) chart().RunCommand(Command::kReverseAxis);
    Key(Qt::Key_Left);
    // Counted after the first key, which brings up the cross hair. Moving it from there must not
    // render the chart again.
    const int renders = chart().render_count();
    Key(Qt::Key_Left);
    Key(Qt::Key_Left);
    EXPECT_EQ(chart().render_count(), renders);
    const KLineCursor& cursor = chart().chart_cursor();
    // Three keys lead from the last bar, 29, over 28 to 27, whose close is 1000 + 27 * 2 = 1054.
    ASSERT_EQ(cursor.CursorBar(model()), 27);
    EXPECT_EQ(CrossValueText(model(), cursor.point->y()), "1054");
    // The closes rise, so a late bar lies in the upper half of the plot, and in the lower half
    // once the axis is reversed.
    EXPECT_EQ(cursor.point->y() > model().layout().Plot(0).Center().y(), reversed);
    // Takes the cross hair away, so that the second round also starts from the last bar.
    Key(Qt::Key_Escape);
    EXPECT_FALSE(cursor.cross_hair);
  }
}

TEST_F(KLineChart, TheCursorMovesWithEveryKeyAtEveryZoomAndScrollsAtTheEdge) {
  WriteCloses(copper_, Rising(400, 1000, 1));
  Open();
  for (int zoom = 0; zoom <= KLineViewport::kMaxZoomLevel; zoom += 3) {
    model().viewport().SetZoomLevel(zoom);
    // The first key brings up the cursor, and Home then puts it on the first visible bar.
    Key(Qt::Key_Left);
    Key(Qt::Key_Home);
    const int first = model().viewport().FirstVisibleBar();
    int position = first;
    for (int i = 0; i < 4; ++i) {
      PressKey(Qt::Key_Right);
      const int next = chart().chart_cursor().CursorBar(model()).value_or(-1);
      // The exchange stores the new position and yields the old one, so this is the length of one
      // step. A step of 0 would mean a key without effect.
      EXPECT_THAT(next - std::exchange(position, next), testing::AnyOf(1, 2)) << zoom;
    }
    Key(Qt::Key_Home);
    Key(Qt::Key_Left);
    // A key to the left on the first visible bar scrolls by one, unless bar 0 is already there.
    EXPECT_EQ(model().viewport().FirstVisibleBar(), std::max(first - 1, 0)) << zoom;
    // Goes back to the newest bars, so that the next zoom level starts from the same place.
    Key(Qt::Key_End, Qt::ControlModifier);
    EXPECT_TRUE(model().viewport().following());
  }
}

TEST_F(KLineChart, ThePointerLeavesNoTraceOnTheScreen) {
  WriteCloses(copper_, Rising(200, 1000, 7));
  Open();
  QWidget& window = page_.window();
  DoubleClick(chart().surface(), QPoint(300, 100));
  for (const QPoint at : {QPoint(200, 150), QPoint(650, 400), QPoint(400, 8), QPoint(100, 500)}) {
    MoveMouse(chart().surface(), at);
    DrainEvents();
    // The screen holds what successive partial updates have left, while grabbing the window paints
    // it afresh. Any difference is something that an update forgot to wipe out. Both are brought
    // to one format, since images of different formats do not compare equal.
    const QImage shown = window.screen()->grabWindow(window.winId()).toImage();
    EXPECT_TRUE(shown.convertedTo(QImage::Format_RGB32) ==
                window.grab().toImage().convertedTo(QImage::Format_RGB32))
        << at.x();
  }
}

TEST_F(KLineChart, AnOverlayAddsItsDaysAndIsHitOnItsOwnScale) {
  WriteCloses(copper_, {1000, 0, 1200, 1300});
  WriteCloses(other_, {9000, 8000, 0, 6000, 5000});
  Open();
  Pick(Command::kOverlay, {.stock = other_, .relative_axis = true});
  // One has bars on the 1st, 3rd and 4th, the other on the 1st, 2nd, 4th and 5th. Together that
  // makes five days.
  EXPECT_EQ(model().data().position_count(), 5);
  EXPECT_EQ(Legend(0, 0), "K  叠加|沪铜2702|价差:|-8000");
  // On the 2nd there is no copper bar, and without both prices there is no spread.
  EXPECT_THAT(Legend(0, 1), testing::EndsWith("---"));
  // On the 5th copper has no bar either, so its last close of 1300 is set against 5000.
  EXPECT_THAT(Legend(0), testing::EndsWith("|-3700")) << "the last of each";
  EXPECT_THAT(Legend(1), HasSubstr(":100"));
  // On a relative axis the main scale stays with copper, whose highest price is 1320, and does not
  // stretch to the 9020 of the overlay.
  EXPECT_LT(model().PlotOf(0).range.max, 2000);
  EXPECT_FALSE(chart().commands().IsAvailable(KLineAction::kZoneStatistics));

  // The row comes from the overlay's own scale; on the main one 8000 would lie outside the plot.
  // Day 1 has a bar of the overlay alone, so the click can hit nothing else.
  const int y = model().PlotOf(model().overlays()[0]).Scale().Y(8000);
  Click(chart().surface(), QPoint(model().XOf(1), y));
  ASSERT_TRUE(model().FindSelected());
  EXPECT_EQ(model().FindSelected()->overlay, other_);

  chart().commands().Run(KLineAction::kAbsoluteAxis);
  chart().grab();
  EXPECT_GT(model().PlotOf(0).range.max, 9000);
  EXPECT_EQ(model().PlotOf(model().overlays()[0]).range, model().PlotOf(0).range);

  // The click left the overlay selected, so Delete removes it. The days that it added and its data
  // agent must go with it.
  Key(Qt::Key_Delete);
  EXPECT_EQ(model().data().position_count(), 3);
  EXPECT_THAT(CDataAgent::InstrumentsInUse(), testing::Each(copper_));
}

// Both pay ten shares for ten, which halves the price, on the second day and on the third.
TEST_F(KLineChart, SharesAreComparedOnOneLevelEachByItsOwnEvents) {
  constexpr uint32_t kTenShares = 10 * WeightRecord::kRatioScale;
  const STKPTR share = store_.Stock("600000"), other = store_.Stock("600519");
  const auto pays_on = [](STKPTR stock, int day) {
    const WeightRecord event{.date = {2025, 9, day}, .bonus_shares = kTenShares};
    ASSERT_TRUE(FileOf(stock, HistoryFileKind::kWeights).WriteFrom(0, ByteView::Of(event)));
  };
  WriteCloses(share, {2000, 1000, 1000});
  WriteCloses(other, {4000, 4000, 2000});
  pays_on(share, 2);
  Open();
  chart().Notify({.code = NoticeCode::kShowStock, .stock = share});
  // The overlay goes on before its own event is known, so the notice below has to reach a stock
  // that is not the chart's main one.
  Pick(Command::kOverlay, {.stock = other});
  pays_on(other, 3);
  chart().Notify({.code = NoticeCode::kWeightsArrived, .stock = other});

  const struct {
    KLineAction action;
    // Prices are 20, 10, 10 against 40, 40, 20. Forward halves what lies before each event, giving
    // 10 against 20 on every day; backward doubles what follows, giving 20 against 40. Unadjusted,
    // the second day has 10 - 40 = -30, as just one of the two has been split.
    std::vector<double> spreads;
  } cases[] = {{KLineAction::kForwardAdjust, {-10, -10, -10}},
               {KLineAction::kBackwardAdjust, {-20, -20, -20}},
               {KLineAction::kNoExRights, {-20, -30, -10}}};
  for (const auto& [action, spreads] : cases) {
    chart().commands().Run(action);
    for (int day = 0; day < 3; ++day) {
      EXPECT_THAT(Legend(0, day),
                  testing::EndsWith(QString::number(spreads[day], 'f', 2).toStdString()));
    }
  }
  // The comparison is computed as a series of its own, and must be worked out again on each change
  // of adjustment.
  Pick(Command::kArbitrage, {.stock = other, .price = PickedStock::Price::kClose});
  for (const auto& [action, spreads] : cases) {
    chart().commands().Run(action);
    EXPECT_THAT(model().panes().Head(0).lines()[0].Series(0), testing::ElementsAreArray(spreads));
  }
}

TEST_F(KLineChart, AnOverlayWithMoreBarsLeavesWhatIsShownInSight) {
  std::vector<int> closes = Rising(900, 1000, 1);
  WriteCloses(other_, closes);
  // Leaves copper with the odd days, 450 of 900, so the overlay doubles the number of positions.
  for (size_t day = 0; day < closes.size(); day += 2) closes[day] = 0;
  WriteCloses(copper_, closes);
  Open();
  Pick(Command::kOverlay, {.stock = other_});
  // The view showed the newest bar and must still do so, although that bar's position has moved
  // from 449 to 899.
  EXPECT_EQ(model().viewport().LastVisibleBar(), model().data().position_count() - 1);

  const auto first_date = [this] {
    return model().data().time_axis()[model().viewport().FirstVisibleBar()];
  };
  model().viewport().ScrollTo(101);
  // Positions change when the overlay's days go, so the view is compared by date. An odd day such
  // as 101 has a copper bar and survives the removal.
  const PackedDateTime date = first_date();
  model().RemoveOverlays();
  EXPECT_EQ(first_date(), date);
}

TEST_F(KLineChart, OlderBarsLeaveTheFirstShownDateInItsPlace) {
  const std::vector<int> closes = Rising(900, 1000, 1);
  // Rewrites the file without its first days and announces it, as if a server had sent longer
  // history: the smaller the number missing, the further back the bars reach.
  const auto receive = [&](size_t missing) {
    std::vector<int> held = closes;
    std::fill_n(held.begin(), missing, 0);
    WriteCloses(copper_, held);
    CDataAgent::OnHistoryArrived({copper_, {AgentKind::kDays, 1}});
    DrainEvents();
    chart().grab();
  };
  WriteCloses(copper_, {1000});
  Open();
  receive(400);
  // Holds the view on the oldest bar instead of letting it follow the newest.
  model().viewport().PinAt(0);
  const auto first_shown = [&] {
    return model().data().time_axis()[model().viewport().FirstVisibleBar()];
  };
  const PackedDateTime first = first_shown();
  receive(300);
  EXPECT_EQ(first_shown(), first);
  // A hundred older bars came in front, so the same date moves from position 0 to 100.
  EXPECT_EQ(model().viewport().FirstVisibleBar(), 100);
}

TEST_F(KLineChart, AsksUntilThePlotIsFilledWhicheverReplyCameFirst) {
  const HistoryServer server;
  WriteCloses(copper_, Rising(20, 1000, 1));
  WriteCloses(other_, Rising(5, 1000, 1));
  Open();
  // Delivers a reply and returns how many requests it led to. An incomplete reply leaves the plot
  // short and must bring one more request; after a complete one there is nothing left to ask for.
  const auto answer = [&](STKPTR stock, bool complete) {
    CDataAgent::OnHistoryArrived({stock, {AgentKind::kDays, 1}, history_code::kReloaded, complete});
    // The second's pulse may take the bars before their message comes.
    model().Update(KLineModel::Reach::kEverything);
    const auto asked = server.bars.size();
    DrainEvents();
    return server.bars.size() - asked;
  };
  EXPECT_EQ(answer(copper_, false), 1u);
  EXPECT_EQ(answer(copper_, true), 0u);
  Pick(Command::kArbitrage, {.stock = other_});
  // The second contract of a comparison has five bars, and asks for its own history by the same
  // rule.
  EXPECT_EQ(answer(other_, false), 1u);
  EXPECT_EQ(answer(other_, true), 0u);
}

TEST_F(KLineChart, WhateverShowsMoreAsksForOlderBars) {
  // Set up before the chart opens, so that its first requests are recorded as well.
  const HistoryServer server;
  SetMarketClock(copper_, {2028, 2, 28, 34, 0});  // After the last of them.
  WriteCloses(copper_, Rising(600, 1000, 1));
  const auto press_often = [&](Qt::Key key, Qt::KeyboardModifiers modifiers) {
    for (int i = 0; i < 6; ++i) Key(key, modifiers);
  };
  const std::pair<const char*, std::function<void()>> changes[] = {
      {"a wider window", [&] { page_.window().resize(2400, 600); }},
      {"a zoom", [&] { press_often(Qt::Key_Down, Qt::NoModifier); }},
      {"a scroll", [&] { press_often(Qt::Key_Left, Qt::ControlModifier); }},
      {"a formula", [&] { chart().SetPaneIndicator("RSI"); }},
      {"a parameter",
       [&] {
         const Formula& average = *FormulaByNumber(ZqCalc_GetIndexNo("MA"));
         FormulaSettings settings = SettingsOf(average);
         // The fourth average now needs 600 bars before each of its values, more than are held in
         // front of the visible ones.
         settings.defaults[3] = 600;
         ASSERT_TRUE(SaveFormulaSettings(average, settings));
         // Tells the chart that the formula was edited; saving by itself changes nothing on the
         // screen.
         Send(chart().handle(), FormulaEdited{average.name});
       }},
  };
  for (const auto& [what, change] : changes) {
    // Undoes the wider window of the first case and starts each change from a newly opened chart.
    page_.window().resize(1000, 600);
    Open();
    DrainEvents();
    const size_t asked = server.bars.size();
    // A plain redraw must not ask for anything. With that shown, a later request can only come
    // from the change under test.
    chart().RedrawChart();
    chart().grab();
    DrainEvents();
    EXPECT_EQ(server.bars.size(), asked) << "before " << what;
    change();
    chart().grab();
    DrainEvents();
    EXPECT_GT(server.bars.size(), asked) << what;
  }
}

TEST_F(KLineChart, TheListOfBarsShowsTheNewestUntilTheUserMovesInIt) {
  // Puts the days from first up to end, without end itself, into the file and announces them: a
  // lower first adds older bars, a higher end newer ones.
  const auto hold = [&](size_t first, int end) {
    std::vector<int> closes = Rising(end, 1000, 1);
    std::fill_n(closes.begin(), first, 0);
    WriteCloses(copper_, closes);
    CDataAgent::OnHistoryArrived({copper_, {AgentKind::kDays, 1}});
    DrainEvents();
  };
  hold(200, 600);
  Open();
  chart().ShowBarList(true);
  auto& list = dynamic_cast<KLineBarList&>(Find<TDrawGrid>(chart(), "DrawGrid1"));
  // The first step does nothing, so the list is checked just as it opened. After each of the
  // others the last row must still be selected and the last page in sight, whether rows were
  // added, dropped or regrouped.
  const std::pair<const char*, std::function<void()>> steps[] = {
      {"F1", [] {}},
      {"weeks", [&] { chart().SwitchPeriod(ChartCycle::kWeek); }},
      {"days", [&] { chart().SwitchPeriod(ChartCycle::kDay); }},
      {"a lower window", [&] { page_.window().resize(1000, 400); }},
      {"a higher one", [&] { page_.window().resize(1000, 700); }},
      {"older bars", [&] { hold(100, 600); }},
      {"a new bar", [&] { hold(100, 601); }},
      {"fewer bars", [&] { hold(500, 601); }},
  };
  for (const auto& [what, step] : steps) {
    step();
    DrainEvents();
    EXPECT_EQ(list.Row(), list.RowCount() - 1) << what;
    EXPECT_EQ(list.TopRow(), list.RowCount() - list.VisibleRowCount()) << what;
    EXPECT_GT(list.VisibleRowCount(), 10) << what;
  }

  hold(200, 601);
  // From here the user has moved, and the list no longer follows the newest bar.
  for (int i = 0; i < 50; ++i) PressKey(Qt::Key_Up);
  const auto place = [&] {
    // A date and a height in pixels. The row's index will not do, because older bars in front
    // change it.
    return std::pair(list.CellAt(0, list.Row()).text, list.RowRect(list.Row()).top);
  };
  const auto left_at = place();
  // A hundred older bars and a newer one arrive; the selected date must stay where the eye left
  // it.
  hold(100, 602);
  EXPECT_EQ(place(), left_at);
  // Scrolls without moving the selection. The top row's date must now hold its place as well.
  list.SetTopRow(40);
  const QString top = list.CellAt(0, list.TopRow()).text;
  hold(50, 603);
  EXPECT_EQ(list.CellAt(0, list.TopRow()).text, top);

  // As a page opens that was saved with it.
  page_.Show(VIEW_ATTR_15(chart().attr()));
  DrainEvents();
  // The page has a new chart, so the list is looked up again; it starts at the newest bars,
  // whatever the old one showed.
  const auto& reopened = dynamic_cast<KLineBarList&>(Find<TDrawGrid>(chart(), "DrawGrid1"));
  EXPECT_EQ(reopened.TopRow(), reopened.RowCount() - reopened.VisibleRowCount());
}

TEST_F(KLineChart, AsksForOlderBarsAsFarBackAsAVisibleLine) {
  const HistoryServer server;
  // Lines are stored for a stock and a period, so this one appears on the day chart of copper and
  // not on its weeks.
  const LineOwner owner = LineOwner::Of(copper_, static_cast<int>(ChartCycle::kDay));
  TLine line = *CreateLine(static_cast<int>(DrawingKind::kSegment));
  // The later anchor comes first, so finding how far back the line reaches takes more than a look
  // at the first anchor.
  line.anchors = {{{2026, 1, 20}, 1000}, {{2025, 12, 10}, 1100}};  // The 100th day.
  ASSERT_TRUE(EditStoredLines(owner, [&](auto& lines) { lines = {line}; }));
  const auto hold_from = [&](int first) {
    std::vector<int> closes = Rising(900, 1000, 1);
    std::fill_n(closes.begin(), first, 0);
    WriteCloses(copper_, closes);
  };
  const auto asks = [&](const auto& step) {
    // Counts requests for older bars alone, since a step may ask for other bars too.
    const auto before = std::ranges::count(server.bars, BarsWanted::kOlder);
    step();
    DrainEvents();
    return std::ranges::count(server.bars, BarsWanted::kOlder) > before;
  };
  const auto receive_from = [&](int first, bool complete = false) {
    return asks([&] {
      hold_from(first);
      CDataAgent::OnHistoryArrived({copper_, {AgentKind::kDays, 1}, 100, complete});
    });
  };
  SetMarketClock(copper_, {2028, 2, 28, 34, 0});  // After the last of them.
  hold_from(400);
  EXPECT_TRUE(asks([&] { Open(); }));
  const auto first_shown = [&] {
    return model().data().time_axis()[model().viewport().FirstVisibleBar()];
  };
  const PackedDateTime shown = first_shown();
  // Bars from day 200 still end short of day 100, so the chart asks on, while the view stays at
  // its date.
  EXPECT_TRUE(receive_from(200));
  EXPECT_EQ(first_shown(), shown);

  // Hiding asks for confirmation, so the answer is prepared beforehand.
  prompts_.WillAnswer(Answer::kYes);
  chart().drawn_lines().HideAllLines();
  // A hidden line needs no bars, though its start is still out of reach; showing it again brings
  // the request back.
  EXPECT_FALSE(receive_from(190));
  EXPECT_TRUE(asks([&] { chart().drawn_lines().ShowAllLines(); }));
  chart().SwitchPeriod(ChartCycle::kWeek);
  EXPECT_TRUE(asks([&] { chart().SwitchPeriod(ChartCycle::kDay); }));
  // The bars now begin on the very day of the earlier anchor, which is enough.
  EXPECT_FALSE(receive_from(100));
  hold_from(400);
  CDataAgent::ReloadInstrument(copper_);
  // The step is empty because the request comes from the reload above, once its messages are
  // drained.
  EXPECT_TRUE(asks([] {}));
  // The server has no more.
  EXPECT_FALSE(receive_from(400, true));
}

TEST_F(KLineChart, ShowsSpreadRatioOrBoth) {
  using enum PickedStock::Comparison;
  WriteCloses(copper_, {1000, 0, 1500, 1200});
  WriteCloses(other_, {500, 600, 1200, 300});
  Open();
  const struct {
    PickedStock::Comparison comparison;
    PickedStock::Price price;
    std::vector<double> first_line;
    const char* legend;
  } cases[] = {
      {kSpread, PickedStock::Price::kClose, {500, 0, 300, 900}, "(收盘价) 沪铜2701-沪铜2702|300"},
      {kRatio,
       PickedStock::Price::kHigh,
       {1020.0 / 520, 1, 1520.0 / 1220, 1220.0 / 320},
       "(最高价) 沪铜2701/沪铜2702|1.2459"},
      {kBoth, PickedStock::Price::kClose, {500, 0, 300, 900}, "|300|沪铜2701/沪铜2702|1.25"},
  };
  for (const auto& [comparison, price, first_line, legend] : cases) {
    Pick(Command::kArbitrage, {.stock = other_, .price = price, .comparison = comparison});
    const auto lines = model().panes().Head(0).lines();
    EXPECT_THAT(std::vector(lines[0].Series(0).begin(), lines[0].Series(0).end()), first_line);
    // The second line is there in each case, but shown just for both.
    EXPECT_EQ(lines[1].IsHidden(), comparison != kBoth);
    EXPECT_THAT(Legend(0, 1), testing::EndsWith(legend));
  }
  // Ratios of 2, 1, 1.25 and 4 on spreads from 0 to 900.
  const auto ratios = model().panes().Head(0).lines()[1].Series(0);
  // To fit beside the spreads, the ratios are stretched from 1..4 onto 0..900: 2 becomes (2 - 1) /
  // 3 * 900 = 300, and 1.25 becomes 75.
  EXPECT_THAT(std::vector(ratios.begin(), ratios.end()), ElementsAre(300, 0, 75, 900));

  chart().SetPaneIndicator("BAR");
  // Ends the comparison and brings the bars back with their averages.
  Key(Qt::Key_Escape);
  EXPECT_THAT(Legend(0, 2), testing::StartsWith("K|MA5:"));
}

TEST_F(KLineChart, DeletingTheAveragesOfCandlesIsRemembered) {
  WriteCloses(copper_, Rising(9, 1000, 10));
  Open();
  // A click on an indicator's title selects it, and Delete then acts on the selection.
  const auto delete_by_legend = [&](const CVxIndex2& index) {
    Click(chart().surface(), index.title_rect.Center());
    Key(Qt::Key_Delete);
  };
  // The candles head the pane and cannot be deleted; the averages, next in the chain, can.
  delete_by_legend(model().panes().Head(0));
  EXPECT_THAT(Legend(0, 0), HasSubstr("K|MA5"));
  delete_by_legend(*model().panes().Head(0).next);
  EXPECT_EQ(Legend(0, 0), "K");
  // The choice is kept as a setting, so changing to bars and back does not return the averages.
  EXPECT_FALSE(kMaOnK.IsOn());

  chart().SetPaneIndicator("BAR");
  chart().SetPaneIndicator("K");
  EXPECT_EQ(Legend(0, 0), "K");
  // Asking for them twice adds them once: the chain is the candles and one set of averages, and
  // the setting is on again.
  chart().SetPaneIndicator("MA");
  chart().SetPaneIndicator("MA");
  EXPECT_EQ(model().panes().Chain(0).size(), 2);
  EXPECT_TRUE(kMaOnK.IsOn());

  // Deleting the head of a lower pane would remove the pane, so the chart asks first. No consent
  // was prepared, and all three panes remain.
  delete_by_legend(model().panes().Head(1));
  EXPECT_THAT(prompts_.TakeTexts(), ElementsAre("删除副图？  "));
  EXPECT_EQ(model().panes().count(), 3);
}

TEST_F(KLineChart, StaysUsableWithNextToNothing) {
  // There is little to compare here: the point is to get through keys, clicks, comparisons and
  // window sizes that leave no room to draw. The heights lie near the top, within and near the
  // bottom of the chart.
  const auto use = [&] {
    for (const Qt::Key key :
         {Qt::Key_Left, Qt::Key_Right, Qt::Key_Home, Qt::Key_Down, Qt::Key_Up}) {
      Key(key);
      Key(key, Qt::ControlModifier);
    }
    for (const int y : {5, 100, chart().height() - 5})
      DoubleClick(chart().surface(), QPoint(70, y));
    Pick(Command::kArbitrage, {.stock = other_, .comparison = PickedStock::Comparison::kBoth});
    Key(Qt::Key_Left);
    Pick(Command::kOverlay, {.stock = other_});
    // Six panes in a window 20 pixels high leave some of them without any height.
    chart().commands().SetPaneCount(6);
    for (const QSize size : {QSize(30, 20), QSize(64, 60), QSize(1000, 600)}) {
      page_.window().resize(size);
      Key(Qt::Key_Left);
    }
  };
  // The first round runs before any bar has been written.
  Open();
  use();
  WriteCloses(copper_, {1000});
  // The extremes of a bar's length: 0 must not be divided by, and INT_MAX must not overflow when
  // it is multiplied.
  for (const int length : {0, INT_MAX}) {
    for (const ChartCycle period : {ChartCycle::kAnyDays, ChartCycle::kAnyMinutes}) {
      Open(period, length);
      // The one day in the file makes one bar of any number of days. Minutes have a file of their
      // own, which was not written.
      EXPECT_EQ(model().data().position_count(), period == ChartCycle::kAnyDays ? 1 : 0);
      use();
    }
  }
}

}  // namespace
}  // namespace vexa
