#include "indicator/paint/value_labels.h"

#include <cmath>

#include "core/large_units.h"

namespace vexa {
namespace {

// Below these, figures go without a unit, so that prices stay as traders know them.
constexpr double kSmallestInWholeUnits = 1e5;
constexpr double kSmallestInFractions = 1e6;
constexpr int kMostLabelDecimals = 12;
constexpr int kMostUnitDecimals = 2;

// 1, 2 or 5 times a power of ten, and at least `least`.
double RoundStep(double least) {
  const double power = std::pow(10, std::floor(std::log10(least)));
  for (const double digit : {1, 2, 5}) {
    if (digit * power >= least) return digit * power;
  }
  return 10 * power;
}

// What it takes to tell multiples of a round step apart.
int DecimalsOfStep(double step) {
  constexpr double kTolerance = 1e-9;
  return static_cast<int>(std::max(0.0, std::ceil(-std::log10(step) - kTolerance)));
}

// One unit for a whole axis, unless its labels would be the longer for it.
LargeUnit AxisUnitOf(double largest, double step) {
  for (const LargeUnit& unit : kLargeUnits) {
    const int decimals = DecimalsOfStep(step / unit.size);
    const double smallest = decimals == 0 ? kSmallestInWholeUnits : kSmallestInFractions;
    if (largest >= std::max(unit.size, smallest) && decimals <= kMostUnitDecimals) return unit;
  }
  return {1, {}};
}

}  // namespace

std::vector<AxisLabel> AxisLabelsOf(const IndicatorPlot& plot,
                                    std::optional<double> percentage_base, int spacing) {
  const PlotScale scale = plot.Scale();
  // The figures that are round: (value - zero) * gain.
  const double zero = percentage_base.value_or(0);
  const double gain = percentage_base ? 100 / std::abs(zero) : 1;
  const double low = (scale.range().min - zero) * gain, high = (scale.range().max - zero) * gain;
  const double least_step = (high - low) * std::max(spacing, 1) / scale.area().Height();
  if (!std::isnormal(least_step)) return {};

  const double step = RoundStep(least_step);
  const LargeUnit unit =
      percentage_base ? LargeUnit{1, u"%"} : AxisUnitOf(std::max(-low, high), step);
  const int decimals = DecimalsOfStep(step / unit.size);
  if (decimals > kMostLabelDecimals) return {};
  std::vector<AxisLabel> labels;
  const double first = std::ceil(low / step), last = std::floor(high / step);
  for (int i = 0; i <= last - first; ++i) {
    const double figure = (first + i) * step;
    const QString text = QString::number(figure / unit.size, 'f', decimals).append(unit.name);
    labels.push_back({scale.Y(figure / gain + zero), figure == 0 && unit.size > 1 ? "0" : text});
  }
  return labels;
}

}  // namespace vexa
