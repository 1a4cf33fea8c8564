#include "sim/broker/broker.h"

#include <gmock/gmock.h>

#include "platform/os/format.h"
#include "sim/broker/order_checks.h"
#include "support/platform/temp_home.h"
#include "support/sim/test_simulator.h"

namespace vexa {
namespace {

using namespace std::chrono_literals;
using enum TradeDirection;
using enum OffsetFlag;
using testing::ElementsAre;
using testing::IsEmpty;

class SimBrokerTest : public testing::Test {
 protected:
  // Rebar was last settled at 3200, so its limits are 3040 and 3360.
  SimBrokerTest() {
    // Awake, they have no day so far to make up.
    for (const char* code : {"rb2605", "IF2603"}) broker_.Contract(code).Quote();
    RollDay();
    broker_.TradeAt("rb2605", 3200);
    RollDay();
  }

  void RollDay() { world_.JumpTo(world_.SameTimeNextDay(), Prices::kStandStill); }
  BrokerAccount& account() { return broker_.Account("8801"); }

  // A price of 0 is any.
  OrderRequest Order(TradeDirection direction, OffsetFlag offset, int32_t volume, double price,
                     const Gbk& code = "rb2605") const {
    return {.exchange_id = broker_.Contract(code).terms.exchange_id,
            .instrument_id = code.view(),
            .direction = direction,
            .offset = offset,
            .price_type = price == 0 ? OrderPriceType::kAnyPrice : OrderPriceType::kLimit,
            .price = price,
            .volume = volume};
  }

  int32_t Place(const OrderRequest& order) {
    const PlacedOrder placed = broker_.desk().Place(account(), order);
    EXPECT_EQ(placed.refusal, std::nullopt);
    return placed.number;
  }

  PlacedOrder PlaceCondition(TriggerCondition trigger, double price, const OrderRequest& order,
                             TimeCondition validity = TimeCondition::kGoodForDay) {
    return broker_.condition_desk().Accept(account(), {{}, order, trigger, price, validity}, {});
  }

  QStringList Fills() {
    QStringList fills;
    for (const Trade_Lite& fill : account().Fills())
      fills << Format("%d at %g", fill.volume, fill.price);
    return fills;
  }

  // The codes of those that the account has heard of today.
  std::string PhasesOf(GbkView exchange_id) {
    std::string phases;
    for (const gateway::Item& push : account().pushes) {
      const auto* status = std::get_if<gateway::ExchangeStatus>(&push);
      if (status && status->exchange_id.view() == exchange_id) phases += CodeOf(status->phase);
    }
    return phases;
  }

  OrderStatus StatusOf(int32_t number) { return account().orders.at(number).record.status; }

