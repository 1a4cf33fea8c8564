/*
 * Drives an account's order service against a simulated broker and checks what reaches the broker,
 * what the user is told and what is logged. After one table test of price rules, the tests share a
 * fixture that logs in and sets a first trade. A typical test queues a mishap for the next insert
 * or cancel request, acts through the order service, lets the rig settle or pass seconds, and then
 * counts requests and takes notices. A mishap has to be queued before the request it is meant for,
 * and tests that count requests per case clear the recorded ones first.
 */
#include <gmock/gmock.h>

#include "core/process_values.h"
#include "marketdata/market/live_quotes.h"
#include "platform/os/format.h"
#include "support/tradesession/trade_rig.h"
#include "tradesession/sheets/chart_marks.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using testing::Field;
using testing::IsEmpty;
using testing::SizeIs;

constexpr auto kBuy = TradeDirection::kBuy;
constexpr auto kSell = TradeDirection::kSell;

TEST(PriceOfKind, TakesItsSideAndItsTicks) {
  using enum PriceKind;
  // The fields run last, bid, ask, upper limit, lower limit, previous close. With a tick of 0.2
  // and a rule of two ticks, the opposite price for a buy is 100.2 + 0.4 = 100.6 and for a sell
  // 99.8 - 0.4 = 99.4, while the queue price starts from the own side: 99.8 + 0.4 = 100.2 for a
  // buy.
  const QuotePrices full{100, 99.8, 100.2, 110, 90, 95};
  const QuotePrices bid_only{.bid = 0.4, .prev_close = 95};
  const QuotePrices empty{.prev_close = 95};
  // Limit prices ignore the ticks, and kOppositePlusTwo adds two even when the rule says nine. A
  // price that is missing stays 0 and gets no ticks added. The rule's second field lets the
  // previous close of 95 stand in, but not for an opposite price while the other side is still
  // quoted: there a buy gets 0.
  const struct {
    PriceKind kind;
    QuotePrices quote;
    PriceRule rule;
    double buy, sell;
  } cases[] = {{kOpposite, full, {2}, 100.6, 99.4},
               {kQueue, full, {2}, 100.2, 99.8},
               {kLast, full, {1}, 100.2, 99.8},
               {kLimitUp, full, {2}, 110, 110},
               {kLimitDown, full, {2}, 90, 90},
               {kOppositePlusTwo, full, {9}, 100.6, 99.4},
               {kMarket, full, {}, 0, 0},
               {kOpposite, bid_only, {0, true}, 0, 0.4},
               {kOpposite, bid_only, {2}, 0, 0},
               {kQueue, empty, {0, true}, 95, 95},
               {kLimitUp, bid_only, {0, true}, 95, 95},
               {kLast, empty, {1}, 0, 0}};
  for (const auto& [kind, quote, rule, buy, sell] : cases) {
    SCOPED_TRACE(GetPriceTypeName(kind).toStdString());
    EXPECT_NEAR(PriceOfKind(kind, kBuy, quote, 0.2, rule), buy, 1e-9);
    EXPECT_NEAR(PriceOfKind(kind, kSell, quote, 0.2, rule), sell, 1e-9);
    // Names must survive a round trip, since the parser has to give back the same kind for the
    // text that the name function produced.
    EXPECT_EQ(ParsePriceTypeName(GetPriceTypeName(kind)), kind);
  }
  // This second name also parses to kOpposite, although the ticket tests below use another text
  // for that kind.
  EXPECT_EQ(ParsePriceTypeName("限价"), kOpposite);
  EXPECT_EQ(PriceKindOfCode(16), kOpposite);
}

class Orders : public testing::Test {
 protected:
  // A fatal failure here keeps the test body from running, so no test works on an account that
  // failed to log in. The trade at 3200 is the reference for the prices below: a buy at 3190
  // rests, and so does a sell at 3300.
  void SetUp() override {
    ASSERT_TRUE(rig_.LogIn());
    rig_.Trade("rb2605", 3200);
  }
  OrderService& orders() { return rig_.account().orders(); }
  OrderDesk& desk() { return rig_.broker().desk(); }
  // Gives the order's number, or 0 when the broker ignores the request. The default price lies
  // below the last trade, so the order stays open until a test fills or cancels it.
  int Rest(int volume, double price = 3190) {
    return rig_.Order("rb2605", kBuy, OffsetFlag::kOpen, volume, price);
  }

  TradeRig rig_;
  QStringList asked_;
  // Agrees to each question and keeps its text, so a test can compare the whole sequence of
  // prompts afterwards. It captures the fixture, whose asked_ grows over several orders within one
  // test.
  const OrderQuestion yes_ = [this](const Prompt& question) {
    asked_.append(question.text);
    return true;
  };
};

