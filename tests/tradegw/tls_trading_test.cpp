/*
 * Holds whole trading conversations between the client and a simulated broker over TLS: orders,
 * lists, condition orders, a new day, a changed password and cut links. The fixture logs in before
 * each test and takes its prices relative to the market price read when it is built. Requests go
 * out through the client, while replies gather in the user in the order they came. Tests therefore
 * send several requests in a row and wait for the reply to the last, which brings the earlier ones
 * along. The broker's own state is set and read inside WithBroker.
 */
#include <QDirIterator>

#include "sim/broker/broker.h"
#include "support/core/core_home.h"
#include "support/sim/test_simulator.h"
#include "tls_user.h"

namespace vexa {
namespace {

using testing::AllOf;
using testing::HasSubstr;

class TlsTrading : public testing::Test {
 protected:
  void SetUp() override { ASSERT_EQ(user_.LogIn(), "9"); }

  // Direction and offset keep their defaults, which the tests below rely on as a buy that opens.
  // Rebar(0, 5) bids for five lots at the market price.
  OrderRequest Rebar(double below_market, int32_t volume) const {
    return {.exchange_id = GbkView("SHFE"),
            .instrument_id = GbkView("rb2605"),
            .price = market_ - below_market,
            .volume = volume};
  }
  // Replies that stand before the wanted one are taken and dropped, so calls must follow the order
  // in which the requests were sent.
  std::string TextOf(ReplyCode code) {
    const TradeReply reply = user_.TakeThrough(code).back();
    EXPECT_FALSE(reply.failed);
    return reply.text.ToQString().toStdString();
  }

