// How values are written beside and inside a plot.
#pragma once

#include <vector>

#include "indicator/indicator_plot.h"

namespace vexa {

struct AxisLabel {
  int y;
  QString text;
};

// At round values, or round percentages, in ascending order and at least `spacing` pixels apart.
std::vector<AxisLabel> AxisLabelsOf(const IndicatorPlot& plot,
                                    std::optional<double> percentage_base, int spacing);

}  // namespace vexa
