// Drawing on both charts with the mouse, from the tool box to the file and back.
#include "drawing/control/drawn_lines.h"

#include <QContextMenuEvent>

#include "core/settings/theme.h"
#include "drawing/windows/color_select_layer.h"
#include "journey/kline_journey.h"
#include "journey/trend_journey.h"
#include "platform/gui/modal.h"
#include "shell/chrome/frame_chrome.h"
#include "shell/chrome/tool_bar.h"
#include "shell/commands/command_executor.h"
#include "support/gui/modal_script.h"
#include "support/marketdata/history_aids.h"
#include "support/shell/menu_user.h"
#include "support/ui/controls.h"
#include "ui/controls/edits/date_time_picker.h"
#include "ui/controls/lists/xp_list_view.h"
#include "ui/grid/string_grid.h"

namespace vexa {
namespace {

using sim_stock::kCopper;
using sim_stock::kGold;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

// The box is looked up afresh for each use, so no reference is carried over a restart.
QWidget& ToolBoxOf(Terminal& terminal) { return Find<QWidget>(terminal.frame(), "LineToolBox"); }

void PickTool(Terminal& terminal, const char* button) {
  Click(Find<QAbstractButton>(ToolBoxOf(terminal), button));
}

// The pointer is moved to each point before the click, as a line being drawn follows it between
// clicks.
void ClickOnChart(TDrawView& chart, std::initializer_list<QPoint> points) {
  for (const QPoint point : points) {
    MoveMouse(chart.surface(), point);
    Click(chart.surface(), point);
  }
}

// A synthetic press of the right button would not by itself produce a context menu event, so the
// event is sent directly, with the point in both local and global coordinates.
void RightClickOnChart(TDrawView& chart, QPoint point) {
  QContextMenuEvent event(QContextMenuEvent::Mouse, point, chart.surface().mapToGlobal(point));
  QCoreApplication::sendEvent(&chart.surface(), &event);
}

// As the pointer's shape tells the user.
bool HasAnchorAt(TDrawView& chart, QPoint point) {
  chart.surface().repaint();
  // Going by way of a neighbouring pixel makes the second call a real move even if the pointer
  // already rests on the point. The pointer stays there afterwards, which a following key press
  // can rely on.
  MoveMouse(chart.surface(), point + QPoint(1, 1));
  MoveMouse(chart.surface(), point);
  return chart.surface().cursor().shape() == Qt::SizeAllCursor;
}

class KLineDrawingJourney : public KLineJourney {
 protected:
  void SetUp() override {
    KLineJourney::SetUp();
    ASSERT_TRUE(Open(kCopper));
    // The key opens the tool box. It has to be visible, because PickTool() clicks its buttons.
    Press(Qt::Key_F12, Qt::AltModifier);
    ASSERT_TRUE(ToolBoxOf(terminal_).isVisible());
  }

