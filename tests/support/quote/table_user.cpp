/*
 * Finds the point of a title or row in the table's grid and plays the mouse there. The events for
 * menus, dragging and dropping are built here and sent straight to the widget, and the queue is
 * drained afterwards so that their effects are in place when the caller looks.
 */
#include "support/quote/table_user.h"

#include <QApplication>
#include <QDrag>
#include <QDropEvent>
#include <QMimeData>

#include "support/platform/waiting.h"
#include "support/quote/table_page.h"
#include "support/ui/user.h"

namespace vexa {
namespace {

// Row 0 is the titles, as high as the others. At a height of 20, row 1 is met at y = 20 + 10 = 30.
// Only arithmetic is used, so a row below the last has a point too.
QPoint PointOfRow(const TableGrid& grid, int grid_row) {
  const int height = grid.DefaultRowHeight();
  return {height, grid_row * height + height / 2};
}

}  // namespace

void DoubleClickTitle(TReport& table, ColumnId id) {
  const Rect title = CellRectOf(table, id, 0);
  DoubleClick(table.grid(), QPoint((title.left + title.right) / 2, title.bottom / 2));
}

void OpenContextMenu(QWidget& widget) {
  const QPoint point = widget.rect().center();
  QContextMenuEvent event(QContextMenuEvent::Mouse, point, widget.mapToGlobal(point));
  QApplication::sendEvent(&widget, &event);
  DrainEvents();
}

QString DragFromRow(TReport& table, int grid_row) {
  TableGrid& grid = table.grid();
  const QPoint from = PointOfRow(grid, grid_row);
  // Twice the start distance is surely far enough for Qt's measure of a drag.
  const QPoint to = from + QPoint(2 * QApplication::startDragDistance(), 0);
  PressMouse(grid, from);
  // Sent directly, so that no turn of the event loop deletes the drag before it is read.
  QMouseEvent move(QEvent::MouseMove, to, grid.mapToGlobal(to), Qt::NoButton, Qt::LeftButton, {});
  QApplication::sendEvent(&grid, &move);
  const auto* drag = grid.findChild<QDrag*>();
  const QString text = drag ? drag->mimeData()->text() : QString();
  ReleaseMouse(grid, to);
  DrainEvents();
  return text;
}

bool DropOnRow(TReport& table, int grid_row, const QString& text) {
  QMimeData data;
  data.setText(text);
  const QPoint point = PointOfRow(table.grid(), grid_row);
  QDragEnterEvent enter(point, Qt::CopyAction, &data, Qt::LeftButton, {});
  QApplication::sendEvent(&table.grid(), &enter);
  // As in Qt's own dragging, a drop follows only if the widget has accepted the entry.
  if (!enter.isAccepted()) return false;
  QDropEvent drop(point, Qt::CopyAction, &data, Qt::LeftButton, {});
  QApplication::sendEvent(&table.grid(), &drop);
  DrainEvents();
  return drop.isAccepted();
}

}  // namespace vexa
