// A quote table on the screen, over a store of many futures, without the frame or a server.
//
//   TablePage page;
//   TReport& table = page.Show({page.MakeBlock("甲", 0, 100)});
#pragma once

#include "quote/grid/table_grid.h"
#include "quote/table/quote_table.h"
#include "support/marketdata/test_store.h"
#include "support/views/test_page.h"

namespace vexa {

// The sample markets with the shipped settings, but SHFE lists only these contracts: five to a
// variety, of which the last is the continuous one. All have quotes.
class TablePage {
 public:
  static constexpr int kContractCount = 500;

  explicit TablePage(QSize size = {1000, 600});

  static STKPTR Contract(int index) { return STKPTR::FromIndex(kSampleShfe, index); }
  // Of `count` contracts from the one with index `first`.
  static BlockId MakeBlock(const Gbk& name, int first, int count,
                           BlockKind kind = BlockKind::kMarket);
  // A key of the settings' section "UI".
  static void SetUi(GbkView key, int value);

  // A table with these tabs. The first tab shows, unless only a later one holds `stock`.
  TReport& Show(const std::vector<BlockId>& tabs, STKPTR stock = {});

  TestStore& store() { return store_; }
  TestPage& page() { return page_; }

 private:
  TestStore store_;
  TestPage page_;
};

// -1 when the table has no such column.
int GridColumnOf(const TReport& table, ColumnId id);
// Grid rows count from 1.
Rect CellRectOf(const TReport& table, ColumnId id, int grid_row);
// What the screen shows behind the text of that cell.
Color CellBackground(TReport& table, ColumnId id, int grid_row);

}  // namespace vexa
