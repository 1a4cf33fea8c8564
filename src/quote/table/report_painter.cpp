/*
 * Paints the grid one cell at a time from the table's rows, columns and selection. DrawCell lays
 * the background first, then the title or the value, then the grid lines and at last the selection
 * frame, so that later parts lie over earlier ones. LoadStyle keeps the fonts, the row options and
 * the flash setting for all cells, and has to run again when one of them changes.
 */
#include "quote/table/report_painter.h"

#include "core/settings/frame_options.h"
#include "marketdata/market/market_table.h"
#include "quote/grid/cell_painting.h"
#include "quote/grid/table_grid.h"
#include "quote/table/quote_table.h"

namespace vexa {
namespace {

bool IsOfSpotMarket(const BLOCK* block) {
  // Without a block, or with a market that is not loaded, the usual titles are used.
  const TMarketData* market = block ? FindMarketByIndex(block->First().market) : nullptr;
  return market && market->kind() == MarketKind::kSpot;
}

}  // namespace

void ReportPainter::LoadStyle() {
  style_ = TableStyle::ForFontStep(table_.attr().font_step);
  invert_display_ = FlashesInvert();
}

void ReportPainter::DrawCell(Canvas& canvas, int col, int row, const Rect& rect) const {
  const TableGrid& grid = table_.grid();
  // The fixed columns stay unmarked. The grid has a current row even when the table is empty, so
  // that case is ruled out here.
  const bool current = row == grid.Row() && col >= grid.FixedCols() && !table_.rows().empty();
  const bool selected = current && table_.IsStockChosen();
  // Filled before the column is looked up, so a cell without a column still gets its background.
  canvas.Fill(rect, Background(row, selected));
  const std::optional<ColumnId> id = table_.ColumnAt(col);
  if (!id) return;
  row < TableGrid::kFirstRow ? DrawTitleCell(canvas, *id, rect)
                             : DrawDataCell(canvas, *id, row, rect, selected);
  if (FrameOptions::Current().quote_grid_lines) DrawCellGridLines(canvas, rect);
  // A chosen row is framed if the style asks for it. A row that is merely current shows its frame
  // while the grid has the keyboard.
  const bool framed = selected ? style_.selected_row_param & kSelectedRowFramed : grid.hasFocus();
  if (current && framed) DrawSelectionFrame(canvas, col, rect, selected);
}

Color ReportPainter::Background(int row, bool selected) const {
  using enum ThemeColor;
  if (selected) {
    const bool filled = style_.selected_row_param & kSelectedRowFilled;
    return ThemeColors[filled ? kSelectedRowBackground : kTableBackground];
  }
  if (row < TableGrid::kFirstRow) return ThemeColors[kHeaderBackground];
  // The stripes go by the place in the table, not by the instrument, so a new order leaves them
  // where they are.
  return ThemeColors[row % 2 == 0 ? kEvenRowBackground : kTableBackground];
}

void ReportPainter::DrawTitleCell(Canvas& canvas, ColumnId id, const Rect& rect) const {
  const bool spot = IsOfSpotMarket(table_.current_block());
  canvas.SetFont(style_.title_font);
  // The sort column passes its direction for the arrow; the others pass nothing and get none.
  DrawTableTitle(canvas, rect, spot ? SpotColumnTitle(id) : ColumnTitle(id),
                 id == table_.sort_column() ? std::optional(table_.descending()) : std::nullopt);
}

void ReportPainter::DrawDataCell(Canvas& canvas, ColumnId id, int row, const Rect& rect,
                                 bool selected) const {
  const int index = row - TableGrid::kFirstRow;
  const auto source = ColumnSource::Of(table_.rows().Stock(index));
  if (!source) return;
  const Cell cell = MakeCell(*source, id,
                             {.row_number = row,
                              .fresh = table_.rows().FreshChanges(index),
                              .invert_display = invert_display_,
                              .mark_limits = (style_.selected_row_param & kLimitsMarked) != 0});
  canvas.SetFont(style_.FontOfCell(id, selected));
  // A name may be cut off, but a number may not: 123456 cut to 1234 would read as another value.
  DrawTableCell(canvas, rect, cell, id == ColumnId::kName ? Overflow::kClip : Overflow::kStars);
}

void ReportPainter::DrawSelectionFrame(Canvas& canvas, int col, const Rect& rect,
                                       bool chosen) const {
  // Each cell draws its own piece of the frame. With ten columns, two of them fixed, column 2
  // closes it on the left and column 9 on the right; a single movable column closes both ends.
  Qt::Edges ends;
  ends.setFlag(Qt::LeftEdge, col == table_.grid().FixedCols());
  ends.setFlag(Qt::RightEdge, col == table_.grid().ColCount() - 1);
  DrawRowFramePiece(canvas, rect, ends, chosen ? RowFrame::kChosen : RowFrame::kKeyboard);
}

}  // namespace vexa
