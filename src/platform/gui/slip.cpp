#include "platform/gui/slip.h"

#include <algorithm>
#include <cmath>

#include <QApplication>

namespace vexa {

bool IsSlip(QPointF way) {
  // Of a menu, a table or the price ladder.
  constexpr int kMostOfRow = 15;
  const double distance = std::max(std::abs(way.x()), std::abs(way.y()));
  return distance < std::max(QApplication::startDragDistance(), kMostOfRow);
}

}  // namespace vexa
