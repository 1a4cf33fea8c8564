// The part of a chart where prices are drawn, with the chart's own mapping of price and y.
#pragma once

#include <functional>

#include "indicator/value_scale.h"

namespace vexa {

struct PricePane {
  bool Shows(double price) const {
    // A price on the edge may have come there by other arithmetic.
    constexpr double kSlack = 1e-7;
    return price > range.min - kSlack && price < range.max + kSlack;
  }
  int ClampRow(int y) const { return std::clamp(y, area.top, area.bottom - 1); }

  // Below any legend, and never empty.
  Rect area;
  ScaleRange range;
  // Where the scale of a drag goes.
  bool axis_at_right = false;
  // Each is the inverse of the other. They last until the chart changes.
  std::function<int(double price)> y_of;
  std::function<double(int y)> price_at;
};

}  // namespace vexa
