// The nine rankings against the simulator.
#include <gmock/gmock.h>

#include <QTest>

#include "core/keys/commands.h"
#include "marketdata/block/block_group.h"
#include "marketdata/market/lookups.h"
#include "net/wire/requests.h"
#include "quote/columns/columns.h"
#include "quote/ranking/ranking_view.h"
#include "quote/sorting/idle_quotes.h"
#include "shell/commands/command_executor.h"
#include "support/platform/waiting.h"
#include "support/shell/ranking_waits.h"
#include "support/shell/terminal.h"
#include "support/sim/stored_quotes.h"
#include "support/ui/user.h"
#include "ui/window/time_to_see.h"
#include "views/panes/view_switching.h"

namespace vexa {
namespace {

using sim_stock::kCopper;
using sim_stock::kCopperMain;

// Indexes of panes as the model's rows() and criterion() take them, counted from 0, so the ninth
// pane is 8.
constexpr int kRisers = 0;
constexpr int kFallers = 3;
constexpr int kAmounts = 8;

// Turns a stored handle into the market and instrument codes by which the simulator finds a quote.
// The stock must have a name record, as the pointer is used unchecked.
SimStock ServersNameOf(STKPTR stock) {
  return {GetMarketCode(stock.market), GetNameRecord(stock)->code.view()};
}

class RankingJourney : public testing::Test {
 protected:
  TInteSort& view() { return dynamic_cast<TInteSort&>(terminal_.active_view()); }
  const std::vector<ISCI>& Rows(int pane) { return view().model()->rows(pane); }

  // Draining the events lets whatever the command has queued run before the test looks at the
  // view.
  void Run(Command command) {
    terminal_.frame().commands().ExecuteCommand(command);
    DrainEvents();
  }

  // Each of the six replies leads to the next request.
  static void AwaitRefresh() {
    for (int criterion = 0; criterion < 6; ++criterion) AwaitRankingsSoFar();
  }

  // Checks the order within every pane, then two leading rows against figures from elsewhere: the
  // top riser against the simulator and the largest amount against the quote store.
  void ExpectNinePanesOfTheSimulatorsFigures() {
    for (int pane = 0; pane < kRankingPaneCount; ++pane) {
      const bool descending = view().model()->criterion(pane).descending;
      // The comparison is strict, so equal values may stand side by side: 3, 3, 1 passes as
      // descending, while 1, 3 does not.
      const auto in_order = [=](double a, double b) { return descending ? a > b : a < b; };
      ASSERT_FALSE(Rows(pane).empty()) << pane;
      EXPECT_TRUE(std::ranges::is_sorted(Rows(pane), in_order, &ISCI::value)) << pane;
    }
    const ISCI& riser = Rows(kRisers).front();
    const SimQuote quote = simulator_.Quote(ServersNameOf(riser.stock));
    // The change in percent of the reference: a last price of 102 against 100 gives 2.
    EXPECT_DOUBLE_EQ(riser.value, (quote.last - quote.Reference()) * 100.0 / quote.Reference());
    EXPECT_EQ(riser.price, GetNameRecord(riser.stock)->ToPrice(quote.last));

    // It is streamed now, so this is what a quote table shows.
    const ISCI& busiest = Rows(kAmounts).front();
    // Without this, the comparison below could be met by zeros on both sides.
    EXPECT_GT(busiest.value, 0);
    EXPECT_TRUE(WaitUntil(
        [&] { return GetColumnValue(busiest.stock, ColumnId::kAmount) == busiest.value; }));
  }

