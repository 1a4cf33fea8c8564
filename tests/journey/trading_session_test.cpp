/*
 * Runs the whole terminal against a simulated broker and checks what trading does across lost
 * links, a restart and a replaced name table. The order tests prepare broker state or settings,
 * start the terminal on a chart, log in, then move prices from the broker's side and wait for
 * positions and order inserts to follow. Broker state is read and changed through AtBroker.
 * Trigger prices are offsets from a mark price read after login, so they don't depend on the
 * simulator's price level.
 */
#include <gmock/gmock.h>

#include "dialogs/margin_centre_window.h"
#include "net/info/info_client.h"
#include "net/link/clients.h"
#include "shell/link/link_supervisor.h"
#include "support/gui/modal_script.h"
#include "support/platform/waiting.h"
#include "support/shell/trader.h"
#include "support/sim/stored_quotes.h"
#include "support/tradesession/trade_rig.h"

namespace vexa {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

constexpr auto kLongSide = PositionDirection::kLong;
constexpr GbkView kRebarCode = "rb2605";

// The matcher keeps the bare pointer, so the text must outlive it, as a string literal does.
auto BeginsWith(const char* head) {
  return testing::Truly([head](const QString& text) { return text.startsWith(head); });
}

// The only view is a chart of none of the contracts that are traded here.
class TradingSessionJourney : public testing::Test {
 protected:
  // The plain auto return type drops references, so a job hands back a value and not a view into
  // the broker's state.
  template <typename Job>
  auto AtBroker(Job job) {
    return terminal_.simulator().WithBroker(job);
  }
  double MarkOf(const Gbk& code) {
    return AtBroker([&](SimBroker& broker) { return broker.Contract(code).MarkPrice(); });
  }
  // A fatal assertion in here returns from the helper alone; the calling test still goes on to its
  // next line.
  void Start() {
    ASSERT_TRUE(terminal_.Start());
    HideQuotes();
  }
  // Takes rebar off the screen and waits until its stream has stopped. A rebar stream that comes
  // back later is then owed to trading, not to a visible quote.
  void HideQuotes() {
    terminal_.active_view().PostToPage(Msg::kShowTrendChart);
    ASSERT_TRUE(terminal_.WaitForStream(sim_stock::kRebar, false));
  }
  // The tests call this before Start, so the position is already at the broker when the terminal
  // logs in.
  void HoldRebar(int volume) {
    AtBroker([=](SimBroker& broker) {
      broker.Hold(kTraderAccount, {.code = kRebarCode, .volume = volume, .open_price = 3000});
    });
  }

