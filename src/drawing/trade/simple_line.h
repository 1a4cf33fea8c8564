// Where an order's or a position's line lies on the screen. It is always level.
#pragma once

#include <algorithm>
#include <cstdlib>

#include <QPoint>

namespace vexa {

struct TSimpleLine {
  static constexpr int kFarAway = 100;

  // In rows, from the edge of its pen.
  int HitDistance(QPoint point) const {
    if (point.x() < std::min(x1, x2) || point.x() > std::max(x1, x2)) return kFarAway;
    return std::max(std::abs(point.y() - y) - (std::max(width, 1) - 1) / 2, 0);
  }

  int x1 = 0;
  int x2 = 0;
  int y = 0;
  int width = 0;
};

}  // namespace vexa
