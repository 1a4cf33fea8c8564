#include <gmock/gmock.h>

#include "platform/os/sleep_watch.h"
#include "support/tradesession/trade_rig.h"
#include "tradesession/orders/list_actions.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using testing::Field;
using testing::IsEmpty;
using testing::SizeIs;
using State = OrderTaskRunner::State;

TEST(TaskPrice, FollowsItsKind) {
  using enum TaskPriceKind;
  const QuotePrices quote{.last = 100, .bid = 98, .ask = 103, .limit_up = 110, .limit_down = 90};
  const TradeSettings settings{.price_offset = 3};
  const struct {
    TaskPriceKind kind;
    OrderPrice buy, sell;
  } cases[] = {{kOppositeBySetting, OrderPrice::Limit(104.5), OrderPrice::Limit(96.5)},
               {kOpposite, OrderPrice::Limit(104), OrderPrice::Limit(97)},
               {kFixed, OrderPrice::Limit(1), OrderPrice::Limit(1)},
               {kQueue, OrderPrice::Limit(99), OrderPrice::Limit(102)},
               {kLast, OrderPrice::Limit(101), OrderPrice::Limit(99)},
               {kAnyOrLimitUp, OrderPrice::Market(), OrderPrice::Limit(110)},
               {kAnyOrLimitDown, OrderPrice::Limit(90), OrderPrice::Market()},
               {TaskPriceKind{12}, OrderPrice::Market(), OrderPrice::Market()}};
  for (const auto& [kind, buy, sell] : cases) {
    OrderScript task{.price_kind = kind, .price = 1};
    EXPECT_EQ(std::get<OrderPrice>(PriceOfTask(task, quote, 0.5, settings)), buy);
    task.direction = TradeDirection::kSell;
    EXPECT_EQ(std::get<OrderPrice>(PriceOfTask(task, quote, 0.5, settings)), sell);
  }
}

TEST(TaskPrice, KeepsAQuotedOneWithinTheLimitsAndATypedOneAsItIs) {
  using enum TaskPriceKind;
  const QuotePrices quote{.last = 92, .bid = 92, .ask = 108, .limit_up = 110, .limit_down = 90};
  const QuotePrices option{.last = 2, .bid = 2, .ask = 3};
  const struct {
    QuotePrices quote;
    TaskPriceKind kind;
    double buy, sell;
  } cases[] = {{quote, kOpposite, 110, 90}, {quote, kFixed, 9, 9}, {option, kOpposite, 12, 0.5}};
  for (const auto& [quoted, kind, buy, sell] : cases) {
    OrderScript task{.price_kind = kind, .price = 9};
    EXPECT_EQ(std::get<OrderPrice>(PriceOfTask(task, quoted, 0.5, {})).value, buy);
    task.direction = TradeDirection::kSell;
    EXPECT_EQ(std::get<OrderPrice>(PriceOfTask(task, quoted, 0.5, {})).value, sell);
  }
}

// Five lots of rebar are held, and nothing fills unless the test says so.
class OrderTasks : public testing::Test {
 protected:
  void SetUp() override {
    rig_.broker().Hold(kTraderAccount, {.code = "rb2605", .volume = 5, .open_price = 3000});
    ASSERT_TRUE(rig_.LogIn());
    rig_.Trade("rb2605", 3200);
    desk().SetMatching(false);
  }

  OrderTaskRunner& tasks() { return rig_.account().tasks(); }
  OrderDesk& desk() { return rig_.broker().desk(); }
  static OrderScript Closing() {
    return {.instrument_id = GbkView("rb2605"),
            .direction = TradeDirection::kSell,
            .offset = OffsetFlag::kClose,
            .volume = 5,
            .description = "平",
            .price_kind = TaskPriceKind::kOpposite};
  }
  // The number of the first order.
  int Start(std::vector<OrderScript> scripts) {
    const int number = rig_.broker().next_order_number();
    EXPECT_TRUE(tasks().StartByHand(scripts));
    rig_.Settle();
    return number;
  }
  int Reverse(TaskPriceKind price_kind = TaskPriceKind::kOpposite) {
    OrderScript closing = Closing();
    closing.price_kind = price_kind;
    closing.reopens = closing.volume;
    return Start({closing});
  }
  // The market has left 3 of its 5 lots.
  int ReverseInPart() {
    const int number = Reverse(TaskPriceKind::kMarket);
    desk().Fill(number, 2);
    desk().Cancel(number, "市价单未成交部分已撤销");
    rig_.Settle();
    return number;
  }
  // By another terminal.
  void CloseElsewhere(int lots) {
    const PlacedOrder order =
        desk().Place(rig_.broker().Account(kTraderAccount),
                     {.exchange_id = rig_.broker().Contract("rb2605").terms.exchange_id,
                      .instrument_id = GbkView("rb2605"),
                      .direction = TradeDirection::kSell,
                      .offset = OffsetFlag::kClose,
                      .price = 3190,
                      .volume = lots});
    desk().Fill(order.number);
    rig_.Settle();
  }
  void Set(TradeSettingField field, int value) {
    ASSERT_TRUE(rig_.account().ChangeSetting(field, value));
  }
  bool Logged(const char* text) { return tasks().log().join(u'\n').contains(text); }
  static auto VolumesAre(auto... lots) {
    return ElementsAre(Field(&OrderRequest::volume, lots)...);
  }

