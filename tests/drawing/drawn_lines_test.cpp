/*
 * Exercises drawing, moving, hiding and deleting lines on a chart by mouse positions, and compares
 * the anchors held in memory with those stored. In the main pane bar n lies at x = 10n + 6 and a
 * price p at y = 220 - p, so a click at (56, 170) means bar 5 and price 50; in the pane below, 0
 * lies at y = 290 and a unit is 50 pixels. Tools are shared by the boards, and a finished edit is
 * stored at once while a half-finished one is not. The last test mixes all these actions at random
 * and checks that files and boards agree.
 */
#include <random>

#include "line_fixture.h"
#include "support/gui/modal_script.h"
#include "support/ui/controls.h"

namespace vexa {
namespace {

using enum DrawingKind;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

class LineGestures : public LineFixture {
 protected:
  const std::vector<LineAnchor>& Anchors() const { return lines_.lines().at(0).anchors; }
  // The first click takes the line or anchor into the hand, the second puts it down.
  void Move(QPoint from, QPoint to) {
    board_.Click(from);
    board_.Click(to);
  }
};

TEST_F(LineGestures, ALineIsPlacedByClicksOrByADrag) {
  // The x values are up to two pixels off, and each anchor still lands on the nearest bar.
  board_.Draw(kTriangle, {{54, 170}, {158, 120}, {206, 160}});
  EXPECT_EQ(tools_.tool(), LineTool::kNone);

  tools_.SetTool(ToolFor(kSegment));
  lines_.LineMouseDown({56, 170});
  // The hand has only slipped.
  lines_.LineMouseUp({58, 172});
  EXPECT_THAT(Stored(), SizeIs(1));
  // The release two pixels from the press did not count as a drag, so the segment was still in the
  // hand and ends here.
  lines_.LineMouseUp({156, 120});
  EXPECT_THAT(Stored(), ElementsAre(board_.Sample(kTriangle), board_.Sample(kSegment)));
}

TEST_F(LineGestures, AnchorsThatMakeNoFigureAreRefused) {
  // In turn: a point to the right of the last bar, two points on the same bar and price, a third
  // corner one pixel off the line through the other two, a target without any height, and a third
  // point at 120, above the second one's 100.
  const std::pair<DrawingKind, std::vector<QPoint>> cases[] = {
      {kHorizontal, {{380, 100}}},
      {kSegment, {{56, 170}, {57, 170}}},
      {kTriangle, {{56, 170}, {156, 120}, {106, 146}}},
      {kMeasureTarget, {{56, 170}, {156, 170}}},
      {kFibonacciExtension, {{56, 170}, {156, 120}, {106, 100}}},
  };
  for (const auto& [kind, points] : cases) {
    tools_.SetTool(ToolFor(kind));
    for (const QPoint point : points) board_.Click(point);
    EXPECT_THAT(lines_.lines(), IsEmpty()) << static_cast<int>(kind);
    // The tool stays chosen after a refusal, so the user can try again at once.
    EXPECT_EQ(tools_.tool(), ToolFor(kind));
  }
}

TEST_F(LineGestures, AStraightLineAimsThroughAPointBeyondTheLastBar) {
  // The second click is beyond the bars, where no time exists to store. The anchor is moved along
  // the line to bar 36: from (336, 170) the line rises one pixel per pixel, so at x = 366 it is at
  // y = 140, price 80.
  board_.Draw(kStraightLine, {{336, 170}, {396, 110}});
  EXPECT_THAT(Anchors(), ElementsAre(At(33, 50), At(36, 80)));
}

TEST_F(LineGestures, AnchorsSnapInTheMainPaneAndStayInTheFirstOnesPane) {
  tools_.snap = true;
  // The click at y = 70 means 150 but snaps to 138 on bar 8. The second one is below the main pane
  // and is held at its lower edge, price 0.
  board_.Draw(kSegment, {{90, 70}, {156, 300}});
  EXPECT_THAT(Anchors(), ElementsAre(At(8, 138), At(15, 0)));
  // No snapping in the lower pane: y = 265 stays 0.5. The second click, far above, is held at the
  // pane's top, 1.
  board_.Draw(kSegment, {{86, 265}, {156, 100}});
  EXPECT_EQ(lines_.lines().at(1).pane, 1);
  EXPECT_THAT(lines_.lines().at(1).anchors, ElementsAre(At(8, 0.5), At(15, 1)));

  ASSERT_TRUE(lines_.ShowLineHoverTip({86, 265}));
  EXPECT_EQ(board_.tip, "两点线段（点击右键修改属性）\r\n0");
  // Whatever the scale's end, a price has the contract's decimals.
  board_.range = {0, 200.1234};
  ASSERT_TRUE(lines_.ShowLineHoverTip(*board_.Context().ToPixel(At(8, 138))));
  EXPECT_EQ(board_.tip, "两点线段（点击右键修改属性）\r\n138");
}

TEST_F(LineGestures, AReversedAxisStoresTheTruePrice) {
  board_.reversed = true;
  // With the axis upside down, 0 is at the top edge, y = 20, so y = 70 means 50 and not 150.
  board_.Draw(kHorizontal, {{56, 70}});
  EXPECT_THAT(Anchors(), ElementsAre(At(5, 50)));
}

TEST_F(LineGestures, RegressionNeedsTheMainPanesOwnBars) {
  // Refused twice, first in the lower pane and then in the main pane while it is overlaid. Neither
  // attempt may leave a line in the hand.
  board_.Draw(kRegressionChannel, {{56, 300}});
  EXPECT_EQ(board_.tip, "不可在副图上画线性回归通道");
  board_.overlaid = true;
  board_.Click({56, 100});
  EXPECT_THAT(prompts_.TakeTexts(),
              ElementsAre(testing::Eq("线性回归带和回归通道只能在主图上绘制。  "), testing::_));
  EXPECT_FALSE(lines_.editing());
}

TEST_F(LineGestures, AMovedLineKeepsItsShapeThoughAnAnchorIsOutOfView) {
  TLine line = board_.Sample(kSegment);
  // The first anchor is far to the left of the view, and the prices fall between whole pixels.
  // Picking the line up and putting it down on the spot must not round them.
  line.anchors = {At(-60, 50.25), At(15, 50.25)};
  Store({line});
  Move({100, 170}, {100, 170});
  // Takes the right end one pixel off its centre; the anchor must not jump to the pointer.
  Move({157, 171}, {157, 171});
  EXPECT_EQ(Anchors(), line.anchors);

  // 31 pixels make 3 bars and 20 pixels make 20 in price, for both anchors alike.
  Move({100, 170}, {131, 150});
  EXPECT_THAT(Anchors(), ElementsAre(At(-57, 70.25), At(18, 70.25)));
  // The oldest bar stops it, and the top of the pane.
  Move({100, 150}, {0, -50});
  EXPECT_THAT(Anchors(), ElementsAre(At(-63, 200.25), At(12, 200.25)));
  // Takes only the right end, which goes to the pointer's bar and price; the other anchor stays.
  Move({126, 20}, {204, 100});
  EXPECT_THAT(Stored().at(0).anchors, ElementsAre(At(-63, 200.25), At(20, 120)));
}

TEST_F(LineGestures, ADragEndsAtItsReleaseAndAClickLeavesTheLineInTheHand) {
  TLine below = board_.Sample(kHorizontal);
  below.pane = 1;
  below.anchors = {At(5, 0)};
  Store({board_.Sample(kSegment), board_.Sample(kUpArrow), below});
  // The cases build on each other: the second one takes the end where the first has left it.
  // Dropping the end on the other anchor, at (76, 160), makes no figure, so the line stays as it
  // was. The pointer far below is held at the pane's last pixel, y = 339, which is (290 - 339) /
  // 50 = -0.98.
  const struct {
    const char* what;
    size_t line;
    QPoint from, to;
    std::vector<LineAnchor> anchors;
  } cases[] = {
      {"the line", 0, {106, 145}, {126, 135}, {At(7, 60), At(17, 110)}},
      {"its end", 0, {176, 110}, {196, 90}, {At(7, 60), At(19, 130)}},
      {"onto its other end", 0, {196, 90}, {76, 160}, {At(7, 60), At(19, 130)}},
      {"an arrow", 1, {56, 170}, {66, 150}, {At(6, 70)}},
      {"out of the chart", 2, {200, 290}, {500, 900}, {At(25, -0.98F)}},
  };
  for (const auto& [what, line, from, to, anchors] : cases) {
    const std::vector<LineAnchor> before = Stored()[line].anchors;
    // Out and back within one press ends the edit with the line unchanged.
    lines_.LineMouseDown(from);
    for (const QPoint point : {to, from}) lines_.LineMouseMove(point);
    lines_.LineMouseUp(from);
    EXPECT_FALSE(lines_.editing()) << what << ", there and back";
    EXPECT_EQ(Stored()[line].anchors, before) << what;

    lines_.LineMouseDown(from);
    lines_.LineMouseUp(to);
    EXPECT_FALSE(lines_.editing()) << what;
    EXPECT_THAT(Stored()[line].anchors, testing::Pointwise(testing::Eq(), anchors)) << what;
  }
  // Two pixels are no drag, so the line stays in the hand until the next click. From (136, 125) to
  // (156, 105) makes 2 bars and 20 in price.
  lines_.LineMouseDown({136, 125});
  lines_.LineMouseUp({138, 124});
  EXPECT_TRUE(lines_.editing()) << "the hand has only slipped";
  board_.Click({156, 105});
  EXPECT_FALSE(lines_.editing());
  EXPECT_THAT(Stored()[0].anchors, ElementsAre(At(9, 80), At(21, 150)));
}

TEST_F(LineGestures, AMovedLevelKeepsATimeWithoutABar) {
  TLine levels = board_.Sample(kPercentLevels);
  // No bar has this date. Moving by 2 bars and 10 in price shifts only the price of this anchor,
  // while the other moves in both.
  levels.anchors = {{{2025, 1, 2}, 50}, At(15, 100)};
  Store({levels});
  Move({300, 170}, {320, 160});
  EXPECT_THAT(Anchors(), ElementsAre(LineAnchor{{2025, 1, 2}, 60}, At(17, 110)));
}

TEST_F(LineGestures, TheDeleteAndHideToolsActOnceAndTheDeleteKeyOnAHeldLine) {
  Store({board_.Sample(kHorizontal), board_.Sample(kVertical), board_.Sample(kUp45)});
  tools_.SetTool(LineTool::kHide);
  EXPECT_EQ(lines_.LineMouseMove({300, 170}), LineCursor::kHide);
  board_.Click({300, 170});
  EXPECT_EQ(lines_.LineMouseMove({300, 170}), LineCursor::kNone);
  tools_.SetTool(LineTool::kDelete);
  board_.Click({56, 50});
  EXPECT_EQ(tools_.tool(), LineTool::kNone);

  EXPECT_EQ(lines_.LineMouseMove({106, 120}), LineCursor::kHand);
  // Pointing at a line is not holding it, and an anchor under the pointer does not count either
  // once the chart has scrolled away. After the click the line is held and can be deleted.
  EXPECT_FALSE(lines_.DeleteHeldLine());
  EXPECT_EQ(lines_.LineMouseMove({56, 170}), LineCursor::kAnchor);
  board_.scrolled = 3;
  EXPECT_FALSE(lines_.DeleteHeldLine());
  board_.scrolled = 0;
  board_.Click({106, 120});
  EXPECT_TRUE(lines_.DeleteHeldLine());
  EXPECT_FALSE(lines_.editing());
  ASSERT_THAT(Stored(), SizeIs(1));
  // Hiding only clears a mark on the stored line, so ShowAllLines() brings it back equal to the
  // original.
  EXPECT_FALSE(Stored()[0].visible);
  lines_.ShowAllLines();
  EXPECT_THAT(Stored(), ElementsAre(board_.Sample(kHorizontal)));
}

TEST_F(LineGestures, AHalfPlacedLineOutlastsNewDataButNothingElse) {
  const std::pair<std::function<void()>, bool> cases[] = {
      {[&] { lines_.LoadLines(); }, true},
      {[&] { tools_.SetTool(ToolFor(kRay)); }, false},
      {[&] { board_.owner.code = "010102"; }, false},
      {[&] { lines_.HideAllLines(); }, false},
      {[&] { lines_.DeleteAllLines("?"); }, false},
  };
  for (const auto& [interrupt, survives] : cases) {
    tools_.ReleaseToolButton();
    board_.Draw(kSegment, {{56, 170}});
    prompts_.WillAnswer(Answer::kYes);
    interrupt();
    // The board is not told of a change of tool or instrument; a half-placed line is given up at
    // the latest on the next mouse move. In no case may it have been stored.
    lines_.LineMouseMove({100, 100});
    EXPECT_EQ(lines_.editing(), survives);
    EXPECT_THAT(Stored(), IsEmpty());
  }
}

TEST_F(LineGestures, LinesThatCannotBeShownAreKept) {
  // Two lines in panes that the board does not have, and one with an anchor dated after its bars.
  // They are neither drawn nor found by the mouse, but saving a fourth line must write them back
  // too.
  TLine lower = board_.Sample(kHorizontal), lowest = lower, future = board_.Sample(kSegment);
  lower.pane = 2;
  lowest.pane = 3;
  future.anchors[1].stamp = {2030, 1, 1};
  const QImage blank = board_.Picture();
  Store({lower, lowest, future});
  EXPECT_EQ(board_.Picture(), blank);
  EXPECT_EQ(lines_.LineMouseMove({56, 170}), LineCursor::kNone);
  board_.Draw(kVertical, {{56, 170}});
  EXPECT_THAT(Stored(), SizeIs(4));
}

TEST_F(LineGestures, ALineOnASubChartGoesAndComesBackWithItsFormula) {
  constexpr int kFirst = 300, kSecond = 7;
  const QImage blank = board_.Picture();
  const QPoint middle(56, 290);
  board_.formula = kFirst;
  board_.Draw(kHorizontal, {middle});
  const QImage drawn = board_.Picture();
  EXPECT_NE(drawn, blank);

  board_.formula = kSecond;
  EXPECT_EQ(board_.Picture(), blank);
  EXPECT_EQ(lines_.LineMouseMove(middle), LineCursor::kNone);
  prompts_.WillAnswer(Answer::kYes);
  // Asks about all lines, yet spares the one whose formula is not on show.
  lines_.DeleteAllLines("?");
  EXPECT_THAT(Stored(), SizeIs(1)) << "the user has not seen it";

  board_.formula = kFirst;
  lines_.LineMouseLeave();
  EXPECT_EQ(board_.Picture(), drawn);

  // Earlier versions have stored only the pane.
  TLine old = Stored()[0];
  // A formula of 0 means that none was recorded. LeaveFormulas() has to run before the switch: it
  // marks the line with the formula being left, so that the line then disappears along with it.
  old.formula = 0;
  Store({old});
  lines_.LeaveFormulas({1, kFirst});
  board_.formula = kSecond;
  EXPECT_EQ(board_.Picture(), blank);
  EXPECT_EQ(Stored()[0].formula, kFirst);
}

TEST_F(LineGestures, ALineIsEditedWhereItIsClickedThoughTwoSubChartsShowIt) {
  // Both lower panes show formula 300, so one line appears twice, with its zero at y = 290 and
  // again at y = 410. Each edit must be measured in the pane that was clicked: y = 315 in the
  // upper one and y = 435 in the lower one both mean -0.5.
  board_.pane_count = 3;
  board_.formula = 300;
  board_.Draw(kSegment, {{56, 385}, {156, 435}});
  EXPECT_THAT(Anchors(), ElementsAre(At(5, 0.5), At(15, -0.5)));
  Move({156, 315}, {156, 290});
  EXPECT_THAT(Anchors(), ElementsAre(At(5, 0.5), At(15, 0)));
  Move({156, 410}, {156, 435});
  EXPECT_THAT(Anchors(), ElementsAre(At(5, 0.5), At(15, -0.5)));
}

TEST_F(LineGestures, AFullChartTakesNoMore) {
  // The list is filled to its limit directly; the extra line is dropped and no stored one gives
  // way to it.
  Store(std::vector(kMaxDrawnLines, board_.Sample(kUpArrow)));
  board_.Draw(kVertical, {{300, 100}});
  EXPECT_THAT(lines_.lines(), SizeIs(kMaxDrawnLines));
}

TEST_F(LineGestures, ABoxActsOnTheInstrumentThatItWasOpenedFor) {
  const LineOwner first = board_.owner, second{"SHFE", "010102", 8};
  board_.owner = second;
  Store({board_.Sample(kRay)});
  // Stands for the chart going over to another instrument while a box is still open.
  const auto turn_page = [&] {
    board_.owner = second;
    lines_.LoadLines();
  };

  board_.owner = first;
  ModalScript script;
  script.OnDialog([&](QDialog& dialog) {
    turn_page();
    Find<TXPEdit>(dialog, "Edit1").setText("顶部");
    dialog.accept();
  });
  // Placing a text opens its dialog, during which the page turns. The new text must go to the
  // first instrument's file, while the board goes on to show the second one's ray.
  board_.Draw(kText, {{56, 170}});
  EXPECT_THAT(LoadStoredLines(first).value(), SizeIs(1));
  EXPECT_THAT(lines_.lines(), ElementsAre(board_.Sample(kRay)));

  // A dialog on a line that is there closes, and the reload follows.
  board_.owner = first;
  // Here the reload has to wait: inside the dialog's own call the old lines must still exist, as
  // the dialog works on one of them. The second instrument's lines appear once events have been
  // processed.
  script.OnDialog([&](QDialog& dialog) {
    turn_page();
    EXPECT_FALSE(dialog.isVisible());
    EXPECT_EQ(lines_.lines().at(0).kind, kText);
  });
  lines_.LineDoubleClick({60, 175});
  QCoreApplication::processEvents();
  EXPECT_THAT(lines_.lines(), ElementsAre(board_.Sample(kRay)));

  board_.owner = first;
  // The page turns while the question is open. The deletion must hit the instrument that the
  // question was about.
  const PromptPresenter scripted = SetPromptPresenter([&](const Prompt&) {
    turn_page();
    return Answer::kYes;
  });
  lines_.DeleteAllLines("?");
  SetPromptPresenter(scripted);
  EXPECT_THAT(LoadStoredLines(first).value(), IsEmpty());
  EXPECT_THAT(Stored(), ElementsAre(board_.Sample(kRay)));
}

TEST_F(LineGestures, AfterAnythingTheFileAndBothChartsHoldTheFinishedLines) {
  LineBoard other;
  other.pane_count = 1;
  // Fixed seeds make a failing step come up again in the next run of the same build; the trace
  // names the seed and the step.
  for (const unsigned seed : {1, 2, 3}) {
    SCOPED_TRACE(testing::Message() << "seed " << seed);
    std::mt19937 random(seed);
    const auto below = [&](size_t limit) { return static_cast<int>(random() % limit); };
    size_t most = 0;
    for (int step = 0; step < 500; ++step) {
      // Four steps in five act on the fixture's board, the rest on a second one that has only one
      // pane.
      LineBoard& board = below(5) ? board_ : other;
      // The points reach beyond the chart on purpose: x runs from -20 to 419 and y from -10 to
      // 369.
      const QPoint point(below(440) - 20, below(380) - 10);
      const DrawingKind kind = DrawingKinds()[below(DrawingKinds().size())].kind;
      const std::function<void()> click = [&] { board.Click(point); };
      // Clicks fill five of the eighteen places, so that lines get finished often enough between
      // the other actions. A text is replaced by a ray, as placing one opens a dialog.
      const std::function<void()> actions[] = {
          click,
          click,
          click,
          click,
          click,
          [&] { board.lines.LineMouseDown(point); },
          [&] { board.lines.LineMouseUp(point); },
          [&] { board.lines.LineDoubleClick(point); },
          [&] { tools_.SetTool(ToolFor(kind == kText ? kRay : kind)); },
          [&] { tools_.SetTool(below(2) ? LineTool::kDelete : LineTool::kHide); },
          [&] { tools_.snap = !tools_.snap; },
          [&] { board.lines.DeleteHeldLine(); },
          [&] { below(8) ? board.lines.ShowAllLines() : board.lines.LeaveFormulas({1, 2}); },
          [&] { board.formula = below(3); },
          [&] { board.pitch = 0.25 * (1 + below(100)), board.scrolled = below(63); },
          [&] { board.reversed = below(2), board.range.max = below(400); },
          [&] { board.lines.LoadLines(); },
          [&] { board.Picture(); }};
      actions[below(std::size(actions))]();
      // Both boards see a mouse move before the comparison, so each can catch up with changes that
      // it was not told about.
      for (LineBoard* each : {&board_, &other}) each->lines.LineMouseMove(point);
      ASSERT_EQ(lines_.lines(), Stored()) << "step " << step;
      ASSERT_EQ(other.lines.lines(), Stored()) << "step " << step;
      most = std::max(most, lines_.lines().size());
    }
    // Guards the test itself: if hardly any lines had been drawn, the comparisons above would
    // prove nothing.
    EXPECT_GT(most, 2);
  }
}

}  // namespace
}  // namespace vexa
