// The one mapping between a pane's values and its rows of pixels.
#pragma once

#include <algorithm>
#include <optional>

#include "platform/gui/paint/rect.h"

namespace vexa {

// At the top of every plot; the scale begins below it.
inline constexpr int kPlotLegendBand = 17;

struct ScaleRange {
  bool operator==(const ScaleRange&) const = default;

  double Span() const { return max - min; }
  ScaleRange United(const ScaleRange& other) const {
    return {std::min(min, other.min), std::max(max, other.max)};
  }
  // A flat range gets some room above and below; any other stays as it is.
  ScaleRange Widened() const;

  double min = 0;
  double max = 1;
};

// The minimum lies on the plot's bottom edge and the maximum just below the legend band, or the
// other way round when reversed.
class PlotScale {
 public:
  // `plot` includes the legend band.
  PlotScale(const Rect& plot, ScaleRange range, bool reversed);

  // The plot without the band.
  const Rect& area() const { return area_; }
  const ScaleRange& range() const { return range_; }
  bool reversed() const { return reversed_; }

  // Every value of the range lies within area(); others may lie far outside.
  double ExactY(double value) const {
    const double y = std::clamp(origin_ + (value - range_.min) * pixels_per_unit_, -kFar, kFar);
    return y > last_row_ && y < last_row_ + kBottomEdge ? last_row_ : y;
  }
  int Y(double value) const { return qRound(ExactY(value)); }
  // Nothing for a value outside the range, or a plot without height.
  std::optional<int> YWithin(double value) const;
  double ValueAt(double y) const;
  // The pixels that a difference of values takes.
  double HeightOf(double difference) const;

 private:
  static constexpr double kFar = 1 << 20;
  // The bottom edge is just outside a rectangle, so what rounds onto it is drawn a row higher.
  static constexpr double kBottomEdge = 1.5;

  Rect area_;
  ScaleRange range_;
  bool reversed_;
  double origin_;
  double last_row_;
  double pixels_per_unit_;
};

}  // namespace vexa