TEST_F(Orders, AManualOrderIsRefusedWithoutAPrice) {
  // Last and ask are 0 and only the bid is set. A buy at the opposite price needs the ask, so it
  // has nothing to go by and must be refused rather than sent at 0.
  rig_.Quote("rb2605", 0, 3200, 0);
  const std::pair<const char*, const char*> cases[] = {
      {"3200.5", "下单价格应为 1 的倍数。  "},
      {"0", "请填入正确的下单价格。  "},
      {"3,200", "请填入正确的下单价格。  "},
      {"对手价超一", "请填入正确的下单价格。  "},
      {"对手价", "卖一价为 0 ，请手工设定下单价格。"},
      {"最新价", "最新价为 0 ，请手工设定下单价格。"},
      {"涨停价", "涨停价为 0 ，请手工设定下单价格。"}};
  for (const auto& [text, refusal] : cases) {
    EXPECT_FALSE(orders().PlaceManualOrder(
        {.instrument_id = "rb2605", .price_text = text, .volume = 1}, yes_));
    rig_.Settle();
    EXPECT_THAT(rig_.events().TakeNotices(), ElementsAre(refusal));
  }
  EXPECT_THAT(rig_.Inserts(), IsEmpty());
  // The tiny remainder is rounding noise, so the price still counts as a whole multiple of the
  // tick. By contrast 3200.5 was refused above, where the tick is 1.
  EXPECT_EQ(orders().CheckOrder("rb2605", OrderPrice::Limit(3621.0000001), 1), OrderError::kNone);
  EXPECT_EQ(orders().CheckOrder("rb2605", OrderPrice::Limit(0), 1), OrderError::kPriceNotPositive);
  EXPECT_TRUE(OrderPrice::Limit(0.0000455).IsValid()) << "a fine tick";
  // A market order carries no price to object to, so the check goes on to the volume and reports
  // that.
  EXPECT_EQ(orders().CheckOrder("rb2605", OrderPrice::Market(), 0), OrderError::kNoVolume);
  EXPECT_EQ(orders().CheckOrder("wr2605", OrderPrice::Market(), 1), OrderError::kNotTradable);
}

TEST_F(Orders, WhatIsSentIsWhatWasConfirmedAndOnlyByThatSession) {
  // With two ticks of adjustment, a sell at the opposite price becomes 3200 - 2 = 3198.
  ASSERT_TRUE(rig_.account().ChangeSetting(&TradeSettings::auto_adjust_price, 2));
  const ManualTicket ticket{"RB2605", kSell, OffsetFlag::kCloseToday, HedgeFlag::kHedge, false,
                            "对手价", 4};
  // The market falls to 3150 while the question is open. The order must still leave at the 3198
  // that the user saw; working the price out again after the answer would send a different one.
  EXPECT_TRUE(orders().PlaceManualOrder(ticket, [&](const Prompt& question) {
    rig_.Trade("rb2605", 3150);
    return yes_(question);
  }));
  rig_.Settle();
  EXPECT_THAT(asked_, ElementsAre("rb2605 卖出 平仓 4手 价格: 3198.0000，保值，确认吗？  "));
  EXPECT_THAT(rig_.Inserts(), ElementsAre(Field(&OrderRequest::price, 3198)));
  EXPECT_THAT(TradeLogRecords(TradeLogCode::kOrderRequest),
              ElementsAre("rb2605|1|3|3|3198.0000|4|手动"));
  EXPECT_THAT(
      rig_.events().TakeNotices(),
      ElementsAre("委托（rb2605 卖平4手）没有成功：\r\n超过可平仓数量\r\n\r\n\r\n解决方法：\r\n"
                  "1. 如持仓数量显示不正确，请在持仓列表中点击鼠标右键，选择“刷新”；\r\n"
                  "2. 登录交易时，电信用户请选择电信站点，联通用户请选择联通站点。"));

  EXPECT_FALSE(orders().PlaceManualOrder(ticket, [](const Prompt&) { return false; }));
  // The first record belongs to the order placed above and is skipped. Close-today is replaced by
  // a plain close before the question is asked, so that message is logged even though the user
  // then declines.
  EXPECT_THAT(TradeLogRecords(TradeLogCode::kMessage).mid(1),
              ElementsAre("0|市场SHFE无需使用平今，以平仓代替", "0|用户放弃下单"));
  // Logging in again while the question is open starts another session. The answer is yes, but it
  // was given for the earlier session, so the order is refused and the count of inserts stays at
  // one.
  EXPECT_FALSE(
      orders().PlaceManualOrder(ticket, [&](const Prompt&) -> bool { return rig_.LogIn(); }));
  EXPECT_THAT(rig_.Inserts(), SizeIs(1));
}

TEST_F(Orders, TheAutomaticOffsetClosesOnlyLotsOfItsOwnHedgeFlag) {
  // These two lots are speculative. The hedge ticket finds nothing to close and opens all five,
  // whereas the speculative one is split into a close of two and an opening of three, each with
  // its own question.
  rig_.Order("rb2605", kBuy, OffsetFlag::kOpen, 2);
  ManualTicket ticket{
      .instrument_id = "RB2605", .direction = kSell, .at_market = true, .volume = 5};
  ticket.hedge = HedgeFlag::kHedge;
  EXPECT_TRUE(orders().PlaceAutoOffsetOrder(ticket, yes_));
  ticket.hedge = HedgeFlag::kSpeculation;
  EXPECT_TRUE(orders().PlaceAutoOffsetOrder(ticket, yes_));
  EXPECT_THAT(asked_, ElementsAre("rb2605 卖出 开仓 5手 价格: 市价（任意价），保值，确认吗？  ",
                                  "rb2605 卖出 平仓 2手 价格: 市价（任意价），投机，确认吗？  ",
                                  "rb2605 卖出 开仓 3手 价格: 市价（任意价），投机，确认吗？  "));
}

