/*
 * Keeps a grid's geometry: two GridAxis objects hold the sizes, scroll position and current index,
 * and client_ is the area they share. Changes to the layout go through Rearrange(), which applies
 * them, lays out anew with Arrange() and reports a moved top left corner. Select() moves the
 * current cell after asking OnSelectCell, then scrolls by the same path. Arrange() settles which
 * scroll bars are needed, gives the axes their view and ends in LayoutChanged(), where subclasses
 * can follow.
 */
#include "ui/grid/draw_grid.h"

#include <algorithm>

#include <QEvent>

#include "ui/controls/scroll_bar.h"

namespace vexa {
namespace {

constexpr int kDefaultColWidth = 64;
constexpr int kDefaultRowHeight = 24;
constexpr QSize kPreferredGridSize(320, 120);

// The first test keeps the bar while the axis is scrolled, even if LastFirst() alone would no
// longer call for it.
bool Scrolls(const GridAxis& axis) {
  return axis.first() > axis.fixed() || axis.LastFirst() > axis.fixed();
}

void PlaceScrollBar(TScrollBar& bar, const Rect& place, const GridAxis& axis) {
  bar.setVisible(!place.IsEmpty());
  if (place.IsEmpty()) return;
  const int page = axis.FullyVisible();
  bar.setGeometry(place);
  // The range ends a page beyond the last position: with LastFirst() 90 and a page of 10 it ends
  // at 99, and 99 - 10 + 1 gives 90 again. The maximum keeps the present position inside the
  // range.
  bar.SetRange(axis.fixed(), std::max(axis.LastFirst(), axis.first()) + page - 1, page);
  bar.SetPosition(axis.first());
}

}  // namespace

TDrawGrid::TDrawGrid(QWidget* parent)
    : QFrame(parent),
      cols_(kDefaultColWidth),
      rows_(kDefaultRowHeight),
      horizontal_bar_(MakeScrollBar(Qt::Horizontal)),
      vertical_bar_(MakeScrollBar(Qt::Vertical)) {
  // Qt then erases nothing before a paint, so paintEvent() has to fill the background itself.
  setAttribute(Qt::WA_OpaquePaintEvent);
  setFocusPolicy(Qt::StrongFocus);
  setMouseTracking(true);
  // Comes last, since it sets the line widths and runs Arrange(), which needs both bars.
  SetOptions(options_);
}

TScrollBar* TDrawGrid::MakeScrollBar(Qt::Orientation orientation) {
  auto* bar = new TScrollBar(orientation, this);
  // Without a cursor of its own a bar would inherit the sizing cursor of the grid.
  bar->setCursor(Qt::ArrowCursor);
  bar->setAutoFillBackground(true);
  connect(bar, &TScrollBar::OnScroll, this, [this, orientation](ScrollCode code, int position) {
    if (code == ScrollCode::kEndScroll) return;
    orientation == Qt::Horizontal ? SetLeftCol(position) : SetTopRow(position);
  });
  return bar;
}

// The corner is compared after Arrange(), since a new view may move it as well as the change
// itself. Listeners therefore see the finished layout.
template <typename Change>
void TDrawGrid::Rearrange(Change change) {
  const GridCell top_left{LeftCol(), TopRow()};
  change();
  Arrange();
  update();
  if (top_left != GridCell{LeftCol(), TopRow()}) Q_EMIT OnTopLeftChanged();
}

void TDrawGrid::SetOptions(const GridOptions& options) {
  Rearrange([&] {
    options_ = options;
    for (GridAxis* axis : {&cols_, &rows_}) axis->SetLineWidth(options.lines ? 1 : 0);
  });
}

void TDrawGrid::SetColor(Color color) {
  color_ = color;
  update();
}

void TDrawGrid::SetFixedColor(Color color) {
  fixed_color_ = color;
  update();
}

void TDrawGrid::SetColCount(int count) {
  if (count != ColCount()) Rearrange([&] { cols_.SetCount(count); });
}

void TDrawGrid::SetRowCount(int count) {
  if (count != RowCount()) Rearrange([&] { rows_.SetCount(count); });
}

void TDrawGrid::SetFixedCols(int count) {
  Rearrange([&] { cols_.SetFixed(count); });
}

void TDrawGrid::SetFixedRows(int count) {
  Rearrange([&] { rows_.SetFixed(count); });
}

void TDrawGrid::SetDefaultColWidth(int width) {
  Rearrange([&] { cols_.SetDefaultSize(width); });
}

void TDrawGrid::SetDefaultRowHeight(int height) {
  Rearrange([&] { rows_.SetDefaultSize(height); });
}

void TDrawGrid::SetColWidth(int col, int width) {
  if (width != ColWidth(col)) Rearrange([&] { cols_.SetSize(col, width); });
}

void TDrawGrid::SetRowHeight(int row, int height) {
  if (height != RowHeight(row)) Rearrange([&] { rows_.SetSize(row, height); });
}

void TDrawGrid::MoveColumn(int from, int to) {
  Rearrange([&] { cols_.Move(from, to); });
  Q_EMIT OnColumnMoved(from, to);
}

void TDrawGrid::ScrollTo(int col, int row) {
  if (cols_.Scrollable(col) == LeftCol() && rows_.Scrollable(row) == TopRow()) return;
  Rearrange([&] {
    cols_.SetFirst(col);
    rows_.SetFirst(row);
  });
}

void TDrawGrid::Select(GridCell cell) {
  cell = {cols_.Scrollable(cell.col), rows_.Scrollable(cell.row)};
  const GridCell old{Col(), Row()};
  if (cell == old) return;
  bool allowed = true;
  // Asked before anything changes, so a refusal leaves the current cell and the scroll position
  // alone.
  Q_EMIT OnSelectCell(cell.col, cell.row, allowed);
  if (!allowed) return;
  cols_.SetCurrent(cell.col);
  rows_.SetCurrent(cell.row);
  // A grid that was never laid out does not know yet what fits.
  if (testAttribute(Qt::WA_Resized)) {
    // With whole rows selected, or a move within one column, the left column stays as it is.
    const bool sideways = cell.col != old.col && !options_.row_select;
    ScrollTo(sideways ? cols_.FirstRevealing(Col()) : LeftCol(), rows_.FirstRevealing(Row()));
  }
  // Whole rows, since row_select highlights them. A row that has scrolled away gives an empty
  // rectangle, which repaints nothing.
  InvalidateRow(old.row);
  InvalidateRow(Row());
  LayoutChanged();
  Q_EMIT OnClick();
}

Rect TDrawGrid::CellRect(int col, int row) const {
  const auto across = cols_.SpanOf(col);
  const auto down = rows_.SpanOf(row);
  return across && down ? Rect(across->begin, down->begin, across->end, down->end) : Rect();
}

Rect TDrawGrid::RowRect(int row) const {
  const auto down = rows_.SpanOf(row);
  return down ? Rect(client_.left, down->begin, client_.right, down->end) : Rect();
}

GridCell TDrawGrid::MouseToCell(QPoint point) const {
  const auto across = cols_.SpanAt(point.x());
  const auto down = rows_.SpanAt(point.y());
  return across && down ? GridCell{across->index, down->index} : GridCell{};
}

QSize TDrawGrid::sizeHint() const { return kPreferredGridSize; }

bool TDrawGrid::event(QEvent* event) {
  // A new frame width moves the contents without a resize event.
  if (event->type() == QEvent::ContentsRectChange) Arrange();
  return QFrame::event(event);
}

void TDrawGrid::resizeEvent(QResizeEvent*) { Arrange(); }

void TDrawGrid::FitClient(const Rect& client) {
  client_ = client;
  cols_.SetView(client.left, client.right);
  rows_.SetView(client.top, client.bottom);
}

void TDrawGrid::Arrange() {
  const Rect inside = contentsRect();
  const int thickness = vertical_bar_->sizeHint().width();
  bool across = false;
  bool down = false;
  FitClient(inside);
  // One bar can take the room that made the other unnecessary.
  for (int pass = 0; pass < 2 && options_.scroll_bars; ++pass) {
    across = options_.scroll_bars.testFlag(Qt::Horizontal) && Scrolls(cols_);
    down = options_.scroll_bars.testFlag(Qt::Vertical) && Scrolls(rows_);
    // Say the rows need the vertical bar: its width may push the last column out, and the second
    // pass then adds the horizontal one.
    FitClient(inside.Adjusted(0, 0, down ? -thickness : 0, across ? -thickness : 0));
  }
  // Without a bar client_ reaches the edge of inside, so the rectangle is empty and
  // PlaceScrollBar() hides the bar.
  PlaceScrollBar(*horizontal_bar_, {inside.left, client_.bottom, client_.right, inside.bottom},
                 cols_);
  PlaceScrollBar(*vertical_bar_, {client_.right, inside.top, inside.right, client_.bottom}, rows_);
  LayoutChanged();
}

}  // namespace vexa
