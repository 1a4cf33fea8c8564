/*
 * Drives the quote table as a user would, with keys, clicks, drags, the wheel and the bars, and
 * checks which contract is chosen, which row shows first and how columns and subscriptions follow.
 * Grid row 0 holds the titles, so contract n of a block that starts at contract 0 stands in row n
 * + 1 until the order changes. Two things can part and are therefore read separately: the grid's
 * row and top row, and the stock in the table's attributes. Some effects come through the event
 * queue, so events are drained or waited for before those are read.
 */
#include "quote/table/report_input.h"

#include <gmock/gmock.h>

#include <QTest>

#include "core/settings/frame_options.h"
#include "marketdata/codes/virtual_contracts.h"
#include "quote/columns/table_defs.h"
#include "support/gui/input.h"
#include "support/gui/modal_script.h"
#include "support/platform/waiting.h"
#include "support/quote/table_page.h"
#include "support/quote/table_user.h"
#include "support/ui/user.h"
#include "ui/controls/scroll_bar.h"
#include "ui/window/time_to_see.h"
#include "views/view_settings.h"

namespace vexa {
namespace {

class TableInput : public testing::Test, public TablePage {
 protected:
  TReport& ShowRows(int rows) { return Show({MakeBlock("甲", 0, rows)}); }

  // A column's title onto another's.
  static void Drag(TReport& table, ColumnId id, ColumnId to) {
    DragMouse(table.grid(), CellRectOf(table, id, 0).Center(), CellRectOf(table, to, 0).Center());
  }
  // Returns its new width.
  static int Widen(TReport& table, ColumnId id, int pixels) {
    // The grip is the right edge of the title. The cell is measured again after the drag, since
    // the width reached need not be the old width plus the pixels dragged.
    const Rect title = CellRectOf(table, id, 0);
    const QPoint edge(title.right, title.Center().y());
    DragMouse(table.grid(), edge, edge + QPoint(pixels, 0));
    return CellRectOf(table, id, 0).Width();
  }

  // How many the action and what follows from it ask for.
  int RefreshesOf(const std::function<void()>& action) {
    // Refreshes still pending from the setup are let through before the count is cleared; the
    // second drain collects those that the action has only queued.
    DrainEvents();
    page().subscription_refreshes = 0;
    action();
    DrainEvents();
    return page().subscription_refreshes;
  }