// Lots that are opened against a position wait for the answer to its close.
TEST_F(Orders, NothingIsOpenedBehindACloseThatFails) {
  // The sell is split into a close of two and an opening of three. Only the close leaves at once;
  // the opening is held until that close is answered, which is why the loop sees one insert right
  // after this call.
  const auto sell_five = [this] {
    EXPECT_TRUE(orders().SendOrderLegs(
        {.instrument_id = GbkView("rb2605"), .direction = kSell, .price = OrderPrice::Market()},
        SplitOrder(5, 2)));
    rig_.Settle();
  };
  // Buys one lot and closes it, which adds two inserts to the first close. A close by hand makes
  // the held opening void, for three inserts in all; an automatic one lets it go out afterwards,
  // for four.
  const auto close_another = [this](bool is_auto) {
    rig_.Order("rb2605", kBuy, OffsetFlag::kOpen, 1);
    EXPECT_TRUE(orders().SendOrder({.instrument_id = GbkView("rb2605"),
                                    .direction = kSell,
                                    .offset = OffsetFlag::kClose,
                                    .price = OrderPrice::Market(),
                                    .volume = 1,
                                    .is_auto = is_auto}));
  };
  rig_.Order("rb2605", kBuy, OffsetFlag::kOpen, 2);
  const struct {
    BrokerMishap mishap;
    std::function<void()> meanwhile;
    size_t sent;
    const char* told;
  } cases[] = {
      {BrokerMishap::kRefuse, [] {}, 1, "平仓委托没有成功，委托（rb2605 卖开3手）没有发出。  "},
      {BrokerMishap::kIgnore, [this] { rig_.PassSeconds(12); }, 1,
       "平仓委托没有成功，委托（rb2605 卖开3手）没有发出。  "},
      {BrokerMishap::kAnswerLate, [this] { rig_.PassSeconds(12); }, 1,
       "平仓委托没有及时得到应答，委托（rb2605 卖开3手）没有发出。  "},
      {BrokerMishap::kAnswerLate, [this] { orders().CancelAllOrders(); }, 1,
       "已撤单，委托（rb2605 卖开3手）没有发出。  "},
      {BrokerMishap::kAnswerLate,
       [this] {
         rig_.session().Lock();
         EXPECT_TRUE(rig_.session().Unlock(kTraderPassword));
       },
       1, "交易已锁定，委托（rb2605 卖开3手）没有发出。  "},
      {BrokerMishap::kAnswerLate, [&] { close_another(false); }, 3,
       "此后已平仓，委托（rb2605 卖开3手）没有发出。  "},
      {BrokerMishap::kAnswerLate, [&] { close_another(true); }, 4, nullptr},
      {BrokerMishap::kAnswerLate, [this] { EXPECT_TRUE(orders().AwaitsAnswer("rb2605")); }, 2,
       nullptr}};
  for (const auto& [mishap, meanwhile, sent, told] : cases) {
    SCOPED_TRACE(told ? told : "taken");
    rig_.broker().requests().clear();
    // The mishap is used up by the close that sell_five sends. Orders placed in the meanwhile step
    // are therefore answered normally.
    rig_.broker().faults().Add<gateway::InsertOrder>({mishap});
    sell_five();
    EXPECT_THAT(rig_.Inserts(), SizeIs(1));
    meanwhile();
    // The late answer comes only after the meanwhile step. An opening that was given up on a
    // timeout, a cancel, a lock or another close must not revive when the answer finally says the
    // close succeeded.
    rig_.broker().links().ReleaseAnswers();
    rig_.Settle();
    EXPECT_THAT(rig_.Inserts(), SizeIs(sent));
    EXPECT_FALSE(orders().AwaitsAnswer("rb2605"));
    const QStringList notices = rig_.events().TakeNotices();
    EXPECT_EQ(notices.contains(told), told != nullptr) << notices.join('|').toStdString();
    // A refused or ignored close leaves the two lots in place, and a successful one uses them up.
    // Buying only when none are held gives the next case two lots again.
    if (rig_.Held("rb2605") == 0) rig_.Order("rb2605", kBuy, OffsetFlag::kOpen, 2);
  }

  // Closing the session separates the two legs: the close was sent and may be in force, so the
  // user is warned of that, while the opening never left and is reported as dropped.
  rig_.broker().faults().Add<gateway::InsertOrder>({BrokerMishap::kAnswerLate});
  sell_five();
  rig_.session().Close();
  rig_.Settle();
  EXPECT_THAT(rig_.events().TakeNotices(),
              ElementsAre("委托（rb2605 卖平2手）还没有得到应答，可能已经报入。  ",
                          "委托（rb2605 卖开3手）还没有发出，交易结束后不再发出。  "));
}

