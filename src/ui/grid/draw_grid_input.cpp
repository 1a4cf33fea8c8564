/*
 * Turns keys, wheel and mouse into moves of the current cell, scrolling and column changes. Keys
 * and wheel first go to a signal whose handler may take them, and what is left is navigated with.
 * A left press sets up drag_, moves update it and the release applies it; until then the columns
 * keep their widths and order, and painting shows a guide from drag_.
 */
#include <algorithm>
#include <utility>

#include <QKeyEvent>
#include <QMouseEvent>
#include <QPointer>
#include <QWheelEvent>

#include "ui/controls/wheel.h"
#include "ui/grid/draw_grid.h"

namespace vexa {
namespace {

constexpr int kSizingReach = 3;
constexpr int kNarrowestColumn = 8;

}  // namespace

void TDrawGrid::keyPressEvent(QKeyEvent* event) {
  const VirtualKey struck = ToVirtualKey(*event);
  VirtualKey key = struck;
  Q_EMIT OnKeyDown(key, event->modifiers());
  // A key that was kNone from the start does not count as taken. A handler may also put in another
  // key, which Navigate() then uses.
  const bool taken = key == VirtualKey::kNone && struck != VirtualKey::kNone;
  event->setAccepted(taken || Navigate(key, event->modifiers().testFlag(Qt::ControlModifier)));
}

void TDrawGrid::keyReleaseEvent(QKeyEvent* event) {
  if (!event->isAutoRepeat()) Q_EMIT OnKeyUp(ToVirtualKey(*event), event->modifiers());
  event->ignore();
}

bool TDrawGrid::Navigate(VirtualKey key, bool control) {
  const auto sideways = [this](int step) {
    options_.row_select ? SetLeftCol(std::min(LeftCol() + step, cols_.LastFirst()))
                        : SetCol(Col() + step);
  };
  const auto page = [this](int rows) {
    // Worked out before scrolling. Moving the view first keeps the current row at its place on
    // screen: from top 1 and row 5, a page of 10 gives top 11 and row 15.
    const int row = Row() + rows;
    SetTopRow(std::min(TopRow() + rows, rows_.LastFirst()));
    SetRow(row);
  };
  const bool whole_grid = control || options_.row_select;
  switch (key) {
    case VirtualKey::kUp:
      SetRow(Row() - 1);
      break;
    case VirtualKey::kDown:
      SetRow(Row() + 1);
      break;
    case VirtualKey::kLeft:
      sideways(-1);
      break;
    case VirtualKey::kRight:
      sideways(1);
      break;
    case VirtualKey::kPageUp:
      page(-VisibleRowCount());
      break;
    case VirtualKey::kPageDown:
      page(VisibleRowCount());
      break;
    case VirtualKey::kHome:
      // Column 0 may be fixed, and ColCount() below is one past the end; Select() adjusts both
      // before using them.
      Select({0, whole_grid ? 0 : Row()});
      break;
    case VirtualKey::kEnd:
      Select({ColCount(), whole_grid ? RowCount() : Row()});
      break;
    default:
      return false;
  }
  return true;
}

void TDrawGrid::wheelEvent(QWheelEvent* event) {
  const int notches = TakeNotches(*event, wheel_remainder_);
  if (notches == 0) return;
  bool handled = false;
  Q_EMIT OnMouseWheel(notches, handled);
  if (!handled) SetRow(Row() - notches);
}

void TDrawGrid::mousePressEvent(QMouseEvent* event) {
  if (event->button() == Qt::LeftButton) BeginDrag(event->pos());
  Q_EMIT OnMouseDown(event->button(), event->pos());
}

void TDrawGrid::mouseDoubleClickEvent(QMouseEvent* event) {
  // The handler may delete the grid, for instance by closing its window.
  const QPointer<TDrawGrid> alive(this);
  if (event->button() == Qt::LeftButton) Q_EMIT OnDblClick(event->pos());
  if (alive) Q_EMIT OnMouseDown(event->button(), event->pos());
}

void TDrawGrid::mouseMoveEvent(QMouseEvent* event) {
  // The release may have gone to a menu or a dialog that the press opened.
  if (drag_.kind != Drag::Kind::kNone && !event->buttons().testFlag(Qt::LeftButton)) {
    drag_ = {};
    update();
  }
  if (drag_.kind == Drag::Kind::kNone && options_.col_sizing) {
    SizableColumnAt(event->pos()) ? setCursor(Qt::SplitHCursor) : unsetCursor();
  }
  if (drag_.kind != Drag::Kind::kNone) ContinueDrag(event->pos());
  Q_EMIT OnMouseMove(event->buttons(), event->pos());
}

void TDrawGrid::mouseReleaseEvent(QMouseEvent* event) {
  if (event->button() == Qt::LeftButton) FinishDrag();
  Q_EMIT OnMouseUp(event->button(), event->pos());
}

std::optional<GridAxis::Span> TDrawGrid::SizableColumnAt(QPoint point) const {
  const auto row = rows_.SpanAt(point.y());
  if (!options_.col_sizing || !row || row->index >= FixedRows()) return std::nullopt;
  for (const GridAxis::Span& col : cols_.Shown()) {
    // A column that is cut off is taken at the edge of the grid.
    const int edge = std::min(col.end, client_.right);
    if (col.index >= FixedCols() && std::abs(point.x() - edge) <= kSizingReach) return col;
  }
  return std::nullopt;
}

void TDrawGrid::BeginDrag(QPoint point) {
  const GridCell cell = MouseToCell(point);
  // Tested before the cells, since the reach extends into the next column. The grip keeps the
  // offset of the press: taken at 98 with the edge at 100 it is 2, so moving to 118 puts the edge
  // at 120.
  if (const auto col = SizableColumnAt(point)) {
    drag_ = {Drag::Kind::kSize, col->index, col->end,
             std::min(col->end, client_.right) - point.x()};
    update();
  } else if (cell.col < FixedCols()) {
    // Points outside the cells come here too, as their column is -1.
    drag_ = {};
  } else if (cell.row < FixedRows()) {
    drag_ = {options_.col_moving ? Drag::Kind::kMove : Drag::Kind::kNone, cell.col, cell.col};
  } else {
    drag_ = {Drag::Kind::kSelect};
    // Select() is silent about the cell that is already current, so a repeated press signals by
    // itself.
    cell == GridCell{Col(), Row()} ? OnClick() : Select(cell);
  }
}

void TDrawGrid::ContinueDrag(QPoint point) {
  if (drag_.kind == Drag::Kind::kSelect) {
    const GridCell cell = MouseToCell(point);
    // Outside the cells both indexes are -1 and fail these tests, so the selection stays.
    if (cell.col >= FixedCols() && cell.row >= FixedRows()) Select(cell);
    return;
  }
  drag_.target = drag_.kind == Drag::Kind::kSize ? point.x() + drag_.grip : ColumnToward(point.x());
  update();
}

// The scrolled column under `x`. Beyond either end of them the grid scrolls on by one.
int TDrawGrid::ColumnToward(int x) {
  // Points left of the grid are tried at its left edge, so they find a column and scroll back;
  // points with no column scroll on. With LeftCol() 3 and four columns in full, that gives
  // LeftCol() 4 and target 7.
  const auto col = cols_.SpanAt(std::max(x, client_.left));
  if (col && col->index >= FixedCols() && x >= client_.left) return col->index;
  if (col) {
    SetLeftCol(LeftCol() - 1);
    return LeftCol();
  }
  if (LeftCol() < cols_.LastFirst()) SetLeftCol(LeftCol() + 1);
  return LeftCol() + VisibleColCount() - 1;
}

void TDrawGrid::FinishDrag() {
  // Cleared first, so that handlers and repaints caused below find no drag.
  const Drag drag = std::exchange(drag_, {});
  if (drag.kind == Drag::Kind::kSize) {
    update();
    SizeColumn(drag.col, drag.target);
  } else if (drag.kind == Drag::Kind::kMove && drag.target != drag.col &&
             std::max(drag.col, drag.target) < ColCount()) {
    MoveColumn(drag.col, drag.target);
  }
}

void TDrawGrid::SizeColumn(int col, int right_edge) {
  const auto span = cols_.SpanOf(col);
  // A column scrolled out of view keeps its width. With a span beginning at 40, an edge at 44
  // gives 8, not 4.
  const int width = span ? std::max(right_edge - span->begin, kNarrowestColumn) : ColWidth(col);
  if (width == ColWidth(col)) return;
  SetColWidth(col, width);
  Q_EMIT OnColumnSized(col);
}

}  // namespace vexa
