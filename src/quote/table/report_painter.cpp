#include "quote/table/report_painter.h"

#include "core/settings/configure_mgr.h"
#include "core/settings/frame_options.h"
#include "marketdata/market/market_table.h"
#include "quote/columns/cell.h"
#include "quote/grid/table_grid.h"
#include "quote/table/quote_table.h"
#include "views/view_paint.h"

namespace vexa {
namespace {

constexpr int kCellAlignment = kTextRight | kTextVCenter;
constexpr Color kSelectionFrameColor = Rgb(255, 255, 0);

bool IsOfSpotMarket(const BLOCK* block) {
  const TMarketData* market = block ? FindMarketByIndex(block->first_market) : nullptr;
  return market && market->kind() == MarketKind::kSpot;
}

void DrawGridLines(Canvas& canvas, const Rect& rect) {
  const Color color = ThemeColors[ThemeColor::kGridLine];
  canvas.Fill({rect.left, rect.bottom - 1, rect.right, rect.bottom}, color);
  canvas.Fill({rect.right - 1, rect.top, rect.right, rect.bottom}, color);
}

}  // namespace

void ReportPainter::LoadStyle() {
  style_ = TableStyle::ForFontStep(table_.attr().font_step);
  invert_display_ = ConfigureMgr::GetInstance().GetBool(ConfigFile::kSetting, "Parameter",
                                                        "InvertDisplay", false);
}

void ReportPainter::DrawCell(Canvas& canvas, int col, int row, const Rect& rect) const {
  const TableGrid& grid = table_.grid();
  const bool selected = row == grid.Row() && col >= grid.FixedCols() && !table_.rows().empty();
  canvas.Fill(rect, Background(row, selected));
  const std::optional<ColumnId> id = table_.ColumnAt(col);
  if (!id) return;
  row < TableGrid::kFirstRow ? DrawTitleCell(canvas, *id, rect)
                             : DrawDataCell(canvas, *id, row, rect, selected);
  if (FrameOptions::Current().quote_grid_lines) DrawGridLines(canvas, rect);
  if (selected && (style_.selected_row_param & kSelectedRowFramed)) {
    DrawSelectionFrame(canvas, col, rect);
  }
}

Color ReportPainter::Background(int row, bool selected) const {
  using enum ThemeColor;
  if (selected) {
    const bool filled = style_.selected_row_param & kSelectedRowFilled;
    return ThemeColors[filled ? kSelectedRowBackground : kTableBackground];
  }
  if (row < TableGrid::kFirstRow) return ThemeColors[kHeaderBackground];
  return ThemeColors[row % 2 == 0 ? kEvenRowBackground : kTableBackground];
}

const Font& ReportPainter::FontOfCell(ColumnId id, bool selected) const {
  if (id == ColumnId::kName) return style_.name_font;
  const bool enlarged = selected && style_.current_row_zoom > 0 && IsEnlargedColumn(id);
  return enlarged ? style_.enlarged_font : style_.cell_font;
}

void ReportPainter::DrawTitleCell(Canvas& canvas, ColumnId id, const Rect& rect) const {
  CellText title;
  title.Append(IsOfSpotMarket(table_.current_block()) ? SpotColumnTitle(id) : ColumnTitle(id));
  const bool sorted = id == table_.sort_column();
  if (sorted) title.Append(table_.descending() ? u"↓" : u"↑");
  const ThemeColor color = sorted ? ThemeColor::kSortedHeaderText : ThemeColor::kHeaderText;
  canvas.SetFont(style_.title_font);
  DrawCellText(canvas, rect, title.view(), ThemeColors[color], kCellAlignment);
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
  if (cell.fill) canvas.Fill(rect, ThemeColors[*cell.fill]);
  canvas.SetFont(FontOfCell(id, selected));
  if (cell.IsPair()) {
    DrawCellTextPair(canvas, rect, {cell.text.view(), ThemeColors[cell.color]},
                     {cell.second_text.view(), ThemeColors[cell.second_color]}, kCellAlignment);
  } else {
    DrawCellText(canvas, rect, cell.text.view(), ThemeColors[cell.color], kCellAlignment,
                 id == ColumnId::kName ? Overflow::kClip : Overflow::kStars);
  }
}

// The cells' pieces join into one frame around the row.
void ReportPainter::DrawSelectionFrame(Canvas& canvas, int col, const Rect& rect) const {
  const auto edge = [&](const Rect& line) { canvas.Fill(line, kSelectionFrameColor); };
  edge({rect.left, rect.top, rect.right, rect.top + 1});
  edge({rect.left, rect.bottom - 1, rect.right, rect.bottom});
  if (col == table_.grid().FixedCols()) edge({rect.left, rect.top, rect.left + 1, rect.bottom});
  if (col == table_.grid().ColCount() - 1)
    edge({rect.right - 1, rect.top, rect.right, rect.bottom});
}

}  // namespace vexa
