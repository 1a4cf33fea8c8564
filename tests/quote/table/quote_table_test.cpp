/*
 * Checks the quote table on a test page: what it repaints and when, its colors and column widths,
 * and the order and place it comes back with. Quote notices mark rows, the end of a batch repaints
 * them, and the ticks of a timer let the marks run out. Grid row 0 holds the titles, so in the
 * unsorted blocks that start with contract 0, contract n stands in row n + 1. After the page has
 * shown something else, tests take the table anew from what Run returns.
 */
#include <gmock/gmock.h>

#include <QTimer>

#include "core/process_values.h"
#include "core/settings/frame_options.h"
#include "core/settings/theme.h"
#include "platform/os/files/profile_files.h"
#include "quote/columns/table_defs.h"
#include "support/platform/waiting.h"
#include "support/quote/table_page.h"
#include "support/quote/table_user.h"
#include "support/ui/user.h"

namespace vexa {
namespace {

using enum ColumnId;

class QuoteTable : public testing::Test, public TablePage {
 protected:
  // The test moves the table's clock.
  TReport& ShowStill(int rows) {
    TReport& table = Show({MakeBlock("甲", 0, rows)});
    // With the timer stopped, marks age only when a test calls Tick, however slowly the test runs.
    table.findChild<QTimer*>("Timer1")->stop();
    return table;
  }

  // Emits the signal of the stopped timer, so the table runs the same handler as for a real tick.
  static void Tick(TReport& table, int ticks) {
    for (int i = 0; i < ticks; ++i) {
      QMetaObject::invokeMethod(table.findChild<QTimer*>("Timer1"), "timeout");
    }
  }

  void SendQuote(int contract, QuoteChanges changes) {
    page().NotifyViews(
        {.code = NoticeCode::kQuoteChanged, .stock = Contract(contract), .changes = changes});
  }