  TradeRig rig_;
};

TEST_F(OrderTasks, TheRestIsPlacedAgainAtAFreshPriceAndThenTheReverseOpens) {
  const int first = Reverse();
  desk().Fill(first, 2);
  rig_.PassSeconds(4);
  rig_.Quote("rb2605", 3190, 3190, 3191);
  EXPECT_THAT(rig_.Inserts(), SizeIs(1));
  rig_.broker().faults().Add<gateway::CancelOrder>({.mishap = BrokerMishap::kFillFirst, .lots = 1});
  rig_.PassSeconds(1);
  ASSERT_THAT(rig_.Inserts(), VolumesAre(5, 2));
  EXPECT_EQ(rig_.Inserts()[1].price, 3190);

  desk().SetMatching(true);
  rig_.Trade("rb2605", 3195);
  EXPECT_EQ(rig_.Held("rb2605", PositionDirection::kShort), 5);
  EXPECT_EQ(tasks().state(), State::kIdle);
  EXPECT_EQ(
      tasks().log().mid(0, 3),
      QStringList(
          {"", "<2026-03-11 09:35:00.000> 平。",
           "<2026-03-11 09:35:00.000> 自动下单: rb2605 卖出 平仓 5手 价格: 3200.0000，投机。"}));
  EXPECT_EQ(TradeLogRecords(TradeLogCode::kOrderRequest)[0],
            "rb2605|1|1|1|3200.0000|5|自动|1|0.0000");
}

TEST_F(OrderTasks, WithoutReInputAReverseOpensOnlyWhatItHasClosed) {
  Set(&TradeSettings::re_input_order, false);
  Reverse();
  rig_.PassSeconds(5);
  EXPECT_THAT(rig_.Inserts(), VolumesAre(5));
  EXPECT_TRUE(Logged("由于前一任务未能完成，[对 rb2605(买,投) 快捷反手（反向开仓）]已被撤销。"));

  desk().Fill(Reverse(), 2);
  rig_.PassSeconds(5);
  EXPECT_THAT(rig_.Inserts(), VolumesAre(5, 5, 2));
}

TEST_F(OrderTasks, AQuickActionGoesAsFarBeyondTheOppositePriceAsItsSettingSays) {
  const PositionKey rebar{GbkView("rb2605")};
  const struct {
    QuickAction action;
    int ticks;
    double bid;
    OrderPrice price;
  } cases[] = {
      {QuickAction::kClose, 0, 3200, OrderPrice::Market()},
      {QuickAction::kClose, 3, 3200, OrderPrice::Limit(3197)},
      {QuickAction::kLock, -2, 3200, OrderPrice::Limit(3202)},
      {QuickAction::kReverse, 3, 0, OrderPrice::Market()},
      {QuickAction::kCloseAll, 3, 3200, OrderPrice::Market()},
  };
  for (const auto& [action, ticks, bid, price] : cases) {
    Set(&TradeSettings::price_offset, ticks);
    rig_.Quote("rb2605", 3200, bid, 3201);
    const int number = Start(
        TasksForPositions(rig_.book(), {&rebar, 1}, action, rig_.session().settings()).scripts);
    const OrderRequest sent = rig_.Inserts().back();
    EXPECT_EQ((OrderPrice{sent.price_type, sent.price}), price) << ticks << ' ' << bid;
    tasks().Dismiss();
    desk().Cancel(number);
    rig_.Settle();
  }
}

TEST_F(OrderTasks, AReverseThatDoesNotAwaitItsRestAlsoOpensWhatWasClosedInAnotherWay) {
  Set(&TradeSettings::action_on_limit, true);
  ReverseInPart();
  CloseElsewhere(1);
  rig_.Quote("rb2605", 3200, 0, 3200);
  GetQuoteRecord(rig_.StockOf("rb2605"))->limit_down =
      GetQuoteRecord(rig_.StockOf("rb2605"))->asks[0].price;
  rig_.PassSeconds(5);
  EXPECT_THAT(rig_.Inserts(), VolumesAre(5, 2, 5));
}

