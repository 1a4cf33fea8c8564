// The list's keys and mouse.
#include <QContextMenuEvent>
#include <QScrollBar>

#include "orderentry/inputs/uncovered_press.h"
#include "tradewindow/entry/entry_keys.h"
#include "tradewindow/lists/table/list_view.h"
#include "ui/window/press_note.h"

namespace vexa {

// A row reaches across the whole list, past its last column.
QModelIndex TradeListView::indexAt(const QPoint& point) const {
  return rows_->index(rowAt(point.y()), 0);
}

int TradeListView::ColumnIdAt(QPoint point) const {
  const int place = columnAt(point.x());
  return place < 0 ? -1 : rows_->columns()[place].id;
}

// Qt also asks for this when a removed row hands the caret on.
void TradeListView::scrollTo(const QModelIndex& cell, ScrollHint) {
  if (in_input_ && cell.isValid()) RevealRow(cell.row());
}

template <typename Handler>
void TradeListView::TakeInput(Handler handler) {
  selection_grew_ = false;
  in_input_ = true;
  handler();
  in_input_ = false;
  if (selection_grew_ && selectionModel()->isSelected(currentIndex())) {
    top_row_ = verticalScrollBar()->value();
    Q_EMIT RowChosen(currentIndex().row());
  }
}

void TradeListView::keyPressEvent(QKeyEvent* event) {
  if (BeginsCode(*event)) return event->ignore();  // Qt would keep it.
  if (event->key() == Qt::Key_Left || event->key() == Qt::Key_Right) {
    return horizontalScrollBar()->triggerAction(event->key() == Qt::Key_Left
                                                    ? QScrollBar::SliderSingleStepSub
                                                    : QScrollBar::SliderSingleStepAdd);
  }
  TakeInput([&] { QTableView::keyPressEvent(event); });
}

QModelIndex TradeListView::moveCursor(CursorAction action, Qt::KeyboardModifiers modifiers) {
  if (action == MoveHome) return rows_->index(0, 0);
  if (action == MoveEnd) return rows_->index(rows_->rowCount() - 1, 0);
  return QTableView::moveCursor(action, modifiers).siblingAtColumn(0);
}

bool TradeListView::TakeAim(const QMouseEvent& press) {
  const bool goes_on = series_.GoesOnWith(press, aimed_at_ != indexAt(press.pos()));
  // A double click may slip over the edge of its row.
  if (!goes_on) series_began_at_ = press.pos();
  const QModelIndex met = indexAt(series_began_at_);
  // The first half of a double click may have gone to a box that lay there.
  const bool lacks_first = !goes_on && press.type() == QEvent::MouseButtonDblClick;
  if (!goes_on) aimed_at_ = lacks_first ? QModelIndex() : SeenAt(press.pos());
  const bool has_gone = met.isValid() && !aimed_at_.isValid();
  has_missed_ = lacks_first || has_gone || (goes_on && aimed_at_ != met);
  if (has_missed_ && met.isValid() && !lacks_first) {
    TellHeldBack(*viewport(), "列表已变动，操作未执行");
  }
  return !has_missed_;
}

QMouseEvent TradeListView::OnAim(const QMouseEvent& event) const {
  QPointF spot = event.position();
  if (aimed_at_.isValid()) spot.setY(rowViewportPosition(aimed_at_.row()) + kRowHeight / 2);
  return {event.type(),          spot,
          event.scenePosition(), event.globalPosition(),
          event.button(),        event.buttons(),
          event.modifiers(),     event.pointingDevice()};
}

void TradeListView::mousePressEvent(QMouseEvent* event) {
  pressed_ = QModelIndex();
  // The wheel gives way under a finger that scrolls.
  if (!TakeAim(*event) || event->button() == Qt::MiddleButton) return;
  if (event->button() == Qt::LeftButton) pressed_ = aimed_at_;
  TakeInput([&] {
    QMouseEvent press = OnAim(*event);
    QTableView::mousePressEvent(&press);
    selection_grew_ |= aimed_at_.isValid();
  });
  if (pressed_.isValid()) Q_EMIT CellPressed(pressed_.row(), ColumnIdAt(event->pos()));
}

// No drag selects: rows that moved under a held button would join the selection unnoticed.
void TradeListView::mouseMoveEvent(QMouseEvent* event) { event->ignore(); }

void TradeListView::mouseReleaseEvent(QMouseEvent* event) {
  const QPersistentModelIndex pressed = std::exchange(pressed_, QModelIndex());
  if (has_missed_) return;
  const bool same_record = pressed.isValid() && pressed == SeenAt(event->pos());
  TakeInput([&] {
    QMouseEvent release = OnAim(*event);
    QTableView::mouseReleaseEvent(&release);
  });
  if (same_record && pressed.isValid() && event->button() == Qt::LeftButton) {
    Q_EMIT CellClicked(pressed.row(), ColumnIdAt(event->pos()));
  }
}

void TradeListView::mouseDoubleClickEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton) return mousePressEvent(event);
  pressed_ = QModelIndex();
  if (!TakeAim(*event) || !aimed_at_.isValid()) return;
  if (IsHeldBackAsUncovered(*viewport(), *event)) return;
  Q_EMIT RowDoubleClicked(aimed_at_.row());
}

void TradeListView::contextMenuEvent(QContextMenuEvent* event) {
  const bool by_key = event->reason() != QContextMenuEvent::Mouse;
  if (by_key || !has_missed_) Q_EMIT MenuWanted(event->globalPos());
}

}  // namespace vexa
