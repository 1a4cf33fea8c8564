/*
 * Keeps three grids in step as one table with one pair of scroll bars. LayoutGrids sizes and fills
 * them, ShowSelection moves the selected row in all three, and FollowScrolling copies one grid's
 * scroll position to the others. Such changes can make the grids signal in turn, so they are made
 * with arranging_ set, which silences FollowScrolling and the click handler. LayoutGrids and
 * ShowSelection therefore call FollowScrolling only after their guarded block has ended.
 */
#include "quote/option_board/board_grids.h"

#include <numeric>

#include <QScopedValueRollback>

#include "core/settings/theme.h"
#include "quote/grid/table_style.h"
#include "quote/table/report_layout.h"
#include "ui/layout/make.h"
#include "views/themed_scroll_bar.h"

namespace vexa {
namespace {

constexpr int kBoardBarThickness = 17;
constexpr int kStrikePadding = 20;

// `content` is what one side needs. Either bar can take the room that made the other needless.
Qt::Orientations BarsNeeded(QSize content, QSize area, int strike_width) {
  const auto fits_across = [&](int bar) {
    return 2 * content.width() + strike_width <= area.width() - bar;
  };
  const auto fits_down = [&](int bar) { return content.height() <= area.height() - bar; };
  if (fits_across(0) && fits_down(0)) return {};
  // Take strikes 100 wide and sides 300 wide and 420 high, so 700 across. An area of 710 by 400
  // has room for that until the vertical bar takes 17, and it gets both bars. At 720 by 400 the
  // vertical bar alone will do.
  if (fits_across(kBoardBarThickness)) return Qt::Vertical;
  if (fits_down(kBoardBarThickness)) return Qt::Horizontal;
  return Qt::Horizontal | Qt::Vertical;
}

}  // namespace

// grids_ is indexed by the value of BoardSide, so its order must follow that enum, whatever the
// order on the screen. The scroller is made after the grids and bars because it refers to them.
BoardGrids::BoardGrids(QWidget& board)
    : board_(board),
      grids_{Named("DrawGrid1", new TableGrid(&board)), Named("DrawGrid2", new TableGrid(&board)),
             Named("DrawMidGrid1", new TableGrid(&board))},
      horizontal_bar_(Named("ScrollBar1", new ThemedScrollBar(Qt::Horizontal, &board))),
      vertical_bar_(Named("ScrollBar2", new ThemedScrollBar(Qt::Vertical, &board))),
      scroller_(std::make_unique<TableScroller>(lead(),
                                                PanelledBar{*horizontal_bar_, *horizontal_bar_},
                                                PanelledBar{*vertical_bar_, *vertical_bar_})) {
  scroller_->PageSidewaysByWidth();
  TableGrid& strikes = Of(BoardSide::kStrike);
  strikes.SetOptions({.lines = false, .default_drawing = false, .scroll_bars = {}});
  strikes.SetColumns(1, 0);
  for (const BoardSide side : kBoardSides) Connect(side);
  board.setFocusProxy(&lead());
}

BoardGrids::~BoardGrids() = default;

void BoardGrids::Connect(BoardSide side) {
  TableGrid* grid = &Of(side);
  connect(grid, &TableGrid::OnTopLeftChanged, this, [this, side] { FollowScrolling(side); });
  connect(grid, &TableGrid::OnColumnSized, this,
          [this, grid](int col) { Q_EMIT ColumnSized(col, grid->ColWidth(col)); });
  connect(grid, &TableGrid::OnColumnMoved, this, &BoardGrids::ColumnMoved);
  connect(grid, &TableGrid::OnClick, this, [this, grid, side] {
    // ShowSelection sets the row in each grid, and a signal caused by that must not pass for a
    // choice of the grid's own.
    if (!arranging_) Q_EMIT PagedTo({grid->Row() - TableGrid::kFirstRow, side});
  });
}

void BoardGrids::LayoutGrids(const Rect& area, const TableDef& table, int left_col, int row_count,
                             const TableStyle& style) {
  std::vector<int> widths;
  for (const TableColumn& column : table.columns) {
    widths.push_back(ColumnPixels(column, WidthTitles::kMixed, style));
  }
  // The height counts one row more than row_count: 10 rows of 20 with a selected height of 36 need
  // 236.
  const QSize content(std::reduce(widths.begin(), widths.end()),
                      row_count * style.RowHeight() + style.SelectedRowHeight());
  const int strike_width =
      style.title_font.Width(kStrikeTitle) + style.title_font.Width(u"↓") + kStrikePadding;
  {
    const QScopedValueRollback arranging(arranging_, true);
    Place(area, content, strike_width);
    // Place has to come first, since the one strike column is as wide as its grid has just become.
    Of(BoardSide::kStrike).SetDefaultColWidth(Of(BoardSide::kStrike).width());
    for (const BoardSide side : kContractSides) {
      TableGrid& grid = Of(side);
      grid.SetColumns(static_cast<int>(widths.size()), table.fixed_columns);
      for (int col = 0; const int pixels : widths) grid.SetColWidth(col++, pixels);
      grid.SetLeftCol(left_col);
    }
    for (TableGrid* grid : grids_) {
      grid->SetColor(ThemeColors[ThemeColor::kTableBackground]);
      grid->SetDataRowCount(row_count);
      grid->SetRowHeights(style.RowHeight(), style.SelectedRowHeight());
    }
    scroller_->Update();
  }
  // The guard has ended, so this takes effect: all grids align with the calls, and the left column
  // is reported.
  FollowScrolling(BoardSide::kCall);
}

// The two sides are equally wide, and the strikes take the odd pixel.
void BoardGrids::Place(const Rect& area, QSize side_content, int strike_width) {
  const Qt::Orientations bars = BarsNeeded(side_content, area.Size(), strike_width);
  const bool across = bars.testFlag(Qt::Horizontal);
  const int right = area.right - (bars.testFlag(Qt::Vertical) ? kBoardBarThickness : 0);
  const int bottom = std::max(area.top, area.bottom - (across ? kBoardBarThickness : 0));
  const int used = across ? std::max(right, 0) : 2 * side_content.width() + strike_width;
  // Of 801 pixels with 100 for the strikes, each side gets 350 and the strikes 101. If there is
  // less room than strike_width, the sides get 0 and the strikes take it all.
  const int side = std::max(used - strike_width, 0) / 2;

  Of(BoardSide::kCall).setGeometry(Rect(0, area.top, side, bottom));
  Of(BoardSide::kStrike).setGeometry(Rect(side, area.top, used - side, bottom));
  Of(BoardSide::kPut).setGeometry(Rect(used - side, area.top, used, bottom));
  horizontal_bar_->setGeometry(Rect(0, bottom, used, bottom + kBoardBarThickness));
  vertical_bar_->setGeometry(Rect(right, area.top, right + kBoardBarThickness, bottom));
}

void BoardGrids::ShowSelection(BoardPlace place, bool reveal) {
  const int row = TableGrid::kFirstRow + place.row;
  // Taken before SetRow, which may scroll the grid.
  const int top = lead().TopRow();
  {
    const QScopedValueRollback arranging(arranging_, true);
    for (TableGrid* grid : grids_) {
      grid->SetRow(row);
      grid->InvalidateRow(row);
    }
    // A grid scrolls to a new row only, and the old one may be out of sight.
    const int revealing = std::clamp(top, row - lead().PageRows() + 1, row);
    // With 10 rows to a page, row 25 and the top at 10, revealing is 16, which makes the row the
    // last on the page. A top of 20 stays, and one of 30 becomes 25. Without reveal the old top is
    // put back.
    lead().SetTopRow(reveal ? revealing : top);
  }
  FollowScrolling(BoardSide::kCall);

  // The focus moves only if a grid had it, so a new selection doesn't take it from another widget.
  // setFocus on the board goes to its proxy, which is why that is set first.
  const bool had_keyboard = std::ranges::count(grids_, board_.window()->focusWidget()) > 0;
  board_.setFocusProxy(&Of(place.side));
  if (had_keyboard) board_.setFocus();
}

void BoardGrids::RepaintSideRow(BoardPlace place) const {
  Of(place.side).InvalidateRow(TableGrid::kFirstRow + place.row);
}

void BoardGrids::RepaintAll() const {
  for (TableGrid* grid : grids_) grid->update();
}

void BoardGrids::FollowScrolling(BoardSide side) {
  // Setting the other grids below can signal a scroll again, which would lead back here.
  if (arranging_) return;
  const QScopedValueRollback arranging(arranging_, true);
  const int top = Of(side).TopRow();
  for (TableGrid* grid : grids_) grid->SetTopRow(top);
  // The strikes have a single column, so their left column says nothing about the sides.
  if (side == BoardSide::kStrike) return;
  const int left = Of(side).LeftCol();
  for (const BoardSide other : kContractSides) Of(other).SetLeftCol(left);
  Q_EMIT LeftColChanged(left);
}

}  // namespace vexa
