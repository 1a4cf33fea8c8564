// From the column layout that a block asks for to the columns of a quote table and their widths.
#pragma once

#include <algorithm>

#include "quote/columns/table_defs.h"
#include "views/records/view_attr.h"

namespace vexa {

class TableGrid;
struct TableStyle;

// Room for its digits, and for its title with the sort arrow.
int ColumnPixels(const TableColumn& column, WidthTitles titles, const TableStyle& style);
// The least width, in whole digits, that gives the column so many pixels.
int DigitsFor(int pixels, TableColumn column, WidthTitles titles, const TableStyle& style);

template <typename Column>
void MoveTableColumn(std::vector<Column>& columns, int from, int to) {
  if (std::max(from, to) >= std::ssize(columns)) return;
  const Column moved = columns[from];
  columns.erase(columns.begin() + from);
  columns.insert(columns.begin() + to, moved);
}

// Sets the grid's columns and those of `attr`, but not its sort column. Does nothing for a block of
// a market that is not loaded.
void ApplyColumnLayout(const BLOCK& block, const TableStyle& style, VIEW_ATTR_15& attr,
                       TableGrid& grid);

// The user has dragged a column: every table with that layout is to show it there.
void MoveLayoutColumn(const BLOCK& block, VIEW_ATTR_15& attr, int from, int to);
// He has made it so many pixels wide.
void SizeLayoutColumn(const BLOCK& block, ColumnId id, int pixels, const TableStyle& style);

}  // namespace vexa
