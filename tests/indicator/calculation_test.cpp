/*
 * Checks the figures that indicators calculate from bars. Some expected values come from tables
 * made with other libraries, some are worked out by hand, and the rest come from a second
 * indicator calculated afresh from the same bars. A test builds TestBars, asks them for an
 * indicator and reads its lines cell by cell, where an empty cell stands for no value. Calculate
 * takes the index of the first changed bar, and several tests check what it keeps before that bar
 * and what it has to redo.
 */
#include <gmock/gmock.h>

#include <random>

#include "formula/series.h"
#include "indicator/chart_math.h"
#include "indicator_fixture.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using IndicatorCalculation = IndicatorFixture;

struct OutsideBar {
  int32_t close;
  int32_t volume;
  int64_t amount;
};

// The expected figures of one formula at one bar. An empty cell in lines means that the indicator
// must have no value there either.
struct OutsideFigures {
  GbkView formula;
  int bar;
  double lines[4];
};

#include "figures/figures.inc"

// Of what the formula reads, in the bars of these tests.
double InputSizeOf(GbkView formula) {
  // Tolerances are multiplied by this, because rounding errors grow with the size of the input:
  // 1e-9 allows 10 for AMOUNT but 1e-6 for prices.
  return formula == "AMOUNT" ? 1e10 : formula == "VOL" ? 1e5 : 1e3;
}

// Copies the cells, so that the result outlives an index that was passed as a temporary.
std::vector<double> SeriesOf(const CVxIndex2& index, int series) {
  const auto cells = index.lines()[0].Series(series);
  return {cells.begin(), cells.end()};
}

testing::AssertionResult SameResults(const CVxIndex2& kept, const CVxIndex2& fresh) {
  const double tolerance = 1e-9 * InputSizeOf(fresh.GetFormulaName());
  if (kept.PointCount() != fresh.PointCount()) return testing::AssertionFailure() << "the count";
  for (size_t line = 0; line < fresh.lines().size(); ++line) {
    for (int series = 0; series < SeriesCountOf(fresh.lines()[line].GetDrawKind()); ++series) {
      const auto a = kept.lines()[line].Series(series), b = fresh.lines()[line].Series(series);
      for (size_t i = 0; i < b.size(); ++i) {
        // Both cells have to be empty or both filled. The negated comparison also lets a NaN
        // difference through, so a pair of empty cells counts as equal whatever they hold.
        if (IsEmptyCell(a[i]) == IsEmptyCell(b[i]) && !(std::abs(a[i] - b[i]) > tolerance))
          continue;
        return testing::AssertionFailure() << "line " << line << ", series " << series << ", bar "
                                           << i << ": " << a[i] << " for " << b[i];
      }
    }
  }
  return testing::AssertionSuccess();
}

TEST_F(IndicatorCalculation, AgreesWithOutsideLibraries) {
  TestBars outside{.record = {.divisor = kOutsideDivisor}};
  for (const auto& [close, volume, amount] : kOutsideBars) {
    // The bars pushed so far give the number of this one, so the times run on from bar 0.
    outside.bars.push_back({.time = TestBars::TimeOf(static_cast<int>(outside.bars.size())),
                            .close = close,
                            .volume = static_cast<double>(volume),
                            .amount = static_cast<float>(amount)});
  }
  const auto expect = [&](const OutsideFigures& figures, double tolerance) {
    const CVxIndex2 index = outside.Indicator(figures.formula);
    for (size_t i = 0; i < index.lines().size(); ++i) {
      const CVxIndexLine& line = index.lines()[i];
      SCOPED_TRACE(testing::Message() << figures.formula.bytes() << i << " at " << figures.bar);
      const bool empty = IsEmptyCell(figures.lines[i]);
      EXPECT_EQ(line.HasValue(0, figures.bar), !empty);
      // GetValue gives 0 for an empty cell, which is why HasValue is checked separately.
      EXPECT_NEAR(line.GetValue(0, figures.bar), empty ? 0 : figures.lines[i], tolerance);
    }
  };
  for (const auto& figures : kByPandas) expect(figures, 1e-9 * InputSizeOf(figures.formula));
  for (const auto& figures : kByTtr) expect(figures, 1e-6);
}

TEST_F(IndicatorCalculation, ATowerKeepsItsColourWithinTheBodyBefore) {
  TestBars bars = TestBars::OfCloses({10, 14, 12, 15, 9, 11, 11, 13});
  bars.bars[0].open = 11;
  const CVxIndex2 tower = bars.Indicator("TWR");
  EXPECT_THAT(SeriesOf(tower, TowerSeries::kFrom), ElementsAre(11, 10, 14, 12, 15, 9, 11, 11));
  // A body runs from the close before to its own close and keeps the old colour up to the turn.
  // Bar 1 rises from 10 to 14 and leaves the body before, 10 to 11, at 11. Bar 2 falls from 14 to
  // 12 but stays within 10 to 14, so its turn is its own close.
  EXPECT_THAT(SeriesOf(tower, TowerSeries::kTurn), ElementsAre(11, 11, 12, 14, 12, 11, 11, 11));
  EXPECT_THAT(SeriesOf(tower, TowerSeries::kInnerTrend), ElementsAre(-1, -1, 1, 1, 1, -1, -1, -1));
}