// The broker has numbered the close by then.
TEST_F(Orders, WhatIsOpenedBehindACloseWaitsUntilTheExchangeHasTakenThat) {
  // Priced at 3300, above the market, so the close rests instead of filling. Its state then
  // changes only through the step that the case chooses.
  const auto sell = [this](OffsetFlag offset) {
    EXPECT_TRUE(orders().SendOrder(
        {GbkView("rb2605"), kSell, offset, HedgeFlag::kSpeculation, OrderPrice::Limit(3300), 3}));
    rig_.Settle();
  };
  const struct {
    std::function<void(int)> meanwhile;
    size_t sent;
    const char* told;
  } cases[] = {
      {[this](int close) { desk().GiveExchangeId(close); }, 2, nullptr},
      {[this](int close) { desk().Reject(close, "资金不足"); }, 1,
       "平仓委托没有成功，委托（rb2605 卖开3手）没有发出。  "},
      {[this](int close) { orders().CancelOrders({{close}}); }, 1,
       "平仓委托没有成功，委托（rb2605 卖开3手）没有发出。  "},
      {[this](int) { rig_.PassSeconds(11); }, 1,
       "平仓委托没有及时得到应答，委托（rb2605 卖开3手）没有发出。  "},
  };
  rig_.Order("rb2605", kBuy, OffsetFlag::kOpen, 3);
  for (const auto& [meanwhile, sent, told] : cases) {
    SCOPED_TRACE(told ? told : "taken");
    // The close from the previous case may still tie up the three lots. It is cancelled and
    // settled before the requests are cleared, so that neither the lots nor the counts carry over.
    orders().CancelAllOrders();
    rig_.Settle();
    rig_.broker().requests().clear();
    rig_.broker().faults().Add<gateway::InsertOrder>({BrokerMishap::kWithholdExchangeId});
    sell(OffsetFlag::kClose);
    sell(OffsetFlag::kOpen);
    EXPECT_THAT(rig_.Inserts(), SizeIs(1));
    EXPECT_TRUE(orders().AwaitsAnswer("rb2605"));
    // The opening has not been sent yet, so the newest order in the book is the close.
    meanwhile(rig_.book().orders().back().order_number);
    rig_.Settle();
    EXPECT_THAT(rig_.Inserts(), SizeIs(sent));
    EXPECT_FALSE(orders().AwaitsAnswer("rb2605"));
    const QStringList notices = rig_.events().TakeNotices();
    EXPECT_EQ(notices.contains(told), told != nullptr) << notices.join('|').toStdString();
  }
  // By now that close holds nothing back.
  sell(OffsetFlag::kOpen);
  // The last case ended in a timeout, and its close still has no exchange number. It must not hold
  // up a new opening: the two inserts are that close and this order, as the opening held before
  // was dropped.
  EXPECT_THAT(rig_.Inserts(), SizeIs(2));
}

TEST_F(Orders, ACancelReachesAnOrderWithoutAnAnswer) {
  // Three ways to select the same order: everything, by contract, and by contract, direction and
  // price. An order that is still unanswered has to match on what was requested, since no report
  // has described it yet.
  const std::function<CancelReport()> cancels[] = {
      [this] { return orders().CancelAllOrders(); },
      [this] { return orders().CancelOrders({.instrument_id = GbkView("rb2605")}); },
      [this] { return orders().CancelOrders({GbkView("rb2605"), kBuy, {}, 3190}); }};
  for (const auto& cancel : cancels) {
    rig_.broker().faults().Add<gateway::InsertOrder>({BrokerMishap::kAnswerLate});
    const int number = Rest(5);
    EXPECT_EQ(orders().CancelOrders({GbkView("rb2605"), kSell}).sent, 0);
    EXPECT_EQ(cancel().sent, 1);
    rig_.broker().links().ReleaseAnswers();
    rig_.Settle();
    EXPECT_EQ(rig_.book().FindOrder(number)->status, OrderStatus::kCancelled);
  }
}

TEST_F(Orders, AReportWithoutANumberStandsForNoOrderThatHasNoneYet) {
  rig_.broker().faults().Add<gateway::InsertOrder>({BrokerMishap::kAnswerLate});
  const int number = Rest(5);
  // The report and the waiting order both lack a number. Treating two missing numbers as equal
  // would tie this foreign one-lot report to the five-lot order, so the test checks that the
  // cancel still finds the order.
  rig_.session().HandleTradeReply(
      {.code = ReplyCode::kOrderPush,
       .data = CVexaOrderField{.instrument_id = GbkView("rb2605"), .volume = 1}});
  EXPECT_EQ(orders().CancelAllOrders().sent, 1);
  rig_.broker().links().ReleaseAnswers();
  rig_.Settle();
  EXPECT_EQ(rig_.book().FindOrder(number)->status, OrderStatus::kCancelled);
}

TEST_F(Orders, AMovedOrderNeverGrows) {
  const int number = Rest(5);
  // Two of the five lots fill while the cancel is on its way. The replacement may only carry the
  // remaining three, or the user would end up with seven.
  rig_.broker().faults().Add<gateway::CancelOrder>({.mishap = BrokerMishap::kFillFirst, .lots = 2});
  EXPECT_TRUE(orders().MoveOrders({.instrument_id = GbkView("rb2605"), .price = 3190}, 3191));
  // The second change arrives before the first cancel is answered. It replaces the target price of
  // 3191 without a second cancel, so one cancel is logged and the new order carries 3192.
  EXPECT_EQ(orders().ModifyOrder(number, 3192), OrderError::kNone);
  const auto marks = CollectChartOrderMarks(&rig_.account(), rig_.StockOf("rb2605"));
  EXPECT_THAT(marks.orders, ElementsAre(Field(&PL_ORDER::being_modified, true)));
  rig_.Settle();
  // The report of the old order comes a second time. The replacement has already been sent, so the
  // insert count must stay at two: the original and its one successor.
  desk().RepeatPush(number);
  rig_.Settle();
  ASSERT_THAT(rig_.Inserts(), SizeIs(2));
  EXPECT_EQ(std::pair(rig_.Inserts()[1].price, rig_.Inserts()[1].volume), std::pair(3192.0, 3));
  EXPECT_THAT(TradeLogRecords(TradeLogCode::kCancelRequest),
              ElementsAre(Format("%i|手动改单", number)));

  // The broker numbers orders in sequence, so the replacement is number + 1. Leaving out the price
  // keeps 3192, and a volume that is asked for explicitly may grow.
  EXPECT_EQ(orders().ModifyOrder(number + 1, std::nullopt, 7), OrderError::kNone);
  rig_.Settle();
  EXPECT_EQ(std::pair(rig_.Inserts()[2].price, rig_.Inserts()[2].volume), std::pair(3192.0, 7));
  EXPECT_EQ(orders().ModifyOrder(number + 2, -1), OrderError::kPriceNotPositive);
}