  CoreHome home_{TempHome::Content::kShipped};
  TestSimulator simulator_;
  // Initialized from the simulator, so it must be declared after it.
  const double market_ =
      simulator_.WithBroker([](SimBroker& b) { return b.Contract("rb2605").MarkPrice(); });
  TlsUser user_;
};

TEST_F(TlsTrading, AnOrderPartFillsIsCancelledAndShowsInEveryList) {
  // Only two lots are offered at the market price, so an order for five fills two and leaves three
  // waiting.
  simulator_.WithBroker(
      [&](SimBroker& b) { b.SetBook("rb2605", {{market_ - 1, 9}}, {{market_, 2}}); });
  const OrderOutcome placed = user_.Place(Rebar(0, 5));
  ASSERT_TRUE(placed.ok());
  user_->TradeQueryOrders({});
  // The list is asked for after the order, so what was pushed for the fill has arrived by its end.
  // The fill is then the first of its kind, and the listed order is the last.
  const std::vector<TradeReply> replies = user_.TakeThrough(ReplyCode::kOrder);
  EXPECT_EQ(RecordsIn<Trade_Lite>(replies).at(0).price, market_);
  const CVexaOrderField order = RecordsIn<CVexaOrderField>(replies).back();
  EXPECT_EQ(std::pair(order.order_number, order.traded_volume), std::pair(placed.order_number, 2));

  // The second cancel is there to be refused. Its reply marks the point by which the result of the
  // first has come.
  user_->TradeCancelOrder(order, "");
  user_->TradeCancelOrder(order, "");
  EXPECT_EQ(RecordsIn<CVexaOrderField>(user_.TakeThrough(ReplyCode::kCancelFailed)).back().status,
            OrderStatus::kCancelled);

  user_->TradeQueryTrades("", "", {});
  user_->TradeQueryPositions({});
  user_->TradeQuerySinglePosition({order.instrument_id, PositionDirection::kShort}, {});
  user_->TradeQueryMaxOrderVolume(
      {order.exchange_id, order.instrument_id, TradeDirection::kSell, OffsetFlag::kClose});
  user_->TradeQueryAccount("", {});
  const std::vector<TradeReply> lists = user_.TakeThrough(ReplyCode::kFunds);
  // A list is its records and then a reply without one: one fill gives "12; 12" and one position
  // "11; 11". Nothing is held short, yet that query still gets its single reply, 16. The funds end
  // after two records.
  EXPECT_EQ(Outline(lists), "12; 12; 11; 11; 16; 15; 10; 10; 10");
  // Two lots at the market price, with ten units to a lot.
  EXPECT_EQ(RecordsIn<PostedPositionRecord>(lists).at(0).open_cost, market_ * 2 * 10);
  // Only the two filled lots can be sold to close, not the five that were ordered.
  EXPECT_EQ(RecordsIn<MaxVolumeReply>(lists).at(0).volume, 2);

  user_->TradeQueryPositionDetail();
  EXPECT_THAT(TextOf(ReplyCode::kPositionDetail), AllOf(HasSubstr("开仓价"), HasSubstr("rb2605")));
  // Half a point below the market; the broker may take or refuse it, but its word must arrive.
  EXPECT_FALSE(user_.Place(Rebar(0.5, 1)).fate_unknown());
}

TEST_F(TlsTrading, TheBrokerHoldsConditionOrders) {
  // The trigger lies 20 above the market, so the order stays held and does not fire.
  ConditionOrderRequest request{Rebar(0, 1), TriggerCondition::kLastAtOrAbove, market_ + 20};
  user_->TradeInsertConditionalOrder(request);
  const auto held = RecordsIn<ServerConditionOrder>(user_.Take(1)).at(0);
  EXPECT_EQ(held.time_condition, TimeCondition::kGoodTillCancelled);
  user_->TradeQueryOrders({});
  // The held order is listed ahead of the reply that ends the order list.
  EXPECT_EQ(Outline(user_.Take(2)), "44; 13");

  const CancelConditionRequest cancel{held.exchange_id, held.instrument_id, held.order_number,
                                      held.order_sys_id};
  user_->TradeCancelConditionOrder(cancel);
  user_->TradeCancelConditionOrder(cancel);
  // A volume of zero makes this insertion fail. With the cancel that worked and its refused repeat
  // this gives 43, "42!" and "41!".
  request.order.volume = 0;
  user_->TradeInsertConditionalOrder(request);
  EXPECT_THAT(Outline(user_.Take(3)), testing::MatchesRegex("43; 42! .+; 41! .+"));
}

TEST_F(TlsTrading, ANewDayEndsTheSessionAndBringsAStatement) {
  // Read before the day rolls, since the statement that comes later is that of the day which
  // ended.
  const int32_t day = user_->TradeGetTradingDay();
  user_->TradeQuerySettlement({"20200102"}, {});
  EXPECT_THAT(Outline(user_.Take(1)), AllOf(HasSubstr("4!"), HasSubstr("未生成")));
  simulator_.WithBroker([](SimBroker& b) { b.notices() = {"甲", "乙"}; });
  simulator_.RollDay();
  // The new day ends the session without a logout, which reaches the client as a failed login.
  EXPECT_TRUE(user_.TakeThrough(ReplyCode::kLogin).back().failed);

  // LogIn would return only the outline, and the record in the reply is needed here.
  user_.StartLogin();
  EXPECT_TRUE(RecordsIn<TradeLoginState>(user_.Take(1)).at(0).statement_to_confirm);
  // These five go out together, and the checks below take their replies in the same order.
  user_->TradeQueryNotice();
  user_->TradeQuerySettlement({}, {});
  user_->TradeConfirmSettlement();
  user_->TradeQueryInstruments();
  user_->TradeQueryBankList();
  EXPECT_EQ(TextOf(ReplyCode::kSystemNotice), "甲\r\n\r\n乙");
  EXPECT_THAT(TextOf(ReplyCode::kStatement), HasSubstr(std::to_string(day)));
  EXPECT_EQ(TextOf(ReplyCode::kStatementConfirmed), "");
  // The count includes the reply that ends the list, as does the one for the banks.
  EXPECT_GT(user_.TakeThrough(ReplyCode::kInstrument).size(), 100);
  EXPECT_GT(user_.TakeThrough(ReplyCode::kBankAddress).size(), 1);
}

TEST_F(TlsTrading, AChangedPasswordServesTheNextLinkAndNoFileHoldsEither) {
  user_->TradeUpdatePassword(PasswordKind::kTrading, TlsUser::kPassword, "Fresh-secret");
  EXPECT_EQ(Outline(user_.Take(1)), "14");
  simulator_.WithBroker([](SimBroker& b) { b.links().Drop(); });
  // The client comes back by itself after the drop, and must do so with the new password, as the
  // login with the old one below is refused.
  EXPECT_EQ(Outline(user_.Take(2)), "2 -1; 2 2");
  EXPECT_THAT(user_.LogIn(), testing::StartsWith("9! "));

  QDirIterator files(home_.root().text(), QDir::Files | QDir::Hidden, QDirIterator::Subdirectories);
  while (files.hasNext()) {
    const QString file = files.next();
    // Both passwords end in "-secret", so one search finds either. Hidden files and subfolders are
    // searched too.
    EXPECT_FALSE(ReadText(file).view().Contains("-secret")) << file.toStdString();
  }
}

TEST_F(TlsTrading, ALinkCutAtAnyByteLosesAndDoublesNothing) {
  simulator_.WithBroker([&](SimBroker& b) {
    // One lot to a fill turns each order for four into four fills, which gives a cut more pushes
    // to fall between.
    b.desk().SetLargestFill(1);
    b.SetBook("rb2605", {{market_ - 1, 9}}, {{market_, 9}});
  });
  // A fixed seed repeats the same cuts in each run, and a failure prints the cut it belongs to.
  SimRandom random(26);
  constexpr int kOrders = 24;
  for (int round = 1; round <= kOrders; ++round) {
    // The first lands in the answer. All lie within the order's pushes.
    const size_t cut = round == 1 ? 3 : random.Below(500);
    simulator_.WithBroker([&](SimBroker& b) { b.links().CutAfter(cut); });
    const OrderOutcome outcome = user_.Place(Rebar(0, 4));
    // A cut may leave the client unsure of an order, but it must never report a refusal the broker
    // did not give.
    EXPECT_TRUE(outcome.ok() || outcome.fate_unknown()) << cut;
    ASSERT_TRUE(WaitUntil([&] {
      // A loss and a return are two states a round. Place removes only the outcome, so they add
      // up: six after the third round.
      return std::ssize(RecordsIn<TradeLinkState>(user_.replies())) == 2 * round;
    })) << cut;
  }

  // Fill ids and order references in the order of arrival, to be laid beside the same list from
  // the broker's own pushes.
  std::vector<Gbk> received;
  for (const TradeReply& reply : user_.replies()) {
    if (const auto* fill = reply.As<Trade_Lite>()) received.emplace_back(fill->trade_id.view());
    if (const auto* order = reply.As<CVexaOrderField>())
      received.emplace_back(order->order_ref.view());
  }
  simulator_.WithBroker([&](SimBroker& b) {
    std::vector<Gbk> pushed;
    for (const gateway::Item& item : b.Account("8801").pushes) {
      if (const auto* fill = std::get_if<Trade_Lite>(&item))
        pushed.emplace_back(fill->trade_id.view());
      if (const auto* order = std::get_if<CVexaOrderField>(&item)) {
        pushed.emplace_back(order->order_ref.view());
      }
    }
    // Equal lists mean that no push was lost, repeated or moved. The counts below show that no
    // order was sent twice: 24 requests and 96 fills.
    EXPECT_EQ(received, pushed);
    EXPECT_EQ(b.Requests<gateway::InsertOrder>().size(), kOrders);
    EXPECT_EQ(b.Account("8801").Fills().size(), 4 * kOrders);
  });
}

}  // namespace
}  // namespace vexa