TEST_F(IndicatorCalculation, PointAndFigureTurnsAfterThreeBoxes) {
  TestBars bars = TestBars::OfCloses({100, 91, 79, 109, 110, 135, 101, 100, 85});
  for (KLineBar& bar : bars.bars) bar.high = bar.low + 10;
  const CVxIndex2 figure = bars.Indicator("OX");
  EXPECT_THAT(SeriesOf(figure, FigureSeries::kBox), testing::Each(10));
  // Prices are counted in boxes of 10. 79 lowers the bottom to 8 while still in the first column.
  // 109 fills box 10, two above it, and changes nothing; 110 fills box 11, three above, and opens
  // a column that starts one box up, at 9. From the top at 13, 101 reaches only 11, but 100
  // reaches 10 and turns again.
  EXPECT_THAT(SeriesOf(figure, FigureSeries::kColumn), ElementsAre(0, 0, 0, 0, 1, 1, 1, 2, 2));
  EXPECT_THAT(SeriesOf(figure, FigureSeries::kTrend), ElementsAre(1, 1, -1, -1, 1, 1, 1, -1, -1));
  EXPECT_THAT(SeriesOf(figure, FigureSeries::kTop),
              ElementsAre(10, 10, 10, 10, 11, 13, 13, 12, 12));
  EXPECT_THAT(SeriesOf(figure, FigureSeries::kBottom), ElementsAre(10, 10, 8, 8, 9, 9, 9, 10, 9));

  TestBars locked = TestBars::OfCloses({500, 500});
  locked.record.divisor = 4;
  // Prices that do not move give no box size, so the box is the smallest price step, 1 / 4.
  EXPECT_THAT(SeriesOf(locked.Indicator("OX"), FigureSeries::kBox), testing::Each(0.25));
}

TEST_F(IndicatorCalculation, FromTheFirstChangeEqualsAfresh) {
  const unsigned seed = 1 + GTEST_FLAG_GET(random_seed);
  // Shows the flag value that repeats a failing run.
  SCOPED_TRACE(testing::Message() << "--gtest_random_seed=" << seed - 1);
  for (int number = 1; number <= ZqCalc_GetIndexCount(); ++number) {
    const GbkView name = FormulaByNumber(number)->name;
    // Seeded anew, so that each formula goes through the same steps.
    std::mt19937 dice(seed);
    TestBars all = TestBars::Walk(900, seed), held;
    CVxIndex2 kept = held.Indicator(name);
    // The bars from begin to end are a window on the walk. 150 steps of at most 4 bars take its
    // end to 800 at the most, within the 900.
    for (size_t begin = 200, end = 200, step = 0; step < 150; ++step) {
      // Taken before the window changes: unless a bar is altered below, the indicator is told that
      // only bars past the old count are new. After a removal this index lies beyond the last bar.
      size_t first_changed = end - begin;
      const size_t amount = 1 + dice() % 4;
      switch (dice() % 8) {
        case 0:  // The indicator has to notice by itself that older bars have come.
          begin -= std::min(amount, begin);
          break;
        case 1:
          end -= std::min(amount, end - begin);
          break;
        case 2:
        case 3:
          // An empty window has no bar to alter, and the remainder by first_changed would divide
          // by zero.
          if (begin == end) continue;
          first_changed = dice() % 2 ? first_changed - 1 : dice() % first_changed;
          all.bars[begin + first_changed].close += static_cast<int>(dice() % 9000) - 4500;
          // The close rises by 4499 at the most, so it cannot pass the raised high.
          all.bars[begin + first_changed].high += 4500;
          all.bars[begin + first_changed].volume += 1000;
          break;
        default:
          end += amount;
      }
      held.bars.assign(all.bars.data() + begin, all.bars.data() + end);
      kept.Calculate(held.Data(), first_changed);
      ASSERT_TRUE(SameResults(kept, held.Indicator(name))) << name.bytes() << ", step " << step;
    }
  }
}

TEST_F(IndicatorCalculation, ChangedParametersCountAtOnceAndInTheirPeriodOnly) {
  const TestBars bars = TestBars::OfCloses({1, 2, 3, 4, 5, 6});
  CVxIndex2 index = bars.Indicator("MA");
  SetDayParameters("MA", {2, 10, 20, 60});
  index.Calculate(bars.Data(), 5);
  // Only bar 5 was reported as changed, yet bar 1 must already show the new length: (1 + 2) / 2.
  EXPECT_EQ(index.lines()[0].GetValue(0, 1), 1.5);
  EXPECT_EQ(index.GetParamValue(0, ChartCycle::kDay), 2);
  index.Calculate(bars.Data({AgentKind::kWeek, 1}), 5);
  // The week still averages over 5 bars, so bar 3 is empty and bar 4 gives 15 / 5 = 3.
  EXPECT_FALSE(index.lines()[0].HasValue(0, 3));
  EXPECT_EQ(index.lines()[0].GetValue(0, 4), 3);
  EXPECT_FALSE(index.SupportsPeriod({AgentKind::kTrend, 0}));
}