TEST_F(Orders, WhatFillsOnTheWayComesOffANewVolume) {
  const auto fill_first = [this](int32_t lots) {
    rig_.broker().faults().Add<gateway::CancelOrder>(
        {.mishap = BrokerMishap::kFillFirst, .lots = lots});
  };
  const auto last = [this] {
    return std::pair(rig_.Inserts().back().price, rig_.Inserts().back().volume);
  };
  // The new volume is a total that includes what fills on the way: 8 asked for, less 6 filled,
  // leaves 2. The later change gives only a price and keeps the 8.
  int number = Rest(10);
  fill_first(6);
  EXPECT_EQ(orders().ModifyOrder(number, std::nullopt, 8), OrderError::kNone);
  EXPECT_EQ(orders().ModifyOrder(number, 3191), OrderError::kNone);
  rig_.Settle();
  EXPECT_EQ(last(), std::pair(3191.0, 2));

  number = Rest(10);
  fill_first(6);
  // The six fills already reach the requested total, so nothing remains to be placed. The three
  // inserts are the two resting orders and the one replacement from before.
  EXPECT_EQ(orders().ModifyOrder(number, std::nullopt, 6), OrderError::kNone);
  rig_.Settle();
  EXPECT_THAT(rig_.Inserts(), SizeIs(3));
  EXPECT_FALSE(IsOrderWorking(*rig_.book().FindOrder(number)));

  for (const BrokerMishap refusal : {BrokerMishap::kRefuse, BrokerMishap::kRefuseAfterNumber}) {
    number = Rest(1);
    // Queued after the original order is in, so the refusal hits its replacement. Whether the
    // broker refuses at once or after giving a number, the user gets the same single notice.
    rig_.broker().faults().Add<gateway::InsertOrder>({refusal, "资金不足"});
    EXPECT_EQ(orders().ModifyOrder(number, 3191), OrderError::kNone);
    rig_.Settle();
    EXPECT_THAT(rig_.events().TakeNotices(),
                ElementsAre("委托（rb2605 买开1手）已撤销，改单后的新委托没有成功：\r\n资金不足"));
  }
}

// The order would be gone, and its position without a close.
TEST_F(Orders, AChangeThatCanOnlyBeRefusedCostsNoOrder) {
  using enum OrderError;
  // Writes the limits straight into the quote record, which holds prices as integers scaled by the
  // contract's divisor.
  const auto set_limits = [this](double up, double down) {
    QuoteRecord& quote = *GetQuoteRecord(rig_.StockOf("rb2605"));
    const double divisor = GetNameRecord(rig_.StockOf("rb2605"))->divisor;
    quote.limit_up = static_cast<int32_t>(up * divisor);
    quote.limit_down = static_cast<int32_t>(down * divisor);
  };
  const auto nothing = [] {};
  // A limit counts only when it is present, live and of the current trading day. In the last three
  // cases 3301 is accepted although it is above 3300, because no valid limit speaks against it.
  // The case that moves the clock stands last, as the loop does not turn it back.
  const struct {
    const char* name;
    double price;
    std::function<void()> before;
    OrderError error;
  } cases[] = {
      {"above", 3301, nothing, kAboveLimit},
      {"below", 3099, nothing, kBelowLimit},
      {"at the limit", 3300, nothing, kNone},
      {"no limits", 3301, [&] { set_limits(0, 0); }, kNone},
      {"no live quote", 3301, [] { EndLiveQuotes(kTradeShfe); }, kNone},
      {"another day", 3301,
       [] {
         SetSystemNow({2026, 3, 10, 1, 35});
         GetMarket(kTradeShfe)->InitClock();
         std::ignore = GetMarket(kTradeShfe)->ComputeTradingDay();
       },
       kNone},
  };
  for (const auto& [name, price, before, error] : cases) {
    SCOPED_TRACE(name);
    rig_.Quote("rb2605", 3200);
    set_limits(3300, 3100);
    const int number = Rest(5);
    rig_.broker().requests().clear();
    before();
    // The check has to come before the cancel. On an error the old order keeps working and no
    // cancel is sent; on success exactly one cancel goes out.
    EXPECT_EQ(orders().ModifyOrder(number, price), error);
    rig_.Settle();
    EXPECT_EQ(IsOrderWorking(*rig_.book().FindOrder(number)), error != kNone);
    EXPECT_THAT(rig_.broker().Requests<gateway::CancelOrder>(), SizeIs(error == kNone ? 1 : 0));
    orders().CancelAllOrders();
    rig_.Settle();
  }
}

