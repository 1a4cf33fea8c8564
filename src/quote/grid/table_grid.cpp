/*
 * A grid whose selected row can be taller than the others, and which tries to keep that row in
 * sight. EnlargeRow moves the extra height along with the selection. The top row last scrolled to
 * is remembered in wanted_top_, and after a change of size or row height the grid goes to the
 * nearest top that still shows the selection.
 */
#include "quote/grid/table_grid.h"

namespace vexa {
namespace {

constexpr int kDefaultColumnPixels = 80;
// A row that is looked for comes to rest this part of a page from the top.
constexpr int kRevealDivisor = 3;

}  // namespace

TableGrid::TableGrid(QWidget* parent) : TMsgDrawGrid(parent) {
  setFrameStyle(QFrame::NoFrame);
  SetOptions({.lines = false,
              .default_drawing = false,
              .col_sizing = true,
              .col_moving = true,
              .scroll_bars = {}});
  SetFixedCols(0);
  SetDefaultColWidth(kDefaultColumnPixels);
  SetDataRowCount(0);
  // Before the grid scrolls to the row, so that all of it comes to show.
  connect(this, &TDrawGrid::OnSelectCell, this, [this](int, int row) { EnlargeRow(row); });
  // A scroll from any source sets the wanted top.
  connect(this, &TDrawGrid::OnTopLeftChanged, this, [this] { wanted_top_ = TopRow(); });
}

void TableGrid::SetColumns(int count, int fixed) {
  SetColCount(count);
  // At least one column stays unfixed: with 3 columns, a request for 5 fixed ones gives 2. The
  // count has to be set first, as it is the limit.
  SetFixedCols(std::clamp(fixed, 0, ColCount() - 1));
}

void TableGrid::SetRowHeights(int plain, int selected) {
  // Asked before the heights change, so that a selection the user had scrolled away from is not
  // pulled back.
  const bool was_in_sight = !RowRect(Row()).IsEmpty();
  selected_height_ = selected;
  SetDefaultRowHeight(plain);
  EnlargeRow(Row());
  if (was_in_sight) KeepRowInSight(wanted_top_);
}

// One row stays below the titles even when there is no data.
void TableGrid::SetDataRowCount(int count) {
  SetRowCount(kFirstRow + std::max(count, 1));
  EnlargeRow(Row());
}

void TableGrid::EnlargeRow(int row) {
  // The former row must shrink back, or two rows would stay tall.
  if (row != enlarged_row_) SetRowHeight(enlarged_row_, DefaultRowHeight());
  SetRowHeight(row, selected_height_);
  enlarged_row_ = row;
}

// Full rows that fit with the selected one enlarged: 500 pixels less 20 for titles and 20 extra
// leave 460, which is 23 rows of 20. Never less than 1.
int TableGrid::PageRows() const {
  return std::max(1, (height() - FixedRowsHeight() - ExtraHeight()) / DefaultRowHeight());
}

// With 30 rows to a page, selected row 50 asks for top row 40.
void TableGrid::CenterSelection() { SetTopRow(NearestTop(Row() - PageRows() / kRevealDivisor)); }

void TableGrid::KeepRowInSight(int wanted_top) {
  SetTopRow(NearestTop(wanted_top));
  // Set after scrolling, because the scroll signal overwrites it with the corrected top. Keeping
  // the wish lets a grid that was made small and then large again return to its old place.
  wanted_top_ = wanted_top;
}

int TableGrid::NearestTop(int wanted) const {
  // With row 50 selected and 30 rows to a page, tops from 21 to 50 show it, so a wanted 10 becomes
  // 21. The second clamp, to what the grid can scroll to, has the last word.
  const int top = std::clamp(wanted, Row() - PageRows() + 1, Row());
  return std::clamp(top, kFirstRow, LastTopRow());
}

void TableGrid::CloseGaps() {
  // Moves left while the whole of the next column fits. With 100 pixels spare and widths of 60 and
  // then 50, it takes the first, has 40 left and stops.
  int left = LeftCol();
  int spare = width() - FixedColumnsWidth() - ColumnsWidth(left, ColCount());
  while (left > FixedCols() && ColWidth(left - 1) <= spare) spare -= ColWidth(--left);
  SetLeftCol(left);

  // Whole rows only: 65 free pixels at a height of 20 scroll up by 3.
  const int free = height() - FixedRowsHeight() - VisibleRowsHeight();
  if (free >= DefaultRowHeight()) SetTopRow(TopRow() - free / DefaultRowHeight());
}

// `end` itself is not counted.
int TableGrid::ColumnsWidth(int begin, int end) const {
  int sum = 0;
  for (int col = begin; col < end; ++col) sum += ColWidth(col);
  return sum;
}

int TableGrid::VisibleRowsHeight() const {
  // The extra height counts only while the selected row is within the shown range, which here
  // takes in the row just past the visible count.
  const bool selection_shows = Row() >= TopRow() && Row() <= TopRow() + VisibleRowCount();
  return VisibleRowCount() * DefaultRowHeight() + (selection_shows ? ExtraHeight() : 0);
}

void TableGrid::resizeEvent(QResizeEvent* event) {
  // Has to be asked before the base class lays the grid out at its new size.
  const bool was_in_sight = !RowRect(Row()).IsEmpty();
  TMsgDrawGrid::resizeEvent(event);
  if (was_in_sight) {
    // Announced before the scroll, while the rows are still at their old place, and only if the
    // top will change.
    if (NearestTop(wanted_top_) != TopRow()) Q_EMIT RowsMove();
    KeepRowInSight(wanted_top_);
  }
  Q_EMIT Resized();
}

}  // namespace vexa
