/*
 * Turns the shared column layout of a block into grid columns with pixel widths, and writes the
 * user's changes back into it. Layouts keep widths in digits; ColumnPixels and DigitsFor convert
 * between digits and pixels with the fonts of a style. MoveLayoutColumn and SizeLayoutColumn
 * change the layout in place, so a table has the change once it applies that layout again.
 */
#include "quote/table/report_layout.h"

#include <algorithm>

#include "marketdata/market/market_table.h"
#include "quote/columns/columns.h"
#include "quote/grid/table_grid.h"
#include "quote/grid/table_style.h"

namespace vexa {
namespace {

constexpr int kColumnPadding = 6;
// A Chinese character takes the room of two digits, and of two bytes.
constexpr int kDigitsPerCharacter = 2;

// What does not fit shows as asterisks. An amount of futures may have twelve digits.
constexpr int kAmountDigits = 12;

int LeastDigits(ColumnId id, const BLOCK& block) {
  // The row number grows with the block: 1000 instruments need four digits.
  if (id == ColumnId::kRow) return static_cast<int>(std::to_string(block.items.size()).size());
  return id == ColumnId::kAmount ? kAmountDigits : 0;
}

// Rounds up, so five bytes get the room of three characters.
int WholeCharacters(int digits) { return (digits + 1) / kDigitsPerCharacter; }

int CellWidth(const TableColumn& column, const TableStyle& style) {
  const int digits = column.width;
  if (column.id == ColumnId::kName) return WholeCharacters(digits) * style.name_font.Width(u"字");
  return digits * (IsEnlargedColumn(column.id) ? style.enlarged_font : style.cell_font).Width("8");
}

// With room for the sort arrow.
int TitleWidth(QStringView title, const TableStyle& style) {
  // GBK has two bytes for a Chinese character and one for a Latin letter. A title of three Chinese
  // characters has six bytes and gets the width of four characters, the last one for the arrow.
  const int bytes = static_cast<int>(Gbk(title).size());
  return (WholeCharacters(bytes) + 1) * style.title_font.Width(u"字");
}

int PixelsFor(const BLOCK& block, TableColumn column, WidthTitles titles, const TableStyle& style) {
  // The column is a copy, so the width raised for this block does not get into the shared layout.
  column.width = std::max(column.width, LeastDigits(column.id, block));
  return ColumnPixels(column, titles, style);
}

// A table whose market is gone has not followed the shared layout.
int PlaceOf(uint8_t id, const std::vector<TableColumn>& columns) {
  const auto id_of = [](const TableColumn& column) { return ToColumnByte(column.id); };
  // For an id that is not in the layout this is the number of columns, and MoveTableColumn then
  // leaves the layout as it is.
  return static_cast<int>(std::ranges::find(columns, id, id_of) - columns.begin());
}

}  // namespace

int ColumnPixels(const TableColumn& column, WidthTitles titles, const TableStyle& style) {
  const int title_width = TitleWidth(WidthTitle(column.id, titles), style);
  return std::max(CellWidth(column, style), title_width) + kColumnPadding;
}

int DigitsFor(int pixels, TableColumn column, WidthTitles titles, const TableStyle& style) {
  // Tries one digit more at a time. With digits 8 pixels wide and a short title, 50 pixels give
  // six digits: five make 46 with the padding, six make 54. Where the title alone is wide enough,
  // the result is 1.
  column.width = 1;
  while (ColumnPixels(column, titles, style) < pixels) ++column.width;
  return column.width;
}

void ApplyColumnLayout(const BLOCK& block, const TableStyle& style, VIEW_ATTR_15& attr,
                       TableGrid& grid) {
  if (!FindMarketByIndex(block.First().market)) return;
  const LayoutChoice choice = ChooseTableLayout(block);
  const TableDef& def = TableDefOf(choice.layout);
  attr.columns.clear();
  for (const TableColumn& column : def.columns) attr.columns.push_back(ToColumnByte(column.id));
  grid.SetColumns(static_cast<int>(def.columns.size()), def.fixed_columns);
  // Read back from the grid, so that the attributes hold the number it really uses.
  attr.fixed_columns = grid.FixedCols();

  for (int col = 0; const TableColumn& column : def.columns) {
    grid.SetColWidth(col++, PixelsFor(block, column, choice.titles, style));
  }
}

void MoveLayoutColumn(const BLOCK& block, VIEW_ATTR_15& attr, int from, int to) {
  std::vector<TableColumn>& columns = TableDefOf(TableLayoutOfBlock(block)).columns;
  MoveTableColumn(columns, PlaceOf(attr.columns.at(from), columns),
                  PlaceOf(attr.columns.at(to), columns));
  // Moved last, because the lookups above need the ids in their old places.
  MoveTableColumn(attr.columns, from, to);
}

void SizeLayoutColumn(const BLOCK& block, ColumnId id, int pixels, const TableStyle& style) {
  const LayoutChoice choice = ChooseTableLayout(block);
  std::vector<TableColumn>& columns = TableDefOf(choice.layout).columns;
  const auto column = std::ranges::find(columns, id, &TableColumn::id);
  if (column != columns.end()) column->width = DigitsFor(pixels, *column, choice.titles, style);
}

}  // namespace vexa