// Ten lots are held, and another order is to close two of them.
TEST_F(Orders, ACloseGrowsNoFurtherThanItsPositionAllows) {
  const auto close = [this](int volume) {
    return rig_.Order("rb2605", kSell, OffsetFlag::kClose, volume, 3300);
  };
  // The total counts lots already filled, and the other close reserves two. Of ten held, 8 + 2
  // fits and 9 + 2 does not. After three fills seven are held: a total of 8 leaves 5 to close, and
  // 5 + 2 fits, while 9 leaves 6, and 6 + 2 does not. A close that is being cancelled reserves
  // nothing.
  const struct {
    const char* name;
    int total;
    std::function<void(int number, int other)> before;
    OrderError error;
  } cases[] = {
      {"too many", 9, [](int, int) {}, OrderError::kNotClosable},
      {"all", 8, [](int, int) {}, OrderError::kNone},
      {"half filled", 8, [this](int number, int) { desk().Fill(number, 3); }, OrderError::kNone},
      {"half filled, and too many", 9, [this](int number, int) { desk().Fill(number, 3); },
       OrderError::kNotClosable},
      {"the other one is on its way out", 10,
       [this](int, int other) { orders().CancelOrders(std::vector{other}); }, OrderError::kNone},
  };
  for (const auto& [name, total, before, error] : cases) {
    SCOPED_TRACE(name);
    // Earlier cases may have closed some lots, so the position is topped up to ten before the two
    // closes go in.
    const int missing = 10 - rig_.Held("rb2605");
    if (missing > 0) rig_.Order("rb2605", kBuy, OffsetFlag::kOpen, missing);
    const int number = close(5);
    const int other = close(2);
    rig_.broker().requests().clear();
    before(number, other);
    // What has filled may not be known yet.
    EXPECT_EQ(orders().CheckChange(number, std::nullopt, total), error);
    rig_.Settle();
    // Asked again once the reports are in. The verdict must be the same as before settling, so it
    // cannot depend on whether the fills were already known.
    EXPECT_EQ(orders().ModifyOrder(number, std::nullopt, total), error);
    rig_.Settle();
    EXPECT_EQ(IsOrderWorking(*rig_.book().FindOrder(number)), error != OrderError::kNone);
    const int filled = 10 - rig_.Held("rb2605");
    if (error == OrderError::kNone) {
      EXPECT_EQ(rig_.Inserts().back().volume, total - filled);
    }
    EXPECT_THAT(rig_.events().TakeNotices(), IsEmpty());
    orders().CancelAllOrders();
    rig_.Settle();
  }
}

TEST_F(Orders, OneWhoseContractHasNoQuoteIsChangedAllTheSame) {
  const int number = rig_.Order("GC2704", kBuy, OffsetFlag::kOpen, 2, 2000);
  // Confirms the premise: the contract resolves to no quote entry, so there are no price limits to
  // compare with, and that must not block the change.
  ASSERT_FALSE(rig_.account().contracts().StockOf("GC2704").IsValid());
  EXPECT_EQ(orders().ModifyOrder(number, 2000.5, 3), OrderError::kNone);
  rig_.Settle();
  ASSERT_THAT(rig_.Inserts(), SizeIs(2));
  EXPECT_EQ(std::pair(rig_.Inserts()[1].price, rig_.Inserts()[1].volume), std::pair(2000.5, 3));
}

TEST_F(Orders, AModificationEndsWithARefusedCancelAFillOrACancelByHand) {
  const int refused = Rest(1);
  const int filled = Rest(1);
  const int withdrawn = Rest(1);
  // Mishaps are used up in the order of the cancel requests: the first order's cancel is refused
  // and the second order fills first. The third is cancelled normally.
  rig_.broker().faults().Add<gateway::CancelOrder>({BrokerMishap::kRefuse});
  rig_.broker().faults().Add<gateway::CancelOrder>({BrokerMishap::kFillFirst});
  EXPECT_TRUE(orders().MoveOrders({GbkView("rb2605")}, 3191));
  // A cancel by hand on an order being changed turns the change into a plain cancel, so its
  // replacement must not be placed. None of the three gets one, which is why the insert count ends
  // at three.
  EXPECT_EQ(orders().CancelOrders(std::vector{withdrawn}).sent, 1);
  rig_.Settle();
  EXPECT_FALSE(orders().IsOrderBeingModified(filled));

  const CancelReport report = orders().CancelOrders(std::vector{filled, refused});
  rig_.Settle();
  EXPECT_EQ(std::pair(report.sent, report.skipped), std::pair(1, 1));
  EXPECT_THAT(rig_.book().WorkingOrders({GbkView("rb2605")}), IsEmpty());
  EXPECT_THAT(rig_.Inserts(), SizeIs(3));
}