TEST_F(OrderTasks, WhatAReverseHasYetToOpenEndsWhenTheUserClosesOrCancelsAll) {
  const PositionKey rebar{GbkView("rb2605")};
  const auto act = [&](QuickAction action) {
    if (!OnlyCloses(action) && tasks().QuickOrderIn("rb2605")) return;
    std::ignore = tasks().StartByHand(
        TasksForPositions(rig_.book(), {&rebar, 1}, action, rig_.session().settings()).scripts);
    rig_.Settle();
  };
  OrderService& orders = rig_.account().orders();
  const auto sell = [&](double price, bool is_auto = false) {
    EXPECT_TRUE(
        orders.SendOrder({.instrument_id = GbkView("rb2605"),
                          .direction = TradeDirection::kSell,
                          .offset = OffsetFlag::kClose,
                          .price = price == 0 ? OrderPrice::Market() : OrderPrice::Limit(price),
                          .volume = 1,
                          .is_auto = is_auto}));
    rig_.Settle();
  };
  const auto open = [this](TradeDirection direction, double price) {
    desk().SetMatching(true);
    rig_.Order("rb2605", direction, OffsetFlag::kOpen, 1, price);
  };
  const auto fire_a_stop = [this] {
    rig_.SetStops("rb2605", PositionDirection::kLong, {{.volume = 3, .stop_price = 3190}});
    const int number = rig_.broker().next_order_number();
    rig_.Trade("rb2605", 3190);
    desk().Fill(number, 1);
    rig_.Settle();
  };
  const struct {
    const char* event;
    std::function<void()> take;
    int longs, shorts;
  } cases[] = {
      {"nothing", [] {}, 0, 5},
      {"快捷平仓", [&] { act(QuickAction::kClose); }, 0, 0},
      {"反手 again", [&] { act(QuickAction::kReverse); }, 0, 5},
      {"锁仓", [&] { act(QuickAction::kLock); }, 0, 5},
      {"a close whose lots orders hold", [&] { orders.EndOpenings("rb2605"); }, 0, 0},
      {"平仓", [&] { sell(0); }, 0, 0},
      {"a take-profit", [&] { sell(3300); }, 1, 4},
      {"平仓 by 自动", [&] { sell(0, true); }, 0, 0},
      {"a stop's or another terminal's close of some", [&] { CloseElsewhere(1); }, 0, 5},
      {"of all", [&] { CloseElsewhere(3); }, 0, 5},
      {"a stop that fills bit by bit", fire_a_stop, 0, 5},
      {"卖开", [&] { open(TradeDirection::kSell, 0); }, 0, 6},
      {"买开", [&] { open(TradeDirection::kBuy, 0); }, 1, 0},
      {"买开 that only rests", [&] { open(TradeDirection::kBuy, 3100); }, 0, 5},
      {"全部撤单", [&] { EXPECT_TRUE(orders.CancelAllOrders().found_any()); }, 3, 0},
      {"a cancel of all that sells",
       [&] { orders.CancelOrders(OrderFilter{GbkView("rb2605"), TradeDirection::kSell}); }, 3, 0},
      {"a cancel of all that buys",
       [&] { orders.CancelOrders(OrderFilter{GbkView("rb2605"), TradeDirection::kBuy}); }, 0, 5},
      {"a cancel at one price",
       [&] { orders.CancelOrders(OrderFilter{.instrument_id = GbkView("rb2605"), .price = 3200}); },
       0, 5},
      {"a close elsewhere", [&] { orders.EndOpenings("m2605"); }, 0, 5},
  };
  for (const auto& [event, take, longs, shorts] : cases) {
    SCOPED_TRACE(event);
    ReverseInPart();
    rig_.events().TakeNotices();
    take();
    desk().SetMatching(true);
    rig_.Trade("rb2605", 3200);
    rig_.PassSeconds(6);
    EXPECT_EQ(rig_.Held("rb2605"), longs);
    EXPECT_EQ(rig_.Held("rb2605", PositionDirection::kShort), shorts);
    EXPECT_EQ(tasks().task_count(), 0u);
    EXPECT_THAT(rig_.events().TakeNotices(), SizeIs(shorts < 5 ? 1 : 0));

    std::ignore = orders.CancelAllOrders();
    rig_.Settle();
    for (const auto& [direction, lots] :
         {std::pair(TradeDirection::kSell, longs), {TradeDirection::kBuy, shorts}}) {
      if (lots > 0) rig_.Order("rb2605", direction, OffsetFlag::kClose, lots);
    }
    rig_.Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 5);
    ASSERT_EQ(rig_.Held("rb2605"), 5);
    desk().SetMatching(false);
  }
}