TEST_F(IndicatorCalculation, OlderBarsThanItsHistoryChangeNoFigure) {
  constexpr size_t kShown = 20;
  const TestBars all = TestBars::Walk(6000);
  for (int number = 1; number <= ZqCalc_GetIndexCount(); ++number) {
    const Formula& formula = *FormulaByNumber(number);
    if (!formula.IsEditable()) continue;
    const ParameterValues own = SettingsOf(formula).defaults;
    for (ParameterValues lengths : {own, {1, 250, 1, 1}, {100, 2, 100, 1}}) {
      // Lengths beyond the formula's own parameters are set to 0.
      std::fill(lengths.begin() + formula.parameters.size(), lengths.end(), 0);
      SetDayParameters(formula.name, lengths);
      // HistoryOf tells how many earlier bars the figures need. With that many before the 20
      // compared, a short series has to agree with the whole walk.
      const size_t count = kShown + HistoryOf(formula, ChartCycle::kDay);
      ASSERT_LT(count, all.bars.size());
      const TestBars held{all.record, {all.bars.end() - count, all.bars.end()}};
      const CVxIndex2 whole = all.Indicator(formula.name), short_one = held.Indicator(formula.name);
      for (size_t line = 0; line < whole.lines().size(); ++line) {
        const auto wanted = whole.lines()[line].Series(0).last(kShown);
        const auto figures = short_one.lines()[line].Series(0).last(kShown);
        // Exponential averages such as MACD's never quite forget older bars, so this tolerance is
        // wider than the one in SameResults.
        EXPECT_THAT(std::vector(figures.begin(), figures.end()),
                    testing::Pointwise(testing::DoubleNear(1e-6 * InputSizeOf(formula.name)),
                                       std::vector(wanted.begin(), wanted.end())))
            << formula.name.view().bytes() << ' ' << lengths[0];
      }
    }
  }
}

TEST_F(IndicatorCalculation, TheArbitrageLinesKeepWhatTheChartWroteBeforeTheChange) {
  const TestBars bars = TestBars::OfCloses({1, 2, 3});
  CVxIndex2 index = bars.Indicator("套利分析"_gbk);
  CVxIndexLine& ratio = index.lines()[1];
  // Points -1 and 3 lie outside the three bars, so writing there must do no harm.
  for (int point = -1; point <= 3; ++point) ratio.SetValue(0, point, 7);
  index.Calculate(bars.Data(), 2);
  // Calculate empties the cells from bar 2 on and leaves the earlier ones as the chart wrote them.
  EXPECT_EQ(ratio.GetValue(0, 1), 7);
  EXPECT_FALSE(ratio.HasValue(0, 2));
  EXPECT_FALSE(index.lines()[0].HasValue(0, 1));
}

TEST_F(IndicatorCalculation, ReferenceLinesAreUniqueLimitedAndOutlastTheFormula) {
  CVxIndex2 index;
  for (int i = 0; i < CVxIndex2::kMaxRefLines; ++i) EXPECT_TRUE(index.AddRefLine(i, 1));
  // The list is full, but 3 is already in it. The call succeeds without adding a line and leaves
  // the first entry's 1 in place, as the check below shows.
  EXPECT_TRUE(index.AddRefLine(3, 2));
  EXPECT_FALSE(index.AddRefLine(99, 0));
  EXPECT_FALSE(index.SetIndex(0));
  EXPECT_TRUE(index.SetIndex(1));
  EXPECT_EQ(*index.GetRefLine(3), (IndexRefLine{3, 1}));
  EXPECT_EQ(index.GetRefLine(CVxIndex2::kMaxRefLines), nullptr);
}

TEST(ChartMath, CountsDecimalsAndMeasuresNearness) {
  // Whole hundreds count as -2, a third stops at 5 places, 1e-7 is too small to count, and the
  // rounding error of 0.1 + 0.2 is ignored.
  const std::pair<double, int> kDecimals[] = {{0, 0},    {5, 0},      {0.2, 1},  {-0.005, 3},
                                              {1e-7, 0}, {1 / 3., 5}, {500, -2}, {0.1 + 0.2, 1}};
  for (const auto& [value, decimals] : kDecimals)
    EXPECT_EQ(CountDecimals(value), decimals) << value;

  EXPECT_TRUE(PointNearSegment({5, 2}, {0, 0}, {10, 0}));
  EXPECT_FALSE(PointNearSegment({5, 4}, {0, 0}, {10, 0}));
  // The distance is measured at right angles: 4 / sqrt(2), about 2.8, although the point lies 4
  // below the line.
  EXPECT_TRUE(PointNearSegment({7, 3}, {0, 0}, {10, 10}));
  // On the extended line but about 5.7 past the end, so the segment's ends count.
  EXPECT_FALSE(PointNearSegment({14, 14}, {0, 0}, {10, 10}));
  EXPECT_TRUE(PointNearSegment({1, 1}, {0, 0}, {0, 0}));
}

}  // namespace
}  // namespace vexa
