/*
 * Makes bars, calculates a formula on them and lays out and draws the result, without market data
 * or a chart window. The usual path is Walk or OfCloses, then Indicator, then Plot with that
 * indicator, then DrawWholePane. Data and Plot hand out the bars and the record held here, so the
 * TestBars should outlive what is made from it.
 */
#include "support/indicator/test_bars.h"

#include <random>

namespace vexa {

TestBars TestBars::Walk(int count, unsigned seed) {
  std::mt19937 dice(seed);
  // The standard fixes the numbers of mt19937 but not those of its distributions, so the plain
  // remainder gives the same bars for a seed with every library. up_to(1000) - 500 lies between
  // -500 and 500.
  const auto up_to = [&](int limit) { return static_cast<int>(dice() % (limit + 1)); };
  TestBars walk;
  for (int i = 0, close = 380'000; i < count; ++i) {
    const int open = close + up_to(1000) - 500;
    close = open + up_to(5000) - 2500;
    const int volume = 50'000 + up_to(400'000);
    walk.bars.push_back({.time = TimeOf(i),
                         .close = close,
                         .open = open,
                         .high = std::max(open, close) + up_to(1500),
                         .low = std::min(open, close) - up_to(1500),
                         .volume = static_cast<double>(volume),
                         .amount = static_cast<float>(volume * walk.record.ToPrice(close) * 10)});
  }
  return walk;
}

TestBars TestBars::OfCloses(std::initializer_list<int> closes) {
  TestBars made{.record = {.divisor = 1}};
  for (const int close : closes) {
    // The first bar has no close before it and opens at its own.
    const int open = made.bars.empty() ? close : made.bars.back().close;
    made.bars.push_back({TimeOf(static_cast<int>(made.bars.size())), close, open,
                         std::max(open, close), std::min(open, close)});
  }
  return made;
}

PackedDateTime TestBars::TimeOf(int n) {
  constexpr int kDays = 28;
  // Months of 28 days make every date valid in any month, and keep the times ascending. For n =
  // 30: one month and two days on, 1970-02-03.
  return {1970 + n / kDays / kMonthsPerYear, 1 + n / kDays % kMonthsPerYear, 1 + n % kDays};
}

CVxIndex2 TestBars::Indicator(GbkView formula) const {
  CVxIndex2 index;
  if (!index.SetIndex(ZqCalc_GetIndexNo(formula))) qFatal("no such formula");
  index.Calculate(Data());
  index.AssignLineColors(ThemeColor::kLine1);
  return index;
}

IndicatorPlot TestBars::Plot(const CVxIndex2& index, const Rect& rect, double bar_width,
                             double gap) {
  time_axis.clear();
  for (const KLineBar& bar : bars) time_axis.push_back(PackedDateTime(bar.time));
  const int count = static_cast<int>(rect.Width() / (bar_width + gap));
  // A width of 600 with bars of 5 and gaps of 1 has room for 100; of 250 bars the first shown is
  // 150. With fewer bars than fit, it is 0.
  const int first = std::max(static_cast<int>(bars.size()) - count, 0);
  IndicatorPlot plot{rect, first, count, time_axis, bars, record.decimals, bar_width, gap};
  // Comes last because the range is asked for with the plot itself, whose first bar and count must
  // be set by then.
  plot.range = index.GetValueRange(plot, ChainReach::kChain);
  return plot;
}

void DrawWholePane(QImage& image, const CVxIndex2& index, const IndicatorPlot& plot, int axis_right,
                   std::optional<double> percentage_base) {
  PlotCanvas canvas(image);
  const Rect axis(plot.rect.right, plot.rect.top, axis_right, plot.rect.bottom);
  // Backgrounds go first, so that the axis, texts and lines painted later are not covered by them.
  index.DrawBackgrounds(canvas, plot, ChainReach::kChain);
  CVxIndex2::DrawValueAxis(canvas, plot, {.rect = axis, .percentage_base = percentage_base});
  index.DrawInfoTexts(canvas, plot.rect);
  index.DrawOutputs(canvas, plot, ChainReach::kChain);
}

}  // namespace vexa