TEST_F(OrderTasks, AQuickActionIsFinishedUnlessTheUserCloses) {
  using enum QuickAction;
  const PositionKey rebar{GbkView("rb2605")};
  const auto act = [&](QuickAction action) {
    if (!OnlyCloses(action) && tasks().QuickOrderIn("rb2605")) return;
    std::ignore = tasks().StartByHand(
        TasksForPositions(rig_.book(), {&rebar, 1}, action, rig_.session().settings()).scripts);
    rig_.Settle();
  };
  // It takes some lots of each order, and leaves the others.
  const auto trade = [this] {
    const std::set<int> working = rig_.broker().Account(kTraderAccount).working;
    for (const int number : working) {
      desk().Fill(number, 6);
      desk().Cancel(number, "市价单未成交部分已撤销");
    }
    rig_.Settle();
  };
  const struct {
    const char* presses;
    QuickAction first, second;
    int bought, longs, shorts;
  } cases[] = {{"反手 twice", kReverse, kReverse, 0, 0, 20},
               {"反手, 锁仓", kReverse, kLock, 0, 0, 20},
               {"反手, 快捷平仓, 买入", kReverse, kClose, 10, 10, 0},
               {"快捷平仓 twice, 买入", kClose, kClose, 10, 10, 0},
               {"快捷平仓, 反手", kClose, kReverse, 0, 0, 0},
               {"快捷平仓, 锁仓", kClose, kLock, 0, 0, 0},
               {"锁仓, 反手", kLock, kReverse, 0, 20, 20}};
  for (const auto& [presses, first, second, bought, longs, shorts] : cases) {
    // The second comes between two orders of the first, or while its order works.
    for (const bool is_between : {true, false}) {
      SCOPED_TRACE(testing::Message() << presses << ' ' << is_between);
      desk().SetMatching(true);
      rig_.Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 20 - rig_.Held("rb2605"));
      desk().SetMatching(false);
      act(first);
      if (is_between) trade();
      rig_.PassSeconds(2);
      act(second);
      trade();
      desk().SetMatching(true);
      if (bought > 0) rig_.Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, bought);
      desk().SetMatching(false);
      for (int second = 0; second < 60; ++second) {
        rig_.PassSeconds(1);
        trade();
      }
      EXPECT_EQ(rig_.Held("rb2605"), longs);
      EXPECT_EQ(rig_.Held("rb2605", PositionDirection::kShort), shorts);
      EXPECT_EQ(tasks().task_count(), 0u);
      EXPECT_EQ(tasks().failure_count(), 0);

      desk().SetMatching(true);
      const int opened = rig_.Held("rb2605", PositionDirection::kShort);
      if (opened > 0) rig_.Order("rb2605", TradeDirection::kBuy, OffsetFlag::kClose, opened);
    }
  }
}

TEST_F(OrderTasks, AQuickActionThatRestsInABreakWorksUntilItsOrderIsOverThoughTheUserHasGivenItUp) {
  for (const bool aborts : {true, false}) {
    SCOPED_TRACE(aborts);
    rig_.broker().requests().clear();
    const int number = Reverse();
    rig_.broker().SetPhase("rb2605", gateway::ExchangePhase::kNoTrading);
    rig_.PassSeconds(100);
    EXPECT_EQ(tasks().QuickOrderIn("rb2605"), number);
    EXPECT_EQ(tasks().QuickOrderIn("m2605"), std::nullopt);
    if (aborts) {
      tasks().Dismiss();
    } else {
      std::ignore = rig_.account().orders().CancelOrders(std::vector{number});
    }
    rig_.Settle();
    EXPECT_TRUE(IsOrderWorking(*rig_.book().FindOrder(number))) << "the exchange keeps it";
    EXPECT_EQ(tasks().QuickOrderIn("rb2605"), number);
    rig_.broker().SetPhase("rb2605", std::nullopt);
    desk().Fill(number);
    rig_.Settle();
    EXPECT_EQ(tasks().QuickOrderIn("rb2605"), number) << "it has only just filled";
    rig_.PassSeconds(1);
    EXPECT_EQ(tasks().QuickOrderIn("rb2605"), std::nullopt);
    rig_.PassSeconds(8);
    EXPECT_THAT(rig_.Inserts(), VolumesAre(5)) << "the reverse has ended";
    desk().SetMatching(true);
    rig_.Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 5);
    desk().SetMatching(false);
  }
}

// One of them has not been answered yet.
TEST_F(OrderTasks, WhoAbortsAllIsToldWhichOrdersStayAtTheExchange) {
  OrderScript opening = Closing();
  opening.instrument_id = GbkView("m2605");
  opening.offset = OffsetFlag::kOpen;
  opening.price_kind = TaskPriceKind::kMarket;
  desk().Fill(Reverse(), 2);
  rig_.Settle();
  rig_.broker().faults().Add<gateway::InsertOrder>({BrokerMishap::kAnswerLate});
  Start({opening});
  rig_.events().TakeNotices();
  tasks().Dismiss();
  rig_.Settle();
  EXPECT_THAT(rig_.events().TakeNotices(),
              ElementsAre("已中止，以下委托仍然有效，不需要时请撤单：\r\n\r\n"
                          "rb2605 卖平3手\r\nm2605 卖开5手"));
}