  // The grid rows that are painted until things have settled.
  static std::set<int> PaintedRows(TReport& table) {
    std::set<int> rows;
    // The connection ends with this object. Without it, a later paint would call the lambda after
    // its set of rows is gone.
    const QObject listener;
    QObject::connect(&table.grid(), &TDrawGrid::OnDrawCell, &listener,
                     [&](Canvas&, int, int row) { rows.insert(row); });
    DrainEvents();
    return rows;
  }
};

TEST_F(QuoteTable, RepaintsOnlyChangedRowsAndOnlyWhenTheBatchEnds) {
  TReport& table = ShowStill(200);
  // Uses up the paints that come from showing the table, so that the next call sees only what the
  // quotes cause.
  PaintedRows(table);
  SendQuote(2, QuoteChange::kLast);
  // No change is named here, yet the row is repainted with the batch; it just has nothing to
  // flash.
  SendQuote(6, {});
  SendQuote(150, QuoteChange::kLast);
  EXPECT_THAT(PaintedRows(table), testing::IsEmpty());

  page().NotifyViews({.code = NoticeCode::kBatchEnd});
  // Contracts 2 and 6 are in rows 3 and 7. Contract 150 is out of sight, so it paints nothing, and
  // its mark must not wait to flash when it is scrolled into view later.
  EXPECT_THAT(PaintedRows(table), testing::ElementsAre(3, 7));
  EXPECT_FALSE(table.rows().FreshChanges(6));
  EXPECT_FALSE(table.rows().FreshChanges(150));
}

TEST_F(QuoteTable, ANewDayWipesYesterdaysPricesOffTheScreen) {
  TReport& table = ShowStill(3);
  PaintedRows(table);
  table.OnMarketReset(kSampleShfe);
  // The titles and all three rows: the whole grid is painted again.
  EXPECT_THAT(PaintedRows(table), testing::ElementsAre(0, 1, 2, 3));
}

TEST_F(QuoteTable, AFlashLastsSixteenTicksAndOnlyTheTimerEndsIt) {
  TReport& table = ShowStill(20);
  const Color flash = ThemeColors[ThemeColor::kFlashBackground];
  SendQuote(2, QuoteChange::kLast);
  page().NotifyViews({.code = NoticeCode::kBatchEnd});
  // One tick before the end the cell still flashes, and only in the column that changed.
  Tick(table, 15);
  EXPECT_EQ(CellBackground(table, kLast, 3), flash);
  EXPECT_NE(CellBackground(table, kLastVolume, 3), flash);
  // Clears what is still to be painted, so that the row found below is painted because its flash
  // ended.
  PaintedRows(table);

  // A repaint of part of the row, between the tick and its check, must not use the mark up.
  table.rows().AdvanceTick();
  table.grid().repaint(CellRectOf(table, kVolume, 3));
  // The partial repaint came after the clock had moved on. If it had used up the mark, the timer
  // would find nothing to end and the cell of the last price would keep its flash.
  Tick(table, 1);
  EXPECT_THAT(PaintedRows(table), testing::ElementsAre(3));
  EXPECT_NE(CellBackground(table, kLast, 3), flash);
}

TEST(ReportRows, AMarkAgesAcrossTheWrapOfTheClock) {
  ReportRows rows;
  rows.items().resize(1);
  // Brings the clock close to its wrap, so that the mark is set before it and runs out after it.
  // Expire must be true at age 16 and at no earlier one.
  for (int tick = 0; tick < 64995; ++tick) rows.AdvanceTick();
  rows.Mark(0, QuoteChange::kVolume);
  for (int age = 0; age <= 16; ++age, rows.AdvanceTick()) {
    EXPECT_EQ(rows.Expire(0), age == 16) << age;
  }
}

TEST_F(QuoteTable, RowsTakeTheirBackgroundsFromTheThemeAndTheSettings) {
  TReport& table = ShowStill(20);
  table.grid().SetRow(2);
  const auto background = [&](ColumnId id, int row) { return CellBackground(table, id, row); };
  EXPECT_EQ(background(kLast, 0), ThemeColors[ThemeColor::kHeaderBackground]);
  EXPECT_EQ(background(kLast, 3), ThemeColors[ThemeColor::kTableBackground]);
  EXPECT_EQ(background(kLast, 2), ThemeColors[ThemeColor::kSelectedRowBackground]);
  EXPECT_EQ(background(kName, 2), ThemeColors[ThemeColor::kEvenRowBackground]) << "a fixed column";

  // With a frame, the selected row keeps the ordinary background and shows yellow along its upper
  // edge instead.
  SetUi("SelectedRowParam", kSelectedRowFramed | kLimitsMarked);
  FrameOptions::Current().quote_grid_lines = true;
  QuoteRecord& quote = *GetQuoteRecord(Contract(4));
  // A price at its lower limit gets the falling color as its background, in row 5 for contract 4.
  quote.last = quote.limit_down;
  // The settings changed above reach the open table through this call.
  table.ReloadViewOptions();
  const Rect selected = CellRectOf(table, kLast, 2);
  const Rect at_limit = CellRectOf(table, kLast, 5);
  EXPECT_EQ(background(kLast, 2), ThemeColors[ThemeColor::kTableBackground]);
  EXPECT_EQ(ColorAt(table.grid(), selected.left + 5, selected.top), Rgb(255, 255, 0));
  EXPECT_EQ(background(kLast, 5), ThemeColors[ThemeColor::kFalling]);
  EXPECT_EQ(ColorAt(table.grid(), at_limit.right - 1, at_limit.top + 5),
            ThemeColors[ThemeColor::kGridLine]);
}

TEST_F(QuoteTable, ColumnsAreAsWideAsTheirDigitsOrTheirTitles) {
  SetUi("BSZoom2", 6);
  TReport& table = ShowStill(5);
  // Each column takes the wider of its digits and its title. Nine digits of a name make 5 full
  // characters, and one digit of kPrevSettlement gives way to a title of 3. The id 500 is no known
  // column, and 99 fixed columns come out as 4.
  const TableDef def{{{kName, 9}, {kBid, 8}, {kLast, 8}, {kPrevSettlement, 1}, {ColumnId{500}, 4}},
                     99};
  // Both layouts get the definition, because the table goes from one to the other when a user's
  // block is added below.
  TableDefOf(TableLayout::kFutures) = TableDefOf(TableLayout::kMixed) = def;
  table.ReloadBlock();
  const TableStyle style = TableStyle::ForFontStep(1);
  const TableGrid& grid = table.grid();
  EXPECT_EQ(grid.ColWidth(0), 5 * style.name_font.Width(u"字") + 6);
  EXPECT_EQ(grid.ColWidth(1), 8 * style.enlarged_font.Width("8") + 6);
  EXPECT_EQ(grid.ColWidth(2), 8 * style.cell_font.Width("8") + 6);
  EXPECT_EQ(grid.ColWidth(3), 3 * style.title_font.Width(u"字") + 6);
  EXPECT_EQ(grid.FixedCols(), 4);

  table.AddBlockTab(MakeBlock("自选", 0, 3, BlockKind::kUser));
  EXPECT_EQ(grid.ColWidth(3), 6 * style.title_font.Width(u"字") + 6) << "room for 昨收/昨结";

  TableDefOf(TableLayout::kMixed) = {};
  table.ReloadBlock();
  // The title row and the three rows of the block are still there.
  EXPECT_EQ(PaintedRows(table).size(), 4u) << "a layout without columns paints bare rows";
}

TEST_F(QuoteTable, FontZoomStopsAtItsEndsAndKeepsTheSortColumn) {
  TReport& table = ShowStill(50);
  table.SetSortOrder(kVolume, true);
  const int smallest = table.grid().DefaultRowHeight();
  // The table opens in its smallest font, so a step down must change nothing.
  table.Notify({.code = NoticeCode::kFontZoom, .zoom_step = -1});
  EXPECT_EQ(table.grid().DefaultRowHeight(), smallest);
  // More steps than there are sizes; the font has to stop at 10.
  for (int i = 0; i < 12; ++i) table.Notify({.code = NoticeCode::kFontZoom, .zoom_step = +1});
  EXPECT_EQ(table.attr().font_step, 10);
  EXPECT_GE(table.grid().DefaultRowHeight(), smallest + 9);
  EXPECT_EQ(table.sort_column(), kVolume);
}

TEST_F(QuoteTable, HiddenCodesGoByWholeEntriesAndSpareUserBlocks) {
  const BlockId own = MakeBlock("自选", 0, 10, BlockKind::kUser);
  // The same codes are hidden for both blocks, so only the kind of block can make the difference.
  for (const Gbk& identity : {Gbk("甲"), Gbk(Blocks().FindBlockById(own)->identity)}) {
    ASSERT_TRUE(
        WriteProfileString(UserFolder() / "HideCode.ini", "Hide", identity, "100003,00005,100101"));
  }
  TReport& table = ShowStill(10);
  // Two of the three entries match a whole code. 00005 is merely a part of one and must hide
  // nothing, or fewer than 8 rows would remain.
  EXPECT_EQ(table.rows().count(), 8);
  EXPECT_EQ(table.rows().Stock(1), Contract(2));
  table.AddBlockTab(own);
  EXPECT_EQ(table.rows().count(), 10);
}

TEST_F(QuoteTable, OpensAThirdOfAPageAboveItsInstrumentOrWhereItWasLeft) {
  TReport& table = Show({MakeBlock("甲", 0, 10), MakeBlock("乙", 0, 500)}, Contract(199));
  const int page_rows = table.grid().VisibleRowCount();
  // The contract is only in the second block, in its row 200, so the table has to open on that
  // block.
  EXPECT_EQ(table.grid().Row(), 200);
  EXPECT_EQ(table.grid().TopRow(), 200 - page_rows / 3);

  table.grid().SetTopRow(185);
  page().Run(Msg::kShowNews);
  const auto& again = static_cast<TReport&>(page().Run(Msg::kGoBack));
  EXPECT_EQ(again.attr().stock, Contract(199));
  // What is kept is the distance between the top row and the chosen one, 15 rows here.
  EXPECT_EQ(again.grid().TopRow() - again.grid().Row(), 185 - 200);
}

TEST_F(QuoteTable, ComesBackInTheOrderAndAtThePlaceWhereItWasLeft) {
  TReport* table = &Show({MakeBlock("甲", 0, 500)});
  const auto place = [&] {
    const TableGrid& grid = table->grid();
    return std::tuple(table->sort_column(), table->descending(), table->attr().stock, grid.Row(),
                      grid.TopRow(), grid.LeftCol());
  };
  for (const bool descending : {true, false}) {
    // The first double click on a title sorts in descending order, the second in ascending order.
    DoubleClickTitle(*table, kName);
    for (int i = 0; i < 3; ++i) PressKey(Qt::Key_Down);
    table->grid().SetLeftCol(4);
    const auto left = place();
    // Three steps down from row 1 lead to row 4. That is contract 496 when 499 comes first, and
    // contract 3 when 0 does.
    EXPECT_EQ(left, std::tuple(kName, descending, Contract(descending ? 496 : 3), 4, 1, 4));
    for (const Msg other : {Msg::kShowNews, Msg::kShowKLineChart}) {
      page().Run(other);
      table = &static_cast<TReport&>(page().Run(Msg::kGoBack));
      EXPECT_EQ(place(), left);
    }
  }

  // Sorting shows the top of the new order while the chosen contract stays 250. Coming back must
  // restore both, even if the chosen row is then out of sight.
  table->LocateStock(Contract(250));
  DoubleClickTitle(*table, kCode);
  page().Run(Msg::kShowNews);
  table = &static_cast<TReport&>(page().Run(Msg::kGoBack));
  EXPECT_EQ(table->attr().stock, Contract(250));
  EXPECT_EQ(table->grid().TopRow(), 1) << "the top of an order, whatever row was chosen before";
}

TEST_F(QuoteTable, AnotherNumberOfFixedColumnsScrollsNothing) {
  TReport& table = ShowStill(5);
  const TableGrid& grid = table.grid();
  // Tries more fixed columns and then fewer. The first scrolling column has to follow directly
  // after the fixed ones, or some would be skipped or hidden.
  for (const int fixed : {5, 2}) {
    TableDefOf(TableLayout::kFutures).fixed_columns = fixed;
    table.ReloadBlock();
    EXPECT_EQ(std::pair(grid.FixedCols(), grid.LeftCol()), std::pair(fixed, fixed));
  }
}

TEST_F(QuoteTable, ComesBackWithTheRowsThatShowedWhereverTheChosenOneIs) {
  TReport* table = &Show({MakeBlock("甲", 0, 500)});
  const auto place = [&] { return std::pair(table->grid().Row(), table->grid().TopRow()); };
  // The distance from the top row to the last one that fits on the page.
  const int last = table->grid().PageRows() - 1;
  // The chosen row is in the middle, at the top or at the bottom of what shows, or far outside it,
  // as row 7 is with row 300 on top.
  const struct {
    int row;
    int top;
  } places[] = {{52, 50}, {50, 50}, {50 + last, 50}, {2, 1}, {1 + last, 1}, {7, 300}};
  for (const auto& [row, top] : places) {
    table->LocateStock(Contract(row - 1));
    table->grid().SetTopRow(top);
    // Makes sure that the place was reached before the table is left, as the comparison afterwards
    // would mean nothing otherwise.
    ASSERT_EQ(place(), std::pair(row, top));
    page().Run(Msg::kShowKLineChart);
    table = &static_cast<TReport&>(page().Run(Msg::kGoBack));
    EXPECT_EQ(place(), std::pair(row, top));
  }

  // With less room in between, such as while the trade window shows.
  const int height = page().window().height();
  const auto resize = [&](int to) {
    page().window().resize(page().window().width(), to);
    DrainEvents();
  };
  table->LocateStock(Contract(last));
  table->grid().SetTopRow(1);
  page().Run(Msg::kShowKLineChart);
  resize(height / 2);
  table = &static_cast<TReport&>(page().Run(Msg::kGoBack));
  // In half the height the chosen row would be below the edge with row 1 on top, so the table has
  // to scroll to show it.
  EXPECT_FALSE(table->grid().RowRect(1 + last).IsEmpty());
  table->ShowSortedRows(false);
  resize(height);
  // That scroll was forced by the lack of room and must not replace the remembered place, even
  // after the rows were shown again in between.
  EXPECT_EQ(place(), std::pair(1 + last, 1));
}

TEST_F(QuoteTable, TheChosenRowShowsInAnyFontAndTheTableGoesBackWithTheOldOne) {
  TReport& table = Show({MakeBlock("甲", 0, 500)});
  const TableGrid& grid = table.grid();
  // The last row that fits, so any larger font pushes it over the lower edge unless the table
  // scrolls.
  table.LocateStock(Contract(grid.PageRows() - 1));
  const auto zoom = [&](int step) {
    table.Notify({.code = NoticeCode::kFontZoom, .zoom_step = step});
  };
  for (int i = 0; i < 3; ++i) zoom(+1);
  EXPECT_GT(grid.TopRow(), 1);
  EXPECT_LE(grid.RowRect(grid.Row()).bottom, grid.height());
  for (int i = 0; i < 3; ++i) zoom(-1);
  EXPECT_EQ(grid.TopRow(), 1);
}

TEST_F(QuoteTable, AsksForTheRowsThatShow) {
  TReport& table = ShowStill(200);
  table.grid().SetTopRow(51);
  std::set<STKMS> stocks;
  table.CollectStocks(stocks);
  const int last_row = table.grid().MouseToCell({0, table.grid().height() - 1}).row;
  ASSERT_FALSE(stocks.empty());
  // Row 51 is on top, and it holds contract 50.
  EXPECT_EQ(stocks.begin()->index, 50);
  // The contract in the lowest visible row has the index last_row - 1. Asking for one row beyond
  // it is accepted too.
  EXPECT_THAT(stocks.rbegin()->index, testing::AnyOf(last_row - 1, last_row));
}

}  // namespace
}  // namespace vexa
