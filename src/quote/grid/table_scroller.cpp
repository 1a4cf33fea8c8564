/*
 * Bar movements, wheel notches and the grid's own signals meet here. A bar movement is turned into
 * a left column or top row for the grid, and the grid's change signal then recomputes both bars
 * from where it really stands. That signal and a resize also ask for fresh subscriptions. The
 * request is dropped while a gesture or the wheel timer runs, and made again when that ends.
 */
#include "quote/grid/table_scroller.h"

#include <QMouseEvent>

#include "platform/os/messages.h"
#include "quote/grid/table_grid.h"
#include "ui/controls/scroll_bar.h"

namespace vexa {
namespace {

constexpr int kWheelRestMilliseconds = 350;

// The positions run from 0 to range - 1 and the thumb covers a page, so it stops at range - page.
// With a last position of 400 and a room of 300 the range is 700, and the thumb stops at 400.
void ShowRange(const PanelledBar& place, int range, int page, int position) {
  place.bar.SetRange(0, range - 1, page);
  place.bar.SetPosition(position);
}

}  // namespace

TableScroller::TableScroller(TableGrid& grid, PanelledBar horizontal, PanelledBar vertical)
    : grid_(grid), horizontal_(horizontal), vertical_(vertical) {
  // The structs are parameters, but they hold references, so the pointers captured here are to the
  // bars themselves.
  for (TScrollBar* bar : {&horizontal.bar, &vertical.bar}) {
    bar->installEventFilter(this);
    connect(bar, &TScrollBar::OnScroll, this, [this, bar](ScrollCode code, int& position) {
      OnBarScrolled(bar->orientation(), code, position);
    });
  }
  grid.installEventFilter(this);
  connect(&grid, &TableGrid::OnTopLeftChanged, this, &TableScroller::OnTopLeftChanged);
  connect(&grid, &TableGrid::Resized, this, [this] {
    Update();
    RefreshSubscriptions();
  });
  // A single-shot timer is no longer active when it emits timeout, so the check in
  // RefreshSubscriptions lets that call through. Each new start puts the timeout off again.
  wheel_rest_.setSingleShot(true);
  wheel_rest_.setInterval(kWheelRestMilliseconds);
  connect(&wheel_rest_, &QTimer::timeout, this, &TableScroller::RefreshSubscriptions);
}

// The gaps are closed first, as that can move the grid, and the bars must show where it ends up.
void TableScroller::Update() {
  grid_.CloseGaps();
  UpdateHorzScrollBar();
  UpdateVertScrollBar();
}

void TableScroller::EndGesture() {
  // The flag must be cleared before the refresh, which does nothing while it is set. Without a
  // gesture in progress nothing is posted.
  if (std::exchange(scroll_in_progress_, false)) RefreshSubscriptions();
}

void TableScroller::ScrollByWheel(int notches) {
  grid_.SetTopRow(std::min(grid_.TopRow() - notches, grid_.LastTopRow()));
  Q_EMIT Scrolled();
}

bool TableScroller::eventFilter(QObject* watched, QEvent* event) {
  if (watched == &grid_) {
    // The release of a held key goes to whatever has the focus by then.
    if (event->type() == QEvent::FocusOut) EndGesture();
  } else if (event->type() == QEvent::MouseButtonPress ||
             event->type() == QEvent::MouseButtonDblClick) {
    if (static_cast<QMouseEvent*>(event)->button() == Qt::LeftButton) BeginGesture();
  }
  // The events are only observed; the grid and the bars still handle them.
  return false;
}

// Both ranges are padded so that the thumb's last position is that of a whole column or row.
void TableScroller::UpdateHorzScrollBar() {
  const int room = grid_.width() - grid_.FixedColumnsWidth();
  const bool scrolls = room > 0 && grid_.FixedCols() + grid_.VisibleColCount() < grid_.ColCount();
  horizontal_.panel.setVisible(scrolls);
  if (!scrolls) return;

  // Walks back from the last column for as long as the one before it still fits. With widths 80,
  // 60, 50 and 70 and a room of 150, the 70 leaves 80 and the 50 leaves 30, so the 60 stays out.
  // The last left column is then the one of 50, at position 140. A last column wider than the room
  // stands alone.
  int last_left = grid_.ColCount() - 1;
  int spare = room - grid_.ColWidth(last_left);
  while (last_left > grid_.FixedCols() && grid_.ColWidth(last_left - 1) <= spare) {
    spare -= grid_.ColWidth(--last_left);
  }
  ShowRange(horizontal_, grid_.ColumnsWidth(grid_.FixedCols(), last_left) + room, room,
            HorzPosition());
}

void TableScroller::UpdateVertScrollBar() {
  const int room = grid_.height() - grid_.FixedRowsHeight();
  const bool scrolls = room > 0 && grid_.FixedRows() + grid_.VisibleRowCount() < grid_.RowCount();
  vertical_.panel.setVisible(scrolls);
  if (!scrolls) return;

  // Positions count plain row heights only. The taller selected row comes in through LastTopRow,
  // which allows for the fewer rows that fit.
  const int last_position = (grid_.LastTopRow() - grid_.FixedRows()) * grid_.DefaultRowHeight();
  vertical_.bar.SetSmallChange(grid_.DefaultRowHeight());
  ShowRange(vertical_, last_position + room, room, VertPosition());
}

int TableScroller::HorzPosition() const {
  return grid_.ColumnsWidth(grid_.FixedCols(), grid_.LeftCol());
}

int TableScroller::VertPosition() const {
  return (grid_.TopRow() - grid_.FixedRows()) * grid_.DefaultRowHeight();
}

void TableScroller::OnBarScrolled(Qt::Orientation orientation, ScrollCode code, int& position) {
  if (code == ScrollCode::kEndScroll) return EndGesture();
  const bool sideways = orientation == Qt::Horizontal;
  sideways ? grid_.SetLeftCol(LeftColAfter(code, position))
           : grid_.SetTopRow(TopRowAfter(code, position));
  // A thumb that is being dragged stays under the pointer, and snaps when it is let go.
  if (code == ScrollCode::kTrack) return;
  // Read back from the grid, which need not have gone exactly where it was asked to. As position
  // is a reference, this moves the thumb as well.
  position = sideways ? HorzPosition() : VertPosition();
  Q_EMIT Scrolled();
  if (scroll_in_progress_) Q_EMIT BarUsed();
}

int TableScroller::LeftColAfter(ScrollCode code, int position) const {
  const int left = grid_.LeftCol();
  if (pages_by_width_ && code == ScrollCode::kPageUp) return LeftColOnePageOn(-1);
  if (pages_by_width_ && code == ScrollCode::kPageDown) return LeftColOnePageOn(+1);
  if (code == ScrollCode::kLineUp || code == ScrollCode::kPageUp) return left - 1;
  if (code == ScrollCode::kLineDown || code == ScrollCode::kPageDown) {
    return left + grid_.VisibleColCount() < grid_.ColCount() ? left + 1 : left;
  }
  int col = grid_.FixedCols();
  // A column is passed once the thumb is beyond its middle. With widths 80 and 60, position 40
  // stays at the first column, while 50 goes on to the second.
  while (col < grid_.ColCount() - 1 && grid_.ColWidth(col) / 2 < position) {
    position -= grid_.ColWidth(col++);
  }
  return col;
}

// At least one column, however wide, and no further than the last needs to show.
int TableScroller::LeftColOnePageOn(int step) const {
  const int room = grid_.width() - grid_.FixedColumnsWidth();
  const int from = grid_.LeftCol();
  int left = from;
  while (step < 0 ? left > grid_.FixedCols() : grid_.ColumnsWidth(left, grid_.ColCount()) > room) {
    const int next = left + step;
    // The first step is taken untested, which gives the one column at least. With a room of 150
    // and widths 80, 60 and 50 from the left column on, a page to the right passes 80 and 60, as
    // 190 would be too much.
    if (left != from && grid_.ColumnsWidth(std::min(from, next), std::max(from, next)) > room)
      break;
    left = next;
  }
  return left;
}

int TableScroller::TopRowAfter(ScrollCode code, int position) const {
  const int top = grid_.TopRow();
  const int page = grid_.VisibleRowCount();
  const int height = grid_.DefaultRowHeight();
  switch (code) {
    case ScrollCode::kLineUp:
      return top - 1;
    case ScrollCode::kLineDown:
      // Downward moves stop at the last top row, so that no blank space opens below the last row.
      return std::min(top + 1, grid_.LastTopRow());
    case ScrollCode::kPageUp:
      return top - page;
    case ScrollCode::kPageDown:
      return std::min(top + page, grid_.LastTopRow());
    default:
      // Rounds to the nearest row: with a height of 20, position 29 is one row down and 30 is two.
      return grid_.FixedRows() + (position + height / 2) / height;
  }
}

void TableScroller::OnTopLeftChanged() {
  UpdateHorzScrollBar();
  UpdateVertScrollBar();
  RefreshSubscriptions();
}

void TableScroller::RefreshSubscriptions() const {
  // Nothing is lost by returning here, since EndGesture and the timer's timeout both call again.
  // If both are pending, the later one posts.
  if (scroll_in_progress_ || wheel_rest_.isActive()) return;
  Post(FrameHandle(), Msg::kRefreshSubscriptions);
}

}  // namespace vexa