TEST_F(OrderTasks, AQuickCloseGoesOnWithTheLotsThatTheNextOneDoesNotTake) {
  OrderScript next = Closing();
  for (const bool is_offline : {false, true}) {
    SCOPED_TRACE(is_offline);
    OrderScript first = Closing();
    first.volume = is_offline ? 5 : 3;
    first.price_kind = TaskPriceKind::kMarket;
    const int number = Start({first});
    desk().Fill(number, 1);
    desk().Cancel(number, "市价单未成交部分已撤销");
    rig_.Settle();
    desk().SetMatching(true);
    rig_.broker().links().SetReachable(!is_offline);
    rig_.PassSeconds(1);
    next.volume = is_offline ? 4 : 2;
    Start({next});
    EXPECT_EQ(rig_.Held("rb2605"), is_offline ? 4 : 2);
    rig_.broker().links().SetReachable(true);
    rig_.PassSeconds(20);
    EXPECT_EQ(rig_.Held("rb2605"), 0);
    rig_.Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 5);
    desk().SetMatching(false);
  }
}

TEST_F(OrderTasks, AnOpeningOrderGoesOnceTheUserClosesAndWhatItFillsMeanwhileIsTold) {
  OrderScript opening = Closing();
  opening.offset = OffsetFlag::kOpen;
  opening.time_out = 60;
  for (const bool has_number : {true, false}) {
    SCOPED_TRACE(has_number);
    if (!has_number) rig_.broker().faults().Add<gateway::InsertOrder>({BrokerMishap::kAnswerLate});
    const int number = Start({opening});
    if (has_number) desk().Fill(number, 2);
    rig_.Settle();
    rig_.broker().faults().Add<gateway::CancelOrder>(
        {.mishap = BrokerMishap::kFillFirst, .lots = 1});
    rig_.Order("rb2605", TradeDirection::kSell, OffsetFlag::kClose, 1);
    rig_.broker().links().ReleaseAnswers();
    rig_.PassSeconds(1);
    EXPECT_EQ(rig_.book().FindOrder(number)->status, OrderStatus::kCancelled);
    EXPECT_THAT(rig_.events().TakeNotices(),
                ElementsAre("此后已平仓、反向开仓或撤单，以下任务不再下单：\r\n\r\n平",
                            "[平]在撤单前又成交 1手，请检查持仓。  "));
    EXPECT_EQ(tasks().task_count(), 0u);
  }
}

TEST_F(OrderTasks, AnOrderThatTheUserHasGivenUpIsCancelledThoughHeThenAbortsAllTasks) {
  OrderScript opening = Closing();
  opening.offset = OffsetFlag::kOpen;
  const int number = Start({opening});
  rig_.broker().faults().Add<gateway::CancelOrder>({.text = "当前状态禁止撤单", .times = 2});
  rig_.Order("rb2605", TradeDirection::kSell, OffsetFlag::kClose, 1);
  EXPECT_EQ(tasks().state(), State::kIdle);
  tasks().Dismiss();
  rig_.PassSeconds(9);
  EXPECT_EQ(rig_.book().FindOrder(number)->status, OrderStatus::kCancelled);
}

TEST_F(OrderTasks, AnUnwatchedCloseReleasesItsReopeningAtOnceBehindOtherTasks) {
  OrderScript watched = Closing();
  watched.offset = OffsetFlag::kOpen;
  watched.time_out = 30;
  watched.cause = FiredCondition{.number = 1, .by_itself = true};
  Start({watched});
  Set(&TradeSettings::time_out, 0);
  Reverse();
  EXPECT_THAT(rig_.Inserts(), SizeIs(3));
  EXPECT_EQ(tasks().task_count(), 1u);
}

TEST_F(OrderTasks, AReverseOpensNothingBehindACloseThatTheExchangeRefuses) {
  Set(&TradeSettings::time_out, 0);
  rig_.broker().faults().Add<gateway::InsertOrder>(
      {.mishap = BrokerMishap::kWithholdExchangeId, .times = 4});
  desk().Reject(Reverse(), "资金不足");
  rig_.Settle();
  EXPECT_THAT(rig_.Inserts(), VolumesAre(5));
  EXPECT_TRUE(Logged("由于前一任务未能完成，[对 rb2605(买,投) 快捷反手（反向开仓）]已被撤销。"));

  const int number = Reverse();
  rig_.PassSeconds(3);
  EXPECT_THAT(rig_.Inserts(), VolumesAre(5, 5));
  desk().GiveExchangeId(number);
  rig_.Settle();
  EXPECT_THAT(rig_.Inserts(), VolumesAre(5, 5, 5));
  desk().Cancel(number);

  // No answer comes.
  Reverse();
  rig_.PassSeconds(21);
  EXPECT_THAT(rig_.Inserts(), VolumesAre(5, 5, 5, 5));
  EXPECT_EQ(tasks().state(), State::kFailed);
}

TEST_F(OrderTasks, ACloseAtItsOwnPriceHasNoTimeOutWhileItsReopeningWaits) {
  rig_.broker().faults().Add<gateway::InsertOrder>({BrokerMishap::kWithholdExchangeId});
  OrderScript closing = Closing();
  closing.price_kind = TaskPriceKind::kFixed;
  closing.price = 3300;
  closing.reopens = closing.volume;
  const int number = Start({closing});
  rig_.PassSeconds(9);
  EXPECT_FALSE(Logged("秒内未全部成交"));
  desk().GiveExchangeId(number);
  rig_.Settle();
  EXPECT_THAT(rig_.Inserts(), VolumesAre(5, 5));
}

