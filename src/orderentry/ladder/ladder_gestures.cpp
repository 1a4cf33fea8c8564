#include "orderentry/ladder/ladder_gestures.h"

namespace vexa {
namespace {

using WishKind = LadderWish::Kind;

bool IsWorkingOrderColumn(int column) {
  return column == kLadderBuyOrders || column == kLadderSellOrders;
}

std::optional<double> PriceOfLadderRow(const LadderScale& scale, int row) {
  return scale.IsPriceRow(row) ? std::optional(scale.PriceOfRow(row)) : std::nullopt;
}

}  // namespace

bool HoldsOwnLots(const LadderModel& model, GridCell cell) {
  const TradeDirection side = SideOfLadderColumn(cell.col);
  if (IsWorkingOrderColumn(cell.col)) return model.PendingInRow(side, cell.row) > 0;
  return (cell.col == kLadderLongs || cell.col == kLadderShorts) &&
         model.HoldsInRow(side, cell.row);
}

std::optional<LadderWish> WishOfDoubleClick(const LadderModel& model, GridCell cell) {
  const TradeDirection side = SideOfLadderColumn(cell.col);
  const std::optional<double> price = PriceOfLadderRow(model.scale(), cell.row);
  if ((cell.col == kLadderBids || cell.col == kLadderAsks) && price) {
    return LadderWish{WishKind::kPlaceOrder, side, price};
  }
  // Also where none shows: a changed order is in no list until the broker has reported it.
  if (IsWorkingOrderColumn(cell.col) && (price || cell.row == kLadderSummaryRow)) {
    return LadderWish{WishKind::kCancelOrders, side, price};
  }
  if (HoldsOwnLots(model, cell)) {
    return LadderWish{WishKind::kClosePosition, ClosingDirection(SideOpenedBy(side)), price};
  }
  return std::nullopt;
}

std::optional<LadderDrag> LadderDrag::Begin(const LadderModel& model, GridCell cell) {
  if (!IsWorkingOrderColumn(cell.col) || !HoldsOwnLots(model, cell)) return std::nullopt;
  return LadderDrag(SideOfLadderColumn(cell.col), PriceOfLadderRow(model.scale(), cell.row));
}

LadderCursor LadderDrag::GetDragCursor(GridCell cell) const {
  if (!cell.IsValid()) return LadderCursor::kRecycle;
  if (cell.col == kLadderPrices && cell.row < kLadderFixedRows) return LadderCursor::kCancel;
  const bool column_fits = cell.col == kLadderPrices || SideOfLadderColumn(cell.col) == direction_;
  if (!column_fits) return LadderCursor::kRecycle;
  return direction_ == TradeDirection::kBuy ? LadderCursor::kHoldsBuys : LadderCursor::kHoldsSells;
}

std::optional<LadderWish> LadderDrag::Drop(const LadderScale& scale, GridCell cell) const {
  if (GetDragCursor(cell) == LadderCursor::kRecycle) {
    return LadderWish{WishKind::kCancelOrders, direction_, price_};
  }
  const std::optional<double> target = PriceOfLadderRow(scale, cell.row);
  if (!target || (price_ && SamePrice(*price_, *target))) return std::nullopt;
  return LadderWish{WishKind::kMoveOrders, direction_, price_, *target};
}

}  // namespace vexa