// Whatever the cancel does, its answer is lost or late.
TEST_F(Orders, ANewPriceIsPlacedOnceTheOldOrderIsReportedCancelled) {
  // If the link drops after the cancel has arrived, one cancel is enough. If it was lost or went
  // unanswered, a second one follows. Only the cases where the wait ran out, with the link still
  // up, tell the user.
  const struct {
    std::optional<BrokerMishap> mishap;
    size_t cancels;
    size_t notices;
  } cases[] = {{BrokerMishap::kDropAfter, 1, 0},
               {BrokerMishap::kDropBefore, 2, 0},
               {BrokerMishap::kIgnore, 2, 1},
               {std::nullopt, 2, 1}};
  for (const auto& [mishap, cancels, notices] : cases) {
    SCOPED_TRACE(mishap ? static_cast<int>(*mishap) : -1);
    const int number = Rest(5);
    rig_.broker().requests().clear();
    if (mishap) rig_.broker().faults().Add<gateway::CancelOrder>({*mishap});
    // The case without a mishap stalls the link instead, so that nothing gets through during the
    // twelve seconds.
    rig_.broker().links().SetStalled(!mishap);
    EXPECT_EQ(orders().ModifyOrder(number, 3191), OrderError::kNone);
    rig_.PassSeconds(12);
    rig_.broker().links().SetStalled(false);
    rig_.PassSeconds(1);
    EXPECT_THAT(rig_.Inserts(), ElementsAre(Field(&OrderRequest::price, 3191)));
    EXPECT_THAT(rig_.broker().Requests<gateway::CancelOrder>(), SizeIs(cancels));
    EXPECT_THAT(rig_.events().TakeNotices(), SizeIs(notices));
  }
}

TEST_F(Orders, ANewPriceWaitsForTheLinkAndTheUserHearsIfItDoesNotComeBack) {
  // Leaves a change half done: its cancel is caught on a stalled link that is then dropped. The
  // stall is lifted afterwards so that a new connection can work.
  const auto change_and_cut = [this] {
    const int number = Rest(5);
    rig_.broker().requests().clear();
    rig_.broker().links().SetStalled(true);
    EXPECT_EQ(orders().ModifyOrder(number, 3191), OrderError::kNone);
    rig_.Settle();
    rig_.broker().links().Drop();
    rig_.broker().links().SetStalled(false);
  };
  change_and_cut();
  // The report comes, and then the link is cut once more.
  rig_.broker().faults().Add<gateway::Resume>({BrokerMishap::kDropAfter});
  rig_.PassSeconds(5);
  EXPECT_THAT(rig_.Inserts(), ElementsAre(Field(&OrderRequest::price, 3191)));
  EXPECT_THAT(rig_.events().TakeNotices(), IsEmpty());

  change_and_cut();
  // Closing ends any hope of reconnecting. The replacement can no longer be placed, and the user
  // must hear that the old order may be gone with nothing in its stead.
  rig_.session().Close();
  rig_.Settle();
  EXPECT_THAT(rig_.events().TakeNotices(),
              ElementsAre("委托（rb2605 买开5手）的改单没有完成：原委托可能已撤销，"
                          "新委托没有报入。  "));
}

// Between its cancel and its first report the changed order is in no list.
TEST_F(Orders, ACancelReachesAChangedOrderOnItsWay) {
  const std::function<CancelReport(int)> cancels[] = {
      [this](int) { return orders().CancelAllOrders(); },
      [this](int number) { return orders().CancelOrders(std::vector{number}); },
      [this](int) { return orders().CancelOrders({.instrument_id = GbkView("rb2605")}); },
      [this](int) { return orders().CancelOrders({GbkView("rb2605"), kBuy, {}, 3191}); }};
  for (const auto& cancel : cancels) {
    // The loop variable is a reference into the array, so the pointer difference is the index of
    // the case.
    SCOPED_TRACE(&cancel - cancels);
    const int number = Rest(5);
    rig_.broker().requests().clear();
    rig_.broker().faults().Add<gateway::InsertOrder>({BrokerMishap::kAnswerLate});
    EXPECT_EQ(orders().ModifyOrder(number, 3191), OrderError::kNone);
    rig_.Settle();
    ASSERT_THAT(rig_.Inserts(), SizeIs(1));
    EXPECT_EQ(orders().CancelOrders({GbkView("rb2605"), kSell}).sent, 0);
    // The caller still uses the old number or the new price, and either must reach the
    // replacement, which has been sent but not answered. Its own number is number + 1, as the
    // check below shows.
    EXPECT_EQ(cancel(number).sent, 1);
    rig_.broker().links().ReleaseAnswers();
    rig_.Settle();
    EXPECT_FALSE(IsOrderWorking(*rig_.book().FindOrder(number + 1)));

    const int unsent = Rest(5);
    rig_.broker().requests().clear();
    EXPECT_EQ(orders().ModifyOrder(unsent, 3191), OrderError::kNone);
    // The link breaks before the session hears that the old order is cancelled.
    rig_.model().Carry();
    rig_.broker().links().SetReachable(false);
    rig_.broker().links().Drop();
    rig_.Settle();
    ASSERT_FALSE(IsOrderWorking(*rig_.book().FindOrder(unsent)));
    // The replacement has not been sent and the link is down, yet the cancel counts as sent. What
    // it does is drop the pending replacement, so nothing is inserted after the link returns.
    EXPECT_EQ(cancel(unsent).sent, 1);
    rig_.broker().links().SetReachable(true);
    rig_.PassSeconds(12);
    EXPECT_THAT(rig_.Inserts(), IsEmpty());
    EXPECT_THAT(rig_.events().TakeNotices(), IsEmpty());
  }
}