TEST_F(OrderTasks, EachFailureEndsTheReverseAndSaysWhy) {
  using namespace gateway;
  const struct {
    Operation operation;
    BrokerMishap mishap;
    int seconds;
    const char* line;
  } cases[] = {
      {InsertOrder{}, BrokerMishap::kRefuse, 0, "错误: [平]无法完成。柜台拒绝了该请求"},
      {InsertOrder{}, BrokerMishap::kRefuseAfterNumber, 0, "被系统"},
      {InsertOrder{}, BrokerMishap::kWithholdExchangeId, 20,
       "由于委托号为空，20 秒内未能撤单。[平]"},
      {InsertOrder{}, BrokerMishap::kIgnore, 25, "错误: [平]无法完成。下单超时"},
  };
  for (const auto& [operation, mishap, seconds, line] : cases) {
    SCOPED_TRACE(line);
    rig_.broker().requests().clear();
    rig_.broker().faults().Add(operation, {mishap});
    const int number = Reverse();
    rig_.PassSeconds(seconds);
    rig_.Trade("rb2605", 3200);
    EXPECT_TRUE(Logged(line) && Logged("快捷反手（反向开仓）]已被撤销") &&
                Logged("其中 1 个任务失败"));
    EXPECT_THAT(rig_.Inserts(), SizeIs(1));
    tasks().Dismiss();
    desk().Cancel(number);
  }
}

TEST_F(OrderTasks, AllLeaveAtOnceAndOneWithoutANumberIsNeverSentAgain) {
  OrderScript one = Closing();
  one.volume = 1;
  one.price_kind = TaskPriceKind::kFixed;
  one.price = 3300;
  rig_.broker().faults().Add<gateway::InsertOrder>({BrokerMishap::kIgnore});
  const uint32_t start = TickCount();
  Start({one, one, one});
  EXPECT_EQ(TickCount(), start);
  EXPECT_THAT(rig_.Inserts(), SizeIs(3));
  rig_.PassSeconds(9);
  EXPECT_EQ(tasks().task_count(), 1u);
  rig_.PassSeconds(20);
  EXPECT_TRUE(Logged("下单超时，柜台没有应答。委托可能已经报入"));
  EXPECT_EQ(tasks().state(), State::kFailed);
  EXPECT_THAT(rig_.Inserts(), SizeIs(3));
}

TEST_F(OrderTasks, WhatTheMarketLeavesIsPlacedAgainAfterTheTimeOutUnlessItIsClosedOrCancelled) {
  OrderScript closing = Closing();
  closing.price_kind = AnyPriceKind(closing.direction);
  int number = Start({closing});
  const auto fill_and_cancel = [&](int lots) {
    desk().Fill(number, lots);
    desk().Cancel(number++, "市价单未成交部分已撤销");
    rig_.Settle();
  };
  fill_and_cancel(1);
  rig_.PassSeconds(4);
  EXPECT_THAT(rig_.Inserts(), VolumesAre(5));
  rig_.PassSeconds(1);
  EXPECT_THAT(rig_.Inserts(), VolumesAre(5, 4));

  fill_and_cancel(1);
  desk().Fill(rig_.Order("rb2605", TradeDirection::kSell, OffsetFlag::kClose, 1), 1);
  rig_.PassSeconds(5);
  ASSERT_THAT(rig_.Inserts(), VolumesAre(5, 4, 1, 2));

  EXPECT_EQ(rig_.account().orders().CancelAllOrders().sent, 1);
  rig_.PassSeconds(10);
  EXPECT_THAT(rig_.Inserts(), SizeIs(4));
  EXPECT_EQ(rig_.Held("rb2605"), 2);
}

TEST_F(OrderTasks, ATimedCancelThatIsRefusedIsSentAgainAndTheRestFollows) {
  rig_.broker().faults().Add<gateway::CancelOrder>({.text = "已闭市", .times = 3});
  Start({Closing()});
  rig_.PassSeconds(11);
  EXPECT_THAT(rig_.broker().Requests<gateway::CancelOrder>(), SizeIs(3));
  EXPECT_THAT(rig_.Inserts(), VolumesAre(5));
  rig_.PassSeconds(1);
  EXPECT_THAT(rig_.Inserts(), VolumesAre(5, 5));
  EXPECT_EQ(tasks().log().filter("撤单出错，已闭市").size(), 1);
  EXPECT_THAT(rig_.events().TakeNotices(), IsEmpty());
}

TEST_F(OrderTasks, ACancelThatCrossesTheLastFillIsNoNews) {
  rig_.broker().faults().Add<gateway::CancelOrder>({BrokerMishap::kFillFirst});
  Start({Closing()});
  rig_.PassSeconds(6);
  EXPECT_EQ(tasks().state(), State::kIdle);
  EXPECT_THAT(rig_.events().TakeNotices(), IsEmpty());
}