  // This is a live reference into the active chart. A test that compares before and after must
  // take a copy.
  const std::vector<TLine>& lines() { return chart().drawn_lines().lines(); }
  // Bars are counted back from the newest: 0 is the last and 40 the forty-first from the end, so
  // there must be more bars than bars_back. The stored integer becomes a price and then a float,
  // the form an anchor holds, so that anchors can be compared exactly.
  LineAnchor Extreme(int bars_back, int32_t KLineBar::* which) {
    const KLineBar& bar = bars()[bars().size() - 1 - bars_back];
    return {bar.time, static_cast<float>(model().data().record()->ToPrice(bar.*which))};
  }
  LineAnchor High(int bars_back) { return Extreme(bars_back, &KLineBar::high); }
  LineAnchor Low(int bars_back) { return Extreme(bars_back, &KLineBar::low); }
  // Where the chart itself draws that bar and price.
  QPoint PointOf(const LineAnchor& anchor) {
    // Painting first brings the scale and the layout up to date after a zoom or a scroll, before
    // positions are read from them.
    chart().surface().repaint();
    const auto axis = model().data().time_axis();
    // The bar is found by its time and not by a remembered index, so the point stays right when
    // older bars are added in front. A time that is not on the axis gives the position just past
    // the last bar.
    return {model().XOf(std::ranges::find(axis, anchor.stamp) - axis.begin()),
            model().PlotOf(0).Scale().Y(anchor.price)};
  }
  void Draw(const char* tool, std::initializer_list<QPoint> points) {
    PickTool(terminal_, tool);
    ClickOnChart(chart(), points);
  }
};

TEST_F(KLineDrawingJourney, LinesStayOnTheirBarsAndPrices) {
  // The first three anchors belong to the passage, the next two to the dragged line and the last
  // to the text. The clicks land one pixel to the right, yet the anchors are later looked for on
  // the bars themselves.
  const std::vector anchors = {Low(40), Low(25), High(32), High(20), High(10), High(45)};
  const auto near = [&](int anchor) { return PointOf(anchors[anchor]) + QPoint(1, 0); };
  Draw("BPassage", {near(0), near(1), near(2)});

  const QPoint from = near(3), to = near(4);
  const int renders = chart().render_count();
  PickTool(terminal_, "B5");
  // This line is drawn by dragging, with press and release as its two ends, where the others are
  // drawn by clicks.
  PressMouse(chart().surface(), from);
  for (const QPoint on_the_way : {(from + to) / 2, to}) {
    MoveMouse(chart().surface(), on_the_way);
    chart().surface().repaint();
  }
  ReleaseMouse(chart().surface(), to);
  // Pulling a line out may repaint the surface but must not render the chart again, so the count
  // is the same as before the drag.
  EXPECT_EQ(chart().render_count(), renders);
  {
    ModalScript script;
    // The dialog opens during the click that places the text, and Draw() returns only after it has
    // closed, so the answer has to be ready first.
    script.OnDialog([](QDialog& dialog) {
      Find<TXPEdit>(dialog, "Edit1").setText("前高");
      vexa::Press(dialog, "Button1");
    });
    Draw("B15", {near(5)});
  }
  const std::vector<TLine> drawn = lines();
  ASSERT_THAT(drawn, SizeIs(3));

  // Two things have to hold: the stored lines are unchanged, and the chart shows the anchors where
  // it now draws their bars. Comparing the data alone would miss a line painted in the wrong
  // place.
  const auto expect_in_place = [&](const char* after) {
    EXPECT_EQ(lines(), drawn) << after;
    for (const LineAnchor& anchor : anchors) {
      EXPECT_TRUE(HasAnchorAt(chart(), PointOf(anchor))) << after;
    }
  };
  expect_in_place("drawing");
  Press(Qt::Key_Down);
  expect_in_place("zooming");
  model().viewport().ScrollTo(model().viewport().FirstVisibleBar() - 8);
  chart().RedrawChart();
  expect_in_place("scrolling");
  Press(Qt::Key_R, Qt::ControlModifier);
  ASSERT_TRUE(model().reversed);
  expect_in_place("reversing");

  // Lines belong to the period they were drawn on. The weekly chart shows none, and the daily
  // chart gets them back unchanged.
  chart().SwitchPeriod(ChartCycle::kWeek);
  ASSERT_TRUE(WaitForBars(kCopper));
  EXPECT_THAT(lines(), IsEmpty());
  chart().SwitchPeriod(ChartCycle::kDay);
  ASSERT_TRUE(WaitForBars(kCopper));
  expect_in_place("another period");
  ASSERT_TRUE(terminal_.Restart());
  ASSERT_TRUE(Open(kCopper));
  expect_in_place("a restart");
}

TEST_F(KLineDrawingJourney, ARefreshLeavesAnOldLineOnItsBars) {
  ASSERT_TRUE(Open(kCopper, ChartCycle::kMinute5));
  // The view is pinned by time, because a refresh can change how many bars are held and with that
  // the index of a bar.
  const auto scroll_to = [&](PackedDateTime time) {
    model().viewport().PinAt(model().data().PositionFrom(time));
    chart().RedrawChart();
  };
  // Older bars are fetched when the view stands at the oldest one and is moved further left. The
  // count is noted before the key press, so the wait ends when more bars have arrived.
  for (int page = 0; page < 2; ++page) {
    const size_t held = bars().size();
    scroll_to(bars().front().time);
    Press(Qt::Key_Left, Qt::ControlModifier);
    ASSERT_TRUE(WaitUntil([&] { return bars().size() > held; }));
  }
  // The line lies 470 and 450 bars back, among the older bars. With the view starting 480 back,
  // both ends are in sight. The anchors keep times, so they stay valid when the bars are loaded
  // anew.
  const std::vector anchors = {Low(470), High(450)};
  const PackedDateTime shown = High(480).stamp;
  scroll_to(shown);
  Draw("B2", {PointOf(anchors[0]), PointOf(anchors[1])});
  ASSERT_THAT(lines(), SizeIs(1));

  const auto expect_in_place = [&](const char* after) {
    ASSERT_TRUE(WaitForReplies() && WaitForBars(kCopper)) << after;
    // The bars must again reach back to the older anchor; otherwise its time would not be on the
    // axis and PointOf() would give a meaningless point.
    ASSERT_LE(bars().front().time, anchors[0].stamp) << after;
    scroll_to(shown);
    for (const LineAnchor& anchor : anchors) {
      EXPECT_TRUE(HasAnchorAt(chart(), PointOf(anchor))) << after;
    }
  };
  expect_in_place("drawing");
  terminal_.frame().commands().ExecuteCommand(Command::kRefreshData);
  expect_in_place("a refresh");
  // As on a new machine with the user's own folder.
  RemoveFile(FileOf(StoredStock(kCopper), KLineFileType::kMinute5).path());
  // The bars have to be fetched again, and far enough back to cover the stored line, although no
  // file says how many were held before.
  ASSERT_TRUE(terminal_.Restart() && Open(kCopper, ChartCycle::kMinute5));
  expect_in_place("a start without any bars");
}

TEST_F(KLineDrawingJourney, LinesAreMovedRecolouredHiddenAndDeleted) {
  Draw("B2", {PointOf(Low(40)), PointOf(High(30))});
  Draw("B6", {PointOf(High(20)), PointOf(Low(10))});
  // Two clicks move an anchor: the first picks it up at bar 30, the second puts it down at bar 35.
  // The other end stays.
  ClickOnChart(chart(), {PointOf(High(30)), PointOf(High(35))});
  ASSERT_THAT(lines().at(0).anchors, ElementsAre(Low(40), High(35)));

  ModalScript script;
  const QPoint away = PointOf(High(30)), back = PointOf(High(35));
  PressMouse(chart().surface(), back);
  MoveMouse(chart().surface(), away);
  // The box receives the release, so the chart never sees the button go up. The next move, made
  // without a button, must not drag the anchor on; it stays at bar 30, where it was when the box
  // opened.
  script.OnDialog([](QDialog& box) { ReleaseMouse(box); });
  RunModal(new QDialog);
  MoveMouse(chart().surface(), back);
  ASSERT_THAT(lines().at(0).anchors, ElementsAre(Low(40), High(30))) << "a box took the release";
  PressMouse(chart().surface(), away);
  MoveMouse(chart().surface(), back);
  ReleaseMouse(chart().surface(), back);
  ASSERT_THAT(lines().at(0).anchors, ElementsAre(Low(40), High(35)));

  script.OnMenu({"画线属性"});
  // The script answers in order, first the menu and then the dialog it opens. Accepting the dialog
  // must change the colour and leave the anchors alone.
  script.OnDialog([](QDialog& dialog) {
    dialog.findChild<QTabWidget*>()->setCurrentIndex(1);
    Click(Find<QWidget>(dialog, "Panel_Color"));
    Click(Find<QWidget>(dialog, "ColorSelectLayer"), TColorSelectLayer::SwatchRect(1, 1).Center());
    vexa::Press(dialog, "Button1");
  });
  RightClickOnChart(chart(), PointOf(Low(40)));
  EXPECT_EQ(lines().at(0).color, Color::kRed);
  EXPECT_THAT(lines().at(0).anchors, ElementsAre(Low(40), High(35)));

  // The point is at bar 50, to the left of both lines, and halfway in height between the ends of
  // the second. Something can be hit there only if that line's middle level runs on beyond its
  // ends.
  const QPoint halfway(PointOf(Low(50)).x(), (PointOf(High(20)).y() + PointOf(Low(10)).y()) / 2);
  const auto has_level = [&] {
    return chart().drawn_lines().LineMouseMove(halfway) != LineCursor::kNone;
  };
  ASSERT_TRUE(has_level());
  // This hides the first line and switches off the levels of slots 2 to 9. Both effects are
  // checked after the dialog: no anchor at bar 40 and no level halfway.
  script.OnDialog([](QDialog& dialog) {
    Find<TXPListView>(dialog, "XPListView1").topLevelItem(0)->setCheckState(0, Qt::Checked);
    vexa::Press(dialog, "Hide");
    for (int slot = 2; slot < 10; ++slot) {
      vexa::Press(dialog, qPrintable(QString("PercentCheck%1").arg(slot)));
    }
    vexa::Press(dialog, "Ok");
  });
  PickTool(terminal_, "BSettings");
  EXPECT_FALSE(HasAnchorAt(chart(), PointOf(Low(40))));
  EXPECT_FALSE(has_level());

  // The check leaves the pointer on the second line, which is the one that the Delete key then
  // removes. The hidden first line remains.
  ASSERT_TRUE(HasAnchorAt(chart(), PointOf(High(20))));
  Press(Qt::Key_Delete);
  EXPECT_THAT(lines(), SizeIs(1));

  // The triangle has two of its three corners when everything is deleted. The click afterwards
  // would be the third, and it must not bring the triangle back. The stored lines are read, not
  // just those on the chart.
  Draw("BTriangle", {PointOf(Low(40)), PointOf(High(30))});
  terminal_.prompts().WillAnswer(Answer::kYes);
  PickTool(terminal_, "B19");
  EXPECT_THAT(terminal_.prompts().TakeTexts(), ElementsAre("删除所有的自画线吗？  "));
  ClickOnChart(chart(), {PointOf(Low(10))});
  EXPECT_THAT(LoadStoredLines(LineOwner::Of(StoredStock(kCopper), 8)).value(), IsEmpty());
}

TEST_F(KLineDrawingJourney, ChartsWithDifferentPanesKeepEachOthersLines) {
  // chart() means the active view and moves on to the lower chart once that opens, so the upper
  // one is kept by reference.
  TTechForm& upper = chart();
  ASSERT_EQ(upper.model().panes().count(), 3);
  ASSERT_TRUE(OpenBelow(kCopper));
  TTechForm& lower = chart();
  lower.commands().SetPaneCount(1);
  const auto draw_in = [&](TTechForm& view, int pane) {
    view.surface().repaint();
    PickTool(terminal_, "B25");
    ClickOnChart(view, {view.model().layout().InnerPlot(pane).Center()});
  };
  // At its middle, where each of them was drawn.
  const auto shows_line = [](TTechForm& view, int pane) {
    view.surface().repaint();
    const QPoint middle = view.model().layout().InnerPlot(pane).Center();
    return view.drawn_lines().LineMouseMove(middle) != LineCursor::kNone;
  };
  // The lower chart has a single pane when it adds its line. Adding it must not drop the line of
  // the upper chart's pane 2, which the lower chart cannot show.
  draw_in(upper, 2);
  draw_in(lower, 0);
  draw_in(upper, 1);
  EXPECT_TRUE(shows_line(upper, 1) && shows_line(upper, 2));

  upper.Activate();
  upper.model().SelectPane(1);
  Press(Qt::Key_End);
  EXPECT_FALSE(shows_line(upper, 1));
  Press(Qt::Key_Home);
  EXPECT_TRUE(shows_line(upper, 1));

  // Deleting the indicator in pane 1 moves pane 2 up into its place. The line there must move
  // along, so it is found at the middle of pane 1.
  upper.model().panes().Head(1).selected = true;
  terminal_.prompts().WillAnswer(Answer::kYes);
  upper.commands().Run(KLineAction::kDeleteIndicator);
  EXPECT_TRUE(shows_line(upper, 1)) << "that of the pane which has moved up";
  // The pane counts are swapped, so the lower chart now has to show the lines drawn in the upper.
  // The upper still holds three lines, although just one of its panes is left.
  upper.commands().SetPaneCount(1);
  lower.commands().SetPaneCount(3);
  EXPECT_TRUE(shows_line(lower, 1) && shows_line(lower, 2));
  EXPECT_THAT(upper.drawn_lines().lines(), SizeIs(3));
}

TEST_F(KLineDrawingJourney, TheToolBoxShowsForChartsAndSwitchesThePlanetTable) {
  QWidget& box = ToolBoxOf(terminal_);
  EXPECT_EQ(box.pos(), QPoint(terminal_.frame().width() - 204, 52));
  EXPECT_THAT(ShownCaptions(terminal_.frame(), {"分析"}),
              testing::Contains(testing::Truly([](auto& c) { return c.startsWith("*画线工具"); })));
  const QPoint corner = chart().GetChartRect().TopLeft() + QPoint(0, 5);
  PickTool(terminal_, "B28");
  EXPECT_EQ(ColorAt(chart().surface(), corner.x(), corner.y()), ThemeColors[ThemeColor::kAxisText]);

  PickTool(terminal_, "B24");
  // A table has no use for the tools, so the box goes away. When a chart returns, the box comes
  // back with both tools released, not as they were left.
  terminal_.page().ReplaceView(terminal_.active_view(), DefaultViewAttr(ViewType::kReport));
  EXPECT_FALSE(box.isVisible());
  ASSERT_TRUE(Open(kGold));
  ASSERT_TRUE(box.isVisible());
  for (const char* name : {"B24", "B28"})
    EXPECT_FALSE(Find<QAbstractButton>(box, name).isChecked());

  // The box can be closed from itself or from the tool bar, and the tool bar's button has to agree
  // with it either way.
  PickTool(terminal_, "Close");
  ToolButton& button = terminal_.frame().chrome().tool_bar().Button(Tool::kDrawLines);
  EXPECT_FALSE(box.isVisible() || button.Down());
  Click(button);
  EXPECT_TRUE(box.isVisible() && button.Down());
}

TEST_F(KLineDrawingJourney, AReferenceLineIsOnAllChartsAndBackAfterARestart) {
  TTechForm& other = chart();
  ASSERT_TRUE(OpenBelow(kCopper, ChartCycle::kMinute5));
  // The selected pane must not attract the line: it is expected in pane 0, on this chart and on
  // the other.
  model().panes().Head(1).selected = true;
  ChooseFromMainMenu(terminal_.frame(), {"分析", "参考线"}, [](QDialog& dialog) {
    ShowActive(dialog);
    TypeText("70000.5");
    PressKey(Qt::Key_Return);
  });
  EXPECT_THAT(model().panes().Head(0).ref_lines().size(), 1);
  EXPECT_THAT(other.model().panes().Head(0).ref_lines().size(), 1);
  other.Activate();
  // Confirming the dialog without typing must neither add a second line nor remove the first, so
  // exactly one is there after the restart.
  ChooseFromMainMenu(terminal_.frame(), {"分析", "参考线"}, [](QDialog& dialog) {
    ShowActive(dialog);
    PressKey(Qt::Key_Return);
  });
  ASSERT_TRUE(terminal_.Restart());
  ASSERT_TRUE(Open(kCopper));
  ASSERT_EQ(model().panes().Head(0).RefLineCount(), 1);
  EXPECT_EQ(*model().panes().Head(0).GetRefLine(0), (IndexRefLine{70000.5, 1}));
}

class TrendDrawingJourney : public TrendJourney {
 protected:
  // On copper's minutes, of which the first is 21:00.
  static constexpr int kMorning = 260;

