// Ranking and editing the quote table, against the simulator and across restarts.
#include <gmock/gmock.h>

#include "marketdata/block/block_group.h"
#include "marketdata/market/lookups.h"
#include "net/info/info_client.h"
#include "quote/columns/column_editor.h"
#include "quote/sorting/report_sorter.h"
#include "support/gui/modal_script.h"
#include "support/platform/waiting.h"
#include "support/quote/table_page.h"
#include "support/quote/table_user.h"
#include "support/shell/ranking_waits.h"
#include "support/shell/terminal.h"
#include "support/sim/stored_quotes.h"
#include "support/ui/user.h"

namespace vexa {
namespace {

using sim_stock::kCopper;
using sim_stock::kRebar;

// Ranks, hides, drags and edits in the quote table while the simulator moves prices and answers
// the ranking requests. A ranking comes back later than it is asked for, so tests either wait for
// a visible result or let the outstanding rankings finish before they look at rows. Timer pulses
// are handed to the views directly, which lets a test decide when the table sorts or refreshes.
// Expected orders are worked out from the simulator's figures, because the terminal itself holds
// quotes only for rows in sight.
class TableSortingJourney : public testing::Test {
 protected:
  void SetUp() override {
    ASSERT_TRUE(terminal_.Start());
    // Starts from a block that has both copper and rebar, the two contracts the tests move about.
    Show("上期所");
  }

  TReport& table() { return dynamic_cast<TReport&>(terminal_.active_view()); }
  // The block is dereferenced without a check, so the name has to be one that exists, spelled in
  // full.
  void Show(const Gbk& name) { ASSERT_TRUE(table().ShowBlock(Blocks().FindBlockByName(name)->id)); }
  void Pulse(TimerPulse pulse) {
    // Stands in for the timer, so that no test has to wait for the real one.
    terminal_.page().NotifyViews({.code = NoticeCode::kTimer, .pulse = pulse});
  }

  void Choose(const QStringList& path, std::function<void(TAdjTitle&)> in_editor = {}) {
    ModalScript script;
    script.OnMenu(path);
    // An empty in_editor means that the menu item opens no editor, and then none is scripted.
    if (in_editor) script.OnDialog<TAdjTitle>(in_editor);
    OpenContextMenu(table().grid());
  }

  void PushChange(const SimStock& stock, double factor) {
    // The factor applies to the reference price: 1.5 is a rise of 50 percent and 0.5 a fall of 50.
    // The cast drops any fraction, so 3001 * 0.5 gives 1500.
    simulator_.PushPrice(stock, static_cast<int32_t>(simulator_.Quote(stock).Reference() * factor));
  }

  bool ComesFirst(const SimStock& stock) {
    // A main contract mirrors it, and ties with it.
    return WaitUntil([&] { return table().rows().Find(StoredStock(stock), 0, 2).has_value(); });
  }