// Whatever the cancel does, its answer is lost.
TEST_F(OrderTasks, TheRestIsPlacedAgainThoughTheTimedCancelGetsNoAnswer) {
  const struct {
    BrokerMishap mishap;
    int seconds;
    size_t cancels;
  } cases[] = {{BrokerMishap::kDropAfter, 6, 1},
               {BrokerMishap::kDropBefore, 6, 2},
               {BrokerMishap::kIgnore, 16, 2}};
  for (const auto& [mishap, seconds, cancels] : cases) {
    SCOPED_TRACE(seconds * 10 + cancels);
    rig_.broker().requests().clear();
    rig_.broker().faults().Add<gateway::CancelOrder>({mishap});
    const int number = Start({Closing()});
    rig_.PassSeconds(seconds);
    EXPECT_THAT(rig_.Inserts(), VolumesAre(5, 5));
    EXPECT_THAT(rig_.broker().Requests<gateway::CancelOrder>(), SizeIs(cancels));
    EXPECT_EQ(tasks().state(), State::kRunning);
    desk().Cancel(number + 1);
    rig_.Settle();
    tasks().Dismiss();
  }
  EXPECT_THAT(rig_.events().TakeNotices(),
              ElementsAre("委托（rb2605 卖平5手）的撤单没有得到应答，委托可能仍然有效。"
                          "正在再次撤单。  "));
}

TEST_F(OrderTasks, TheFirstReportGivesATaskTheNumberThatItsAnswerDidNot) {
  rig_.broker().faults().Add<gateway::InsertOrder>({BrokerMishap::kDropAfter});
  const int number = Start({Closing()});
  rig_.PassSeconds(1);
  EXPECT_TRUE(Logged("下单完毕，委托号"));
  desk().Fill(number, 2);
  rig_.PassSeconds(5);
  EXPECT_THAT(rig_.Inserts(), VolumesAre(5, 3));
}

TEST_F(OrderTasks, ATaskUnderWayWaitsForTheLinkAndANewOneFailsWithoutIt) {
  OrderScript closing = Closing();
  closing.price_kind = TaskPriceKind::kMarket;
  closing.time_out = 30;
  const int number = Start({closing});
  rig_.broker().links().SetReachable(false);
  desk().Cancel(number, "市价单未成交部分已撤销");
  rig_.PassSeconds(30);
  Start({Closing()});
  EXPECT_TRUE(Logged("]无法完成。与服务器的连接已断开。"));
  rig_.broker().links().SetReachable(true);
  rig_.PassSeconds(15);
  EXPECT_THAT(rig_.Inserts(), VolumesAre(5, 5));
}

TEST_F(OrderTasks, AnOpeningThatTheLinkHasSwallowedIsPlacedAgainOnlyAfterAShortBreak) {
  OrderScript opening = Closing();
  opening.offset = OffsetFlag::kOpen;
  opening.time_out = 60;
  for (const auto& [seconds, placed] : {std::pair(3, 1), {600, 0}}) {
    rig_.broker().faults().Add<gateway::InsertOrder>({BrokerMishap::kDropBefore});
    const int number = Start({opening});
    rig_.broker().links().SetReachable(false);
    rig_.PassSeconds(seconds);
    rig_.broker().links().SetReachable(true);
    rig_.PassSeconds(12);
    EXPECT_EQ(rig_.broker().next_order_number() - number, placed) << seconds;
    tasks().Dismiss();
  }
}

TEST_F(OrderTasks, AnOpeningThatRestsThroughALongBreakIsNotPlacedAgain) {
  const std::function<void()> breaks[] = {[this] {
                                            rig_.broker().links().SetReachable(false);
                                            rig_.PassSeconds(600);
                                            rig_.broker().links().SetReachable(true);
                                          },
                                          PretendSleep};
  for (const auto& take_break : breaks) {
    SCOPED_TRACE(&take_break - breaks);
    rig_.broker().requests().clear();
    OrderScript opening = Closing();
    opening.offset = OffsetFlag::kOpen;
    const int number = Start({opening});
    take_break();
    rig_.PassSeconds(12);
    EXPECT_THAT(rig_.Inserts(), VolumesAre(5));
    EXPECT_EQ(rig_.book().FindOrder(number)->status, OrderStatus::kCancelled);
    EXPECT_TRUE(Logged("断开过久，不再开仓"));
  }
}

TEST_F(OrderTasks, ACancelByHandThatDoesNotLeaveIsToldAndTheTaskGoesOn) {
  const int number = Start({Closing()});
  rig_.broker().links().SetReachable(false);
  rig_.Settle();
  EXPECT_EQ(rig_.account().orders().CancelOrders(std::vector{number}).sent, 1);
  rig_.Settle();
  EXPECT_THAT(rig_.events().TakeNotices(),
              ElementsAre("委托（rb2605 卖平5手）的撤单没有发出：\r\n与服务器的连接已断开。"));
  rig_.broker().links().SetReachable(true);
  rig_.PassSeconds(4);
  EXPECT_THAT(rig_.broker().Requests<gateway::CancelOrder>(), IsEmpty());
  rig_.PassSeconds(3);
  EXPECT_THAT(rig_.Inserts(), VolumesAre(5, 5));
}

