/*
 * Tests the requests of a logged-in client and the replies they lead to. Queries return at once,
 * and the test then says the answers and takes the replies. Placing an order blocks until its fate
 * is known, so its answer must come from the while_waiting callback, set before the call. Requests
 * are numbered in the order in which they are sent, and an answer names its request by that
 * number: "A|2|1|" brings a row and "A|2|0" ends the list.
 */
#include "hand_played.h"

namespace vexa {
namespace {

using namespace std::chrono_literals;
using testing::HasSubstr;

// The login uses up request number 1, so the first request of a test goes out as 2.
class GatewayRequests : public HandPlayed {
 protected:
  GatewayRequests() { broker_.LogIn(); }
};

TEST_F(GatewayRequests, TheDocumentsConversation) {
  // Runs inside Place below. The pushes that it says are kept as replies until TakeReplies.
  broker_.while_waiting = [&] {
    EXPECT_EQ(Heard(), "R|2|insert|1|SHFE|rb2605|0|0|1|2|3500|2");
    broker_.Say("A|2|0|accepted|1001");
    broker_.Say(
        "P|41|order|1001|SHFE|rb2605|1|1|7|X1001|0|0|1|2|3500|2|2|3|0|20260302|20260302|09:00:01||"
        "全部成交");
    broker_.Say("P|42|fill|1001|00000001|rb2605|X1001|0|0|1|3499.5|2|20260302|20260302|09:00:01");
  };
  // Tells the reference that the next order will carry, the 1 after "insert" in the request above.
  EXPECT_EQ(client_.TradeNameAhead(0).order_ref, "1");
  EXPECT_EQ(broker_.Place(Rebar()).order_number, 1001);
  const std::vector<TradeReply> pushes = broker_.TakeReplies();
  ASSERT_EQ(Outline(pushes), "21; 22");

  client_.TradeQueryPositions({});
  // The cancel request is built from the pushed order: reference 1, the session's 1 and 7, and the
  // exchange's number X1001.
  client_.TradeCancelOrder(*pushes[0].As<CVexaOrderField>(), "自动撤单"_gbk);
  EXPECT_EQ(Heard(), "R|3|positions\nR|4|cancel|SHFE|rb2605|1|1|7|X1001");
  broker_.Say("A|3|1|position|rb2605|2|1|2|69990|69990");
  broker_.Say("A|3|0");
  broker_.Say("A|4|-1|text|委托已全部成交，不可撤单");
  const std::vector<TradeReply> replies = broker_.TakeReplies();
  ASSERT_EQ(Outline(replies), "11; 11; 7! 委托已全部成交，不可撤单");
  // The end of the list is a reply of its own, of the same kind as the rows.
  EXPECT_TRUE(replies[1].IsEndOfList());
  EXPECT_EQ(replies[2].As<FailedCancel>()->order_number, 1001);
}

TEST_F(GatewayRequests, PricesGoRoundedAndAnyPriceAsZero) {
  OrderRequest at_market = Rebar();
  at_market.price_type = OrderPriceType::kAnyPrice;
  // The subtraction may leave a tiny binary remainder, which must not reach the broker. An order
  // at any price sends type 1 and price 0, whatever price it was given.
  const std::pair<OrderRequest, const char*> cases[] = {{Rebar(4100.2 - 3 * 0.2), "|2|4099.6|2"},
                                                        {Rebar(0.0067550000001), "|2|0.006755|2"},
                                                        {at_market, "|1|0|2"}};
  for (const auto& [order, ending] : cases) {
    std::ignore = broker_.Place(order);
    EXPECT_THAT(Heard(), testing::EndsWith(ending));
  }
  // A price that is not a number is refused before sending and uses no request number, so the next
  // request is 5.
  EXPECT_FALSE(broker_.Place(Rebar(NAN)).ok());
  EXPECT_EQ(Heard(), "");

  // The trigger price is rounded like an order's price, from 3400.00000001 to 3400. The last field
  // is 5 without a date and 3 with one.
  client_.TradeInsertConditionalOrder({at_market, TriggerCondition::kBidAtOrBelow, 3400.00000001});
  client_.TradeInsertConditionalOrder({Rebar(), TriggerCondition::kLastAtOrAbove, 3600, 20260302});
  EXPECT_EQ(Heard(),
            "R|5|insert-condition|4|SHFE|rb2605|0|0|1|1|0|2|H|3400|5\n"
            "R|6|insert-condition|5|SHFE|rb2605|0|0|1|2|3500|2|6|3600|3");
}

TEST_F(GatewayRequests, AnOrderWhoseFateIsUnknownHasTimedOut) {
  // Beside each answer stands the time that Place takes. A heartbeat or an unfinished answer
  // leaves it waiting for the full 10 seconds. An acceptance without an order number, one with
  // number 0 and an unreadable line settle it at once.
  const std::pair<const char*, std::chrono::milliseconds> cases[] = {
      {"H", 10s}, {"A|2|1|text|wait", 10s}, {"A|2|0", 0s}, {"A|2|0|accepted|0", 0s}, {"?", 0s}};
  for (const auto& example : cases) {
    SCOPED_TRACE(example.first);
    // A new login starts the numbering again, so that the answers can name request 2 in each
    // round.
    broker_.LogIn();
    broker_.while_waiting = [&] { broker_.Say(example.first); };
    const uint32_t start = TickCount();
    const OrderOutcome outcome = broker_.Place(Rebar());
    EXPECT_TRUE(outcome.fate_unknown());
    EXPECT_EQ(outcome.text, "下单超时");
    EXPECT_EQ(TickCount() - start, example.second.count());
  }
  // The unreadable answer of the last round has cost the connection, so this order fails with a
  // known reason instead of a timeout.
  EXPECT_EQ(broker_.Place(Rebar()).text, "与服务器的连接已断开。");
}

TEST_F(GatewayRequests, TooFrequentIsTriedAgainForTenSecondsAtMost) {
  int tries = 0;
  int accepted_try = 3;
  broker_.while_waiting = [&] {
    const Gbk request(QString::fromStdString(Heard()));
    // The callback also runs between two tries, when no new request has been sent.
    if (request.empty()) return;
    const int id = request.view().Mid(2).ToInt();
    // Refusals alternate between two codes: the first try gets -3, the second -2. Both must lead
    // to another try.
    broker_.Say(++tries == accepted_try ? FormatGbk("A|%i|0|accepted|5", id)
                                        : FormatGbk("A|%i|%i|text|太频繁", id, -2 - tries % 2));
  };
  uint32_t start = TickCount();
  EXPECT_EQ(broker_.Place(Rebar()).order_number, 5);
  // Accepted at the third try, so the two pauses before it take 200 ms together.
  EXPECT_EQ(TickCount() - start, 200);

  start = TickCount();
  // The count has passed 3, so no try is accepted any more and the client gives up within 10
  // seconds with the broker's last text.
  EXPECT_EQ(broker_.Place(Rebar()).text, "太频繁");
  EXPECT_LE(TickCount() - start, 10'000);
  EXPECT_GT(tries, 50);
}

TEST_F(GatewayRequests, QueriesQueueAtTheGateAndOrdersPassIt) {
  client_.TradeQueryOrders({.tag = 1});
  client_.TradeQueryMaxOrderVolume({GbkView("SHFE"), GbkView("rb2605")});
  client_.TradeQueryAccount("20260302", {.tag = 3});
  // Told not to wait, this query is refused at once while the first is still open, where the two
  // before it stay in the queue.
  client_.TradeQuerySettlement({}, {.wait = false});
  client_.TradeQueryPositionDetail();
  broker_.while_waiting = [&] { broker_.Say("A|3|0|accepted|5"); };
  EXPECT_TRUE(broker_.Place(Rebar()).ok());
  // The insert has number 3 although three queries were asked for earlier: a queued query gets its
  // number when it is sent.
  EXPECT_EQ(Heard(), "R|2|orders\nR|3|insert|1|SHFE|rb2605|0|0|1|2|3500|2");
  EXPECT_EQ(Replies(),
            "4! 前次查询尚未完成，请稍后重试（P1）。; 17! 前次查询尚未完成，请稍后重试（P6）。");

  // The open query fails after exactly 10 seconds, and this lets the next one out.
  broker_.Pass(9950ms);
  EXPECT_EQ(Replies(), "");
  broker_.Pass(50ms);
  EXPECT_EQ(Replies(), "13! 交易服务器没有应答。");
  EXPECT_EQ(Heard(), "R|4|max-volume|SHFE|rb2605|0|0|1");

  // Request 2 has already failed, so this answer must neither produce a reply nor end the query
  // now open.
  broker_.Say("A|2|0");  // Late.
  broker_.Say("A|4|0|max-volume|rb2605|0|0|1|12");
  broker_.Say("A|5|1|funds|BSC|1|2|3|4|5|6|7|8|9|10");
  broker_.Say("A|5|0");
  const std::vector<TradeReply> replies = broker_.TakeReplies();
  ASSERT_EQ(Outline(replies), "15; 10; 10");
  EXPECT_EQ(replies[0].As<MaxVolumeReply>()->volume, 12);
  // The tag given with the query comes back with its reply.
  EXPECT_EQ(replies[1].tag, 3);
  EXPECT_THAT(replies[2].text.ToQString().toStdString(),
              HasSubstr("可用资金                 10.00\r\n"));
}

TEST_F(GatewayRequests, ADropFailsAllThatWaitsAndNothingIsSentAgain) {
  client_.TradeQueryPositions({});
  // Waits behind the positions and is not sent, so it gets no number. Its failure comes after
  // those of the requests that were.
  client_.TradeQueryInstruments();
  client_.TradeCancelOrder({}, "");
  client_.TradeCancelConditionOrder({});
  client_.TradeInsertConditionalOrder({Rebar()});
  client_.TradeUpdatePassword(PasswordKind::kTrading, "a|bc", "new");
  broker_.Say("A|2|1|position|rb2605|2|1|2|1|1");
  broker_.HangUp();
  client_.TradeQueryMaxOrderVolume({});
  EXPECT_EQ(client_.TradeInsertConditionalOrder({Rebar()}), TradeResult::kFailed);
  // The drop is told first, then the sent requests fail in their order, then the queued query, and
  // last the one asked for after the drop. A conditional order already sent reports a timeout, as
  // its fate is unknown.
  EXPECT_EQ(QString::fromStdString(Replies()).remove(" 与服务器的连接已断开。"),
            "2 -1; 11!; 7!; 42!; 41! 下单超时; 14!; 8!; 15!");

  broker_.Pass(50ms);
  broker_.AcceptAndGreet();
  broker_.Say(FormatGbk("A|7|0|%s", HandBroker::kSession));
  broker_.Pass(20s);
  // Numbers 2 to 6 went to the requests before the drop. In 20 seconds nothing but the resume
  // request goes out.
  EXPECT_EQ(Heard(), "R|7|resume|8801|a%7Cbc|20260302|s1|40|1|7");
  EXPECT_EQ(Replies(), "2 1");
}

TEST_F(GatewayRequests, OnlyTodayCanBeAskedFor) {
  client_.TradeQueryAccount("20260227", {});
  client_.TradeQueryTrades("20260227", "20260302", {});
  EXPECT_EQ(Replies(), "10! 目前只能查询当日资金状况。; 10! 暂不支持此功能。");
  EXPECT_EQ(Heard(), "");
}

TEST_F(GatewayRequests, ListsAreSiftedAndSummed) {
  client_.TradeQueryOrders({});
  // Of these rows, order 1 is left out, order 2 comes first and the condition follows as a reply
  // of another kind. The offset 4 of order 2 is reported as a plain close.
  broker_.Say("A|2|1|condition|3|SHFE|rb2605|3|1|7|C3|0|0|1|1|0|2|6|3600|5|3|b|0|0|||");
  broker_.Say("A|2|1|order|1|SHFE|rb2605|1|1|7||0|0|1|2|3500|2|0|4|5|0|0|||");
  broker_.Say("A|2|1|order|2|SHFE|rb2605|2|1|7||1|4|1|2|3500|2|0|3|3|0|0|||");
  broker_.Say("A|2|0");
  std::vector<TradeReply> replies = broker_.TakeReplies();
  ASSERT_EQ(Outline(replies), "13; 44; 13");
  EXPECT_EQ(replies[0].As<CVexaOrderField>()->order_number, 2);
  EXPECT_EQ(replies[0].As<CVexaOrderField>()->offset, OffsetFlag::kClose);

  client_.TradeQueryPositions({});
  // The first and last rows agree in side and are added up: 2 + 1 lots, 10 + 5 and 20 + 7. The
  // other two differ in one of the leading fields and stay apart.
  for (const char* row : {"2|1|2|10|20", "3|1|4|1|1", "2|3|8|1|1", "2|1|1|5|7"}) {
    broker_.Say(FormatGbk("A|3|1|position|rb2605|%s", row));
  }
  broker_.Say("A|3|0");
  replies = broker_.TakeReplies();
  ASSERT_EQ(Outline(replies), "11; 11; 11; 11");
  const auto& sum = *replies[0].As<PostedPositionRecord>();
  EXPECT_EQ(std::tuple(sum.volume, sum.open_cost, sum.position_cost), std::tuple(3, 15, 27));

  client_.TradeQueryInstruments();
  for (const char* row :
       {"rb2605|螺纹|rb||1", "SP a&b|组合|SP||3", "12345678901234567890123456789012|太长|x||1"}) {
    broker_.Say(FormatGbk("A|4|1|instrument|SHFE|%s|0|0|500|30|0|0|0|0|10|1|0|0", row));
  }
  broker_.Say("A|4|0");
  EXPECT_EQ(Replies(), "8; 8");

  client_.TradeQueryTrades("", "", {});
  broker_.Say("A|5|1|fill|1|1|rb2605||0|0|1|3500|1|0|0|");
  // One price that is not a number fails the whole list, and the good row before it is not
  // delivered either.
  broker_.Say("A|5|1|fill|1|2|rb2605||0|0|1|nan|1|0|0|");
  broker_.Say("A|5|0");
  EXPECT_EQ(Replies(), "12! 交易服务器的应答无法识别。");

  // The base currency leads the list. Without one the first stands for it.
  for (const auto& [number, other] : {std::pair(6, kBaseCurrency), {7, GbkView("HKD")}}) {
    client_.TradeQueryAccount("", {});
    for (const GbkView currency : {GbkView("USD"), other}) {
      broker_.Say(FormatGbk("A|%i|1|funds|%s|1|2|3|4|5|6|7|8|9|10", number, currency));
    }
    broker_.Say(FormatGbk("A|%i|0", number));
    replies = broker_.TakeReplies();
    // Request 6 has a row in the base currency, which is moved ahead of USD. Request 7 has none,
    // so one more reply is put in front under the base currency's name.
    ASSERT_EQ(Outline(replies), number == 6 ? "10; 10; 10" : "10; 10; 10; 10");
    EXPECT_EQ(replies[0].As<CurrencyFunds>()->currency.view(), kBaseCurrency);
  }
}

TEST_F(GatewayRequests, APasswordThatMayHaveBeenChangedIsToldFromARefusedOne) {
  client_.TradeUpdatePassword(PasswordKind::kTrading, "a|bc", "new");
  client_.TradeUpdatePassword(PasswordKind::kTrading, "a|bc", "newer");
  broker_.Say("A|2|-1|text|原密码不符");
  broker_.HangUp();
  const std::vector<TradeReply> replies = broker_.TakeReplies();
  ASSERT_EQ(Outline(replies), "14! 原密码不符; 2 -1; 14! 与服务器的连接已断开。");
  // A refused change carries no PasswordKind. One cut off by the drop does, since the broker may
  // have carried it out.
  EXPECT_FALSE(replies[0].As<PasswordKind>());
  EXPECT_TRUE(replies[2].As<PasswordKind>());
}

TEST_F(GatewayRequests, AListThatNeverEndsFails) {
  client_.TradeQueryBankList();
  // A row every 9 seconds keeps each wait below 10 seconds, yet the list as a whole has a limit:
  // after 117 seconds it is still open, and after 126 it has failed.
  for (int i = 0; i < 14; ++i) {
    EXPECT_EQ(Replies(), "");
    broker_.Say("A|2|1|bank|0|http://bank");
    broker_.Pass(9s);
  }
  EXPECT_EQ(Replies(), "23! 交易服务器没有应答。");
}

TEST_F(GatewayRequests, PushesBecomeTheirReplies) {
  int number = 40;
  // An unknown kind such as weather gives no reply, but its number counts, or the push after it
  // would look like a gap. Eight pushes thus make seven replies.
  for (const char* item : {"exchange|SHFE|T", "weather|fine", "exchange|CME|O", "exchange|TOCOM|M",
                           "text|维护", "token|0001|8801|3|key", "rejected|9|价格超出涨跌停板",
                           "fill|1|1|rb2605||1|4|1|3500|1|0|0|"}) {
    broker_.Say(FormatGbk("P|%i|%s", ++number, item));
  }
  const std::vector<TradeReply> replies = broker_.TakeReplies();
  ASSERT_EQ(Outline(replies), "30; 30; 30; 29; 35; 6! 价格超出涨跌停板; 22");
  const auto state = [&](size_t i) {
    const auto* exchange = replies[i].As<ExchangeTradingState>();
    return std::pair(Gbk(exchange->exchange_id.view()), exchange->trading);
  };
  // The states T and O both count as trading, M does not.
  EXPECT_EQ(state(0), std::pair(Gbk("SHFE"), true));
  EXPECT_EQ(state(1), std::pair(Gbk("CME"), true));
  EXPECT_EQ(state(2), std::pair(Gbk("TOCOM"), false));
  EXPECT_EQ(replies[6].As<Trade_Lite>()->offset, OffsetFlag::kClose);
}

TEST_F(GatewayRequests, NothingOfAnEndedSessionIsLeft) {
  // This push has not been fetched when the session ends, and the logout must discard it.
  broker_.Say(FillPush(41));
  client_.TradeLogout();
  EXPECT_EQ(Replies(), "");
  EXPECT_EQ(client_.TradeGetSessionInfo().user_id, "");
  EXPECT_EQ(client_.TradeQueryOrders({}), TradeResult::kNoSession);
  EXPECT_EQ(broker_.Place(Rebar()).result, TradeResult::kNoSession);
}

}  // namespace
}  // namespace vexa
