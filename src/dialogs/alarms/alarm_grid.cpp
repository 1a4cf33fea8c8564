/*
 * Gives the two alarm grids the same look and fills them. SetUpAlarmGrid comes first, as it makes
 * the columns and the title row; FillAlarmGrid then replaces the rows below.
 */
#include "dialogs/alarms/alarm_grid.h"

#include <QStyle>

#include "platform/gui/paint/font.h"

namespace vexa {
namespace {

constexpr int kColumnMargin = 10;
constexpr int kRowMargin = 6;

}  // namespace

void SetUpAlarmGrid(TXPStringGrid& grid, const std::vector<AlarmGridColumn>& columns) {
  const Font font(grid.font());
  grid.SetOptions({.row_select = true, .col_sizing = true});
  grid.SetColCount(columns.size());
  grid.SetRowCount(2);
  grid.SetFixedCols(0);
  grid.SetFixedRows(1);
  grid.SetDefaultRowHeight(font.Height() + kRowMargin);

  // Adds up what shows all columns without scrolling sideways: columns of 90 and 60 need 91 + 61 =
  // 152, besides the scroll bar and the frame.
  int width = grid.style()->pixelMetric(QStyle::PM_ScrollBarExtent) + 2 * grid.frameWidth();
  for (int col = 0; const auto& [title, sample] : columns) {
    grid.SetCell(col, 0, title);
    grid.SetColWidth(col, font.Width(sample) + kColumnMargin);
    width += grid.ColWidth(col++) + 1;
  }
  grid.setMinimumWidth(width);
}

void FillAlarmGrid(TXPStringGrid& grid, std::vector<QStringList> rows) {
  // An empty list of cells becomes the blank row, so there is a row under the titles even without
  // alarms.
  if (rows.empty()) rows.emplace_back();
  grid.SetRowCount(1 + rows.size());
  for (int row = 1; const QStringList& cells : rows) grid.SetRowTexts(row++, cells);
  grid.update();
}

}  // namespace vexa