TEST_F(OrderTasks, MoreThanTheExchangeTakesAtOnceGoesInSeveralOrders) {
  rig_.broker().Hold(kTraderAccount, {.code = "rb2605", .volume = 495, .open_price = 3000});
  rig_.account().refresh().StartByHand();
  rig_.Settle();
  OrderScript resting = Closing();
  resting.offset = OffsetFlag::kOpen;
  resting.price_kind = TaskPriceKind::kFixed;
  resting.price = 3300;
  resting.volume = 700;
  Start({resting});
  EXPECT_THAT(rig_.Inserts(), VolumesAre(500, 200));

  // It takes no more than 200 lots at any price. The user closes 60 of those that wait.
  rig_.broker().requests().clear();
  OrderScript closing = Closing();
  closing.volume = 500;
  closing.price_kind = TaskPriceKind::kMarket;
  const int number = Start({closing});
  desk().Fill(number);
  rig_.Settle();
  desk().Fill(rig_.Order("rb2605", TradeDirection::kSell, OffsetFlag::kClose, 60));
  desk().Fill(number + 1);
  rig_.Settle();
  EXPECT_THAT(rig_.Inserts(), VolumesAre(200, 200, 60, 40));
  desk().Fill(number + 3);
  rig_.Settle();
  EXPECT_EQ(rig_.Held("rb2605"), 0);
  EXPECT_EQ(tasks().state(), State::kIdle);
}

TEST_F(OrderTasks, ALimitIsNeverTurnedIntoAMarketOrder) {
  OrderScript typed = Closing();
  typed.price_kind = TaskPriceKind::kFixed;
  Start({typed});
  rig_.Quote("rb2605", 3000, 0, 3000);
  Start({Closing()});
  EXPECT_TRUE(Logged("错误: 没有买盘，任务无法完成。"));
  // The best seller need not stand at the limit.
  Set(&TradeSettings::action_on_limit, true);
  Start({Closing()});
  EXPECT_EQ(tasks().failure_count(), 3);
  EXPECT_THAT(rig_.Inserts(), IsEmpty());

  GetQuoteRecord(rig_.StockOf("rb2605"))->limit_down =
      GetQuoteRecord(rig_.StockOf("rb2605"))->asks[0].price;
  Start({Closing()});
  EXPECT_THAT(rig_.Inserts(), ElementsAre(Field(&OrderRequest::price, 3000)));
}

TEST_F(OrderTasks, AFailureStaysUntilItIsDismissed) {
  OrderScript unknown = Closing();
  unknown.instrument_id = GbkView("wr2605");
  OrderScript closing = Closing();
  closing.volume = 2;
  const int number = Start({unknown, closing});
  Start({closing});
  for (const int one : {number, number + 1}) desk().Fill(one);
  rig_.Settle();
  EXPECT_EQ(tasks().state(), State::kFailed);
  EXPECT_TRUE(Logged("合约不可交易") && Logged("其中 1 个任务失败"));

  OrderScript opening = Closing();
  opening.offset = OffsetFlag::kOpen;
  desk().Fill(Start({opening}));
  rig_.Settle();
  EXPECT_TRUE(tasks().log().last().endsWith("已全部成交。")) << "none of these has failed";

  tasks().Dismiss();
  Start({opening});
  tasks().Dismiss();
  rig_.PassSeconds(6);
  EXPECT_EQ(TradeLogRecords(TradeLogCode::kTaskEvent).back(), "0||1|用户中止了所有任务");
  EXPECT_THAT(rig_.broker().Requests<gateway::CancelOrder>(), IsEmpty());
}

TEST_F(OrderTasks, WhatTheEndOfTheSessionLeavesUndoneIsTold) {
  Start({Closing()});
  rig_.session().Close();
  rig_.Settle();
  EXPECT_THAT(rig_.events().TakeNotices(),
              ElementsAre("交易已结束，以下任务不再执行，请检查持仓和委托：\r\n\r\n没有完成：平"));
}

TEST_F(OrderTasks, AnOrderMovedAtItsTimeOutComesBackOnce) {
  const int number = Start({Closing()});
  rig_.model().Advance(std::chrono::seconds(5));
  rig_.session().RunTradeTimerTasks();
  EXPECT_EQ(rig_.account().orders().ModifyOrder(number, 3210), OrderError::kNone);
  rig_.Settle();
  ASSERT_THAT(rig_.Inserts(), VolumesAre(5, 5));
  EXPECT_EQ(rig_.Inserts()[1].price, 3210);
}

}  // namespace
}  // namespace vexa
