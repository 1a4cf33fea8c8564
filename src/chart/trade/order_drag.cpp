#include "chart/trade/order_drag.h"

#include <cmath>

#include <QApplication>

#include "platform/gui/slip.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr int kWheelEdgeRoom = 79;

int WheelPlaceBetween(int wanted, int low, int high) {
  return std::max(std::min(wanted, high - kWheelEdgeRoom), low + kWheelEdgeRoom);
}

}  // namespace

double RoundToTick(double price, double tick) {
  // 18001 times 0.2 is a hair more than 3600.2. Adding 0 takes the sign off a zero.
  constexpr double kFinestSteps = 1e10;
  return std::round(std::round(price / tick) * tick * kFinestSteps) / kFinestSteps + 0.0;
}

QString DragPriceText(double price, double tick) {
  constexpr double kLogarithmSlack = 1e-6;
  if (tick >= 1) return Format("%.0f", std::trunc(price));
  return Format("%.*f", static_cast<int>(std::ceil(-std::log10(tick) - kLogarithmSlack)), price);
}

bool OrderDrag::ChangesPrice() const {
  return std::round(order_.price / tick_) != std::round(old_price_ / tick_);
}

// A line is picked up from a few rows away, which must not move it until the pointer does. Nor must
// a double click that slips. Later, each row is meant.
void OrderDrag::MoveTo(QPoint pointer, const PricePane& pane) {
  const auto quick = static_cast<uint32_t>(QApplication::doubleClickInterval());
  const bool may_slip = !follows_ && TickCount() - picked_up_at_ < quick;
  if (pointer == pointer_ || (may_slip && IsSlip(pointer - pointer_))) return;
  pointer_ = pointer;
  Follow(pane);
}

void OrderDrag::ToggleWheel(QPoint pointer, const PricePane& pane, const Rect& room) {
  if (wheel_) {
    wheel_.reset();
  } else {
    wheel_ = {{WheelPlaceBetween(pointer.x(), room.left, room.right),
               WheelPlaceBetween(pointer.y(), room.top, room.bottom)},
              order_.price};
  }
  pointer_ = pointer;
  Follow(pane);
}

void OrderDrag::PickDragPrice(int y) {
  if (!wheel_) return;
  const auto distance = [&](int mark) { return std::abs(wheel_->RowOf(mark) - y); };
  int nearest = -DragWheel::kMarksEachWay;
  while (nearest < DragWheel::kMarksEachWay && distance(nearest + 1) < distance(nearest)) ++nearest;
  order_.price = RoundToTick(wheel_->price - nearest * tick_, tick_);
}

void OrderDrag::Follow(const PricePane& pane) {
  follows_ = true;
  if (wheel_) {
    const int middle = wheel_->centre.y();
    wheel_->pointer_y =
        std::clamp(pointer_.y(), middle - DragWheel::kReach, middle + DragWheel::kReach);
  } else {
    order_.price = RoundToTick(pane.price_at(pane.ClampRow(pointer_.y())), tick_);
  }
}

}  // namespace vexa
