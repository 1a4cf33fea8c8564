// The option board in the running terminal.
#include <gmock/gmock.h>

#include "core/settings/theme.h"
#include "marketdata/block/block_group.h"
#include "marketdata/market/lookups.h"
#include "quote/option_board/board_header.h"
#include "quote/table/quote_table.h"
#include "support/gui/input.h"
#include "support/platform/waiting.h"
#include "support/quote/board_page.h"
#include "support/shell/menu_user.h"
#include "support/shell/ranking_waits.h"
#include "support/shell/terminal.h"
#include "support/sim/stored_quotes.h"
#include "support/ui/controls.h"
#include "support/ui/user.h"
#include "views/user_blocks.h"

namespace vexa {
namespace {

using sim_stock::kCopper;

constexpr BoardSide kCalls = BoardSide::kCall;
constexpr BoardSide kPuts = BoardSide::kPut;

// Tests address contracts by their place on the board, and At() turns a place into the contract
// shown there at that moment. After a sort or a name reload the same place may give another one,
// so a test that follows a contract takes it beforehand.
class OptionBoardJourney : public testing::Test {
 protected:
  void SetUp() override {
    ASSERT_TRUE(terminal_.Start());
    OpenOnCopper();
  }

  // Also called after a restart. The table is put on copper first, because the menu command opens
  // the board for the stock the table stands on.
  void OpenOnCopper() {
    terminal_.frame().showNormal();
    terminal_.frame().resize(1700, 700);
    if (auto* table = qobject_cast<TReport*>(&terminal_.active_view())) {
      table->LocateStock(StoredStock(kCopper));
    }
    ChooseFromMainMenu(terminal_.frame(), {"系统", "变换画面", "期权报价"});
    ASSERT_TRUE(
        WaitUntil([&] { return terminal_.active_view().type() == ViewType::kOptionBoard; }));
    // The view's type alone does not tell that its cells can be measured or clicked. The width has
    // to come near the frame's 1700 as well.
    ASSERT_TRUE(WaitUntil([&] { return board().initialised() && board().width() > 1600; }));
  }

  // Looked up anew on each call, since a restart or Esc puts another view in place. The cast
  // throws std::bad_cast if the active view is not the board.
  TReportTStl& board() { return dynamic_cast<TReportTStl&>(terminal_.active_view()); }

  // The place must show a contract, as its name record is dereferenced. Market and code still
  // identify the contract after a reload has changed its STKPTR.
  SimStock At(BoardPlace place) {
    const IDS& record = *GetNameRecord(board().rows().Stock(place));
    return {GetMarketCode(record.market), record.code.view()};
  }

  void ReloadNames() { FetchNewNames(terminal_.frame(), market_code::kShfe); }

