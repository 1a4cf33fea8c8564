#include "support/tradegw/model_gateway.h"

#include <gmock/gmock.h>

#include "platform/os/format.h"
#include "support/core/core_home.h"
#include "support/sim/test_simulator.h"
#include "tradegw/wire/codec.h"

namespace vexa {
namespace {

using namespace std::chrono_literals;

// A terminal that keeps its book from the pushes alone, and trades through every fault.
class FaultyRun {
 public:
  explicit FaultyRun(uint64_t seed) : random_(seed) {
    mailbox_.On<TradeReply>([this](const TradeReply& reply) { Take(reply); });
    model_.gateway().TradeLogin(mailbox_.handle(), {.account = "8801", .password = "secret"});
    model_.Settle();
    for (int step = 0; step < 60; ++step) Step();
    model_.Mend();
    model_.Advance(30s);
  }

  void ExpectTheBrokersBook() {
    const BrokerAccount& account = model_.broker().Account("8801");
    ASSERT_EQ(orders_.size(), account.orders.size());
    for (const auto& [number, order] : account.orders) {
      EXPECT_EQ(Encode(gateway::Packet(gateway::Push{0, orders_[number]})),
                Encode(gateway::Packet(gateway::Push{0, order.record})));
    }
    EXPECT_EQ(trade_ids_.size(), account.Fills().size());
  }

  std::vector<Gbk> story;
  bool ended = false;

 private:
  void Step() {
    model_.InjectFault(random_);
    const double price = model_.broker().Contract("rb2605").MarkPrice() + random_.Below(5) - 2;
    if (random_.Coin()) {
      model_.gateway().TradeSendOrder({.exchange_id = GbkView("SHFE"),
                                       .instrument_id = GbkView("rb2605"),
                                       .price = price,
                                       .volume = 3});
    } else if (random_.Coin() && !orders_.empty()) {
      model_.gateway().TradeCancelOrder(orders_.rbegin()->second, {});
    } else {
      model_.broker().TradeAt("rb2605", price, 1);
    }
    random_.Coin() ? model_.CarrySome(random_) : model_.Advance(1s);
  }

  void Take(const TradeReply& reply) {
    story.push_back(FormatGbk("%u %d %s", TickCount(), CodeOf(reply.code), reply.text));
    if (const auto* outcome = reply.As<OrderOutcome>()) story.push_back(outcome->text);
    ended |= reply.code == ReplyCode::kLogin && reply.failed;
    if (const auto* fill = reply.As<Trade_Lite>()) trade_ids_.emplace(fill->trade_id.view());
    const auto* order = reply.As<CVexaOrderField>();
    if (!order) return;
    CVexaOrderField& kept = orders_[order->order_number];
    const bool finished =
        kept.status == OrderStatus::kAllTraded || kept.status == OrderStatus::kCancelled;
    if (!finished && order->traded_volume >= kept.traded_volume) kept = *order;
  }

  FakeClock clock_{TestStartTime()};
  ModelGateway model_{clock_};
  SimRandom random_;
  Mailbox mailbox_;
  std::map<int32_t, CVexaOrderField> orders_;
  std::set<Gbk> trade_ids_;
};

TEST(ModelGateway, ASeedReplaysExactlyAndNoFaultMakesTheBrokerLie) {
  CoreHome home;
  int finished = 0;
  for (uint64_t seed = 1; seed <= 6; ++seed) {
    SCOPED_TRACE(seed);
    const std::vector<Gbk> story = FaultyRun(seed).story;
    FaultyRun again(seed);
    EXPECT_EQ(again.story, story);
    if (again.ended) continue;
    again.ExpectTheBrokersBook();
    ++finished;
  }
  EXPECT_GE(finished, 3);
}

}  // namespace
}  // namespace vexa