  Terminal terminal_;
  // Declared after the terminal and so destroyed before it. A test that registers it as an
  // observer has to remove it again before it ends.
  TradeRecorder recorder_;
};

// Three lots are filled one by one: over a working link, just after a drop, and after the
// recovery. The stops must cover them all, yet close three lots in total and not more.
TEST_F(TradingSessionJourney, ATrailingStopFollowsFillsThatALostLinkDelayedAndClosesThemOnce) {
  PresetTradeSetting("AutoBuyStop", "rb", "10,0,5");
  Start();
  ASSERT_TRUE(LogInToTrade(terminal_));
  EXPECT_TRUE(terminal_.frame().windowTitle().endsWith(" 模拟客户"));
  const double price = MarkOf(kRebarCode);
  const int number = AtBroker([](SimBroker& broker) {
    // With matching off, the order rests until Fill is called, which lets the test choose the
    // moment of each partial fill. The number is read before sending, as the next order will take
    // it.
    broker.desk().SetMatching(false);
    return broker.next_order_number();
  });
  ASSERT_TRUE(AccountOf(terminal_).orders().SendOrder(
      {.instrument_id = kRebarCode, .price = OrderPrice::Limit(price), .volume = 3}));
  ASSERT_EQ(InsertsAtBroker(terminal_).size(), 1);

  AtBroker([&](SimBroker& broker) { broker.desk().Fill(number, 1); });
  ASSERT_TRUE(WaitForPosition(terminal_, kRebarCode, kLongSide, 1));
  AtBroker([&](SimBroker& broker) {
    // The link goes down before the fill, so the second lot can reach the terminal only once it
    // has connected again.
    broker.links().Drop();
    broker.desk().Fill(number, 1);
  });
  ASSERT_TRUE(WaitForPosition(terminal_, kRebarCode, kLongSide, 2));
  AtBroker([&](SimBroker& broker) {
    broker.desk().Fill(number, 1);
    // Matching is switched back on for the closing orders, which nobody fills by hand.
    broker.desk().SetMatching(true);
  });
  ASSERT_TRUE(WaitForPosition(terminal_, kRebarCode, kLongSide, 3));
  ASSERT_TRUE(terminal_.WaitForStream(sim_stock::kRebar));

  // The price peaks 12 above the start and falls back to 1 above it, with the opening order still
  // the sole insert. The next trade, at the starting price, closes the position.
  for (const int move : {4, 12, 5, 1})
    ASSERT_TRUE(TradeAndWait(terminal_, kRebarCode, price + move));
  EXPECT_THAT(InsertsAtBroker(terminal_), SizeIs(1));
  ASSERT_TRUE(TradeAndWait(terminal_, kRebarCode, price));
  ASSERT_TRUE(WaitForPosition(terminal_, kRebarCode, kLongSide, 0));
  // With the position gone, nothing needs rebar's quotes any longer and the stream has to stop.
  ASSERT_TRUE(terminal_.WaitForStream(sim_stock::kRebar, false));

  int closed = 0;
  // Sums lots instead of counting orders, so it doesn't matter how the three lots were split. A
  // lot closed twice would make the sum 4.
  for (const OrderRequest& order : InsertsAtBroker(terminal_)) {
    closed += order.offset == OffsetFlag::kClose ? order.volume : 0;
  }
  EXPECT_EQ(closed, 3);
  EXPECT_EQ(TradeLogRecords(TradeLogCode::kStopEvent).count("0|自动"), 3);
  EXPECT_THAT(TradeLogRecords(TradeLogCode::kStopEvent),
              Contains(BeginsWith("7|自动|rb2605|2|1|0|")));
  EXPECT_THAT(TradeLogRecords(TradeLogCode::kTriggerQuote), Contains(BeginsWith("rb2605|")));
  EXPECT_THAT(TradeLogRecords(TradeLogCode::kOrderRequest),
              Contains(BeginsWith("rb2605|1|1|1|0.0")));
  EXPECT_EQ(TradeLogRecords(TradeLogCode::kTaskEvent).back(), "0||0|所有任务均已结束");

  terminal_.frame().links().Disconnect();
  // Exactly two records, on and off: the broker link's drop above must not show up as a quote link
  // event.
  EXPECT_THAT(TradeLogRecords(TradeLogCode::kQuoteLink), ElementsAre("1|1|", "1|0|"));
}

// First a stop's unfilled order and then a modified order lose the link at their cancel. In both
// cases the replacement must still be placed.
TEST_F(TradingSessionJourney, ALinkThatIsCutAtTheCancelLeavesNoLotOpenAndNoNewPriceUnplaced) {
  PresetTradeSetting("Script", "StopLPrice2", "0");
  PresetTradeSetting("Script", "TimeOutS", "1");
  PresetTradeSetting("Script", "ReInputOrderS", "1");
  HoldRebar(6);
  Start();
  ASSERT_TRUE(LogInToTrade(terminal_));
  const double price = MarkOf(kRebarCode);
  // Arms the fault for a coming cancel and sets matching in the same job, so no order can slip in
  // between the two.
  const auto cut_at_the_cancel = [this](bool matching) {
    AtBroker([=](SimBroker& broker) {
      broker.desk().SetMatching(matching);
      broker.faults().Add<gateway::CancelOrder>({BrokerMishap::kDropAfter});
    });
  };
  // Compares with the total since the start of the test, not with an increase: 2 after the stop's
  // order was placed anew, then 4 with the resting order and its replacement.
  const auto await_inserts = [this](size_t count) {
    return WaitUntil([=, this] { return InsertsAtBroker(terminal_).size() == count; });
  };
  SetPositionStops(AccountOf(terminal_), {kRebarCode}, {{.volume = 6, .stop_price = price - 10}});
  ASSERT_TRUE(terminal_.WaitForStream(sim_stock::kRebar));
  cut_at_the_cancel(false);
  // One below the stop price of price - 10. With matching off the closing order stays open, which
  // leads to the cancel.
  ASSERT_TRUE(TradeAndWait(terminal_, kRebarCode, price - 11));
  ASSERT_TRUE(await_inserts(2));
  AtBroker([](SimBroker& broker) { broker.desk().SetMatching(true); });
  ASSERT_TRUE(WaitForPosition(terminal_, kRebarCode, kLongSide, 0));

  const int number = AtBroker([](SimBroker& broker) { return broker.next_order_number(); });
  ASSERT_TRUE(AccountOf(terminal_).orders().SendOrder(
      {.instrument_id = kRebarCode, .price = OrderPrice::Limit(price - 30), .volume = 2}));
  // ModifyOrder looks the order up by number, so the terminal's book must have it first.
  ASSERT_TRUE(WaitUntil([&] { return AccountOf(terminal_).book().FindOrder(number); }));
  cut_at_the_cancel(true);
  ASSERT_EQ(AccountOf(terminal_).orders().ModifyOrder(number, price - 29), OrderError::kNone);
  ASSERT_TRUE(await_inserts(4));
  EXPECT_EQ(InsertsAtBroker(terminal_).back().price, price - 29);
}

// The stop and the condition outlive a restart, but while the login stands at the review stage,
// prices beyond both triggers must send nothing.
TEST_F(TradingSessionJourney, StoredStopsAndConditionsAreSilentUntilConfirmed) {
  HoldRebar(2);
  Start();
  ASSERT_TRUE(LogInToTrade(terminal_));
  const double rebar = MarkOf(kRebarCode);
  const double gold = MarkOf("au2604");
  SetPositionStops(AccountOf(terminal_), {kRebarCode}, {{.volume = 2, .stop_price = rebar - 10}});
  ASSERT_TRUE(AccountOf(terminal_).conditions().Add({.instrument_id = GbkView("au2604"),
                                                     .price_mode = TaskPriceKind::kMarket,
                                                     .volume = 1,
                                                     .trigger_price = gold + 1}));
  ASSERT_TRUE(terminal_.WaitForStream(sim_stock::kGold));

  ASSERT_TRUE(terminal_.Restart());
  // Start did this for the first run; the restarted terminal needs it again.
  HideQuotes();
  ASSERT_TRUE(LogInToTrade(terminal_, TradeStage::kReview));
  ASSERT_TRUE(TradeAndWait(terminal_, kRebarCode, rebar - 11));
  ASSERT_TRUE(TradeAndWait(terminal_, "au2604", gold + 2));
  EXPECT_THAT(InsertsAtBroker(terminal_), IsEmpty());

  SessionOf(terminal_).ConfirmStage();
  // Fresh trades, again beyond both triggers, set them off after the confirmation. Two inserts
  // follow: one closes rebar, the other opens gold.
  AtBroker([&](SimBroker& broker) {
    TradeWithDeepBook(broker, kRebarCode, rebar - 12);
    TradeWithDeepBook(broker, "au2604", gold + 3);
  });
  ASSERT_TRUE(WaitForPosition(terminal_, kRebarCode, kLongSide, 0));
  ASSERT_TRUE(WaitForPosition(terminal_, "au2604", kLongSide, 1));
  EXPECT_THAT(InsertsAtBroker(terminal_), SizeIs(2));
}

// A new instrument makes the terminal replace its name table, so the position's stock pointer
// changes while the stop is waiting.
TEST_F(TradingSessionJourney, AStopFollowsItsContractIntoANewNameTable) {
  HoldRebar(1);
  Start();
  ASSERT_TRUE(LogInToTrade(terminal_));
  const double price = MarkOf(kRebarCode);
  SetPositionStops(AccountOf(terminal_), {kRebarCode}, {{.volume = 1, .stop_price = price - 10}});
  const STKPTR before = StoredStock(sim_stock::kRebar);

  terminal_.simulator().AddInstrument(sim_stock::kCopper, "010199", "沪铜新");
  NormalClient->RequestCodeUpdate(before.market);
  // The old pointer is merely compared here. Until it differs, the position still refers to the
  // old table and the trades below would prove nothing.
  ASSERT_TRUE(
      WaitUntil([&] { return AccountOf(terminal_).book().positions()[0].stock != before; }));
  ASSERT_TRUE(TradeAndWait(terminal_, kRebarCode, price - 9));
  EXPECT_THAT(InsertsAtBroker(terminal_), IsEmpty());
  // A trade exactly at the stop price is enough to trigger it; one above, at price - 9, was not.
  ASSERT_TRUE(TradeAndWait(terminal_, kRebarCode, price - 10));
  EXPECT_TRUE(WaitForPosition(terminal_, kRebarCode, kLongSide, 0));
}

TEST_F(TradingSessionJourney, EveryListedContractBindsToItsOwnQuote) {
  Start();
  ASSERT_TRUE(LogInToTrade(terminal_));
  struct Listed {
    BrokerInstrument terms;
    SimStock stock;
  };
  const std::vector<Listed> listed = AtBroker([](SimBroker& broker) {
    std::vector<Listed> quoted;
    for (const BrokerContract& contract : broker.contracts().all()) {
      // Contracts without a market have no quote to bind to. They may still be in the terminal's
      // table, hence the "at least" comparison of the sizes below.
      if (!contract.market) continue;
      quoted.push_back({contract.terms,
                        {contract.market->exchange().code, contract.instrument->listing().code}});
    }
    return quoted;
  });
  const ContractTable& contracts = AccountOf(terminal_).contracts();
  EXPECT_GE(contracts.all().size(), listed.size());
  for (const auto& [terms, stock] : listed) {
    const CContractInfo* contract = contracts.FindTradableContract(terms.instrument_id);
    ASSERT_TRUE(contract) << terms.instrument_id.raw;
    EXPECT_EQ(contract->stock, StoredStock(stock)) << terms.instrument_id.raw;
    EXPECT_EQ(contract->is_option, terms.product_class == ProductClass::kOptions)
        << terms.instrument_id.raw;
  }
}

TEST_F(TradingSessionJourney, TheMarginCentreOpensOnceForTwoTokens) {
  Start();
  ASSERT_TRUE(LogInToTrade(terminal_));
  SessionOf(terminal_).AddObserver(recorder_);
  // The text is sent after the token, so its arrival as a notice shows that the token before it
  // has been dealt with.
  const auto push_token = [&] {
    AtBroker([](SimBroker& broker) {
      broker.PushToAll(MarginCentreToken{});
      broker.PushToAll(gateway::Text{"之后"});
    });
  };
  bool seen = false;
  ModalScript script;
  // Runs while the first dialog is open. After the second notice both tokens are through, and a
  // second dialog would have become the active modal widget.
  script.OnDialog([&](QDialog& dialog) {
    EXPECT_TRUE(dynamic_cast<TQueryCFMMCForm*>(&dialog));
    push_token();
    EXPECT_TRUE(WaitUntil([&] { return recorder_.notices.size() == 2; }));
    EXPECT_EQ(QApplication::activeModalWidget(), &dialog);
    seen = true;
  });
  push_token();
  EXPECT_TRUE(WaitUntil([&] { return seen; }));
  SessionOf(terminal_).RemoveObserver(recorder_);
}

}  // namespace
}  // namespace vexa