  TempHome home_;
  SimWorld world_{1, TestStartTime(), 0};
  SimBroker broker_{world_, 1001};
};

TEST_F(SimBrokerTest, ListsFuturesAndOptionsUnderTheirExchangesCodes) {
  const std::pair<const char*, const char*> cases[] = {
      {"rb2605", "SHFE rb2605 螺纹钢2605 1 10 1 BSC"},
      {"SR605", "CZCE SR605 白糖2605 1 10 1 BSC"},
      {"GC2604", "CME GC2604 美黄金2604 1 100 0.1 USD"},
      {"GC2704", "CME GC2704 美黄金2704 1 100 0.1 USD"},
      {"SI2605", "CME SI2605 美白银2605 1 5000 0.005 USD"},
      {"si2605", "GFEX si2605 工业硅2605 1 5 5 BSC"},
      {"m2605-C-3000", "DCE m2605-C-3000 豆粕2605购3000 2 10 0.5 BSC"},
      {"10031058", "SSE 10031058 510050C2603M02900 2 10000 0.0001 BSC"},
      {"wr2605", "SHFE wr2605 线材2605 1 10 1 BSC"},
  };
  for (const auto& [code, expected] : cases) {
    const BrokerContract& contract = broker_.Contract(code);
    const BrokerInstrument& terms = contract.terms;
    EXPECT_EQ(Format("%s %s %s %c %d %g %s", terms.exchange_id.view(), terms.instrument_id.view(),
                     terms.name.view(), CodeOf(terms.product_class), terms.volume_multiple,
                     terms.price_tick, contract.currency),
              expected);
  }
  for (const BrokerContract& contract : broker_.contracts().all()) {
    EXPECT_EQ(broker_.contracts().Find(contract.terms.instrument_id), &contract);
    EXPECT_FALSE(contract.terms.name.view().Contains("主连"_gbk));
  }
}

TEST_F(SimBrokerTest, RefusesWhatAnExchangeOrABrokerWould) {
  broker_.Hold("8801", {.code = "rb2605", .volume = 3, .open_price = 3100});
  broker_.Hold("8801", {"rb2605", PositionDirection::kShort, HedgeFlag::kHedge, 1, 3100});
  Place(Order(kSell, kClose, 2, 3360));
  // What that leaves is the margin and the fee of one more lot at 3200.
  account().ledger.Deposit(kBaseCurrency, 3203.2 - account().Available(kBaseCurrency));
  OrderRequest unlisted = Order(kBuy, kOpen, 1, 3200);
  unlisted.instrument_id = "rb2699";
  OrderRequest at_nothing = Order(kBuy, kOpen, 1, 3200);
  at_nothing.price = 0;

  const std::pair<OrderRequest, const char*> cases[] = {
      {unlisted, "合约不存在"},
      {Order(kBuy, OffsetFlag{'9'}, 1, 3200), "委托字段有误"},
      {Order(kBuy, kOpen, 0, 3200), "委托数量不合法"},
      {Order(kBuy, kOpen, 201, 0), "委托数量不合法"},
      {Order(kBuy, kOpen, 1, 3200.5), "价格不是最小变动价位的整数倍"},
      {at_nothing, "价格不是最小变动价位的整数倍"},
      {Order(kBuy, kOpen, 1, 3361), "价格超出涨跌停板"},
      {Order(kSell, kOpen, 1, 3039), "价格超出涨跌停板"},
      {Order(kBuy, kOpen, 1, 3201), "资金不足"},
      {Order(kSell, kCloseToday, 2, 3200), "超过可平仓数量"},
      {Order(kBuy, kClose, 1, 3200), "超过可平仓数量"},
  };
  for (const auto& [order, reason] : cases) {
    EXPECT_EQ(broker_.desk().Place(account(), order).refusal, Gbk(reason));
  }
  const BrokerContract& rebar = broker_.Contract("rb2605");
  EXPECT_EQ(LargestOrder(account(), rebar, {}), 1);
  EXPECT_EQ(LargestOrder(account(), rebar, {.direction = kSell, .offset = kClose}), 1);
  Place(Order(kBuy, kOpen, 1, 3200));
  EXPECT_EQ(LargestOrder(account(), rebar, {}), 0);

  world_.Advance(45min, Prices::kStandStill);
  EXPECT_EQ(broker_.desk().Place(account(), Order(kSell, kClose, 1, 3200)).refusal,
            "当前不在交易时间"_gbk);
}

TEST_F(SimBrokerTest, TheClockTellsWhenAnExchangeTakesOrdersAndCancels) {
  using enum gateway::ExchangePhase;
  const struct {
    std::chrono::seconds at;
    const char* code;
    gateway::ExchangePhase phase;
    bool takes;
  } cases[] = {
      {10h + 20min, "rb2605", kNoTrading, false},
      {15h, "rb2605", kClosed, false},
      {20h + 55min, "rb2605", kAuctionOrdering, true},
      {20h + 58min + 59s, "rb2605", kAuctionOrdering, true},
      {20h + 59min, "rb2605", kAuctionMatching, false},
      {21h, "rb2605", kContinuous, true},
      {3 * 24h + 8h + 56min, "rb2605", kNoTrading, false},
      {3 * 24h + 9h + 24min, "IF2603", kClosed, false},
      {3 * 24h + 9h + 25min, "IF2603", kAuctionOrdering, true},
      {3 * 24h + 9h + 29min, "IF2603", kAuctionMatching, false},
  };
  const SimDate friday = BeijingDate(world_.now());
  for (const auto& [at, code, phase, takes] : cases) {
    SCOPED_TRACE(testing::Message() << code << " after " << at.count() << " s");
    world_.JumpTo(BeijingTime(friday, at), Prices::kStandStill);
    const BrokerContract& contract = broker_.Contract(code);
    const OrderRequest order =
        Order(kBuy, kOpen, 1, contract.PriceOf(contract.Quote().limit_down), code);
    broker_.SetPhase(code, kContinuous);
    const int32_t resting = Place(order);
    broker_.SetPhase(code, std::nullopt);
    EXPECT_EQ(PhasesOf(contract.terms.exchange_id).back(), CodeOf(phase));
    EXPECT_EQ(!broker_.desk().Place(account(), order).refusal, takes);
    EXPECT_EQ(!broker_.desk().TakeCancel(resting), takes);
  }
}

TEST_F(SimBrokerTest, AnAuctionFillsAtItsPriceAndABreakNothing) {
  using enum gateway::ExchangePhase;
  broker_.SetBook("rb2605", {{3199, 5}}, {{3200, 5}});
  broker_.SetPhase("rb2605", kAuctionOrdering);
  EXPECT_EQ(broker_.desk().Place(account(), Order(kBuy, kOpen, 1, 0)).refusal,
            "集合竞价不接受市价单"_gbk);
  Place(Order(kBuy, kOpen, 2, 3210));
  Place(Order(kBuy, kOpen, 3, 3195));
  broker_.TradeAt("rb2605", 3190);
  EXPECT_THAT(Fills(), IsEmpty());
  broker_.SetPhase("rb2605", kAuctionMatching);
  broker_.TradeAt("rb2605", 3205, 10);
  EXPECT_THAT(Fills(), ElementsAre("2 at 3205"));
  broker_.SetPhase("rb2605", kNoTrading);
  broker_.TradeAt("rb2605", 3190);
  broker_.SetBook("rb2605", {}, {{3194, 1}});
  EXPECT_THAT(Fills(), ElementsAre("2 at 3205"));
  broker_.SetPhase("rb2605", std::nullopt);
  EXPECT_THAT(Fills(), ElementsAre("2 at 3205", "1 at 3194"));
}

TEST_F(SimBrokerTest, AMarketLockedAtItsLimitFillsOnlyWhatIsTradedThere) {
  for (const auto& [direction, limit] : {std::pair(kSell, 3040), std::pair(kBuy, 3360)}) {
    broker_.TradeAt("rb2605", limit);
    EXPECT_EQ(StatusOf(Place(Order(direction, kOpen, 1, 0))), OrderStatus::kCancelled);
    const int32_t queued = Place(Order(direction, kOpen, 3, limit));
    EXPECT_EQ(StatusOf(queued), OrderStatus::kNoTradeQueueing);
    broker_.TradeAt("rb2605", limit, 2);
    EXPECT_EQ(account().orders.at(queued).Rest(), 1);
  }
}

TEST_F(SimBrokerTest, TheExchangesRefusalCanComeAfterTheNumber) {
  broker_.desk().RefuseAfterNumber(true);
  const int32_t number = Place(Order(kBuy, kOpen, 1, 3361));
  EXPECT_EQ(StatusOf(number), OrderStatus::kCancelled);
  EXPECT_EQ(account().orders.at(number).record.status_message.view(), "价格超出涨跌停板");
}

TEST_F(SimBrokerTest, AMarketOrderTakesWhatIsShownAndLeavesTheBookAsItWas) {
  broker_.SetBook("rb2605", {}, {{3200, 1}, {3205, 3}});
  broker_.desk().SetLargestFill(2);
  EXPECT_EQ(StatusOf(Place(Order(kSell, kOpen, 1, 0))), OrderStatus::kCancelled);
  EXPECT_EQ(StatusOf(Place(Order(kBuy, kOpen, 9, 0))), OrderStatus::kCancelled);
  const int32_t filled = Place(Order(kBuy, kOpen, 1, 0));
  EXPECT_THAT(Fills(), ElementsAre("1 at 3200", "2 at 3205", "1 at 3205", "1 at 3200"));
  EXPECT_EQ(broker_.desk().Cancel(filled), "委托已全部成交，不可撤单"_gbk);
  EXPECT_EQ(account().Funds()[0].frozen, 0);
}

TEST_F(SimBrokerTest, ARestingOrderWaitsUntilTheMarketReachesIt) {
  broker_.TradeAt("rb2605", 3190);
  const int32_t number = Place(Order(kBuy, kOpen, 3, 3189));
  broker_.TradeAt("rb2605", 3190);
  EXPECT_THAT(Fills(), IsEmpty());
  broker_.TradeAt("rb2605", 3189, 1);
  broker_.SetBook("rb2605", {{3189, 5}}, {{3190, 5}});
  EXPECT_THAT(Fills(), ElementsAre("1 at 3189")) << "a trade counts once";

  broker_.desk().SetMatching(false);
  broker_.SetBook("rb2605", {}, {{3185, 5}});
  EXPECT_EQ(StatusOf(number), OrderStatus::kPartTradedQueueing);
  broker_.desk().SetMatching(true);
  EXPECT_THAT(Fills(), ElementsAre("1 at 3189", "2 at 3185"));

  // Nobody has looked at copper, and it has no book yet today.
  const int32_t unwatched = Place(Order(kBuy, kOpen, 1, 81000, "cu2604"));
  world_.Advance(1min, Prices::kMove);
  EXPECT_EQ(StatusOf(unwatched), OrderStatus::kAllTraded);
}

TEST_F(SimBrokerTest, OptionsCostTheirPremiumAndForeignFuturesDollars) {
  broker_.desk().SetMatching(false);
  broker_.desk().Fill(Place(Order(kBuy, kOpen, 2, 50, "m2605-C-3000")));
  broker_.desk().Fill(Place(Order(kSell, kOpen, 1, 80, "m2605-P-3000")));
  broker_.desk().Fill(Place(Order(kSell, kOpen, 1, 3400, "GC2604")));
  broker_.TradeAt("m2605-C-3000", 70);
  broker_.TradeAt("GC2604", 3390.5);
  QStringList all;
  for (const CurrencyFunds& funds : account().Funds()) {
    all << Format("%s premium %g profit %g fees %g margin %g equity %.2f", funds.currency.view(),
                  funds.premium, funds.position_profit, funds.fees, funds.margin, funds.equity);
  }
  EXPECT_THAT(all, ElementsAre("BSC premium -200 profit 0 fees 9 margin 3800 equity 9999791.00",
                               "USD premium 0 profit 950 fees 3 margin 34000 equity 1000947.00"));
}

TEST_F(SimBrokerTest, ConditionsFireOnceOnThePriceThatTheyName) {
  // The last price stays at 3200, the bid at 3190 and the ask at 3210.
  broker_.TradeAt("rb2605", 3200);
  const std::pair<std::string_view, double> sources[] = {
      {"5678", 3200}, {"9ABC", 3210}, {"DEFH", 3190}};
  const std::pair<double, std::string_view> fired_by_offset[] = {
      {-1, "ccbb"}, {0, "bcbc"}, {1, "bbcc"}};
  for (const auto& [triggers, price] : sources) {
    for (const auto& [offset, expected] : fired_by_offset) {
      account().conditions.clear();
      for (const char trigger : triggers) {
        PlaceCondition(TriggerCondition{trigger}, price + offset, Order(kBuy, kOpen, 1, 3100));
      }
      broker_.SetBook("rb2605", {{3190, 1}}, {{3210, 1}});
      broker_.SetBook("rb2605", {{3190, 1}}, {{3210, 1}});
      std::string statuses;
      for (const auto& condition : account().Conditions()) statuses += CodeOf(condition.status);
      EXPECT_EQ(statuses, expected) << triggers << ' ' << offset;
    }
  }
  EXPECT_EQ(account().orders.size(), 18u);

  account().conditions.clear();
  const OrderRequest close = Order(kSell, kClose, 1, 0);
  EXPECT_EQ(PlaceCondition(TriggerCondition{'G'}, 3200, close).refusal, "触发条件有误"_gbk);
  const int32_t number = PlaceCondition(TriggerCondition::kBidAtOrBelow, 3180, close).number;
  broker_.SetBook("rb2605", {}, {{3210, 1}});
  EXPECT_EQ(account().Conditions()[0].status, OrderStatus::kNotTouched) << "no bid is no price";
  broker_.SetBook("rb2605", {{3180, 1}}, {});
  EXPECT_EQ(account().Conditions()[0].status_message.view(), "[09:35:00]下单失败：超过可平仓数量");
  EXPECT_TRUE(broker_.condition_desk().Cancel(account(), number));
}

TEST_F(SimBrokerTest, TheNightSessionBeginsANewDayThatKeepsOnlyPositionsAndLastingConditions) {
  broker_.Hold("8801", {.code = "IF2603", .volume = 2, .open_price = 4000});
  broker_.TradeAt("IF2603", 4100);
  const OrderRequest order = Order(kBuy, kOpen, 1, 3100);
  Place(order);
  PlaceCondition(TriggerCondition::kLastAbove, 3300, order);
  PlaceCondition(TriggerCondition::kLastAbove, 3301, order, TimeCondition::kGoodTillCancelled);

  world_.Advance(11h + 19min, Prices::kStandStill);
  EXPECT_EQ(broker_.trading_day(), 20260313);
  EXPECT_EQ(PhasesOf("SHFE"), "PTPTC");

  world_.Advance(1min, Prices::kStandStill);
  EXPECT_EQ(broker_.trading_day(), 20260316);
  EXPECT_THAT(account().Orders(), IsEmpty());
  EXPECT_THAT(account().Conditions(),
              ElementsAre(testing::Field(&ServerConditionOrder::trigger_price, 3301)));
  ASSERT_EQ(account().Positions().size(), 1u);
  EXPECT_EQ(account().Positions()[0].open_cost, 2 * 300 * 4000);
  EXPECT_EQ(account().Positions()[0].position_cost, 2 * 300 * 4100);
  EXPECT_EQ(account().Funds()[0].frozen, 0);
}

}  // namespace
}  // namespace vexa
