/*
 * Checks the geometry, labels and painting of each kind of line on a board whose pixels are known.
 * A sample line goes through LayOutLine, which yields derived points, a hit test and a figure of
 * strokes and labels, and the tests compare these with numbers worked out by hand. Where only the
 * painted result counts, lines are stored and the board's picture is examined pixel by pixel. The
 * board makes a new context on request, so its range or direction has to be changed before the
 * context is taken.
 */
#include "core/settings/theme.h"
#include "drawing/paint/line_painter.h"
#include "drawing/paint/line_pen.h"
#include "line_fixture.h"
#include "platform/gui/paint/image.h"

namespace vexa {
namespace {

using enum DrawingKind;
using testing::ElementsAre;
using Points = std::vector<QPoint>;

// The sample anchors in pixels. Slot s lies at x = 6 + 10s and price p at y = 220 - p, so At(5,
// 50) is (56, 170) and At(15, 100) is (156, 120). The pane reaches from y 20 to 220 and from x 0
// to 400, which is where the lines below are cut off.
constexpr QPoint kA(56, 170), kB(156, 120), kC(206, 160);

// Gives two points for each row, its left and its right end, in the order in which derived points
// come.
Points Rows(std::initializer_list<int> rows, int left = 0, int right = 400) {
  Points ends;
  for (const int y : rows) ends.insert(ends.end(), {{left, y}, {right, y}});
  return ends;
}

Points Rays(const Points& ends) {
  Points pairs;
  for (const QPoint end : ends) pairs.insert(pairs.end(), {kA, end});
  return pairs;
}

Points operator+(Points head, const Points& tail) {
  head.insert(head.end(), tail.begin(), tail.end());
  return head;
}

class LineKinds : public LineFixture {
 protected:
  // The line must have a layout, as the result is dereferenced unchecked. The same holds for
  // StrokesOf.
  QStringList LabelsOf(const TLine& line, int decimals = 0, double price_factor = 1) const {
    CLineContext context = board_.Context();
    context.decimals = decimals;
    context.price_factor = price_factor;
    QStringList texts;
    for (const auto& label : LayOutLine(line, context)->Figure().labels) texts += label.text;
    return texts;
  }
  size_t StrokesOf(const TLine& line) const {
    return LayOutLine(line, board_.Context())->Figure().strokes.size();
  }
};

TEST_F(LineKinds, DeriveTheirPointsAndAreHitOnlyOnTheirFigure) {
  // The base runs through kA and kB and rises 1 pixel in 2: at x 0 it is at 170 + 28 = 198, and it
  // meets the top at x 356. The parallel goes through kC, 65 pixels below the base. The channel's
  // third line lies 65 above it, from 198 - 65 = 133 at x 0.
  const Points base = {{0, 198}, {356, 20}}, parallel = {{86, 220}, {400, 63}};
  const Points band = {{56, 85}, {156, 75}, {56, 125}, {156, 115}, {56, 115}, {156, 105}};
  // Levels do not all round alike. An eighth of the 50 pixels between the anchors is 6.25: the
  // percent levels cut 163.75 down to 163, while the compound ones cut the distance to 6 and
  // arrive at 164. Hits and misses often lie close together to pin the reach, as with the
  // horizontal line at 170, hit at 172 and missed at 173.
  const struct {
    DrawingKind kind;
    Points derived;
    QPoint hit, miss;
  } cases[] = {
      {kStraightLine, base, {16, 190}, {106, 150}},
      {kSegment, {kA, kB}, {106, 145}, {176, 110}},
      {kParallels, base + parallel, {306, 110}, {100, 83}},
      {kSine, {}, {256, 170}, {256, 120}},
      {kGoldenSection,
       Rows({170, 158, 150, 145, 139, 129, 120, 100, 89, 70, 50, 39}),
       {300, 89},
       {300, 80}},
      {kPercentLevels,
       Rows({170, 163, 157, 153, 145, 138, 136, 132, 126, 120}),
       {300, 145},
       {300, 89}},
      {kArc, {}, {142, 145}, {106, 145}},
      {kRectangle, {kA, {156, 170}, kB, {56, 120}}, {100, 170}, {100, 145}},
      {kGannFan,
       Rays({{116, 20},
             {176, 20},
             {236, 20},
             {296, 20},
             {356, 20},
             {400, 136},
             {400, 102},
             {400, 67},
             {400, 33}}),
       {256, 150},
       {256, 160}},
      {kFibonacciTimes, {}, {136, 50}, {126, 50}},
      {kCycleLines, {}, {256, 50}, {206, 50}},
      {kSpeedLines, Rays({{400, 113}, {400, 56}, {356, 20}}), {206, 145}, {206, 160}},
      {kRegressionBand, band, {106, 110}, {306, 90}},
      {kRegressionChannel, band + Points{{400, 50}, {400, 80}, {400, 90}}, {306, 90}, {306, 75}},
      {kText, {}, {70, 180}, {54, 175}},
      {kUpArrow, {}, {56, 162}, {56, 173}},
      {kDownArrow, {}, {56, 178}, {56, 166}},
      {kDownRightArrow, {}, {50, 164}, {60, 170}},
      {kDownLeftArrow, {}, {61, 164}, {51, 170}},
      {kUpRightArrow, {}, {50, 175}, {56, 165}},
      {kUpLeftArrow, {}, {61, 175}, {51, 170}},
      {kHorizontal, {}, {300, 172}, {300, 173}},
      {kVertical, {}, {58, 50}, {59, 50}},
      {kUp45, {}, {106, 120}, {46, 180}},
      {kDown45, {}, {86, 200}, {46, 160}},
      {kCompoundLevels,
       Rows({170, 164, 158, 152, 145, 139, 133, 127, 120, 154, 137}),
       {300, 145},
       {300, 110}},
      {kRay, {kA, {356, 20}}, {256, 70}, {16, 190}},
      {kChannel, base + parallel + Points{{0, 133}, {226, 20}}, {100, 83}, {100, 110}},
      {kArrowSegment, {kA, kB}, {106, 145}, {176, 110}},
      {kTriangle, {}, {131, 165}, {140, 150}},
      {kWaveRuler,
       Points{kA, kB, kC, {206, 29}} + Rows({160, 140, 129, 110, 90, 79, 60, 40, 29}, 196, 216),
       {214, 110},
       {220, 120}},
      {kArcs, {}, {56, 115}, {56, 198}},
      {kFibonacciExtension, {}, {306, 50}, {256, 50}},
      {kMeasureTarget, Rows({120, 170, 70, 20}, 56, 156), {100, 70}, {200, 70}},
      {kEllipse, {}, {106, 120}, {106, 145}},
      {kDistance, {kA, kB}, {106, 145}, {176, 110}},
  };
  // A kind that is added without a row here fails at once.
  ASSERT_EQ(std::size(cases), DrawingKinds().size());
  const CLineContext context = board_.Context();
  for (const auto& [kind, derived, hit, miss] : cases) {
    SCOPED_TRACE(static_cast<int>(kind));
    const TLine line = board_.Sample(kind);
    const LineShape shape = LayOutLine(line, context).value();
    EXPECT_EQ(shape.derived, derived);
    EXPECT_EQ(shape.HitTest(hit), line.info().Has(DrawingKindInfo::kGlyph) ? 0 : kLineBodyHit);
    EXPECT_EQ(shape.HitTest(miss), kLineMissed);
  }
}

TEST_F(LineKinds, LabelTheirPrices) {
  // 23.6% of the way from 50 to 100 is 61.80. The blanks that pad the label are part of what is
  // compared.
  EXPECT_EQ(LabelsOf(board_.Sample(kGoldenSection), 2).at(1), "23.60% 61.80  ");
  EXPECT_EQ(LabelsOf(board_.Sample(kPercentLevels)).at(0), "0.00%  50     ");
  EXPECT_THAT(LabelsOf(board_.Sample(kWaveRuler)).first(5),
              ElementsAre("50", "100", "-80.00%", "0.00%   60", "38.20%   79"));
  EXPECT_THAT(LabelsOf(board_.Sample(kMeasureTarget), 1),
              ElementsAre("50.0", "100.0", "100.00%  150.0", "200.00%  200.0"));
  // One bar is 10 pixels wide, so 34 bars from x 56 end at 396, still in the pane. The next number
  // of the series, 55, would not fit.
  EXPECT_THAT(LabelsOf(board_.Sample(kFibonacciTimes)),
              ElementsAre("0", "1", "2", "3", "5", "8", "13", "21", "34"));
  EXPECT_THAT(LabelsOf(board_.Sample(kFibonacciExtension)), ElementsAre("0", "10", "15", "25"));
  // Of a chart that shows another unit.
  EXPECT_EQ(LabelsOf(board_.Sample(kGoldenSection), 0, 100).at(1), "23.60% 6180   ");
  EXPECT_THAT(LabelsOf(board_.Sample(kMeasureTarget), 0, 100).first(2),
              ElementsAre("5000", "10000"));

  // Neither a reversed axis nor an anchor out of view changes what is measured.
  board_.reversed = true;
  EXPECT_EQ(LabelsOf(board_.Sample(kGoldenSection), 2).at(1), "23.60% 61.80  ");
  TLine distance = board_.Sample(kDistance);
  // From slot -20 to 15 are 35 bars, and from 80 to 100 is 20, or 25% of 80. An anchor moved to
  // the edge of the view would give a smaller distance.
  distance.anchors[0] = At(-20, 80);
  EXPECT_THAT(LabelsOf(distance), ElementsAre("距离:35  涨跌:20  幅度:25.00%"));
}

TEST_F(LineKinds, ShowNothingWhereTheirAnchorsMakeNoFigure) {
  // Among these are a second anchor left of the first, a regression over neighbouring bars, and
  // targets only half a pixel apart. The arrow at 195 stands at y 25 and would stick out of the
  // pane's top at 20.
  const std::pair<DrawingKind, std::vector<LineAnchor>> cases[] = {
      {kGannFan, {At(15, 50), At(5, 100)}},
      {kRectangle, {At(-1, 50), At(5, 100)}},
      {kRegressionBand, {At(5, 50), At(6, 100)}},
      {kCycleLines, {At(-1, 50), At(5, 100)}},
      {kMeasureTarget, {At(5, 50), At(9, 50.5)}},
      {kFibonacciExtension, {At(5, 50), At(9, 50), At(7, 50)}},
      {kSegment, {At(-9, 50), At(-2, 90)}},
      {kUpArrow, {At(5, 195)}},
  };
  for (const auto& [kind, anchors] : cases) {
    // A layout does exist for these lines, and it is the figure that has no strokes.
    EXPECT_EQ(StrokesOf({.kind = kind, .anchors = anchors}), 0) << static_cast<int>(kind);
  }
}

TEST_F(LineKinds, OnlyALevelIsDrawnWithoutItsBars) {
  std::set<DrawingKind> drawn;
  const CLineContext context = board_.Context();
  for (const DrawingKindInfo& info : DrawingKinds()) {
    TLine line = board_.Sample(info.kind);
    const size_t strokes = StrokesOf(line);
    // Only the last anchor loses its bar. The kinds that still get a layout must then show as many
    // strokes as before, so none of them may lean on that time.
    line.anchors.back().stamp = {2025, 1, 2};
    const auto shape = LayOutLine(line, context);
    if (!shape) continue;
    drawn.insert(info.kind);
    EXPECT_EQ(shape->Figure().strokes.size(), strokes) << info.name;
  }
  EXPECT_THAT(drawn, ElementsAre(kGoldenSection, kPercentLevels, kHorizontal, kCompoundLevels));
}

TEST_F(LineKinds, RegressionLinesStayParallelWhenTheMiddleOneIsCutOff) {
  // The 200 pixels now span 50 in price, 4 pixels for each unit. The middle line starts at 105,
  // below the range, and is cut off at the bottom.
  board_.range = {108, 158};
  const TLine line = board_.Sample(kRegressionBand);
  const CLineContext context = board_.Context();
  const Points at = LayOutLine(line, context)->derived;
  ASSERT_GT(at[4].x(), 56);
  // The upper line still climbs from 135 to 145 over 10 bars, 40 pixels up on 100 across. A slope
  // taken from the shortened middle line would come out wrong.
  EXPECT_EQ(at[1] - at[0], QPoint(100, -40));
}

TEST_F(LineKinds, TimesMapToBarsAndMinutes) {
  const PackedDateTime times[] = {
      {2026, 10, 9, 22, 59}, {2026, 10, 9, 23, 0}, {2026, 10, 12, 9, 1}};
  CLineContext context{
      .rect = {0, 0, 100, 100}, .bar_times = times, .shown_bars = 3, .bar_width = 10};
  // A time without a bar of its own goes to the next bar, so the Saturday falls on Monday's.
  // Before the first bar the answer is -1, after the last there is none.
  EXPECT_EQ(context.IndexOf(times[1]), 1);
  EXPECT_EQ(context.IndexOf({2026, 10, 10}), 2);
  EXPECT_EQ(context.IndexOf({2026, 10, 8}), -1);
  EXPECT_EQ(context.IndexOf({2026, 10, 13}), std::nullopt);
  const int xs[] = {40, 50, 60};
  // With the minutes' positions set, a time before the first has no index either, and a pixel goes
  // to the nearest minute. Midway, at 45, the earlier one wins.
  context.minute_xs = xs;
  EXPECT_EQ(context.IndexOf({2026, 10, 8}), std::nullopt);
  for (const auto& [x, index] : {std::pair{3, 0}, {45, 0}, {46, 1}, {99, 2}}) {
    EXPECT_EQ(context.PixelToIndex(x), index) << x;
  }
}

TEST_F(LineKinds, SnappingReachesFiftyPixelsAndOnlyOverTheBars) {
  const CLineContext context = board_.Context();
  // Price 138 is at y 82, so y 32 is exactly 50 pixels away and y 31 one too many. Further down, x
  // 372 is already past the bars.
  EXPECT_EQ(context.SnapToBar({86, 32}), At(8, 138));
  EXPECT_EQ(context.SnapToBar({86, 31}), std::nullopt);
  EXPECT_EQ(context.SnapToBar({204, 112}), At(20, 110));
  EXPECT_EQ(context.SnapToBar({372, 94}), std::nullopt);
}

TEST_F(LineKinds, ShowInTheirColourUnlessItIsTheBackgrounds) {
  TLine lost = board_.Sample(kHorizontal), red = board_.Sample(kVertical);
  // A line in the background's colour could not be seen, so white takes its place. The down arrow
  // ignores the pen's colour and takes that of a falling candle.
  lost.color = ThemeColors[ThemeColor::kBackground];
  red.color = Color::kRed;
  Store({lost, red, board_.Sample(kDownArrow)});
  const QImage picture = board_.Picture();
  EXPECT_EQ(PixelAt(picture, {300, 170}), Color::kWhite);
  EXPECT_EQ(PixelAt(picture, {56, 50}), Color::kRed);
  EXPECT_EQ(PixelAt(picture, {54, 170}), ThemeColors[ThemeColor::kCandleDown]);
}

TEST_F(LineKinds, ShowWhereverTheyLieOnEachOther) {
  const QRgb blank = board_.Picture().pixel(0, 0);
  for (const DrawingKindInfo& info : DrawingKinds()) {
    const TLine line = board_.Sample(info.kind);
    Store({line});
    const QImage once = board_.Picture();
    Store({line, line});
    const QImage twice = board_.Picture();
    int lost = 0;
    for (int y = 0; y < once.height(); ++y) {
      for (int x = 0; x < once.width(); ++x) {
        // Counts pixels that one line inks and two identical lines leave blank, as happens when
        // lines are drawn by inverting what is below them.
        lost += once.pixel(x, y) != blank && twice.pixel(x, y) == blank;
      }
    }
    EXPECT_EQ(lost, 0) << info.name;
  }
}

TEST_F(LineKinds, ASineHasNoGapAtAnyDensity) {
  TLine sine = board_.Sample(kSine);
  // The wave swings 60 pixels to either side of y 120 and climbs from trough to crest within x 26
  // to 86. At its steepest it passes about three rows per column, so a single dot in each column
  // would leave gaps.
  sine.anchors = {At(5, 100), At(8, 160)};
  for (const auto& [ratio, width] : {std::pair{1, 1}, {2, 1}, {1, 3}}) {
    sine.pen_width = width;
    Store({sine});
    const QImage picture = board_.Picture(ratio);
    const auto inked = [&](int x, int y) { return picture.pixel(x, y) != picture.pixel(0, 0); };
    for (int y = 61 * ratio; y < 179 * ratio; ++y) {
      bool crossed = false;
      for (int x = 26 * ratio; x < 86 * ratio; ++x) crossed |= inked(x, y);
      ASSERT_TRUE(crossed) << "row " << y << " at ratio " << ratio << ", width " << width;
    }
  }
}

TEST_F(LineKinds, ADottedPenKeepsItsGapsAsItWidens) {
  // The period grows by 2 for each pixel of width, from 7 to 11. The gap is probed at offset 5 for
  // width 1 and at 7 for width 3, where a dash that widened at the cost of its gap would show up.
  for (const auto& [width, period] : {std::pair{1, 7}, {3, 11}}) {
    QImage image = MakeImage({100, 10}, Color::kBlack);
    Canvas canvas(&image);
    CreateLinePen(2, width, Color::kWhite).Draw(canvas, {0, 5}, {100, 5});
    for (int start = 0; start < 80; start += period) {
      EXPECT_EQ(PixelAt(image, {start + 1, 5}), Color::kWhite) << width;
      EXPECT_EQ(PixelAt(image, {start + (period + 3) / 2, 5}), Color::kBlack) << width;
    }
  }
}

TEST_F(LineKinds, FarAnchorsAndAFlatRangeDoNoHarmAndStayInThePane) {
  std::vector<TLine> all;
  for (size_t i = 0; all.size() < kMaxDrawnLines; ++i) {
    TLine line = board_.Sample(DrawingKinds()[i % DrawingKinds().size()].kind);
    // The differing remainders mix far left and visible slots with huge and negative prices over
    // the various kinds. A pixel computed from 3e38 is far beyond the range of an int, so it has
    // to be bounded before it is converted.
    line.anchors[i % line.anchors.size()] = At(i % 5 ? 30 : -63, i % 3 ? 3e38F : -1e6F);
    line.pen_style = i % 7;
    line.pen_width = i % 4 ? 1 : 2'000'000'000;
    all.push_back(line);
  }
  Store(all);
  // The second range has no height at all and the third hardly any, so a division by it fails or
  // explodes.
  for (const ScaleRange range : {ScaleRange{0, 200}, {100, 100}, {0, 1e-6}}) {
    board_.range = range;
    const QImage picture = board_.Picture();
    // The pane ends at y 220, and the 139 rows below it must have stayed empty.
    EXPECT_EQ(ImagePart(picture, {0, 221, 400, 360}),
              MakeImage({400, 139}, ThemeColors[ThemeColor::kBackground]));
    // Runs the hit test over the same lines, as it works on the same extreme coordinates.
    lines_.LineMouseMove({200, 100});
  }
}

}  // namespace
}  // namespace vexa
