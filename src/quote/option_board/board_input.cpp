/*
 * Turns keys, clicks and wheel turns in the three grids into calls on the board, such as choosing
 * a row, sorting or opening a chart. Connect gives each grid the same handlers, together with its
 * side. The arrow keys and a selecting wheel find their row through RowsFrom. The page keys are
 * left to the grid, whose new row reaches the board through PagedTo.
 */
#include "quote/option_board/board_input.h"

#include <QEvent>

#include "quote/option_board/board_grids.h"
#include "quote/option_board/option_board.h"
#include "views/typing.h"

namespace vexa {

// The board must have built its grids before this runs, as they are taken from it and connected at
// once.
BoardInput::BoardInput(TReportTStl& board) : board_(board), grids_(board.grids()) {
  for (const BoardSide side : kBoardSides) Connect(side);
  connect(&grids_, &BoardGrids::PagedTo, &board, &TReportTStl::ChooseRow);
  connect(&grids_.scroller(), &TableScroller::BarUsed, this, [this] {
    board_.setFocus();
    board_.Activate();
  });
}

void BoardInput::Connect(BoardSide side) {
  TableGrid* grid = &grids_.Of(side);
  grid->installEventFilter(this);
  connect(grid, &TableGrid::OnKeyDown2, this,
          [this](VirtualKey key, bool& handled) { handled = OnKeyDown(key); });
  connect(grid, &TableGrid::OnKeyUp, &grids_.scroller(), &TableScroller::EndGesture);
  connect(grid, &TableGrid::OnMouseWheel, this, [this, side](int notches, bool& handled) {
    OnWheel(side, notches);
    handled = true;
  });
  connect(grid, &TableGrid::OnLButtonDown, this, [this, side](int x, int y, bool& handled) {
    // A press on the titles activates the board as well, but RowAt finds no row there to choose.
    PressRow(side, {x, y});
    // On the titles the grid itself sizes and moves columns.
    handled = y >= grids_.Of(side).FixedRowsHeight();
  });
  connect(grid, &TableGrid::OnRButtonDown, this,
          [this, side](int x, int y) { PressRow(side, {x, y}); });
  connect(grid, &TableGrid::OnDblClick, this,
          [this, side](QPoint point) { HandleDoubleClick(side, point); });
}

// The release of a held key goes to whatever has the focus by then.
bool BoardInput::eventFilter(QObject*, QEvent* event) {
  if (event->type() == QEvent::FocusOut) grids_.scroller().EndGesture();
  // The event is only watched, and the grid still gets it.
  return false;
}

bool BoardInput::OnKeyDown(VirtualKey key) {
  using enum VirtualKey;
  const std::optional<BoardPlace> selection = board_.rows().selection();
  if (!selection) return false;
  if (key == kUp || key == kDown || key == kPageUp || key == kPageDown) {
    // The page keys begin a gesture too, yet end in the false below, so that the grid does the
    // paging.
    grids_.scroller().BeginGesture();
  }
  if (key == kUp || key == kDown) {
    // RowsFrom has a value here, because the selection was checked above.
    board_.ChooseRow(*RowsFrom(key == kUp ? -1 : +1, selection->side));
  } else if (key == kLeft || key == kRight) {
    board_.ChooseRow({selection->row, key == kLeft ? BoardSide::kCall : BoardSide::kPut});
  } else if (key == kReturn) {
    board_.OpenInChart(board_.attr().stock);
  } else {
    return false;
  }
  return true;
}

void BoardInput::OnWheel(BoardSide side, int notches) {
  grids_.scroller().ProlongWheelGesture();
  if (!WheelSelects(board_)) return grids_.scroller().ScrollByWheel(notches);
  // A positive turn goes up the list: one notch is a step of -1.
  const std::optional<BoardPlace> place = RowsFrom(-notches, side);
  if (!place) return;
  board_.Activate();
  board_.ChooseRow(*place);
}

void BoardInput::PressRow(BoardSide side, QPoint point) {
  board_.Activate();
  const std::optional<int> row = RowAt(side, point);
  // The board may turn the row that was hit into another or into none, so its answer is what gets
  // chosen.
  const std::optional<int> aimed = row ? board_.AimedRow(point.y(), *row) : std::nullopt;
  if (aimed) board_.ChooseRow({*aimed, side});
}

void BoardInput::HandleDoubleClick(BoardSide side, QPoint point) {
  const GridCell cell = grids_.Of(side).MouseToCell(point);
  if (cell.row == 0) return board_.SortByTitle(side, cell.col);
  // RowAt only makes sure that a row was hit. What opens is the board's current stock, not one
  // looked up from the point.
  if (RowAt(side, point)) board_.OpenInChart(board_.attr().stock);
}

std::optional<BoardPlace> BoardInput::RowsFrom(int steps, BoardSide side) const {
  const std::optional<BoardPlace> selection = board_.rows().selection();
  const int count = board_.rows().count();
  if (!selection) return std::nullopt;
  // Adding the count keeps the sum from going negative: of 10 rows, 23 steps back from row 2 give
  // 2 - 3 + 10, so row 9. The selection is checked first, as a remainder by a count of 0 is
  // undefined.
  return BoardPlace{(selection->row + steps % count + count) % count, side};
}

std::optional<int> BoardInput::RowAt(BoardSide side, QPoint point) const {
  // An x of 0 falls in the first column, so a point to the right of the last one still finds its
  // row.
  if (side == BoardSide::kCall) point.setX(0);
  const int row = grids_.Of(side).MouseToCell(point).row - TableGrid::kFirstRow;
  return board_.rows().Has(row) ? std::optional(row) : std::nullopt;
}

}  // namespace vexa