  void SetUp() override {
    TrendJourney::SetUp();
    ASSERT_TRUE(Open(kCopper));
    ModalScript script;
    // The answer is set before the right click because the menu opens during it. The chosen item
    // shows the tool box, which these tests need.
    script.OnMenu({"画线工具"});
    RightClickOnChart(chart(), {200, 200});
  }

  QPoint PointOf(int slot, double price) {
    return {chart().scene().XOf(slot), chart().PriceToY(price)};
  }
  double PriceInSight() { return chart().YToPrice(chart().GetChartRect().Center().y() - 20); }
};

TEST_F(TrendDrawingJourney, ALineStaysAtItsMinuteInAnotherZone) {
  const double price = PriceInSight();
  // The offset keeps a second line clear of the first, whose anchors would otherwise lie under the
  // clicks.
  const auto draw = [&](int below) {
    PickTool(terminal_, "B2");
    const QPoint shift(0, below);
    ClickOnChart(chart(), {PointOf(0, price) + shift, PointOf(kMorning, price) + shift});
  };
  const auto expect_in_place = [&](const char* after) {
    EXPECT_TRUE(HasAnchorAt(chart(), PointOf(kMorning, price))) << after;
    EXPECT_TRUE(HasAnchorAt(chart(), PointOf(0, price))) << after;
  };
  draw(0);
  ChooseFromMainMenu(terminal_.frame(), {"系统", "时区设定", "格林威治"});
  expect_in_place("another zone");

  {
    ModalScript script;
    script.OnMenu({"画线属性"});
    script.OnDialog([](QDialog& dialog) {
      auto& time = Find<TDateTimePicker>(dialog, "Time2");
      EXPECT_EQ(time.time(), QTime(1, 20)) << "as the axis shows it";
      // The picker works in the zone on display: 9:20 at the exchange is 1:20 in Greenwich.
      // Setting 1:21 must move the anchor by one slot, from 260 to 261.
      time.setTime({1, 21});
      vexa::Press(dialog, "Button1");
    });
    RightClickOnChart(chart(), PointOf(kMorning, price));
  }
  EXPECT_TRUE(HasAnchorAt(chart(), PointOf(kMorning + 1, price)));
  ClickOnChart(chart(), {PointOf(kMorning + 1, price), PointOf(kMorning, price)});

  // This line is drawn while the other zone is on display, the first was drawn before the change.
  // Both have to survive the restart and the way back.
  draw(30);
  EXPECT_THAT(chart().drawn_lines().lines(), SizeIs(2));
  ASSERT_TRUE(terminal_.Restart() && Open(kCopper));
  expect_in_place("a restart");
  ChooseFromMainMenu(terminal_.frame(), {"系统", "时区设定", "交易所"});
  expect_in_place("the way back");
  EXPECT_THAT(chart().drawn_lines().lines(), SizeIs(2));
}

TEST_F(TrendDrawingJourney, ALineAcrossTheNightBreakLastsForTheTradingDay) {
  const double price = PriceInSight();
  PickTool(terminal_, "B2");
  ClickOnChart(chart(), {PointOf(0, price), PointOf(kMorning, price)});
  EXPECT_THAT(terminal_.prompts().TakeTexts(), ElementsAre("分时图画线仅当日有效"));
  const std::vector<LineAnchor> anchors = chart().drawn_lines().lines().at(0).anchors;
  // The night session fills slots 0 to 239, from 21:00 on, and 9:00 is slot 240, so slot 260 is
  // 9:20. The two ends lie on different calendar days but in one trading day.
  EXPECT_EQ(anchors[0].stamp.MinuteOfDay(), 21 * 60);
  EXPECT_EQ(anchors[1].stamp.MinuteOfDay(), 9 * 60 + 20);
  PickTool(terminal_, "B2");
  ClickOnChart(chart(), {PointOf(0, price) + QPoint(0, 30), PointOf(kMorning, price)});
  ASSERT_THAT(chart().drawn_lines().lines(), SizeIs(2));
  EXPECT_THAT(terminal_.prompts().TakeTexts(), IsEmpty()) << "once for each start";

  chart().SetTickMode(true);
  EXPECT_FALSE(ToolBoxOf(terminal_).isVisible());
  ASSERT_TRUE(terminal_.Restart());
  ASSERT_TRUE(Open(kCopper));
  for (const int days_before : {0, 1}) {
    chart().HistoryRecall(days_before);
    ASSERT_TRUE(WaitForLine(kCopper));
    // With an earlier day in front, today's minutes begin one table length further right. With
    // none they begin at 0, so slot 260 is simply slot 260.
    const int first_slot = days_before * static_cast<int>(chart().MinuteTable().size());
    EXPECT_TRUE(HasAnchorAt(chart(), PointOf(first_slot + kMorning, price))) << days_before;
  }

  // The lines last for the trading day, so they must go when the server starts a new one, without
  // a restart.
  simulator_.RollDay();
  EXPECT_TRUE(WaitUntil([&] { return chart().drawn_lines().lines().empty(); }));
}

TEST_F(TrendDrawingJourney, NoToolTakesAPointOfAnEarlierDay) {
  chart().HistoryRecall(1);
  ASSERT_TRUE(WaitForLine(kCopper));
  const double price = PriceInSight();
  // With one earlier day shown, today's first slot is the length of the minute table, and smaller
  // slots belong to yesterday.
  const int open = static_cast<int>(chart().MinuteTable().size());
  const QPoint yesterday = PointOf(kMorning, price), at_open = PointOf(open, price);
  const QPoint today = PointOf(open + kMorning, price) + QPoint(0, 30);
  // The note is looked up at each call, and a null result means that none is shown.
  const auto note = [&] { return terminal_.frame().findChild<QWidget*>("PressNote"); };
  for (const char* tool : {"B1", "B2", "B8", "B24"}) {
    PickTool(terminal_, tool);
    ClickOnChart(chart(), {yesterday});
    EXPECT_FALSE(chart().drawn_lines().editing()) << tool;
    EXPECT_THAT(chart().drawn_lines().lines(), IsEmpty()) << tool;
    EXPECT_TRUE(note()) << tool;
  }
  PickTool(terminal_, "B1");
  ClickOnChart(chart(), {today});
  EXPECT_FALSE(note());
  // The first end is already placed today. A second click on yesterday is refused with the note
  // and finishes nothing, but the tool still waits for a valid point.
  ClickOnChart(chart(), {yesterday});
  EXPECT_TRUE(note());
  EXPECT_THAT(chart().drawn_lines().lines(), IsEmpty());
  // Two pixels to the left of the open is close enough to count as the open. The line is finished,
  // with its anchor on today's first slot.
  ClickOnChart(chart(), {at_open - QPoint(2, 0)});
  ASSERT_THAT(chart().drawn_lines().lines(), SizeIs(1)) << "the hand has only slipped";
  EXPECT_TRUE(HasAnchorAt(chart(), at_open));
}

}  // namespace
}  // namespace vexa
