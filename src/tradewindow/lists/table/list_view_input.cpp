// The list's keys and mouse.
#include <QContextMenuEvent>
#include <QScrollBar>

#include "orderentry/inputs/input_watch.h"
#include "tradewindow/entry/entry_keys.h"
#include "tradewindow/lists/table/list_view.h"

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

bool TradeListView::MissesItsRow() const {
  if (rows_moved_) InputWatch::Get().Lose();
  return InputWatch::Get().has_lost();
}

void TradeListView::mousePressEvent(QMouseEvent* event) {
  pressed_ = QModelIndex();
  if (MissesItsRow()) return;
  if (event->button() == Qt::LeftButton) pressed_ = indexAt(event->pos());
  TakeInput([&] {
    QTableView::mousePressEvent(event);
    selection_grew_ |= indexAt(event->pos()).isValid();
  });
  if (pressed_.isValid()) Q_EMIT CellPressed(pressed_.row(), ColumnIdAt(event->pos()));
}

// No drag selects: rows that moved under a held button would join the selection unnoticed.
void TradeListView::mouseMoveEvent(QMouseEvent* event) { event->ignore(); }

void TradeListView::mouseReleaseEvent(QMouseEvent* event) {
  const bool same_record = pressed_.isValid() && pressed_ == indexAt(event->pos());
  TakeInput([&] { QTableView::mouseReleaseEvent(event); });
  if (same_record && event->button() == Qt::LeftButton) {
    Q_EMIT CellClicked(pressed_.row(), ColumnIdAt(event->pos()));
  }
}

void TradeListView::mouseDoubleClickEvent(QMouseEvent* event) {
  const QModelIndex first = std::exchange(pressed_, {});
  if (MissesItsRow()) return;
  if (event->button() != Qt::LeftButton) return mousePressEvent(event);
  if (first.isValid() && first == indexAt(event->pos())) Q_EMIT RowDoubleClicked(first.row());
}

void TradeListView::contextMenuEvent(QContextMenuEvent* event) {
  if (event->reason() == QContextMenuEvent::Mouse && MissesItsRow()) return;
  Q_EMIT MenuWanted(event->globalPos());
}

}  // namespace vexa