  Terminal terminal_;
  TestSimulator& simulator_ = terminal_.simulator();
};

TEST_F(TableSortingJourney, TheChangeTitleRanksBothWaysAndKeepsUpWithTheMarket) {
  PushChange(kRebar, 1.5);
  PushChange(kCopper, 0.5);
  // Moves the choice off the first row, so that index 0 after the sort shows that the table has
  // put it back there.
  table().grid().SetRow(5);
  DoubleClickTitle(table(), ColumnId::kChangePercent);
  ASSERT_TRUE(ComesFirst(kRebar));
  EXPECT_EQ(table().selected_index(), 0);

  DoubleClickTitle(table(), ColumnId::kChangePercent);
  ASSERT_TRUE(ComesFirst(kCopper));
  EXPECT_EQ(table().selected_index(), 0);
  // Sends copper from the strongest fall to a rise of 50 percent, so in this order it drops
  // towards the end. The index of the chosen row goes with it beyond the first page, yet the view
  // stays at the top.
  PushChange(kCopper, 1.5);
  Pulse(TimerPulse::kSort);
  ASSERT_TRUE(WaitUntil([&] { return table().selected_index() > table().grid().PageRows(); }));
  EXPECT_EQ(table().grid().TopRow(), 1) << "nobody has chosen that row";

  // From here the row is chosen on purpose, in contrast to the choice that the sort made by
  // itself.
  table().LocateStock(StoredStock(kRebar));
  // A fall of 75 percent puts rebar first while falls lead the ranking, and the choice has to
  // travel with it.
  PushChange(kRebar, 0.25);
  Pulse(TimerPulse::kSort);
  ASSERT_TRUE(ComesFirst(kRebar));
  EXPECT_EQ(table().selected_stock(), StoredStock(kRebar));
}

TEST_F(TableSortingJourney, ARankedTableComesBackWithItsChosenRowWhereItWas) {
  DoubleClickTitle(table(), ColumnId::kChangePercent);
  // The rows must be settled before the keys, or a late ranking could move another instrument
  // under the choice.
  AwaitRankingsSoFar();
  for (const Qt::Key key : {Qt::Key_Down, Qt::Key_Down, Qt::Key_Return}) PressKey(key);
  DrainEvents();
  ASSERT_TRUE(IsChart(terminal_.active_view().type()));
  // Taken from the chart, to be compared with the table's choice after the way back.
  const STKPTR chosen = terminal_.active_view().attr().stock;
  PressKey(Qt::Key_Escape);
  DrainEvents();
  AwaitRankingsSoFar();
  // Rows count from 1 below the title, so two steps down from the first give row 3, and a top row
  // of 1 means nothing is scrolled away.
  EXPECT_EQ(std::tuple(table().selected_stock(), table().grid().Row(), table().grid().TopRow()),
            std::tuple(chosen, 3, 1));

  // It stays in sight, as it did before.
  PushChange({market_code::kShfe, GetNameRecord(chosen)->code.view()}, 0.5);
  Pulse(TimerPulse::kSort);
  ASSERT_TRUE(WaitUntil([&] { return table().selected_index() > table().grid().PageRows(); }));
  // An empty rectangle would mean that the row is out of sight. The chosen instrument has fallen
  // beyond the first page, so the table must have scrolled after it.
  EXPECT_FALSE(table().grid().RowRect(table().grid().Row()).IsEmpty());

  DoubleClickTitle(table(), ColumnId::kChangePercent);
  AwaitRankingsSoFar();
  simulator_.AddInstrument(kCopper, "010199", "沪铜新约");
  FetchNewNames(terminal_.frame(), market_code::kShfe);
  AwaitRankingsSoFar();
  EXPECT_EQ(table().grid().TopRow(), 1) << "new names leave the first rows in sight";
}

TEST_F(TableSortingJourney, EveryShippedBlockIsRankedByItsOwnInstrumentsFigures) {
  for (const BLOCK& block : Blocks().BlockTable()) {
    if (!block.in_use || block.items.empty()) continue;
    SCOPED_TRACE(block.name.ToQString().toStdString());
    ASSERT_TRUE(table().AddBlockTab(block.id, true));
    Send(table().handle(), SortByColumn{ColumnId::kPrevClose});
    AwaitRankingsSoFar();

    std::vector<double> closes;
    // Looks at no more than the 320 rows that one ranking from the server covers, and at fewer if
    // the block is smaller.
    for (int index = 0; index < std::min(table().rows().count(), 320); ++index) {
      const IDS& record = *GetNameRecord(table().rows().Stock(index));
      // Raw figures of instruments with different divisors cannot be compared: 30000 with divisor
      // 10 is 3000, but 30000 with divisor 1000 is 30. Hence the conversion to prices.
      closes.push_back(record.ToPrice(
          simulator_.Quote({GetMarketCode(record.market), record.code.view()}).prev_close));
    }
    // Neighbours that are equal pass, as the comparison asks only that none is larger than the one
    // before it.
    EXPECT_TRUE(std::ranges::is_sorted(closes, std::greater()));
  }
}

// No title sorts by the time, but a page file can name any column.
TEST_F(TableSortingJourney, AColumnThatTheServerCannotRankDoesNotCostTheLink) {
  BLOCK* own = Blocks().AddUserBlock("own");
  own->Append(StoredStock(kCopper));
  // Both ids are read before the loop begins, so the first one is still the block that was open at
  // the start.
  for (const BlockId block : {table().current_block()->id, own->id}) {
    ASSERT_TRUE(table().ShowBlock(block));
    // Sets the order directly, the way a stored page would, without going through a title.
    table().SetSortOrder(ColumnId::kTime, true);
    Pulse(TimerPulse::kSort);
    ASSERT_TRUE(NormalClient->IsOpen());
  }
}

TEST_F(TableSortingJourney, AnOvertakenRankingIsDropped) {
  Send(table().handle(), SortByColumn{ColumnId::kLast});
  Show("大商所");
  Send(table().handle(), SortByColumn{ColumnId::kVolume});
  // Goes back to the block's own order while the two rankings above may still be on their way.
  // Their answers belong to an order or a block that has been left, and must change nothing.
  DoubleClickTitle(table(), ColumnId::kRow);
  AwaitRankingsSoFar();

  // The items must still ascend by their own order number. A ranking applied late would break that
  // sequence.
  EXPECT_TRUE(std::ranges::is_sorted(table().rows().items(), {},
                                     [](const ReportRow& row) { return int{row.order}; }));
}

// The server ranks 320 at a time.
TEST(LongBlockJourney, IsRankedWhole) {
  // Needs more instruments than the block of 700 takes, which is why this test builds its own
  // terminal and uses no fixture.
  Terminal terminal({.instrument_count = 3000});
  ASSERT_TRUE(terminal.Start());
  BLOCK* block = Blocks().AddUserBlock("长板块"_gbk);
  const uint8_t market = FindMarketIndexByCode(market_code::kShse);
  std::vector<STKPTR> stocks;
  // 700 is more than two portions of 320: a full ranking takes 320, 320 and 60.
  for (uint16_t index = 0; index < 700; ++index) stocks.push_back(STKPTR::FromIndex(market, index));
  block->SetItems(stocks);
  auto& table = dynamic_cast<TReport&>(terminal.active_view());
  ASSERT_TRUE(table.ShowBlock(block->id));

  // The terminal itself has only the quotes of the rows that show.
  const auto figure = [&terminal](const ReportRow& row) {
    const IDS& record = *GetNameRecord(row.ToStkPtr());
    const SimStock stock{market_code::kShse, record.code.view()};
    return record.ToPrice(terminal.simulator().Quote(stock).last);
  };
  // Makes sure that the block does not happen to be in order already, or the wait below would
  // prove nothing.
  EXPECT_FALSE(std::ranges::is_sorted(table.rows().items(), std::greater(), figure));
  DoubleClickTitle(table, ColumnId::kLast);
  EXPECT_TRUE(WaitUntil(
      [&] { return std::ranges::is_sorted(table.rows().items(), std::greater(), figure); }));
}

TEST_F(TableSortingJourney, QuotesFlowAgainThoughTheRankingAfterAReconnectNeverComes) {
  Send(table().handle(), SortByColumn{ColumnId::kVolume});
  AwaitRankingsSoFar();
  ASSERT_TRUE(WaitUntil([&] { return simulator_.Subscriptions().size() > 1; }));
  // Installed before the link is dropped, so that the first ranking asked for after the reconnect
  // is already lost.
  simulator_.Tamper(Port::kInfo, [](OutgoingFrame& frame) {
    if (frame.head.type == FrameType::kSort) frame.fate = OutgoingFrame::Fate::kOmit;
  });
  // Counted before the drop. A larger number later proves that the terminal has asked again and
  // that its answer was left out.
  const size_t rankings = simulator_.RequestCount(Port::kInfo, FrameType::kSort);
  simulator_.Drop(Port::kRealtime);

  ASSERT_TRUE(
      WaitUntil([&] { return simulator_.RequestCount(Port::kInfo, FrameType::kSort) > rankings; }));
  const auto has_stream = [&] { return !simulator_.Subscriptions().empty(); };
  ASSERT_TRUE(WaitUntil(has_stream));
  simulator_.Trade(20);
  // A copy, since the set of subscriptions may change while the test waits.
  const SimStock shown = *simulator_.Subscriptions().begin();
  EXPECT_TRUE(WaitUntil([&] { return StoreHasQuote(simulator_, shown); }));
}

TEST_F(TableSortingJourney, AHiddenInstrumentIsNotRankedBackIn) {
  // Makes copper the chosen row, which is the one that the menu item hides.
  table().LocateStock(StoredStock(kCopper));
  Choose({"隐藏"});
  PushChange(kRebar, 1.5);
  DoubleClickTitle(table(), ColumnId::kChangePercent);
  ASSERT_TRUE(ComesFirst(kRebar));
  // Checked only after the ranking has come in, because it is the server's answer that could bring
  // copper back.
  EXPECT_EQ(table().rows().Find(StoredStock(kCopper)), std::nullopt);
}

TEST_F(TableSortingJourney, TheFastChangesOfTheShownRowsAreFetched) {
  table().LocateStock(StoredStock(kCopper));
  PushChange(kCopper, 1.5);
  Pulse(TimerPulse::kRefresh);
  // The push is a rise of 50 percent, well above the limit of 30, while a figure that has not been
  // fetched stays below it.
  EXPECT_TRUE(
      WaitUntil([] { return GetQuoteRecord(StoredStock(kCopper))->fast_change_percent > 30; }));
}

TEST_F(TableSortingJourney, InstrumentsAddedByMenuAndByDragAreThereAfterARestart) {
  table().LocateStock(StoredStock(kCopper));
  Choose({"加入自选", "我的板块"});
  // Scrolls back to the top, since locating copper may have moved the view and row 7 has to be in
  // sight.
  table().grid().SetTopRow(1);
  const QString dragged = DragFromRow(table(), 7);
  // Dragging also chooses the row, so this is the dragged instrument. It has to be read before the
  // other block is shown.
  const STKPTR second = table().selected_stock();
  Show("我的板块");
  // Dropped on row 1, where copper stands, so the new instrument goes before it. The list after
  // the restart has to keep that order.
  ASSERT_TRUE(DropOnRow(table(), 1, dragged));

  ASSERT_TRUE(terminal_.Restart());
  Show("我的板块");
  EXPECT_THAT(*table().CurrentStockList().items,
              testing::ElementsAre(second, StoredStock(kCopper)));
}

TEST_F(TableSortingJourney, AnEditedLayoutShowsAtOnceAndIsKept) {
  Choose({"编辑栏目"}, [](TAdjTitle& editor) {
    editor.findChild<TXPButton*>("Button8")->click();
    editor.accept();
  });
  EXPECT_EQ(table().ColumnAt(0), ColumnId::kName);
  // The section depends on the layout that the block uses and not on the block alone.
  const Gbk section = TableDefSection(TableLayoutOfBlock(*table().current_block()));
  EXPECT_EQ(ReadTableDef(section, kQuoteTableDefaults).columns[0].id, ColumnId::kName)
      << "stored at once";

  ASSERT_TRUE(terminal_.Restart());
  // Another block than the one that was edited: both share a layout, so the change must show here
  // as well.
  Show("大商所");
  EXPECT_EQ(table().ColumnAt(0), ColumnId::kName);
}

}  // namespace
}  // namespace vexa