TEST_F(Orders, NewPricesThatWaitedForTheLinkLeaveTogetherAndWhatFailsIsToldOnce) {
  for (const int volume : {1, 2, 3, 4}) Rest(volume);
  rig_.broker().requests().clear();
  rig_.broker().links().SetStalled(true);
  EXPECT_TRUE(orders().MoveOrders({GbkView("rb2605")}, 3191));
  rig_.Settle();
  rig_.broker().links().Drop();
  rig_.broker().links().SetStalled(false);
  for (const BrokerMishap mishap :
       {BrokerMishap::kIgnore, BrokerMishap::kRefuse, BrokerMishap::kRefuseAfterNumber}) {
    // The mishaps fall on the first three replacements in turn: one lot is ignored, two lots are
    // refused, three lots are refused after a number. The fourth goes through.
    rig_.broker().faults().Add<gateway::InsertOrder>({mishap, "资金不足"});
  }
  const uint32_t start = TickCount();
  rig_.PassSeconds(3);
  // The rig's clock moves by exactly the three seconds asked for. Waiting for one answer before
  // sending the next order would add time here and hold back the other three.
  EXPECT_EQ(TickCount() - start, 3000u) << "nobody waits for the broker";
  EXPECT_THAT(rig_.Inserts(), SizeIs(4));
  rig_.PassSeconds(20);
  // Refusals are told as they come in, and the ignored order only when its wait runs out, so the
  // one-lot order is last although it was sent first.
  EXPECT_THAT(
      rig_.events().TakeNotices(),
      ElementsAre(
          "委托（rb2605 买开2手）已撤销，改单后的新委托没有成功：\r\n资金不足",
          "委托（rb2605 买开3手）已撤销，改单后的新委托没有成功：\r\n资金不足",
          "委托（rb2605 买开1手）已撤销，改单后的新委托没有得到应答：\r\n下单超时，柜台没有应答。"
          "委托可能已经报入，请以委托列表为准，不要重复下单。  "));
  EXPECT_THAT(rig_.Inserts(), SizeIs(4));
}

TEST_F(Orders, ACancelThatIsRefusedAfterItsAnswerWasLostIsToldWithItsOrder) {
  const int number = Rest(5);
  // The first cancel is lost with the link and is sent again after the reconnect; the second
  // mishap then refuses that repeat. The change ends there, and the notice says that the old order
  // is still in force.
  rig_.broker().faults().Add<gateway::CancelOrder>({BrokerMishap::kDropBefore});
  rig_.broker().faults().Add<gateway::CancelOrder>({BrokerMishap::kRefuse});
  EXPECT_EQ(orders().ModifyOrder(number, 3191), OrderError::kNone);
  rig_.PassSeconds(3);
  EXPECT_THAT(rig_.events().TakeNotices(),
              ElementsAre("委托（rb2605 买开5手）仍然有效，撤单失败：\r\n柜台拒绝了该请求"));
  EXPECT_FALSE(orders().IsOrderBeingModified(number));
}

TEST_F(Orders, ACancelThatComesTooLateIsNoFailureIfTheOrderIsCancelled) {
  const std::vector<int> order{Rest(5)};
  EXPECT_EQ(orders().CancelOrders(order).sent, 1);
  // The second cancel leaves before the first is answered and finds the order already cancelled.
  // The user wanted just that outcome, so no notice appears.
  EXPECT_EQ(orders().CancelOrders(order).sent, 1);
  rig_.Settle();
  EXPECT_FALSE(IsOrderWorking(*rig_.book().FindOrder(order.front())));
  EXPECT_THAT(rig_.events().TakeNotices(), IsEmpty());
}

TEST_F(Orders, ACancelThatIsRefusedTakesTheKeyboardUnlessAFillHasOvertakenIt) {
  for (const BrokerMishap mishap : {BrokerMishap::kRefuse, BrokerMishap::kFillFirst}) {
    rig_.broker().faults().Add<gateway::CancelOrder>({mishap});
    EXPECT_EQ(orders().CancelOrders(std::vector{Rest(1)}).sent, 1);
    rig_.Settle();
    EXPECT_THAT(rig_.events().TakeNotices(), SizeIs(1));
    // Both outcomes give one notice, but only the one caused by a fill leaves the focus where it
    // is.
    EXPECT_EQ(rig_.events().last_focus == TradeNotice::Focus::kStays,
              mishap == BrokerMishap::kFillFirst);
  }
}

TEST_F(Orders, OneWithoutAnAnswerIsLookedForAndNotSentAgain) {
  rig_.broker().faults().Add<gateway::InsertOrder>({BrokerMishap::kIgnore});
  rig_.broker().requests().clear();
  EXPECT_EQ(Rest(1), 0);
  rig_.PassSeconds(11);
  EXPECT_THAT(rig_.events().TakeNotices(),
              ElementsAre("委托（rb2605 买开1手）没有得到应答：\r\n下单超时，柜台没有应答。"
                          "委托可能已经报入，请以委托列表为准，不要重复下单。  "));
  // Silence does not prove that the order failed, and sending it again could double the position.
  // One query looks for it instead, and the insert count stays at one.
  EXPECT_THAT(rig_.broker().Requests<gateway::QueryOrders>(), SizeIs(1));
  EXPECT_THAT(rig_.Inserts(), SizeIs(1));
}

}  // namespace
}  // namespace vexa
