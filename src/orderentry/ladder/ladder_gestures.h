// What a double click and a drag on the price ladder ask for.
#pragma once

#include "orderentry/ladder/ladder_model.h"
#include "ui/grid/draw_grid.h"

namespace vexa {

struct LadderWish {
  enum class Kind { kPlaceOrder, kClosePosition, kCancelOrders, kMoveOrders };

  bool operator==(const LadderWish&) const = default;

  Kind kind;
  // Of the order to place, or of those to cancel or move.
  TradeDirection direction;
  // Of the row. Nothing for the summary row, which stands for all.
  std::optional<double> price;
  double new_price = 0;
};

// Unfilled ones of the user's orders, or those of his position.
bool HoldsOwnLots(const LadderModel& model, GridCell cell);

std::optional<LadderWish> WishOfDoubleClick(const LadderModel& model, GridCell cell);

enum class LadderCursor { kHoldsBuys, kHoldsSells, kRecycle, kCancel };

// Working orders that have been picked up. It keeps their price, as the rows may move.
class LadderDrag {
 public:
  // Nothing unless the cell shows unfilled lots.
  static std::optional<LadderDrag> Begin(const LadderModel& model, GridCell cell);

  // The cell is invalid outside the grid.
  LadderCursor GetDragCursor(GridCell cell) const;
  // On a price of their half they move, and above the prices they stay. Elsewhere they are
  // cancelled.
  std::optional<LadderWish> Drop(const LadderScale& scale, GridCell cell) const;

 private:
  LadderDrag(TradeDirection direction, std::optional<double> price)
      : direction_(direction), price_(price) {}

  TradeDirection direction_;
  std::optional<double> price_;
};

}  // namespace vexa
