// Bars made up for a test, and the indicators and plots that go with them.
#pragma once

#include <vector>

#include "indicator/indicator.h"

namespace vexa {

inline constexpr AgentPeriod kDayBars{AgentKind::kDays, 1};

struct TestBars {
  // A random walk.
  static TestBars Walk(int count, unsigned seed = 1);
  // Each opens at the close before it, and has no shadows. Prices count as they are.
  static TestBars OfCloses(std::initializer_list<int> closes);
  // The n-th of ascending times.
  static PackedDateTime TimeOf(int n);

  CVxDataReady Data(AgentPeriod period = kDayBars) const { return {{}, &record, period, bars}; }
  // Calculated and coloured.
  CVxIndex2 Indicator(GbkView formula) const;
  // The newest bars that fit, on the indicator's own range. It lasts until the next call.
  IndicatorPlot Plot(const CVxIndex2& index, const Rect& rect, double bar_width = 5,
                     double gap = 1);

  IDS record{.decimals = 2, .divisor = 100};
  std::vector<KLineBar> bars;
  std::vector<PackedDateTime> time_axis;
};

// Draws everything that a chart draws of a pane, with the axis between the plot and `axis_right`.
void DrawWholePane(QImage& image, const CVxIndex2& index, const IndicatorPlot& plot, int axis_right,
                   std::optional<double> percentage_base = {});

}  // namespace vexa
