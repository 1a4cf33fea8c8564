// An order that has been picked up, and the price that it is offered at: by the row of the
// pointer, or by whole ticks on a wheel.
#pragma once

#include <optional>

#include <QString>

#include "chart/trade/chart_trading.h"
#include "chart/trade/price_pane.h"
#include "platform/os/clock.h"

namespace vexa {

// Between the prices of the drag's scale, and of its wheel.
inline constexpr int kDragMarkSpacing = 17;

// Halves go away from zero.
double RoundToTick(double price, double tick);
// With the decimals that the tick's first figure needs.
QString DragPriceText(double price, double tick);

struct DragWheel {
  static constexpr int kMarksEachWay = 3;
  static constexpr int kReach = 69;

  // The marks count from 0 in the middle, downwards.
  int RowOf(int mark) const { return centre.y() + mark * kDragMarkSpacing; }

  QPoint centre;
  // Of the middle mark.
  double price = 0;
  int pointer_y = 0;
};

class OrderDrag {
 public:
  // The tick is above 0.
  OrderDrag(const OrderLineMark& order, double tick, QPoint pointer)
      : order_(order), old_price_(order.price), tick_(tick), pointer_(pointer) {}

  // With the price on offer.
  const OrderLineMark& order() const { return order_; }
  double tick() const { return tick_; }
  const std::optional<DragWheel>& wheel() const { return wheel_; }
  bool ChangesPrice() const;

  void MoveTo(QPoint pointer, const PricePane& pane);
  // The wheel opens as near as `room` lets it.
  void ToggleWheel(QPoint pointer, const PricePane& pane, const Rect& room);
  // Takes the wheel's nearest mark, and of two the upper. Without a wheel the price stays.
  void PickDragPrice(int y);

 private:
  void Follow(const PricePane& pane);

  OrderLineMark order_;
  double old_price_;
  double tick_;
  // Where it was picked up, until it follows the pointer.
  QPoint pointer_;
  uint32_t picked_up_at_ = TickCount();
  bool follows_ = false;
  std::optional<DragWheel> wheel_;
};

}  // namespace vexa
