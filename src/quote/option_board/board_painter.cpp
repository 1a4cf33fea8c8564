/*
 * Draws the calls, strikes and puts cell by cell as their grids signal OnDrawCell. For the two
 * contract sides, colours and figures come from LookOf, which works out one side of a row and
 * keeps it in row_ for the cells that follow, until the grid's paint ends. The strikes need no
 * such look and are drawn straight from BoardRows. Rows, selection and order are read from the
 * board at paint time, so a change to them shows only after a repaint.
 */
#include "quote/option_board/board_painter.h"

#include "calc/calc_center.h"
#include "calc/options/options_calculator.h"
#include "core/settings/frame_options.h"
#include "quote/grid/cell_painting.h"
#include "quote/option_board/board_grids.h"
#include "quote/option_board/option_board.h"

namespace vexa {
namespace {

constexpr int kCurrentContractBlue = 50;

// First and last of each run: the figures of shares and of bonds.
constexpr std::pair<ColumnId, ColumnId> kColumnsBlankOnBoard[] = {
    {ColumnId::kTurnover, ColumnId::kPriceEarnings},
    {ColumnId::kNetAssets, ColumnId::kContribution},
    {ColumnId::kYield, ColumnId::kTf12Return},
    {ColumnId::kT03NetBasis, ColumnId::kT12Return},
};

// Compares by the order of the ColumnId enumerators, both ends included, so an enumerator added
// inside a run turns blank here too.
bool IsBlankOnBoard(ColumnId id) {
  return std::ranges::any_of(kColumnsBlankOnBoard,
                             [id](const auto& run) { return run.first <= id && id <= run.second; });
}

// Zero and negative prices show kNoValueText, which is how MakeBoardCell blanks a column: it
// passes 0.
Cell PlainPriceCell(double price, int decimals, ThemeColor color = ThemeColor::kLevel) {
  Cell cell;
  price > 0 ? cell.text.AppendNumber(price, decimals) : cell.text.Append(kNoValueText);
  cell.color = color;
  return cell;
}

ThemeColor BackgroundOfMoneyness(STKPTR option) {
  const std::optional<Moneyness> moneyness =
      CalcCenter::Get<OptionsCalculator>().GetMoneyness(option);
  if (!moneyness) return ThemeColor::kTableBackground;
  if (moneyness == Moneyness::kAt) return ThemeColor::kAtTheMoney;
  return moneyness == Moneyness::kIn ? ThemeColor::kInTheMoney : ThemeColor::kOutOfTheMoney;
}

}  // namespace

// A strike is a price of the underlying and takes the underlying's decimals, while the average
// takes the contract's own. Both are settled before the blank runs are looked up, and what is left
// goes to MakeCell.
Cell MakeBoardCell(const ColumnSource& option, ColumnId id, const CellContext& context,
                   int underlying_decimals) {
  if (id == ColumnId::kStrike) {
    return PlainPriceCell(GetColumnValue(option, id).value_or(0), underlying_decimals);
  }
  if (id == ColumnId::kAverage) {
    return PlainPriceCell(GetColumnValue(option, id).value_or(0), option.record.decimals,
                          PriceColorIndex(option.quote.last, option.reference));
  }
  return IsBlankOnBoard(id) ? PlainPriceCell(0, 0) : MakeCell(option, id, context);
}

Color CurrentContractColor() {
  const Color row = ThemeColors[ThemeColor::kSelectedRowBackground];
  return Rgb(Red(row), Green(row), Blue(row) + kCurrentContractBlue);
}

std::vector<Color> BoardBackgrounds() {
  using enum ThemeColor;
  return {ThemeColors[kInTheMoney], ThemeColors[kAtTheMoney], ThemeColors[kOutOfTheMoney],
          ThemeColors[kOptionHeaderBackground], CurrentContractColor()};
}

// Grid lines and the way of flashing are fixed here for the painter's life, so a changed setting
// needs a new painter.
BoardPainter::BoardPainter(const TReportTStl& board)
    : board_(board),
      grid_lines_(FrameOptions::Current().quote_grid_lines),
      invert_display_(FlashesInvert()) {
  for (const BoardSide side : kContractSides) {
    const TableGrid* grid = &board.grids().Of(side);
    connect(grid, &TableGrid::OnDrawCell, this,
            [this, side](Canvas& canvas, int col, int row, const Rect& rect) {
              DrawSideCell(canvas, side, col, row, rect);
            });
    connect(grid, &TableGrid::OnPainted, this, [this, side](Canvas& canvas) {
      // The gap uses the row look too, so it is painted before the look is dropped. A look kept
      // for the next paint could show an old selection, moneyness or flash mark.
      if (side == BoardSide::kCall) DrawGapAfterCalls(canvas);
      row_.reset();
    });
  }
  connect(&board.grids().Of(BoardSide::kStrike), &TableGrid::OnDrawCell, this,
          [this](Canvas& canvas, int, int row, const Rect& rect) {
            DrawStrikeCell(canvas, row, rect);
          });
}

// Holds one look at a time: the returned reference ends with the next call for another place, or
// with the reset after the paint. Neighbouring cells of one side and row share a single lookup.
const BoardPainter::RowLook& BoardPainter::LookOf(BoardPlace place) {
  if (row_ && row_->place == place) return *row_;
  const BoardRows& rows = board_.rows();
  const std::optional<int> contract = rows.ContractAt(place);
  const Color background = ThemeColors[BackgroundOfMoneyness(rows.Stock(place))];
  // The selected background starts as the moneyness colour, which therefore stays when the style
  // does not fill selected rows or the side has no contract.
  RowLook& look =
      row_.emplace(RowLook{place, ColumnSource::Of(rows.Stock(place)), background, background, {}});
  if (!contract) return look;

  // The selected contract gets the bluer colour and the opposite side of its row the plain one.
  // With the call of row 3 selected, {3, kCall} equals the selection and {3, kPut} does not.
  if (HasLook(kSelectedRowFilled)) {
    look.selected_background = rows.selection() == place
                                   ? CurrentContractColor()
                                   : ThemeColors[ThemeColor::kSelectedRowBackground];
  }
  look.context = {.row_number = TableGrid::kFirstRow + place.row,
                  .fresh = rows.contracts().FreshChanges(*contract),
                  .invert_display = invert_display_,
                  .mark_limits = HasLook(kLimitsMarked)};
  return look;
}

bool BoardPainter::IsCurrent(int row) const {
  const std::optional<BoardPlace> selection = board_.rows().selection();
  return selection && selection->row == row;
}

bool BoardPainter::IsSelected(int row) const { return IsCurrent(row) && board_.IsStockChosen(); }

bool BoardPainter::HasLook(int selected_row_flag) const {
  return (board_.table_style().selected_row_param & selected_row_flag) != 0;
}

void BoardPainter::DrawSideCell(Canvas& canvas, BoardSide side, int col, int grid_row,
                                const Rect& rect) {
  const TableGrid& grid = board_.grids().Of(side);
  const int row = grid_row - TableGrid::kFirstRow;
  // Fixed columns keep the moneyness colour even on the selected row.
  const bool selected = IsSelected(row) && col >= grid.FixedCols();
  // Half a figure would read as another.
  const std::optional<ColumnId> id =
      rect.right <= grid.width() ? board_.ColumnAt(col) : std::nullopt;
  if (row < 0) {
    canvas.Fill(rect, ThemeColors[ThemeColor::kHeaderBackground]);
    if (id) DrawColumnTitle(canvas, side, *id, rect);
  } else {
    const RowLook& look = LookOf({row, side});
    canvas.Fill(rect, selected ? look.selected_background : look.background);
    if (id && look.option) {
      canvas.SetFont(board_.table_style().FontOfCell(*id, selected));
      DrawTableCell(canvas, rect,
                    MakeBoardCell(*look.option, *id, look.context, board_.underlying_decimals()),
                    Overflow::kStars);
    }
  }
  // The lines come first, so that a frame lies over them.
  if (grid_lines_) DrawCellGridLines(canvas, rect);
  // Only the side with the keyboard shows where that is.
  if (selected ? !HasLook(kSelectedRowFramed) : !IsCurrent(row) || !grid.hasFocus()) return;
  // The frame closes only at the board's outer ends, left of the first call column and right of
  // the last put column. The pieces over the strikes and the gap have no ends, so those of a
  // chosen row join into one band across the grids.
  Qt::Edges ends;
  ends.setFlag(Qt::LeftEdge, side == BoardSide::kCall && col == 0);
  ends.setFlag(Qt::RightEdge, side == BoardSide::kPut && col == grid.ColCount() - 1);
  DrawRowFramePiece(canvas, rect, ends, selected ? RowFrame::kChosen : RowFrame::kKeyboard);
}

void BoardPainter::DrawColumnTitle(Canvas& canvas, BoardSide side, ColumnId id,
                                   const Rect& rect) const {
  const BoardOrder& order = board_.order();
  // The strikes' title does not look at order.column, which keeps its last value while the board
  // is sorted by strike.
  const bool sorted = order.side == side && (side == BoardSide::kStrike || order.column == id);
  const bool of_strikes = side == BoardSide::kStrike;
  canvas.SetFont(board_.table_style().title_font);
  DrawTableTitle(canvas, rect, of_strikes ? kStrikeTitle : ColumnTitle(id),
                 sorted ? std::optional(order.descending) : std::nullopt,
                 of_strikes ? kTextCenter : kCellAlignment);
}

void BoardPainter::DrawStrikeCell(Canvas& canvas, int grid_row, const Rect& rect) const {
  using enum ThemeColor;
  const int row = grid_row - TableGrid::kFirstRow;
  // Keeps StrikePrice below to rows that exist. The title row is negative and passes even on an
  // empty board, so the title still shows.
  if (row >= board_.rows().count()) return canvas.Fill(rect, ThemeColors[kTableBackground]);
  const bool filled = IsSelected(row) && HasLook(kSelectedRowFilled);
  canvas.Fill(rect, ThemeColors[filled ? kSelectedRowBackground : kHeaderBackground]);
  if (row < 0) {
    DrawColumnTitle(canvas, BoardSide::kStrike, ColumnId::kStrike, rect);
  } else {
    CellText text;
    text.AppendNumber(board_.rows().StrikePrice(row), board_.underlying_decimals());
    canvas.SetFont(board_.table_style().title_font);
    DrawCellText(canvas, rect, text.view(), ThemeColors[kHeaderText], kTextCenter);
  }
  if (grid_lines_) DrawCellGridLines(canvas, rect);
  if (IsSelected(row) && HasLook(kSelectedRowFramed)) {
    DrawRowFramePiece(canvas, rect, {}, RowFrame::kChosen);
  }
}

// Scrolled to their end, the calls' columns may stop short of the strikes.
void BoardPainter::DrawGapAfterCalls(Canvas& canvas) {
  const TableGrid& grid = board_.grids().Of(BoardSide::kCall);
  // Adds up the fixed columns and those from the first scrolled one to the last. With 60 fixed and
  // three columns of 70 left, the gap starts at 270, and a grid 300 wide has 30 to fill.
  const int left = grid.FixedColumnsWidth() + grid.ColumnsWidth(grid.LeftCol(), grid.ColCount());
  if (left >= grid.width()) return;
  const auto gap_of = [&](int grid_row) {
    Rect gap = grid.RowRect(grid_row);
    gap.left = left;
    return gap;
  };
  canvas.Fill(gap_of(0), ThemeColors[ThemeColor::kHeaderBackground]);
  for (int row = board_.grids().first_shown_row(); row < board_.grids().end_of_shown_rows();
       ++row) {
    const Rect gap = gap_of(TableGrid::kFirstRow + row);
    if (gap.IsEmpty()) break;
    const RowLook& look = LookOf({row, BoardSide::kCall});
    canvas.Fill(gap, IsSelected(row) ? look.selected_background : look.background);
    if (IsSelected(row) && HasLook(kSelectedRowFramed)) {
      DrawRowFramePiece(canvas, gap, {}, RowFrame::kChosen);
    }
  }
}

}  // namespace vexa
