/*
 * Paints the part of the grid that needs it. paintEvent() takes the shown columns and rows once,
 * and PaintArea() then fills the space beyond the cells, draws the lines and hands the touched
 * cells to DrawCell(). The drag guide goes on last, since it inverts what is already there.
 */
#include <QPaintEvent>

#include "platform/gui/paint/canvas.h"
#include "ui/grid/draw_grid.h"

namespace vexa {
namespace {

constexpr Color kLineColor = Color::kSilver;
constexpr int kMoveGuideWidth = 3;

}  // namespace

void TDrawGrid::paintEvent(QPaintEvent* event) {
  Canvas canvas(this);
  canvas.SetFont(Font(font()));
  const Spans cols = cols_.Shown();
  const Spans rows = rows_.Shown();
  // They differ when a border or scroll bar takes room; the fill also covers the corner between
  // two bars.
  if (client_ != Rect(rect())) {
    canvas.Fill(rect(), Color::kButtonFace);
    drawFrame(&canvas.painter());
  }
  // Rectangle by rectangle: text is drawn much faster under a plain clip than under a region.
  for (const QRect& area : event->region() & QRect(client_)) {
    const Canvas::Clip clip(canvas, area);
    PaintArea(canvas, area, cols, rows);
    PaintDragGuide(canvas);
  }
}

void TDrawGrid::PaintArea(Canvas& canvas, const Rect& area, const Spans& cols, const Spans& rows) {
  if (cols.empty() || rows.empty()) return;
  const Rect cells(client_.left, client_.top, cols.back().end + cols_.line_width(),
                   rows.back().end + rows_.line_width());
  // The right strip takes the full height and the lower one stops at the cells, so the two do not
  // overlap.
  canvas.Fill({cells.right, area.top, area.right, area.bottom}, color_);
  canvas.Fill({area.left, cells.bottom, cells.right, area.bottom}, color_);
  if (options_.lines) PaintLines(canvas, cells, cols, rows);
  for (const GridAxis::Span& row : rows) {
    // Spans exclude their end: a row ending at 50 is skipped for an area that starts at 50.
    if (row.end <= area.top || row.begin >= area.bottom) continue;
    for (const GridAxis::Span& col : cols) {
      const Rect rect(col.begin, row.begin, col.end, row.end);
      const GridCell cell{col.index, row.index};
      if (!rect.IsEmpty() && rect.Intersects(area)) DrawCell(canvas, cell, rect, StateOf(cell));
    }
  }
}

void TDrawGrid::PaintLines(Canvas& canvas, const Rect& cells, const Spans& cols,
                           const Spans& rows) {
  for (const auto& row : rows) canvas.Line(cells.left, row.end, cells.right, row.end, kLineColor);
  for (const auto& col : cols) canvas.Line(col.end, cells.top, col.end, cells.bottom, kLineColor);
}

CellState TDrawGrid::StateOf(GridCell cell) const {
  const bool fixed = cell.col < FixedCols() || cell.row < FixedRows();
  return {fixed, !fixed && cell.row == Row() && (options_.row_select || cell.col == Col())};
}

void TDrawGrid::DrawCell(Canvas& canvas, GridCell cell, const Rect& rect, CellState state) {
  if (options_.default_drawing) {
    canvas.Fill(rect, state.fixed ? fixed_color_ : state.selected ? Color::kHighlight : color_);
    DrawContent(canvas, cell, rect, state);
  }
  Q_EMIT OnDrawCell(canvas, cell.col, cell.row, rect, state);
}

void TDrawGrid::PaintDragGuide(Canvas& canvas) const {
  const auto guide = [&](int x, int width) {
    canvas.Invert({x - width, client_.top, x, client_.bottom});
  };
  // Covers the one pixel column at the target, where the grid line is drawn: 120 up to but not
  // including 121 for a target of 120.
  if (drag_.kind == Drag::Kind::kSize) guide(drag_.target + 1, 1);
  if (drag_.kind != Drag::Kind::kMove || drag_.target == drag_.col) return;
  if (const auto span = cols_.SpanOf(drag_.target)) {
    // The mark lies inside the target column, on the side where the dragged one will land: for a
    // span from 100 to 200, pixels 197 to 199 going right and 100 to 102 going left.
    guide(drag_.target > drag_.col ? span->end : span->begin + kMoveGuideWidth, kMoveGuideWidth);
  }
}

}  // namespace vexa