  Terminal terminal_;
  // Bound to terminal_, so it must stay declared after it.
  TestSimulator& simulator_ = terminal_.simulator();
};

TEST_F(OptionBoardJourney, AFuturesSeriesOpensStreamsFlashesAndFades) {
  EXPECT_EQ(board().header().underlying(), StoredStock(kCopper));
  EXPECT_EQ(board().rows().count(), 13);
  const SimStock put = At({4, kPuts});
  ASSERT_TRUE(terminal_.WaitForStream(put));
  // With false the wait is for the opposite: rebar, which the table might have shown, is no longer
  // streamed.
  ASSERT_TRUE(terminal_.WaitForStream(sim_stock::kRebar, false));
  ASSERT_TRUE(WaitUntil([&] { return StoreHasQuote(simulator_, put); }));

  const auto flashes = [&] {
    return BoardCellColor(board(), {4, kPuts}) == ThemeColors[ThemeColor::kFlashBackground];
  };
  // A first quote may still be flashing. Once that has faded, the next flash can only come from a
  // later change, such as the price pushed below.
  ASSERT_TRUE(WaitUntil([&] { return !flashes(); }));
  simulator_.PushPrice(put, simulator_.Quote(put).last + 2);
  EXPECT_TRUE(WaitUntil(flashes));
  EXPECT_TRUE(WaitUntil([&] { return !flashes(); }));
}

TEST_F(OptionBoardJourney, TheSelectorsChangeTheSeriesAndKeepTheKeyboard) {
  const SimStock copper_call = At({0, kCalls});
  auto& months = Find<TXPComboBox>(board(), "XPComboBox1");
  months.setFocus();
  PressKey(Qt::Key_Down);
  EXPECT_EQ(months.currentText(), "沪铜2605");
  EXPECT_TRUE(months.hasFocus());
  EXPECT_THAT(At({0, kCalls}).code.bytes(), testing::StartsWith("cu2605C"));
  EXPECT_EQ(board().attr().stock, board().rows().Stock({0, kCalls}));

  auto& underlyings = Find<TXPComboBox>(board(), "XPComboBox2");
  underlyings.setFocus();
  PressKey(Qt::Key_Up);
  EXPECT_EQ(months.currentIndex(), 0);
  EXPECT_EQ(board().header().underlying(), StoredStock({market_code::kSzse, "159919"}));
  EXPECT_TRUE(terminal_.WaitForStream(At({0, kCalls})));
  // copper_call was taken from the series first shown, so this proves that leaving the underlying
  // also ends its streams.
  EXPECT_TRUE(terminal_.WaitForStream(copper_call, false));

  PressKey(Qt::Key_Escape);
  EXPECT_TRUE(WaitUntil([&] { return terminal_.active_view().type() == ViewType::kReport; }));
}

TEST_F(OptionBoardJourney, ThePutsAreSortedByTheServersPricesBothWays) {
  // Read before the put is removed. Of 13 rows, 12 then have a put to sort, and this strike
  // belongs in row 12 whichever way the order runs.
  const double without_put = board().rows().StrikePrice(5);
  simulator_.RemoveInstrument(At({5, kPuts}));
  ReloadNames();
  const SimStock dearest = At({2, kPuts});
  simulator_.PushPrice(dearest, 900'000);

  // The first double click sorts upwards, so the dearest put comes last of the 12, in row 11. The
  // second turns the order round and brings it to row 0.
  for (const int its_row : {11, 0}) {
    DoubleClickBoardTitle(board(), kPuts);
    AwaitRankingsSoFar();
    EXPECT_EQ(At({its_row, kPuts}), dearest);
    EXPECT_EQ(board().rows().StrikePrice(12), without_put);
    EXPECT_EQ(board().rows().selection(), (BoardPlace{0, kPuts}));
  }

  // The timer keeps the order up, but leaves the order panels alone.
  int handed_over = 0;
  // As the connection's context it ends the connection when it is destroyed, which happens before
  // handed_over goes.
  const QObject watcher;
  QObject::connect(&terminal_.page(), &TMultiViewMain::InstrumentChosen, &watcher,
                   [&] { ++handed_over; });
  // The order is still downwards, so a price of 1 sends the put from row 0 to row 11. The
  // selection has to go with the contract and not stay on the row.
  simulator_.PushPrice(dearest, 1);
  terminal_.page().NotifyViews({.code = NoticeCode::kTimer, .pulse = TimerPulse::kSort});
  AwaitRankingsSoFar();
  EXPECT_EQ(At({11, kPuts}), dearest);
  EXPECT_EQ(board().attr().stock, StoredStock(dearest));
  EXPECT_EQ(handed_over, 0);

  // The second sort is asked for before the first is answered. A late ranking of the calls must
  // not replace the order by strike.
  board().SortByTitle(kCalls, 0);
  board().SortByTitle(BoardSide::kStrike, 0);
  AwaitRankingsSoFar();
  EXPECT_EQ(board().order().side, BoardSide::kStrike);
  EXPECT_TRUE(std::ranges::is_sorted(ShownStrikes(board().rows()), std::greater()));
}

TEST_F(OptionBoardJourney, AMovedAndWidenedColumnIsSoOnBothSidesAfterARestart) {
  // Row -1 is the title row. The rectangle is measured on each call because both drags change it.
  const auto title = [&](ColumnId id) { return BoardCellRect(board(), {-1, kPuts}, id); };
  TableGrid& puts = board().grids().Of(kPuts);
  DragMouse(puts, title(ColumnId::kVolume).Center(), title(ColumnId::kChange).Center());
  const Rect narrow = title(ColumnId::kVolume);
  DragMouse(puts, {narrow.right, narrow.Center().y()}, {narrow.right + 30, narrow.Center().y()});
  const int widened = title(ColumnId::kVolume).Width();
  // The edge is dragged by 30 pixels, and the check leaves 10 of them as slack.
  EXPECT_GE(widened, narrow.Width() + 20);
  DoubleClickBoardTitle(board(), BoardSide::kStrike);

  ASSERT_TRUE(terminal_.Restart());
  OpenOnCopper();
  EXPECT_EQ(board().ColumnAt(1), ColumnId::kVolume);
  EXPECT_EQ(board().grids().Of(kCalls).ColWidth(1), widened);
  EXPECT_TRUE(board().order().descending);
}

TEST_F(OptionBoardJourney, ItsContractGoesIntoAnOwnBlockByKeyAndByMenuAlsoIntoTheFirst) {
  const STKPTR selected = board().attr().stock;
  // Takes the front block until none is left, as each removal changes the list. Starting from none
  // lets is_added() tell that exactly one block was made by the step just done.
  const auto remove_blocks = [] {
    while (!UserBlocks().empty()) Blocks().RemoveUserBlock(UserBlocks().front()->id);
  };
  const auto is_added = [selected] {
    return UserBlocks().size() == 1 && UserBlocks().front()->Contains(selected);
  };
  remove_blocks();
  {
    ModalScript script;
    script.OnDialog([](QDialog& dialog) { dialog.accept(); });
    PressKey(Qt::Key_Z, Qt::ControlModifier);
  }
  EXPECT_TRUE(is_added());

  remove_blocks();
  // The menu's answer has to be ready before the click that opens it.
  ModalScript script;
  script.OnMenu({"加入自选", kFirstUserBlockName});
  Click(board().grids().Of(kCalls), BoardCellRect(board(), {0, kCalls}).Center(), Qt::RightButton);
  EXPECT_TRUE(is_added());
}

TEST_F(OptionBoardJourney, ANewNameTableKeepsTheSelectedContractOrElseItsSeries) {
  board().ChooseRow({7, kPuts});
  const SimStock selected = At({7, kPuts});
  const STKPTR before = board().attr().stock;
  simulator_.AddInstrument(kCopper, "010199", "沪铜新约");
  ReloadNames();
  // Shows that the new table did move the record. Without this the next line could pass with a
  // pointer that was merely left alone.
  EXPECT_NE(board().attr().stock, before);
  EXPECT_EQ(board().attr().stock, StoredStock(selected));
  EXPECT_EQ(board().rows().selection(), (BoardPlace{7, kPuts}));

  simulator_.RemoveInstrument(selected);
  ReloadNames();
  EXPECT_EQ(board().header().underlying(), StoredStock(kCopper));
  EXPECT_EQ(board().rows().selection(), (BoardPlace{0, kCalls}));
}

}  // namespace
}  // namespace vexa