  // Another table of the same block.
  TReport& ShowBeside(TReport& first) {
    // Split makes room for a second view, and the last view of the window is then replaced by a
    // table with the first one's attributes, so both start with the same layout and block.
    page().window().Split(first, Side::kRight);
    auto& second = dynamic_cast<TReport&>(
        page().window().ReplaceView(*page().window().views().back(), first.attr()));
    DrainEvents();
    EXPECT_TRUE(second.ShowBlock(first.attr().current_block));
    return second;
  }
};

TEST_F(TableInput, RowsAndPagesWrapAndTheOrderPanelsFollow) {
  TReport& table = ShowRows(100);
  const TableGrid& grid = table.grid();
  STKPTR chosen;
  QObject::connect(&page().window(), &TMultiViewMain::InstrumentChosen, &table,
                   [&](STKPTR stock) { chosen = stock; });
  const int page_rows = grid.VisibleRowCount();
  // The 101 grid rows include the titles. With 20 rows to a page the last page starts at 81 and
  // shows rows 81 to 100.
  const int last_top = 101 - page_rows;
  // Steps build on each other, starting from row 1. Up wraps to row 100 and Down wraps back. Page
  // Down moves the row and the top by one page, so with 20 rows to a page (2, 1) becomes (22, 21).
  // Page Up from the first page wraps to the last and keeps the place within the page: second row
  // there, second row here.
  const struct {
    Qt::Key key;
    int row;
    int top;
  } steps[] = {
      {Qt::Key_Up, 100, last_top}, {Qt::Key_Down, 1, 1},
      {Qt::Key_Down, 2, 1},        {Qt::Key_PageDown, 2 + page_rows, 1 + page_rows},
      {Qt::Key_PageUp, 2, 1},      {Qt::Key_PageUp, last_top + 1, last_top},
      {Qt::Key_PageDown, 2, 1},
  };
  for (const auto& [key, row, top] : steps) {
    PressKey(key);
    EXPECT_EQ(std::pair(grid.Row(), grid.TopRow()), std::pair(row, top)) << key;
    EXPECT_EQ(chosen, Contract(row - 1));
  }
}

TEST_F(TableInput, TheTallerRowGoesWithTheSelectionAndShowsInFull) {
  SetUi("BSZoom2", 20);
  TableGrid& grid = ShowRows(100).grid();
  // The key is pressed in the loop's step, so the counter and the selection move together. The
  // press after row 100 wraps, but nothing is checked after it.
  for (int row = 1; row <= 100; ++row, PressKey(Qt::Key_Down)) {
    ASSERT_GT(grid.RowRect(row).Height(), grid.DefaultRowHeight());
    // A taller row at the lower edge needs more room than the default row it replaces, so the
    // table has to scroll further for its bottom to fit.
    ASSERT_LE(grid.RowRect(row).bottom, grid.height()) << row;
    // The row just left must have shrunk again. For row 1 this looks at the title row, which has
    // the default height too.
    ASSERT_EQ(grid.RowHeight(row - 1), grid.DefaultRowHeight());
  }
}

TEST_F(TableInput, TheChosenRowStaysInSightWhileTheTableIsLowerAndGoesBackToItsPlace) {
  SetUi("BSZoom2", 20);
  TableGrid& grid = ShowRows(100).grid();
  const auto resize = [&](int height) {
    page().window().resize(1000, height);
    DrainEvents();
  };
  grid.SetTopRow(11);
  // This is the last row in sight: with top row 11 and 20 visible rows it is row 30, the first to
  // be cut off when the window gets lower.
  Click(grid, grid.RowRect(10 + grid.VisibleRowCount()).Center());
  const int row = grid.Row();
  const int top = grid.TopRow();
  // The heights go down and then partly up again, so the row has to be kept in sight in both
  // directions before the full height returns.
  for (const int height : {300, 250, 400}) {
    resize(height);
    EXPECT_LE(grid.RowRect(row).bottom, grid.height()) << height;
    EXPECT_FALSE(grid.RowRect(row).IsEmpty()) << height;
  }
  // At this height the row fits at its former place, so the scrolling done to keep it in sight is
  // taken back.
  resize(600);
  EXPECT_EQ(grid.TopRow(), top);

  // A scroll by the user ends the hold on the chosen row. Row 50 must stay on top although the
  // chosen row lies above it, even when the window shrinks.
  grid.SetTopRow(50);
  resize(250);
  EXPECT_EQ(grid.TopRow(), 50) << "the user has scrolled away from it";
}

TEST_F(TableInput, PagingByVarietyGoesFromMainContractToMainContract) {
  SetUi("Property", kPageByVarietyProperty);
  // Open interest marks the main contracts here. The larger volumes go to other contracts, so a
  // choice by volume alone would land on 4, 9 or 99 and fail the steps below.
  for (const int main : {3, 6, 97}) GetQuoteRecord(Contract(main))->open_interest += 1;
  for (const int continuous : {4, 9, 99}) GetQuoteRecord(Contract(continuous))->volume += 1000;
  TReport& table = ShowRows(100);
  // From contract 0 the first Page Down passes 3 and lands on 6. Page Up then goes back to 3 and
  // wraps to 97, and Page Down wraps from 97 to 3.
  const std::pair<Qt::Key, int> steps[] = {
      {Qt::Key_PageDown, 6}, {Qt::Key_PageUp, 3}, {Qt::Key_PageUp, 97}, {Qt::Key_PageDown, 3}};
  for (const auto& [key, contract] : steps) {
    PressKey(key);
    EXPECT_EQ(table.attr().stock, Contract(contract));
    EXPECT_FALSE(table.grid().RowRect(contract + 1).IsEmpty());
  }

  // In a table sorted by volume the varieties no longer lie together, so Page Down turns a plain
  // page: with 20 visible rows the top goes from 1 to 21.
  table.SetSortOrder(ColumnId::kVolume, true);
  PressKey(Qt::Key_PageDown);
  EXPECT_EQ(table.grid().TopRow(), 1 + table.grid().VisibleRowCount());
}

TEST_F(TableInput, AVarietysMainContractIsFoundBeforeItsQuotesHaveCome) {
  SetUi("Property", kPageByVarietyProperty);
  WriteText("../cfg/vmap4clnt.ini", "[SHFE]\r\n100220=0,100205\r\n");
  // The maps are built from the file just written, so the order of these two lines matters.
  BuildVirtualContractMaps();
  // With the records of contracts 10 to 14 blank, open interest can't tell which is the main one.
  // The small volume given to contract 10 must not make it win over 12.
  for (int contract = 10; contract < 15; ++contract) *GetQuoteRecord(Contract(contract)) = {};
  GetQuoteRecord(Contract(10))->volume = 5;  // That row was in sight.
  TReport& table = ShowRows(100);
  // The variety is entered from both sides, by Page Down from contract 9 and by Page Up from 15.
  // Both must stop at 12 in its middle, not at the nearest row.
  for (const int before : {9, 15}) {
    table.LocateStock(Contract(before));
    PressKey(before < 10 ? Qt::Key_PageDown : Qt::Key_PageUp);
    EXPECT_EQ(table.attr().stock, Contract(12)) << before;
  }
}

TEST_F(TableInput, AGestureRefreshesTheSubscriptionsOnce) {
  TReport& table = ShowRows(500);
  TableGrid& grid = table.grid();
  EXPECT_EQ(RefreshesOf([&] {
              // Presses without a release between them stand for a key held down. The four pages
              // and the final release together may ask for one refresh.
              for (int i = 0; i < 4; ++i) QTest::keyPress(&grid, Qt::Key_PageDown);
              QTest::keyRelease(&grid, Qt::Key_PageDown);
            }),
            1);

  // The drag has to start from the top again, or the bar would have little way left to go.
  grid.SetTopRow(1);
  auto& bar = *table.findChild<TScrollBar*>("ScrollBar2");
  EXPECT_EQ(RefreshesOf([&] {
              PressMouse(bar, QPoint(8, 24));
              // The thumb is moved in steps of 40 pixels and then to the last pixel, so many
              // scroll positions are passed while the button is down, yet one refresh is expected.
              for (int y = 100; y <= bar.height(); y += 40) MoveMouse(bar, QPoint(8, y));
              MoveMouse(bar, QPoint(8, bar.height() - 1));
              ReleaseMouse(bar, QPoint(8, bar.height() - 1));
            }),
            1);
  // Top row plus visible rows equals the row count exactly when the last row is the last one
  // shown.
  EXPECT_EQ(grid.TopRow() + grid.VisibleRowCount(), grid.RowCount());
  EXPECT_EQ(bar.value(), bar.maximum());

  page().subscription_refreshes = 0;
  for (int turns = 0; turns < 2; ++turns) TurnWheel(grid, 4800);
  // The refresh after the wheel isn't counted through RefreshesOf but waited for, as draining the
  // events may be too early for it.
  ASSERT_TRUE(WaitUntil([&] { return page().subscription_refreshes > 0; }));
  EXPECT_EQ(page().subscription_refreshes, 1);
}

TEST_F(TableInput, TheWheelStopsAtTheEndsWhereTheKeysGoRound) {
  TableGrid& grid = ShowRows(50).grid();
  grid.SetRow(2);
  // A wheel notch is 120 units, so 600 is five notches, more than the one row left above. The
  // selection stops at row 1 where the Up key would wrap.
  TurnWheel(grid, 600);
  EXPECT_EQ(grid.Row(), 1);
  grid.SetRow(49);
  TurnWheel(grid, -600);
  EXPECT_EQ(grid.Row(), 50);
}

TEST_F(TableInput, TheWheelOnlyScrollsWhileTheChosenRowIsOutOfSight) {
  TableGrid& grid = ShowRows(50).grid();
  grid.SetRow(1);
  grid.SetTopRow(10);
  // One notch scrolls by one row, from 10 to 11. Row 1 stays chosen because moving the selection
  // would pull the table back to it.
  TurnWheel(grid, -120);
  EXPECT_EQ(std::pair(grid.Row(), grid.TopRow()), std::pair(1, 11));
}

TEST_F(TableInput, BarsShowOnlyWhenNeededAndGapsClose) {
  TReport& table = ShowRows(40);
  TableGrid& grid = table.grid();
  auto& across = *table.findChild<TScrollBar*>("ScrollBar1");
  const auto& down = *table.findChild<TScrollBar*>("ScrollBar2");
  // One step for each column is more than the bar can need, so it surely ends at the far right.
  for (int i = 0; i < grid.ColCount(); ++i) across.triggerAction(QScrollBar::SliderSingleStepAdd);
  EXPECT_EQ(grid.LeftCol() + grid.VisibleColCount(), grid.ColCount());
  EXPECT_EQ(across.value(), across.maximum());
  // Up from row 1 wraps to the last row, which scrolls the table down as well. Both offsets are
  // now away from their start, so the check after the resize means something.
  PressKey(Qt::Key_Up);
  EXPECT_TRUE(across.isVisible() && down.isVisible());
  EXPECT_GT(grid.LeftCol(), grid.FixedCols());

  page().window().resize(3000, 1200);
  ASSERT_TRUE(WaitUntil([&] { return !across.isVisible() && !down.isVisible(); }));
  // With room for everything, keeping the old offsets would leave a gap at the right and the
  // bottom. The first scrolling column and row 1 must be back at the edge.
  EXPECT_EQ(std::pair(grid.LeftCol(), grid.TopRow()), std::pair(grid.FixedCols(), 1));
}

TEST_F(TableInput, ThePageTimerEndsOnTheLastRowByGoingToTheFirst) {
  TReport& table = ShowRows(100);
  const ViewNotice pulse{.code = NoticeCode::kTimer, .pulse = TimerPulse::kTurnPage};
  table.Notify(pulse);
  EXPECT_EQ(table.grid().Row(), 1 + table.grid().VisibleRowCount());
  // Contract 99 stands in the last row, so the next pulse has no page to turn to and goes to
  // contract 0, with a single refresh.
  table.LocateStock(Contract(99));
  EXPECT_EQ(RefreshesOf([&] { table.Notify(pulse); }), 1);
  EXPECT_EQ(table.attr().stock, Contract(0));
}

TEST_F(TableInput, ANewOrderLeavesTheTableWhereTheUserHasScrolledIt) {
  TReport& table = ShowRows(100);
  TableGrid& grid = table.grid();
  table.ShowSortedRows(false);
  // Contract 0 is still chosen but out of sight above row 50. Sorting again must neither bring it
  // back into view nor choose another.
  grid.SetTopRow(50);
  table.ShowSortedRows(false);
  EXPECT_EQ(std::pair(grid.TopRow(), table.attr().stock), std::pair(50, Contract(0)));

  Click(grid, grid.RowRect(52).Center());
  // Contract 51 goes from index 51 to 99 - 51 = 48, which is row 49, just above the top row. As it
  // was in sight before, the table has to follow it.
  std::ranges::reverse(table.rows().items());
  table.ShowSortedRows(false);
  EXPECT_EQ(table.attr().stock, Contract(51));
  EXPECT_FALSE(grid.RowRect(grid.Row()).IsEmpty());

  const int top = grid.TopRow();
  // The last item comes to the front and the others move down by one. The chosen contract goes
  // from row 49 to 50, still in sight, so nothing may scroll.
  std::ranges::rotate(table.rows().items(), table.rows().items().end() - 1);
  table.ShowSortedRows(false);
  EXPECT_EQ(grid.TopRow(), top) << "the chosen row still shows";
}

TEST_F(TableInput, ARankingStaysAtItsTopUntilTheUserChoosesARow) {
  TReport& table = ShowRows(100);
  const TableGrid& grid = table.grid();
  const auto turn_over = [&] {
    std::ranges::reverse(table.rows().items());
    table.ShowSortedRows(false);
  };
  PressKey(Qt::Key_Down);
  // A ranking opened this way is there to show its top. Contract 1, chosen earlier in row 2, drops
  // to row 99 when the order is reversed, and the table does not follow.
  table.ShowSortedRows(true);
  turn_over();
  EXPECT_EQ(std::tuple(grid.TopRow(), grid.Row(), table.attr().stock),
            std::tuple(1, 99, Contract(1)))
      << "the row that was chosen before";

  // A second reversal restores the first order, so the click takes contract 0 in row 1. Now that
  // the user has chosen, the table follows it down to row 100.
  turn_over();
  Click(table.grid(), CellRectOf(table, ColumnId::kLast, 1).Center());
  turn_over();
  EXPECT_FALSE(grid.RowRect(100).IsEmpty());

  // Contract 50 is chosen but the new ranking shows from row 1. The first Down takes row 1 and the
  // second row 2, instead of going on from row 51.
  table.LocateStock(Contract(50));
  table.ShowSortedRows(true);
  for (const int row : {1, 2}) {
    PressKey(Qt::Key_Down);
    EXPECT_EQ(std::pair(grid.TopRow(), grid.Row()), std::pair(1, row)) << "from what shows";
  }
}

TEST_F(TableInput, AClickRightAfterAMoveIsForWhatLayThereBefore) {
  TReport& table = ShowRows(100);
  TableGrid& grid = table.grid();
  const auto turn_over = [&] {
    // The places must be kept before the items are reordered, as later it can't be told what the
    // user saw.
    table.KeepPlaces();
    std::ranges::reverse(table.rows().items());
    table.ShowSortedRows(false);
  };
  turn_over();
  // Row 3 now holds contract 97 but showed contract 2 until just before, so contract 2 is chosen.
  // It has moved to row 98, and the table scrolls there.
  Click(grid, grid.RowRect(3).Center());
  EXPECT_EQ(table.attr().stock, Contract(2));
  EXPECT_FALSE(grid.RowRect(98).IsEmpty()) << "it has gone there";

  grid.SetTopRow(1);
  turn_over();
  // Before this second reversal row 3 showed contract 97. It is now at index 97 and gets erased,
  // so the double click has no contract to open and the table stays active.
  table.rows().items().erase(table.rows().items().begin() + 97);
  table.ShowSortedRows(false);
  DoubleClick(grid, grid.RowRect(3).Center());
  DrainEvents();
  EXPECT_EQ(&page().active(), &table) << "the contract that was meant is no longer listed";

  // Once this time has passed, the kept places no longer count and a click takes what the row
  // holds now.
  QTest::qWait(TimeToSee::kLength.count());
  Click(grid, grid.RowRect(grid.TopRow()).Center());
  EXPECT_EQ(table.attr().stock, table.rows().Stock(grid.TopRow() - 1));
}

TEST_F(TableInput, AClickRightAfterNewNamesTakesNoContractThatHasComeToAFormerPlace) {
  constexpr int kGone = 5;
  const BlockId own = MakeBlock("自选", kGone, 10, BlockKind::kUser);
  // The blocks are reloaded below, and a user block comes back only if it was saved before.
  ASSERT_TRUE(Blocks().SaveUserBlocks());
  TReport& table = Show({own});
  table.KeepPlaces();
  table.BeforeBlocksRebuilt();
  TMarketData& market = *GetMarket(kSampleShfe);
  // The first five instruments are left out, so the others move up by five places. The list is a
  // copy, since ReplaceNames changes the one it is taken from.
  const std::vector<IDS> names(market.instruments().begin() + kGone, market.instruments().end());
  market.ReplaceNames(names);
  Blocks().ReloadAll();
  table.AfterBlocksRebuilt(kSampleShfe);
  ASSERT_EQ(table.rows().count(), 10);

  const STKPTR before = table.attr().stock;
  Click(table.grid(), table.grid().RowRect(3).Center());
  // A place remembered from before the new names would now lead to a different contract, so the
  // click must leave the choice as it was.
  EXPECT_EQ(table.attr().stock, before);
}

TEST_F(TableInput, ADoubleClickOpensAChartThatStepsThroughTheRows) {
  TReport& table = ShowRows(30);
  FrameOptions::Current().trend_chart_first = false;
  DoubleClick(table.grid(), CellRectOf(table, ColumnId::kLast, 5).Center());
  DrainEvents();
  const VIEW_ATTR_15& chart = page().active().attr();
  EXPECT_EQ(chart.type, ViewType::kKLine);
  EXPECT_EQ(chart.stock, Contract(4));
  ASSERT_TRUE(chart.stock_list.items);
  // The chart gets the whole list of the table and the index of the clicked row: row 5 is index 4
  // of 30.
  EXPECT_EQ(std::pair(chart.stock_list.items->size(), chart.stock_list.current),
            std::pair(size_t{30}, 4));
}

TEST_F(TableInput, AnEmptyTableTakesEveryKey) {
  const BlockId own = MakeBlock("自选", 0, 0, BlockKind::kUser);
  // The block offered for choosing is the empty one itself, so if Alt+Z added anything it would
  // show in the last check.
  page().block_to_choose = own;
  TReport& table = Show({own});
  for (const Qt::Key key : {Qt::Key_Up, Qt::Key_PageDown, Qt::Key_PageUp, Qt::Key_Return}) {
    PressKey(key);
  }
  PressKey(Qt::Key_Z, Qt::AltModifier);
  DrainEvents();
  EXPECT_EQ(&page().active(), &table);
  // An empty table keeps one blank row below the titles, so the count is 2 and not 1.
  EXPECT_EQ(table.grid().RowCount(), 2);
  EXPECT_TRUE(table.current_block()->items.empty());
}

TEST_F(TableInput, ADraggedTitleMovesItsColumnInTheSharedLayout) {
  TReport& table = ShowRows(30);
  const int to = GridColumnOf(table, ColumnId::kBid);
  Drag(table, ColumnId::kLast, ColumnId::kBid);
  EXPECT_EQ(table.ColumnAt(to), ColumnId::kLast);
  // The dragged column takes the target's place and the target closes up to the left, as the drag
  // went to the right.
  EXPECT_EQ(table.ColumnAt(to - 1), ColumnId::kBid);
  EXPECT_EQ(TableDefOf(TableLayout::kFutures).columns[to].id, ColumnId::kLast);
}

TEST_F(TableInput, TheNextTabKeepsDraggedWidthsButNotTheOrder) {
  const std::vector<BlockId> tabs{MakeBlock("甲", 0, 30), MakeBlock("乙", 30, 30)};
  page().window().resize(3000, 600);
  TReport& table = Show(tabs);
  // The second is no wider than its title needs.
  const ColumnId ids[] = {ColumnId::kLast, ColumnId::kFastChange};
  std::vector<int> widths;
  for (const ColumnId id : ids) widths.push_back(Widen(table, id, 50));
  table.SetSortOrder(ColumnId::kCode, false);

  table.ShowBlock(tabs[1]);
  for (size_t i = 0; i < std::size(ids); ++i) {
    // Columns are compared with a tolerance of 10 pixels, because a width may be adjusted a little
    // when the tab changes.
    EXPECT_NEAR(table.grid().ColWidth(GridColumnOf(table, ids[i])), widths[i], 10);
  }
  // Contract 30 comes first in the second block's own order, so the sort set on the first tab was
  // not carried over.
  EXPECT_EQ(table.rows().Stock(0), Contract(30));
}

TEST_F(TableInput, TablesThatShareALayoutChangeOnlyTheColumnThatIsDragged) {
  page().window().resize(2000, 600);
  TReport& first = ShowRows(30);
  page().window().Split(first, Side::kRight);
  auto& second = dynamic_cast<TReport&>(
      page().window().ReplaceView(*page().window().views().back(), first.attr()));
  DrainEvents();
  // This is a reference to the live definition, so later comparisons see each change without
  // reading it again.
  std::vector<TableColumn>& shared = TableDefOf(TableLayout::kFutures).columns;
  const auto expect_followed_and_stored = [&] {
    EXPECT_EQ(first.attr().columns, second.attr().columns);
    EXPECT_NEAR(CellRectOf(first, ColumnId::kLast, 0).Width(),
                CellRectOf(second, ColumnId::kLast, 0).Width(), 10);
    const Gbk section = TableDefSection(TableLayout::kFutures);
    // The definition is also read back from storage, which shows that a drag is saved at once and
    // not just passed to the other table.
    EXPECT_EQ(ReadTableDef(section, kQuoteTableDefaults).columns, shared);
  };
  const auto place_of = [&](ColumnId id) {
    return std::ranges::find(shared, id, &TableColumn::id) - shared.begin();
  };

  Drag(first, ColumnId::kCode, ColumnId::kChange);
  Widen(first, ColumnId::kLast, 40);
  expect_followed_and_stored();
  std::vector<TableColumn> expected = shared;
  // A plain click in the second table must not write that table's own widths back into the shared
  // definition.
  Click(second.grid(), CellRectOf(second, ColumnId::kLast, 2).Center());
  EXPECT_EQ(shared, expected);

  Widen(second, ColumnId::kChange, 40);
  EXPECT_GT(shared[place_of(ColumnId::kChange)].width, expected[place_of(ColumnId::kChange)].width);
  // Just the dragged column is updated in the copy, so the comparison fails if widening it touched
  // the width or place of any other.
  expected[place_of(ColumnId::kChange)] = shared[place_of(ColumnId::kChange)];
  EXPECT_EQ(shared, expected);

  const auto place = place_of(ColumnId::kChangePercent);
  Drag(second, ColumnId::kLast, ColumnId::kChangePercent);
  EXPECT_EQ(place_of(ColumnId::kLast), place);
  expect_followed_and_stored();
}

TEST_F(TableInput, ADeletionInAnotherTableLeavesTheRowsThatShow) {
  const BlockId own = MakeBlock("自选", 0, 100, BlockKind::kUser);
  TReport& first = Show({own});
  TReport& second = ShowBeside(first);
  const auto delete_first_row = [&] {
    // Keys go to the active view, so the first table has to be activated before Delete is pressed.
    first.Activate();
    Click(first.grid(), first.grid().RowRect(1).Center());
    PressKey(Qt::Key_Delete);
  };
  second.LocateStock(Contract(50));
  second.SetSortOrder(ColumnId::kName, true);
  // After the double click on the title the rows stand in block order: contract 50 is in row 51
  // while the table shows from row 1.
  DoubleClick(second.grid(), CellRectOf(second, ColumnId::kName, 0).Center());
  ASSERT_EQ(std::pair(second.grid().Row(), second.grid().TopRow()), std::pair(51, 1));
  delete_first_row();
  EXPECT_EQ(std::pair(second.attr().stock, second.grid().TopRow()), std::pair(Contract(50), 1));

  second.LocateStock(Contract(50));
  // This time the table is scrolled by hand. The deletion moves contract 50 up by one row, and the
  // top row must stay at 20 regardless.
  second.grid().SetTopRow(20);
  delete_first_row();
  EXPECT_EQ(std::pair(second.attr().stock, second.grid().TopRow()), std::pair(Contract(50), 20));
}

TEST_F(TableInput, TablesThatShowTheSameBlockFollowADeletionAndADrop) {
  const BlockId own = MakeBlock("自选", 0, 10, BlockKind::kUser);
  TReport& first = Show({own});
  TReport& second = ShowBeside(first);
  first.Activate();
  Click(first.grid(), CellRectOf(first, ColumnId::kName, 3).Center());
  PressKey(Qt::Key_Delete);
  EXPECT_EQ(second.rows().count(), 9);
  // The row is dragged out of one table and dropped into the other, so a table that kept its own
  // copy of the order would differ below.
  ASSERT_TRUE(DropOnRow(second, 1, DragFromRow(first, 4)));
  DrainEvents();
  for (int index = 0; index < 9; ++index) {
    EXPECT_EQ(first.rows().Stock(index), second.rows().Stock(index)) << index;
  }

  const BlockId shipped = MakeBlock("板块", 0, 10);
  // Hiding is tried on a block that is not the user's own. The second table must lose the row as
  // well, leaving 9 of 10.
  for (TReport* table : {&first, &second}) ASSERT_TRUE(table->ShowBlock(shipped));
  ModalScript script;
  script.OnMenu({"隐藏"});
  OpenContextMenu(first.grid());
  EXPECT_EQ(second.rows().count(), 9);
}

}  // namespace
}  // namespace vexa
