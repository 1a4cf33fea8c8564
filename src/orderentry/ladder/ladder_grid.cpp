#include "orderentry/ladder/ladder_grid.h"

#include <QMouseEvent>

#include "orderentry/inputs/uncovered_press.h"
#include "orderentry/ladder/ladder_cursors.h"
#include "platform/gui/slip.h"
#include "ui/window/press_note.h"

namespace vexa {
namespace {

constexpr int kLadderColumnWidths[kLadderColumnCount] = {80, 52, 52, 138, 52, 52, 80};
constexpr int kLadderRowHeight = 20;
constexpr int kRowsBeforeCentring = 4;

}  // namespace

LadderGrid::LadderGrid() {
  setObjectName("MsgDrawGrid1");
  setFocusPolicy(Qt::ClickFocus);
  SetOptions({.default_drawing = false, .scroll_bars = Qt::Vertical});
  SetColCount(kLadderColumnCount);
  SetFixedCols(0);
  LayoutLadder({});
  SetFixedRows(kLadderFixedRows);
  SetDefaultRowHeight(kLadderRowHeight);
  for (int col = 0; col < kLadderColumnCount; ++col) SetColWidth(col, kLadderColumnWidths[col]);

  connect(this, &TDrawGrid::OnDrawCell, this,
          [this](Canvas& canvas, int col, int row, const Rect& rect) {
            painter_.PaintCell(canvas, {col, row}, rect, drag_cursor_.has_value());
          });
  connect(this, &TDrawGrid::OnMouseWheel, this, [this](int notches, bool& handled) {
    ScrollRows(-notches);
    handled = true;
  });
}

void LadderGrid::ShowBook(const CContractInfo* contract, const TradeBook* book, HedgeFlag hedge) {
  const PositionKey subject{.instrument_id = contract ? contract->instrument_id : ContractCode(),
                            .hedge = hedge};
  if (subject != subject_) {
    EndDrag();
    aim_.reset();
  }
  if (subject.instrument_id != subject_.instrument_id) LayoutLadder({});
  subject_ = subject;
  model_.TakeBook(contract, book, hedge);
  ShowQuote(contract);
}

void LadderGrid::ShowQuote(const CContractInfo* contract) {
  model_.TakeQuote(contract);
  update();
  // The rows stand still under a held button, or a mere click could move an order.
  if (drag_) return;
  const LadderScale scale = contract ? model_.GrownScale(*contract) : LadderScale();
  const bool had_rows = model_.scale().price_rows > 0;
  if (scale != model_.scale()) LayoutLadder(scale);
  const Ticks moved = scale.TicksOf(model_.current_price()) - scale.TicksOf(centred_price_);
  if (!had_rows) return CentreOnLastPrice();
  if (!follows_last_price_ || std::abs(moved) <= kRowsBeforeCentring) return;
  const int top_row = TopRow();
  CentreOnLastPrice();
  if (TopRow() == top_row) return;
  jumped_.Begin();
  jumped_by_ = TopRow() - top_row;
}

// The prices that show stay where they are, as far as they can.
void LadderGrid::LayoutLadder(const LadderScale& scale) {
  const double top_price = model_.scale().PriceOfRow(TopRow());
  model_.SetScale(scale);
  // A grid has a row beyond its fixed ones.
  SetRowCount(std::max(scale.RowCount(), kLadderFixedRows + 1));
  ScrollRows(scale.RowOfPrice(top_price) - TopRow());
}

void LadderGrid::SetFollowsLastPrice(bool follows) {
  follows_last_price_ = follows;
  if (follows) CentreOnLastPrice();
}

void LadderGrid::Refresh() {
  if (follows_last_price_) CentreOnLastPrice();
}

void LadderGrid::CentreOnLastPrice() {
  centred_price_ = model_.current_price();
  ScrollToPrice(centred_price_ != 0 ? centred_price_ : model_.reference_price());
}

void LadderGrid::ScrollToPrice(double price) {
  if (price == 0 || drag_) return;
  scrolled_price_ = price;
  ScrollRows(model_.scale().RowOfPrice(price) + kLadderFixedRows - RowsInSight() / 2 - TopRow());
}

bool LadderGrid::HasJustJumped(GridCell cell) const {
  return model_.scale().IsPriceRow(cell.row) && jumped_.IsRunning();
}

// Right after a jump, only the user's own orders and lots are a sure aim: where they were, and
// where they are.
std::optional<GridCell> LadderGrid::TargetOf(GridCell cell) const {
  if (!HasJustJumped(cell)) return cell;
  const GridCell before{cell.col, cell.row - jumped_by_};
  const bool is_his = HoldsOwnLots(model_, cell);
  const bool was_his = model_.scale().IsPriceRow(before.row) && HoldsOwnLots(model_, before);
  if (is_his == was_his) return std::nullopt;
  return is_his ? cell : before;
}

// VisibleRowCount is less near the end.
int LadderGrid::RowsInSight() const {
  return ClientRect().Height() / (kLadderRowHeight + 1) - kLadderFixedRows;
}

void LadderGrid::ScrollRows(int rows) {
  SetTopRow(std::max<int>(std::min(TopRow() + rows, RowCount() - RowsInSight()), kLadderFixedRows));
}

// Only now is it known how many rows there is room for.
void LadderGrid::showEvent(QShowEvent*) { ScrollToPrice(scrolled_price_); }

bool LadderGrid::event(QEvent* event) {
  // The next press may be what is left of a double click on a box.
  if (event->type() == QEvent::WindowDeactivate) {
    aim_.reset();
    has_first_ = false;
  }
  switch (event->type()) {
    case QEvent::Hide:
    case QEvent::EnabledChange:
    case QEvent::FocusOut:
    case QEvent::UngrabMouse:
    case QEvent::WindowBlocked:
    case QEvent::WindowDeactivate:
      EndDrag();
      break;
    default:
      break;
  }
  return TDrawGrid::event(event);
}

void LadderGrid::keyPressEvent(QKeyEvent* event) {
  if (event->key() == Qt::Key_Escape && drag_) return EndDrag();
  if (event->key() == Qt::Key_Up) return ScrollRows(-1);
  if (event->key() == Qt::Key_Down) return ScrollRows(1);
  if (event->key() == Qt::Key_PageUp) return ScrollRows(-RowsInSight());
  if (event->key() == Qt::Key_PageDown) return ScrollRows(RowsInSight());
  event->ignore();
}

// An order goes only where the price is still the same: a quote may have moved the rows.
bool LadderGrid::AimHolds() const {
  if (!aim_) return false;
  return aim_->kind != LadderWish::Kind::kPlaceOrder ||
         aim_->price == model_.scale().PriceOfRow(MouseToCell(pressed_at_).row);
}

void LadderGrid::TellOfMovedPrices() { TellHeldBack(*this, "价位刚移动，操作未执行"); }

void LadderGrid::mousePressEvent(QMouseEvent* event) {
  if (event->button() == Qt::MiddleButton) return;  // By a wheel that was to turn.
  EndDrag();
  aim_.reset();
  has_first_ = true;
  if (event->button() != Qt::LeftButton) return;
  pressed_at_ = event->pos();
  const GridCell cell = MouseToCell(event->pos());
  const std::optional<GridCell> target = TargetOf(cell);
  if (target) aim_ = WishOfDoubleClick(model_, *target);
  std::optional<LadderDrag> drag = LadderDrag::Begin(model_, target.value_or(cell));
  if (!drag) return;
  // A mere click would move the order.
  if (target != cell) return TellOfMovedPrices();
  drag_ = std::move(drag);
}

void LadderGrid::mouseMoveEvent(QMouseEvent* event) {
  // The release may have gone elsewhere.
  if (!event->buttons().testFlag(Qt::LeftButton)) EndDrag();
  FollowDrag(event->pos());
}

void LadderGrid::mouseReleaseEvent(QMouseEvent* event) {
  if (!drag_ || event->button() != Qt::LeftButton) return;
  FollowDrag(event->pos());
  const std::optional<LadderWish> wish =
      drag_cursor_ ? drag_->Drop(model_.scale(), MouseToCell(event->pos())) : std::nullopt;
  EndDrag();
  if (wish) Q_EMIT Wished(*wish);
}

void LadderGrid::mouseDoubleClickEvent(QMouseEvent* event) {
  EndDrag();
  const bool has_first = std::exchange(has_first_, true);
  if (event->button() != Qt::LeftButton || IsHeldBackAsUncovered(*this, *event)) return;
  if (AimHolds()) {
    Q_EMIT Wished(LadderWish(*aim_));
  } else if (has_first && WishOfDoubleClick(model_, MouseToCell(event->pos()))) {
    TellOfMovedPrices();
  }
}

void LadderGrid::FollowDrag(QPoint point) {
  if (!drag_ || (!drag_cursor_ && IsSlip(point - pressed_at_))) return;
  if (!drag_cursor_) InvalidateCell(kLadderPrices, kLadderHeaderRow);
  const LadderCursor cursor = drag_->GetDragCursor(MouseToCell(point));
  if (std::exchange(drag_cursor_, cursor) != cursor) {
    setCursor(DrawLadderCursor(cursor, devicePixelRatio()));
  }
}

void LadderGrid::EndDrag() {
  if (!std::exchange(drag_, std::nullopt)) return;
  drag_cursor_.reset();
  unsetCursor();
  InvalidateCell(kLadderPrices, kLadderHeaderRow);
}

}  // namespace vexa