  Terminal terminal_;
  TestSimulator& simulator_ = terminal_.simulator();
};

TEST_F(RankingJourney, TheHotFuturesAreRankedThoughOneMarketIsOffline) {
  // Denied before the start, so the login itself already has to cope with the market being away.
  simulator_.DenyMarket(market_code::kDce);
  ASSERT_TRUE(terminal_.Start());
  // The expected size is counted from the instrument names and so does not depend on how the block
  // was filled.
  const auto listed = std::ranges::count_if(simulator_.Instruments(), [](const SimStock& stock) {
    return GetNameRecord(StoredStock(stock))->name.view().EndsWith("主连"_gbk);
  });
  EXPECT_EQ(std::ssize(Blocks().FindBlockByIdentity(kHotFuturesIdentity)->items), listed);
  Run(Command::kFuturesRanking);
  AwaitRefresh();
  EXPECT_EQ(view().model()->criterion(kAmounts).title, u"成交金额");
  ExpectNinePanesOfTheSimulatorsFigures();

  // Half the reference price is a change of -50 percent, enough to lead the fallers. The price
  // goes to kCopper, but the row expected on top is kCopperMain.
  simulator_.PushPrice(kCopper, simulator_.Quote(kCopper).Reference() / 2);
  // The sort pulse is sent by hand, so the test need not wait for the timer.
  terminal_.page().NotifyViews({.code = NoticeCode::kTimer, .pulse = TimerPulse::kSort});
  AwaitRefresh();
  EXPECT_EQ(Rows(kFallers).front().stock, StoredStock(kCopperMain));

  simulator_.AddInstrument(kCopper, "010199", "沪铜新约");
  FetchNewNames(terminal_.frame(), market_code::kShfe);
  AwaitRefresh();
  // A handle contains an index into the market's names, which a new instrument may shift. The
  // expected handle is therefore looked up again.
  EXPECT_EQ(Rows(kFallers).front().stock, StoredStock(kCopperMain));
  QTest::qWait(TimeToSee::kLength.count());

  STKPTR handed_over;
  const QObject watcher;
  QObject::connect(&terminal_.page(), &TMultiViewMain::InstrumentChosen, &watcher,
                   [&](STKPTR stock) { handed_over = stock; });
  // Nine pixels into the pane is still its title. With rows 20 high, the second click lands 29
  // pixels down, on the first contract.
  const QPoint title = view().look().PaneRect(kFallers).TopLeft() + QPoint(9, 9);
  Click(view(), title);
  EXPECT_EQ(handed_over, STKPTR()) << "a title is no contract";
  Click(view(), title + QPoint(0, view().look().row_height));
  EXPECT_EQ(handed_over, StoredStock(kCopperMain));
  PressKey(Qt::Key_Return);
  ASSERT_TRUE(WaitUntil([&] { return IsChart(terminal_.active_view().type()); }));
  EXPECT_EQ(terminal_.active_view().attr().stock, StoredStock(kCopperMain));

  PressKey(Qt::Key_Escape);
  DrainEvents();
  AwaitRefresh();
  // The selection must outlast both the trip to the chart and the refresh that follows the return.
  EXPECT_TRUE(view().selection() == (TInteSort::Selection{kFallers, 0}));

  for (const Qt::Key key : {Qt::Key_Down, Qt::Key_Return}) PressKey(key);
  ASSERT_TRUE(WaitUntil([&] { return IsChart(terminal_.active_view().type()); }));
  // Taken from the chart, since the rows are filled again after the return.
  const STKPTR second = terminal_.active_view().attr().stock;
  PressKey(Qt::Key_Escape);
  DrainEvents();
  AwaitRefresh();
  EXPECT_TRUE(view().selection() == (TInteSort::Selection{kFallers, 1}));
  EXPECT_EQ(view().attr().stock, second);
}

TEST_F(RankingJourney, AReplyLeavesTheQuotesOfStreamedInstrumentsAlone) {
  ASSERT_TRUE(terminal_.Start());
  ShowFoundStock(terminal_.page(), StoredStock(kCopperMain));
  ASSERT_TRUE(terminal_.WaitForStream(kCopper));
  // The store must have copper's quote before any reply is tried, because an empty record does
  // accept a reply's price, as the end of this test shows.
  ASSERT_TRUE(WaitUntil([&] { return StoreHasQuote(simulator_, kCopper); }));

  constexpr int32_t kOldPrice = 12'340;
  // Builds a reply with one record, the instrument followed by two prices, feeds it straight to
  // FillIdleQuotes and returns the last price the store then has.
  const auto price_after_reply = [](const SimStock& stock) {
    const STKPTR stored = StoredStock(stock);
    Bytes reply;
    AppendRecord(reply, WireStock{GetMarketCode(stored.market), stored.index});
    AppendRecord(reply, std::array{kOldPrice, kOldPrice});
    FillIdleQuotes(reply, ColumnId::kChangePercent);
    return int32_t{GetQuoteRecord(stored)->last};
  };
  // The counterpart to the streamed ones: an instrument that is not streamed takes the price from
  // the reply.
  EXPECT_EQ(price_after_reply(sim_stock::kPingAnBank), kOldPrice);
  for (const SimStock& streamed : {kCopperMain, kCopper}) {
    EXPECT_EQ(price_after_reply(streamed), simulator_.Quote(streamed).last);
  }
  *GetQuoteRecord(StoredStock(kCopper)) = {};
  // Copper is still streamed, but its record has just been emptied, so the reply may fill it.
  EXPECT_EQ(price_after_reply(kCopper), kOldPrice) << "its first quote is still to come";
}

TEST_F(RankingJourney, AnotherExchangesRankingTakesNoReplyThatWasMeantForTheFirst) {
  ASSERT_TRUE(terminal_.Start());
  // Holds back the answers to the first ranking until the second has been asked for, so that both
  // are under way together.
  simulator_.Stall(Port::kInfo);
  Run(Command::kShanghaiARanking);
  view().set_linked(true);
  const TInteSort* first = &view();
  Run(Command::kShenzhenARanking);
  // The same view must serve both commands; in a new one, a late reply to the first could not get
  // in among the second's rows.
  ASSERT_EQ(&view(), first);
  int fills = 0;
  QObject::connect(view().model(), &RankingModel::PaneFilled, [&] { ++fills; });
  simulator_.Stall(Port::kInfo, false);
  AwaitRefresh();

  // One fill for each pane. Replies to the first ranking would push the count higher if the model
  // took them.
  EXPECT_EQ(fills, kRankingPaneCount);
  EXPECT_EQ(GetMarketCode(Rows(kRisers).front().stock.market), market_code::kSzse);
  ExpectNinePanesOfTheSimulatorsFigures();
}

}  // namespace
}  // namespace vexa
