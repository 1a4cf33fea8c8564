/*
 * Drives a simulator and checks what a raw client on its realtime port receives, and in what
 * order. The fixture logs in on the info port for a session id, presents that id on the realtime
 * port and keeps the first items as the greeting. Tests then subscribe through the client, change
 * the simulator directly and read the next batch of items.
 */
#include <gmock/gmock.h>

#include "raw_client.h"
#include "support/platform/temp_home.h"
#include "support/platform/waiting.h"

namespace vexa {
namespace {

using namespace std::chrono;
using namespace sim_stock;
using enum RtItemType;
using testing::ElementsAre;

std::vector<RtItemType> TypesOf(const std::vector<RawClient::Item>& items) {
  std::vector<RtItemType> types;
  for (const RawClient::Item& item : items) types.push_back(item.type);
  return types;
}

// Finds the newest match, since one batch may hold several items of a type. The type is tested
// before the body is read as a T. With no match the result is empty, and value() in the callers
// then throws and fails the test.
template <Record T>
std::optional<T> LastOf(const std::vector<RawClient::Item>& items, RtItemType type,
                        uint16_t market = market_code::kShfe) {
  std::optional<T> last;
  for (const RawClient::Item& item : items) {
    if (item.type == type && As<T>(item.body).market_code == market) last = As<T>(item.body);
  }
  return last;
}

class SimRealtimeServerTest : public testing::Test {
 protected:
  SimRealtimeServerTest() {
    client_.LogInRealtime(session_id_);
    greeting_ = client_.ReceiveItems();
  }

  std::vector<RawClient::Item> Subscribe(const std::vector<SimStock>& stocks) {
    client_.Subscribe(SubscriptionOp::kAdd, stocks);
    return client_.ReceiveItems();
  }

  TempHome home_;
  TestSimulator sim_;
  // The order of these members matters: the simulator must be up before this login, and the id
  // must exist before the constructor body logs client_ in.
  uint32_t session_id_ = As<LoginAnswerHead>(RawClient(sim_, kInfoPort).LogIn().body).session_id;
  RawClient client_{sim_, kRealTimePort};
  std::vector<RawClient::Item> greeting_;
};

TEST_F(SimRealtimeServerTest, TakesAnySimulatorsSessionIdButNoOther) {
  const TestSimulator other;
  RawClient redirected(other, kRealTimePort), forger(other, kRealTimePort);
  redirected.LogInRealtime(session_id_);
  forger.LogInRealtime(session_id_ + 2);
  EXPECT_TRUE(redirected.Receive());
  EXPECT_FALSE(forger.Receive());
}

TEST_F(SimRealtimeServerTest, SendsStaticsAndThenAQuoteOfTheRightFormForEachAddition) {
  // The unknown stock {1, "none"} adds nothing. The other five give twelve items: three each for
  // copper and sugar, two each for the index, the bank and the euro.
  EXPECT_THAT(
      TypesOf(Subscribe({kCopper, kSugar, {1, "none"}, kShanghaiIndex, kPingAnBank, kEuro})),
      ElementsAre(kStatic, kQuoteSettle5, kTagged, kStatic, kQuoteSettle1, kTagged, kStatic, kTrade,
                  kStatic, kQuote10, kStatic, kQuote1));
}

TEST_F(SimRealtimeServerTest, SendsOnlyWhatIsStillSubscribed) {
  Subscribe({kGold});
  client_.Subscribe(SubscriptionOp::kReset, {});
  Subscribe({kCopper, kRebar});
  client_.Subscribe(SubscriptionOp::kRemove, {kRebar});
  // The removal travels over the connection while PushPrice acts on the simulator directly, so a
  // push made too early could still find rebar subscribed.
  ASSERT_TRUE(WaitUntil([&] { return sim_.Subscriptions() == std::set{kCopper}; }));
  // The push to the main contract is the one that arrives, as a quote of copper itself; gold and
  // rebar must stay silent.
  for (const SimStock& stock : {kGold, kRebar, kCopperMain}) sim_.PushPrice(stock, 80'000, 3);
  const auto items = client_.ReceiveItems();
  ASSERT_THAT(TypesOf(items), ElementsAre(kQuoteSettle5));
  const auto quote = As<RtQuoteSettleItem<5>>(items[0].body);
  EXPECT_EQ(quote.code.view(), kCopper.code);
  EXPECT_EQ(quote.last, 80'000);
  EXPECT_EQ(quote.last_volume, 3);
  EXPECT_EQ(quote.time, 333500u);
}

TEST_F(SimRealtimeServerTest, TellsOfTheCloseAndItsClockGoesOn) {
  EXPECT_EQ(LastOf<RtMarketStatusItem>(greeting_, kMarketStatus).value().status, 2);
  Subscribe({kCopper});
  sim_.AdvanceClock(6h);
  const auto items = client_.ReceiveItems();
  EXPECT_EQ(LastOf<RtMarketStatusItem>(items, kMarketStatus).value().status, 0);
  // Six hours on from 333500 is 393500: the hours lead the number and run on past 24.
  EXPECT_EQ(LastOf<RtMarketTimeItem>(items, kMarketTime).value().time, 393500u);
  EXPECT_GT(LastOf<RtQuoteSettleItem<5>>(items, kQuoteSettle5).value().settlement, 0);
}

TEST_F(SimRealtimeServerTest, ANewDayBringsItsDateAndYesterdaysClose) {
  Subscribe({kCopper});
  const SimQuote yesterday = sim_.Quote(kCopper);
  sim_.RollDay();
  const auto items = client_.ReceiveItems();
  EXPECT_EQ(LastOf<RtMarketTimeItem>(items, kMarketTime).value().date, 20260311u);
  EXPECT_EQ(LastOf<RtStaticItem>(items, kStatic).value().prev_close, yesterday.last);
  EXPECT_EQ(LastOf<RtQuoteSettleItem<5>>(items, kQuoteSettle5).value().volume, 0);
}

TEST_F(SimRealtimeServerTest, TheWalkRunsTheClockAndTrades) {
  Subscribe({kCopper});
  const double volume = sim_.Quote(kCopper).volume;
  sim_.StartWalk(1000);
  EXPECT_TRUE(WaitUntil(
      [&] { return sim_.Now() > TestStartTime() && sim_.Quote(kCopper).volume > volume + 100; }));
}

TEST_F(SimRealtimeServerTest, AClientThatLagsMissesQuotesButEndsWithTheLatest) {
  constexpr size_t kQuotes = 60'000;
  Subscribe({kCopper});
  sim_.Stall(Port::kRealtime);
  sim_.Trade(kQuotes);
  sim_.PushPrice(kCopper, 80'000, 1);
  sim_.Stall(Port::kRealtime, false);
  size_t received = 0;
  // No walk runs, so the target volume stands still and the loop ends once the newest quote has
  // come.
  for (double volume = 0; volume != sim_.Quote(kCopper).volume;) {
    const auto items = client_.ReceiveItems();
    volume = LastOf<RtQuoteSettleItem<5>>(items, kQuoteSettle5).value().volume;
    received += items.size();
  }
  EXPECT_LT(received, kQuotes);
}

TEST_F(SimRealtimeServerTest, ReturnsOnTheSameAddressAfterAStop) {
  sim_.Stop();
  EXPECT_FALSE(client_.Receive());
  EXPECT_FALSE(RawClient(sim_, kInfoPort).Receive());
  sim_.Return();
  EXPECT_EQ(RawClient(sim_, kInfoPort).LogIn().head.type, FrameType::kLoginAnswer);
}

}  // namespace
}  // namespace vexa
