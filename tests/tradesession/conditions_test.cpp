/*
 * Follows condition orders from their bytes on disk to the stops they leave on a position. The
 * first tests encode, decode and convert single records without a session; the fixture then runs a
 * book inside a logged-in TradeRig. There a condition is added, a quote, the clock or a call by
 * hand fires it, the account's task runner sends its order, and the test fills that order at the
 * broker's desk under a number it noted beforehand. Restart followed by LogIn shows what survives
 * the end of the program, and notices are drained as they are checked, so each expectation covers
 * only what came since the last one.
 */
#include <gmock/gmock.h>

#include "marketdata/market/live_quotes.h"
#include "platform/os/files/file.h"
#include "support/tradesession/trade_rig.h"
#include "tradegw/account_folder.h"
#include "tradesession/log/trade_time.h"

namespace vexa {
namespace {

using testing::_;
using testing::Contains;
using testing::ElementsAre;
using testing::Field;
using testing::IsEmpty;
using testing::SizeIs;

// Buys two lots at the market once the last price is at least 3210. The fixture starts at 3200, so
// the condition is not reached when it is added. Direction, offset, price source and kind stay at
// their defaults, which the log texts below show as an opening buy on the last price.
ConditionOrder RebarCondition() {
  return {.instrument_id = GbkView("rb2605"),
          .confirmations = 1,
          .price_mode = TaskPriceKind::kMarket,
          .volume = 2,
          .trigger_price = 3210,
          .created = CTime32::FromDateTime(2026, 3, 11, 9, 19, 5)};
}

TEST(ConditionFile, HasTheseBytes) {
  ConditionOrder order = RebarCondition();
  order.direction = TradeDirection::kSell;
  order.price_source = PriceSource::kAsk;
  order.kind = ConditionKind::kFalling;
  order.reorder = 1;
  order.state = ConditionState::kPaused;
  order.number = 9;
  order.price_adjustment = 4;
  order.time_out = 5;
  order.valid_until = 20260311;
  order.order_price = 100;
  order.stop_loss = 120;
  order.take_profit = 95;
  order.trailing_distance = 2;
  // The file is a tag of 6 bytes followed by records of 216: text fields up to 40, numbers up to
  // 208, then 8 closing bytes. Any change to this layout makes existing files unreadable unless
  // the tag changes with it.
  Bytes file = Hex("56 58 43 4f 30 34  0000000000000000 726232363035");
  file.resize(6 + 40);
  Append(file, Hex("31 30 31 02 01 01 07 01 0100 0000"
                   "09000000 02000000 04000000 05000000 d7253501"
                   "000000000014a940 0000000000005940"                   // Trigger, order price
                   "0000000000005e40 0000000000c05740 0000000000000040"  // Stop, profit, trailing
                   "c594d668 00000000"));
  file.resize(6 + 208);
  Append(file, Hex("ff ff ffff 00000000"));
  // The second order is of a server kind and leaves no bytes: only the local one is written.
  EXPECT_EQ(EncodeConditionFile(std::vector{order, {.kind = ConditionKind::kServerRising}}), file);

  // A tail of 100 bytes is less than a record and is ignored, so a round trip gives back the first
  // 222 bytes. The order is valid until the very day it is loaded and therefore stays paused
  // instead of expiring.
  Append(file, Bytes(100));
  EXPECT_EQ(EncodeConditionFile(DecodeConditionFile(file, 20260311)),
            ByteView(file).TakeUpTo(6 + 216).ToBytes());
  // With another last character in the tag, nothing is read at all.
  file[5] = '3';
  EXPECT_THAT(DecodeConditionFile(file, 20260311), IsEmpty());
}

TEST(ConditionFile, ExpiresAndForgetsAtLoading) {
  constexpr int kDropped = -1;
  // Loading happens on 11 March, 31 days after 8 February and 30 days after the 9th. State 4 is
  // dropped at 31 days, while an armed order of that age stays. An order valid until the 10th
  // turns into state 8, one valid until the 11th does not. Of combined states only the final part
  // is kept: 6, which is 4 + 2, loads as 4, and 9, which is 8 + 1, loads as 8.
  const struct {
    uint16_t stored;
    int created_day;
    int32_t valid_until;
    int loaded;
  } cases[] = {{0, 8, 0, 0}, {1, 8, 20260310, 8}, {0, 9, 20260311, 0}, {6, 9, 0, 4},
               {9, 9, 0, 8}, {16, 9, 0, 16},      {4, 8, 0, kDropped}};
  for (const auto& [stored, created_day, valid_until, loaded] : cases) {
    const std::vector<ConditionOrder> orders = {
        {.state = ConditionState{stored},
         .valid_until = valid_until,
         .created = CTime32::FromDate(2026, 2, created_day)}};
    const auto read = DecodeConditionFile(EncodeConditionFile(orders), 20260311);
    EXPECT_EQ(read.empty() ? kDropped : CodeOf(read[0].state), loaded) << stored;
  }
}

TEST(ServerCondition, IsConvertedWithItsTriggerAndFiringTime) {
  // The two dates differ on purpose. The order counts as created on the insert date, but it is
  // valid until the trading day. The firing time is taken from the brackets in the status message
  // and set on the insert date.
  ServerConditionOrder posted{.insert_time = GbkView("09:00:01"),
                              .status_message = GbkView("[09:30:15]ok"),
                              .status = OrderStatus::kTouched,
                              .trigger = TriggerCondition::kBidAtOrBelow,
                              .insert_date = 20260311,
                              .trading_day = 20260312};
  const ConditionOrder order = ConvertServerConditionOrder(posted);
  EXPECT_EQ(std::tuple(order.kind, order.price_source, order.state, order.valid_until),
            std::tuple(ConditionKind::kServerFalling, PriceSource::kBid, ConditionState::kFired,
                       20260312));
  EXPECT_EQ(order.created, CTime32::FromDateTime(2026, 3, 11, 9, 0, 1));
  EXPECT_EQ(order.fired_at, CTime32::FromDateTime(2026, 3, 11, 9, 30, 15));

  // Without brackets the same digits are no firing time and the field keeps its default. A trigger
  // character that stands for no known price condition still converts, as kServerOther.
  posted.status_message = GbkView("09:30:15");
  posted.trigger = TriggerCondition{'1'};
  EXPECT_EQ(ConvertServerConditionOrder(posted).fired_at, CTime32());
  EXPECT_EQ(ConvertServerConditionOrder(posted).kind, ConditionKind::kServerOther);
}

class Conditions : public testing::Test {
 protected:
  void SetUp() override {
    ASSERT_TRUE(rig_.LogIn());
    rig_.Trade("rb2605", 3200);
  }
  // Asked from the rig at each call instead of being kept in the fixture, since tests restart the
  // program in between.
  ConditionOrderBook& book() { return rig_.account().conditions(); }

  TradeRig rig_;
};

TEST_F(Conditions, OneWithAStopArmsItOnAFillAfterARestart) {
  ConditionOrder order = RebarCondition();
  order.price_mode = TaskPriceKind::kFixed;
  order.order_price = 3205;
  order.stop_loss = 3190;
  order.trailing_distance = 4;
  order.take_profit = 3250;
  book().Add(order);
  // Must be read before the condition fires, as it is the number that the order will get. The
  // fixed price of 3205 is below the market of 3211, so the order rests until the test fills it.
  const int number = rig_.broker().next_order_number();
  rig_.Trade("rb2605", 3210);
  rig_.Trade("rb2605", 3211);
  // The trade at 3211 reaches the trigger again, but a condition that has fired sends no second
  // order.
  EXPECT_THAT(rig_.Inserts(), SizeIs(1));
  EXPECT_EQ(TradeLogRecords(TradeLogCode::kConditionEvent).back(),
            "7|自动|rb2605|0|0|1|3210.000|0|2|0|3205.000|0|0|2|0|1|3190.000|4.000|3250.000|0|0|0|"
            "2026|3|11|9|19|5");
  EXPECT_EQ(TradeLogRecords(TradeLogCode::kConditions).rbegin()[1],
            "rb2605|0|0|1|3210.000|0|2|0|3205.000|0|0|2|0|4|3190.000|4.000|3250.000|0|0|0|"
            "2026|3|11|9|19|5|1|2026|3|11|9|35|0|");
  EXPECT_EQ(TradeLogRecords(TradeLogCode::kTaskEvent)[0],
            "0|2|0|条件单: rb2605(最新价) >= 3210, 止损 3190 浮动 4 止盈 3250");

  rig_.Restart();
  // One lot is filled while the program is down and the other after the login. Both must end up
  // under a single stop of two lots.
  rig_.broker().desk().Fill(number, 1);
  ASSERT_TRUE(rig_.LogIn());
  rig_.broker().desk().Fill(number);
  rig_.Settle();
  const std::vector<StopOrder>& armed = rig_.Position("rb2605")->stops.entries;
  ASSERT_THAT(armed, SizeIs(1));
  // The stop's own number is copied from the result because the test does not fix it. The trailing
  // stop starts from 3205, the price of the order, and not from the trigger of 3210.
  EXPECT_EQ(armed[0], (StopOrder{.number = armed[0].number,
                                 .created = TradeTimeNow(),
                                 .volume = 2,
                                 .stop_price = 3190,
                                 .float_step = 4,
                                 .take_profit_price = 3250,
                                 .float_base = 3205,
                                 .expiry_day = 20260311,
                                 .last_at_fill = 3211}));
}

TEST_F(Conditions, TheStopOfItsOrderAlsoCoversLotsThatHaveFilledAtTheSamePriceMeanwhile) {
  ConditionOrder order = RebarCondition();
  order.stop_loss = 3190;
  book().Add(order);
  rig_.broker().desk().SetMatching(false);
  const int number = rig_.broker().next_order_number();
  rig_.Quote("rb2605", 3210);
  rig_.Settle();
  rig_.broker().desk().Fill(number, 1);
  rig_.Settle();
  // The first lot has its stop when the session closes, and the second is filled at the same price
  // while nobody listens. The login has to raise the volume of the stop to 2 instead of taking the
  // position as already covered.
  rig_.session().CloseAtExit();
  rig_.broker().desk().Fill(number, 1);
  ASSERT_TRUE(rig_.LogIn());
  EXPECT_EQ(rig_.Position("rb2605")->GetNearestStops(), (NearestStops{3190, 2}));
}

TEST_F(Conditions, OneThatFindsNoSellerGoesOutWithTheFirstOne) {
  rig_.broker().desk().SetMatching(false);
  ConditionOrder order = RebarCondition();
  order.price_mode = TaskPriceKind::kOpposite;
  book().Add(order);
  // Without a seller there is no opposite price to order at, so the fired condition waits. The 100
  // seconds stay below the 120 after which a refused one is given up further down.
  for (int second = 0; second < 100; ++second) {
    rig_.Quote("rb2605", 3210, 3210, 0);
    rig_.PassSeconds(1);
  }
  EXPECT_THAT(rig_.Inserts(), IsEmpty());
  rig_.Quote("rb2605", 3210, 3210, 3211);
  rig_.PassSeconds(1);
  EXPECT_THAT(rig_.Inserts(), SizeIs(1));
}

// The first one's order closes all lots, and the user then buys others.
TEST_F(Conditions, OneThatWaitsForLotsLeavesThoseAloneThatAreOpenedLater) {
  rig_.broker().Hold(kTraderAccount, {.code = "rb2605", .volume = 3, .open_price = 3000});
  // The lots were put directly into the account at the broker, so a new login is needed to see
  // them.
  ASSERT_TRUE(rig_.LogIn());
  OrderDesk& desk = rig_.broker().desk();
  desk.SetMatching(false);
  ConditionOrder order = RebarCondition();
  order.kind = ConditionKind::kFalling;
  order.direction = TradeDirection::kSell;
  order.offset = OffsetFlag::kClose;
  order.volume = 3;
  order.trigger_price = 3190;
  // Both conditions want the same three lots. The order of the first takes them all, which leaves
  // the second waiting.
  for (int i = 0; i < 2; ++i) book().Add(order);
  const int closing = rig_.broker().next_order_number();
  rig_.Quote("rb2605", 3189);
  rig_.PassSeconds(1);
  desk.Fill(closing);
  rig_.Settle();
  // Matching is off, so the user's buy also rests until it is filled by its number.
  desk.Fill(rig_.Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 3));
  // From here on Inserts counts only what the second condition sends, and that must be nothing:
  // the three new lots are not those it was meant to close.
  rig_.broker().requests().clear();
  rig_.PassSeconds(20);
  EXPECT_THAT(rig_.Inserts(), IsEmpty());
}

TEST_F(Conditions, TheStopOfItsOrderCoversWhatIsLeftOfLotsThatCameWhileTheProgramWasClosed) {
  ConditionOrder order = RebarCondition();
  order.price_mode = TaskPriceKind::kFixed;
  order.order_price = 3205;
  order.stop_loss = 3190;
  order.volume = 3;
  // Two older lots and the three of the condition make five. Closing 1 leaves 4, of which the stop
  // covers its own 3; closing 4 leaves 1, and the stop shrinks to that.
  for (const auto& [closed, covered] : {std::pair(1, 3), {4, 1}}) {
    rig_.Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 2 - rig_.Held("rb2605"));
    book().Add(order);
    const int number = rig_.broker().next_order_number();
    rig_.Trade("rb2605", 3210);
    rig_.Trade("rb2605", 3211);
    rig_.Restart();
    for (const int lots : {2, 1}) rig_.broker().desk().Fill(number, lots);
    // Placed at the desk directly, as if from another terminal. The program learns of it only at
    // the next login.
    const OrderRequest elsewhere{.exchange_id = GbkView("SHFE"),
                                 .instrument_id = GbkView("rb2605"),
                                 .direction = TradeDirection::kSell,
                                 .offset = OffsetFlag::kClose,
                                 .price_type = OrderPriceType::kAnyPrice,
                                 .volume = closed};
    ASSERT_FALSE(
        rig_.broker().desk().Place(rig_.broker().Account(kTraderAccount), elsewhere).refusal);
    ASSERT_TRUE(rig_.LogIn());
    EXPECT_EQ(rig_.Position("rb2605")->GetNearestStops(), (NearestStops{3190, covered}));
    // Sells what is left and brings the price back below the trigger, so that the next round
    // starts flat and its condition is not reached at once.
    rig_.Order("rb2605", TradeDirection::kSell, OffsetFlag::kClose, rig_.Held("rb2605"));
    rig_.Trade("rb2605", 3200);
  }
}

TEST_F(Conditions, TheStopOfItsOrderSurvivesTheProgramThoughTheOrderHadNoAnswerYet) {
  ConditionOrder order = RebarCondition();
  order.stop_loss = 3190;
  book().Add(order);
  rig_.broker().desk().SetMatching(false);
  const int number = rig_.broker().next_order_number();
  rig_.Quote("rb2605", 3210);
  // Nothing settles between the quotes and the restart, so the program ends before it has taken in
  // an answer to its order. The login must recognise the order as its own, without a notice, and
  // arm the stop on its fill.
  rig_.Quote("rb2605", 3211);
  rig_.Restart();
  ASSERT_TRUE(rig_.LogIn());
  EXPECT_THAT(rig_.events().TakeNotices(), IsEmpty());
  rig_.broker().desk().Fill(number);
  rig_.Settle();
  EXPECT_THAT(rig_.Position("rb2605")->stops.entries,
              ElementsAre(Field(&StopOrder::stop_price, 3190)));
}

TEST_F(Conditions, TheStopOfItsOrderSurvivesAMoveAndAMissingAnswer) {
  ConditionOrder order = RebarCondition();
  order.price_mode = TaskPriceKind::kFixed;
  order.order_price = 3205;
  order.stop_loss = 3190;
  const std::vector keys{*book().Add(order), *book().Add(order)};
  rig_.broker().desk().SetMatching(false);
  const int moved = rig_.broker().next_order_number();
  // Settles before the fill so that the order has arrived at the desk, and after it so that the
  // session has heard of the trade.
  const auto fill = [&](int number) {
    rig_.Settle();
    rig_.broker().desk().Fill(number);
    rig_.Settle();
  };
  EXPECT_TRUE(book().FireByHand(std::span(keys).first(1)));
  rig_.Settle();
  // Moving an order replaces it by one with the next number, hence the fill of moved + 1. The new
  // price of 3191 is still above the stop of 3190, so the stop goes along.
  EXPECT_EQ(rig_.account().orders().ModifyOrder(moved, 3191), OrderError::kNone);
  fill(moved + 1);
  EXPECT_EQ(rig_.Position("rb2605")->GetNearestStops(), (NearestStops{3190, 2}));

  // The broker's answer is held back for longer than the 10 seconds that pass. The task must stay
  // open and not order again, which is why the late order has the number moved + 2. Its fill then
  // brings the stop to four lots.
  rig_.broker().faults().Add<gateway::InsertOrder>({BrokerMishap::kAnswerLate});
  EXPECT_TRUE(book().FireByHand(std::span(keys).last(1)));
  rig_.PassSeconds(10);
  EXPECT_EQ(rig_.account().tasks().task_count(), 1u);
  rig_.broker().links().ReleaseAnswers();
  fill(moved + 2);
  EXPECT_EQ(rig_.Position("rb2605")->GetNearestStops(), (NearestStops{3190, 4}));
}

TEST_F(Conditions, TheStopOfItsOrderIsForWhatIsHeldUntilThereIsNone) {
  PresetTradeSetting("AutoBuyStop", "rb", "900,0,0");
  // While the program is closed, one lot is bought and one sold elsewhere, in either order. If the
  // buy comes first, the stop covers what remains: 1 + 1 - 1 = 1 or 2 + 1 - 1 = 2. If the sale
  // comes first, it covers 0 or 1, and the lot bought afterwards is not the condition's.
  for (const auto& [lots, opens_first] : {std::pair(1, true), {2, true}, {1, false}, {2, false}}) {
    SCOPED_TRACE(lots);
    ConditionOrder order = RebarCondition();
    order.price_mode = TaskPriceKind::kFixed;
    order.order_price = 3205;
    order.stop_loss = 3190;
    order.volume = lots;
    book().Add(order);
    const int number = rig_.broker().next_order_number();
    rig_.Trade("rb2605", 3210);
    rig_.Trade("rb2605", 3211);
    rig_.Restart();
    rig_.broker().desk().Fill(number);
    for (const bool opens : {opens_first, !opens_first}) {
      const OrderRequest elsewhere{
          .exchange_id = GbkView("SHFE"),
          .instrument_id = GbkView("rb2605"),
          .direction = opens ? TradeDirection::kBuy : TradeDirection::kSell,
          .offset = opens ? OffsetFlag::kOpen : OffsetFlag::kClose,
          .price_type = OrderPriceType::kAnyPrice,
          .volume = 1};
      ASSERT_FALSE(
          rig_.broker().desk().Place(rig_.broker().Account(kTraderAccount), elsewhere).refusal);
      // The price of 3100 is already beyond the stop of 3190 at the login. The covered lots are
      // sold then, and Held shows those that were not covered.
      rig_.Trade("rb2605", 3100);
    }
    ASSERT_TRUE(rig_.LogIn());
    EXPECT_EQ(rig_.Held("rb2605"), opens_first ? 0 : 1);
    if (!opens_first) rig_.Order("rb2605", TradeDirection::kSell, OffsetFlag::kClose, 1);
  }
}

// It has armed the lots of the condition order, and is about to name the others.
TEST_F(Conditions, ALoginThatDiesForgetsNoLots) {
  // Takes a picture of the account folder at the moment the stops change in the middle of a login.
  // The copy has no option to overwrite, so a second change while the observer is attached would
  // run into files that already exist.
  struct Death : TradeObserver {
    void OnStopsChanged(const PositionKey&) override {
      std::filesystem::copy(folder, copy, std::filesystem::copy_options::recursive);
    }
    std::filesystem::path folder = AccountFolder("8801").Resolve().toStdString();
    std::filesystem::path copy = folder.string() + ".as-it-dies";
  } death;
  PresetTradeSetting("AutoBuyStop", "rb", "900,0,0");
  ConditionOrder order = RebarCondition();
  order.price_mode = TaskPriceKind::kFixed;
  order.order_price = 3205;
  order.stop_loss = 3190;
  book().Add(order);
  const int number = rig_.broker().next_order_number();
  rig_.Trade("rb2605", 3210);
  rig_.Trade("rb2605", 3211);
  rig_.Restart();
  rig_.broker().desk().Fill(number);
  // Three lots that belong to no condition are bought while the program is closed. The login has
  // to arm two lots and report the other three.
  const OrderRequest elsewhere{.exchange_id = GbkView("SHFE"),
                               .instrument_id = GbkView("rb2605"),
                               .price_type = OrderPriceType::kAnyPrice,
                               .volume = 3};
  EXPECT_FALSE(
      rig_.broker().desk().Place(rig_.broker().Account(kTraderAccount), elsewhere).refusal);
  rig_.Trade("rb2605", 3211);
  rig_.session().AddObserver(death);
  ASSERT_TRUE(rig_.LogIn());
  rig_.session().RemoveObserver(death);
  // The login that completes has reported the three lots itself. Its notices are thrown away so
  // that those of the login from the copied folder stand alone.
  rig_.events().TakeNotices();
  // The program is ended before its folder is exchanged. The old folder has to go first, since a
  // directory cannot be renamed onto one that has content.
  rig_.Restart();
  std::filesystem::remove_all(death.folder);
  std::filesystem::rename(death.copy, death.folder);
  ASSERT_TRUE(rig_.LogIn());
  EXPECT_THAT(rig_.events().TakeNotices().join(u'\n').toStdString(),
              testing::HasSubstr("没有自动止损止盈，请检查：\r\n\r\nrb2605 买持仓3手"));
  EXPECT_EQ(rig_.Position("rb2605")->GetNearestStops(), (NearestStops{3190, 2}));
}

TEST_F(Conditions, OneWithoutAnOrderIsNamedOnceHoweverTheNextLoginEnds) {
  enum { kLeft, kDied, kRefused };
  for (const int end : {kLeft, kDied, kRefused}) {
    SCOPED_TRACE(end);
    book().Add(RebarCondition());
    // The broker never answers this order, so the program restarts with a fired condition and no
    // order to show for it.
    rig_.broker().faults().Add<gateway::InsertOrder>({.mishap = BrokerMishap::kIgnore});
    rig_.Quote("rb2605", 3210);
    rig_.Quote("rb2605", 3211);
    rig_.Restart();
    rig_.Quote("rb2605", 3200);
    rig_.events().TakeNotices();
    // Makes the next login fail while it queries the funds, either by a refusal or by silence. A
    // silent one is then ended by closing the session or by a restart. However it ends, the
    // condition must be named once in all by the login that succeeds.
    rig_.broker().faults().Add<gateway::QueryFunds>(
        {.mishap = end == kRefused ? BrokerMishap::kRefuse : BrokerMishap::kIgnore});
    EXPECT_FALSE(rig_.LogIn());
    if (end == kLeft) rig_.session().Close();
    if (end == kDied) rig_.Restart();
    rig_.broker().faults().Clear();
    ASSERT_TRUE(rig_.LogIn());
    EXPECT_EQ(rig_.events().TakeNotices().join(u'\n').count("手没有下单"), 1);
  }
}

TEST_F(Conditions, AMoveBeyondTheStopLeavesItBehind) {
  ConditionOrder order = RebarCondition();
  order.price_mode = TaskPriceKind::kFixed;
  order.order_price = 3205;
  order.stop_loss = 3190;
  order.take_profit = 3250;
  const int number = rig_.broker().next_order_number();
  rig_.broker().desk().SetMatching(false);
  book().FireByHand(std::vector{*book().Add(order)});
  rig_.Settle();
  // The new price equals the stop, which already counts as reached. The replacement order drops
  // the stop but keeps the profit, so the fill shows only 3250 for two lots.
  rig_.account().orders().ModifyOrder(number, 3190);
  rig_.Settle();
  rig_.broker().desk().Fill(number + 1);
  rig_.Settle();
  EXPECT_EQ(rig_.Position("rb2605")->GetNearestStops(), (NearestStops{0, 0, 3250, 2}));
  EXPECT_THAT(rig_.events().TakeNotices(),
              ElementsAre("rb2605 改单后的价格已达到或超过原止损价，新委托不再带有止损价。  "));
}

TEST_F(Conditions, AnUnreadableFileIsKeptAndTheUserTold) {
  const Path file = AccountFolder("8801") / "condordr.dat";
  // One file has an unknown tag and one is empty. Neither may be overwritten by the next save: the
  // Add below writes a new file, and the old content has to be found unchanged under the other
  // name. That copy is removed so that the second round can use the same name.
  for (const char* content : {"VXCO05 of a later version", ""}) {
    rig_.Restart();
    WriteText(file, content);
    ASSERT_TRUE(rig_.LogIn());
    EXPECT_THAT(rig_.events().TakeNotices(), SizeIs(1));
    book().Add(RebarCondition());
    EXPECT_EQ(ReadText(file + ".bad1"), content);
    RemoveFile(file + ".bad1");
  }
}

TEST_F(Conditions, OneWhoseQuotesAreMissingAtALoginIsKept) {
  ConditionOrder order = RebarCondition();
  order.instrument_id = GbkView("IF2603");
  order.trigger_price = 100;
  book().Add(order);
  ReplaceTradeNames(kTradeCffex, 0, false);
  rig_.events().TakeNotices();
  ASSERT_TRUE(rig_.LogIn());
  EXPECT_THAT(rig_.events().TakeNotices(),
              ElementsAre("没有以下合约的行情，其本地条件单不会触发：IF2603  "));
  // Adding another condition saves the book while IF2603 has no quotes. The record of IF2603 must
  // survive this, and it fires at the first quote once the contract is back.
  book().Add(RebarCondition());
  ReplaceTradeNames(kTradeCffex, 0);
  ASSERT_TRUE(rig_.LogIn());
  rig_.Quote("IF2603", 4100);
  EXPECT_THAT(rig_.Inserts(), ElementsAre(Field(&OrderRequest::volume, 2)));
}

TEST_F(Conditions, ATimeFiresWithinItsMinuteOnly) {
  // The clock starts at 09:35:00. One second later the first two times are 60 and 59 seconds past,
  // and only the second still fires. The third follows at 09:35:03. The date of 2020 plays no
  // part, as only the time of day counts.
  for (const auto& [minute, second] : {std::pair(34, 1), {34, 2}, {35, 3}}) {
    ConditionOrder order = RebarCondition();
    order.kind = ConditionKind::kAtTime;
    order.SetTriggerTime(CTime32::FromDateTime(2020, 1, 1, 9, minute, second));
    book().Add(order);
  }
  rig_.PassSeconds(2);
  EXPECT_THAT(rig_.Inserts(), SizeIs(1));
  rig_.PassSeconds(3);
  EXPECT_THAT(rig_.Inserts(), SizeIs(2));
  EXPECT_EQ(book().all()[0].state, ConditionState::kArmed);
}

TEST_F(Conditions, ATimeNeedsNoQuoteOfAContractThatHasNone) {
  ConditionOrder order = RebarCondition();
  order.instrument_id = GbkView("GC2704");
  order.kind = ConditionKind::kAtTime;
  // A market order needs no price from a quote, so the time alone is enough to send it.
  order.price_mode = TaskPriceKind::kMarket;
  order.SetTriggerTime(CTime32::FromDateTime(2020, 1, 1, 9, 35, 2));
  book().Add(order);
  rig_.PassSeconds(3);
  EXPECT_THAT(rig_.Inserts(), SizeIs(1));
}

TEST_F(Conditions, ATimeThatWasSleptThroughIsReportedAndNeverFiresLate) {
  ConditionOrder order = RebarCondition();
  order.kind = ConditionKind::kAtTime;
  order.SetTriggerTime(CTime32::FromDateTime(2020, 1, 1, 10, 0, 0));
  book().Add(order);
  order.valid_until = 20260311;
  book().Add(order);
  rig_.PassSeconds(1);
  // The clock jumps from 09:35:01 to 10:05:01, past the minute in which 10:00:00 could fire. The
  // condition without a limit stays armed for the next day, and the one valid until today expires.
  rig_.clock().SetNow(UtcNow() + std::chrono::minutes(30));
  rig_.PassSeconds(2);
  EXPECT_THAT(rig_.Inserts(), IsEmpty());
  EXPECT_THAT(rig_.events().TakeNotices().filter("错过"),
              ElementsAre("条件单 rb2605(10:00:00) 错过了时间，没有下单，将等到下一日。  \r\n"
                          "条件单 rb2605(10:00:00) 错过了时间，没有下单，现已过期。  "));
  EXPECT_THAT(book().all(), ElementsAre(Field(&ConditionOrder::state, ConditionState::kArmed),
                                        Field(&ConditionOrder::state, ConditionState::kExpired)));

  // From 10:05:03 this leads to 10:00:03 on the next day, within the minute again. Only the
  // condition that is still armed orders.
  rig_.clock().SetNow(UtcNow() + std::chrono::hours(24) - std::chrono::minutes(5));
  rig_.PassSeconds(1);
  EXPECT_THAT(rig_.Inserts(), SizeIs(1));
}

TEST_F(Conditions, EachMissIsReportedOnceHoweverOftenTheTerminalStarts) {
  using namespace std::chrono_literals;
  ConditionOrder order = RebarCondition();
  order.kind = ConditionKind::kAtTime;
  order.SetTriggerTime(CTime32::FromDateTime(2020, 1, 1, 10, 0, 0));
  order.created = TradeTimeNow();
  book().Add(order);
  const UtcTime start = UtcNow();
  // The steps are counted from one fixed start at 09:35. After 1 and 2 hours it is 10:35 and 11:35
  // of the same day, which makes one miss; 25 and 26 hours make the one of the next day. A second
  // login on the same day must stay silent.
  for (const auto& [later, reports] : {std::pair(1h, 1), {2h, 0}, {25h, 1}, {26h, 0}}) {
    rig_.Restart();
    rig_.clock().SetNow(start + later);
    ASSERT_TRUE(rig_.LogIn());
    rig_.PassSeconds(1);
    EXPECT_THAT(rig_.events().TakeNotices(), SizeIs(reports)) << later.count();
  }
}

TEST_F(Conditions, ATimeWaitsForTheNextTradingDay) {
  using namespace std::chrono_literals;
  ConditionOrder order = RebarCondition();
  order.kind = ConditionKind::kAtTime;
  order.SetTriggerTime(CTime32::FromDateTime(2020, 1, 1, 9, 35, 2));
  // Wednesday 09:35 plus 60 hours is Friday 21:35. The steps of 12, 36 and 60 hours then reach
  // 09:35 on Saturday, Sunday and Monday.
  const UtcTime friday_night = UtcNow() + 60h;
  rig_.clock().SetNow(friday_night);
  order.created = TradeTimeNow();
  book().Add(order);
  for (const auto later : {12h, 36h, 60h}) {
    // Checked at the start of each step, so that it also covers the weekend day before it. Only
    // Monday's pass may send the order.
    EXPECT_THAT(rig_.Inserts(), IsEmpty());
    rig_.clock().SetNow(friday_night + later);
    rig_.PassSeconds(3);
  }
  EXPECT_THAT(rig_.Inserts(), SizeIs(1));
  EXPECT_THAT(rig_.events().TakeNotices().filter("错过"), IsEmpty());
}

TEST_F(Conditions, ATimeThatPassesWithoutALinkIsReported) {
  ConditionOrder order = RebarCondition();
  order.kind = ConditionKind::kAtTime;
  order.SetTriggerTime(CTime32::FromDateTime(2020, 1, 1, 9, 35, 2));
  const ConditionKey keys[] = {*book().Add(order)};
  BrokerLinks& links = rig_.broker().links();
  links.SetReachable(false);
  links.Drop();
  // The time passes while the link is down, and no miss is reported yet; the report comes once the
  // link is back. By then more than a minute has gone, so the order is not sent late.
  rig_.PassSeconds(70);
  EXPECT_THAT(rig_.events().TakeNotices().filter("错过"), IsEmpty());
  // True although nothing is sent. The caller learns of the failure through a notice, not through
  // the return value.
  EXPECT_TRUE(book().FireByHand(keys));
  rig_.Settle();
  EXPECT_THAT(rig_.events().TakeNotices(), ElementsAre("交易服务器未连接，条件单没有触发。  "));
  links.SetReachable(true);
  rig_.PassSeconds(12);
  EXPECT_THAT(rig_.Inserts(), IsEmpty());
  EXPECT_THAT(rig_.events().TakeNotices().filter("错过"),
              ElementsAre("条件单 rb2605(09:35:02) 错过了时间，没有下单，将等到下一日。  "));
}

// At an old price it would rest unfilled, or double what the user has done by hand.
TEST_F(Conditions, ATimeWaitsAMinuteForTheMarketLinkAndItsFirstQuote) {
  ConditionOrder order = RebarCondition();
  order.kind = ConditionKind::kAtTime;
  order.price_mode = TaskPriceKind::kOpposite;
  order.SetTriggerTime(CTime32::FromDateTime(2020, 1, 1, 9, 35, 2));
  book().Add(order);
  order.SetTriggerTime(CTime32::FromDateTime(2020, 1, 1, 9, 36, 30));
  book().Add(order);
  order.price_mode = TaskPriceKind::kFixed;
  order.order_price = 3210;
  book().Add(order);

  // Leaves an old price behind before the quotes stop. An order at the opposite price must not be
  // based on it.
  rig_.Trade("rb2605", 3200);
  rig_.session().SetQuoteLink(false);
  // Leads to 09:36:10, which is 68 seconds after the first time, so that one is missed. The two
  // set for 09:36:30 are still ahead.
  rig_.PassSeconds(70);
  EXPECT_THAT(rig_.Inserts(), IsEmpty());
  EXPECT_THAT(rig_.events().TakeNotices(),
              Contains("条件单 rb2605(09:35:02) 错过了时间，没有下单，将等到下一日。  "));

  EndLiveQuotes(kTradeShfe);
  rig_.session().SetQuoteLink(true);
  // At 09:36:35 the link is back but no quote has come. The order with the fixed price does
  // without one and goes out; the other waits until the next trade gives it a seller at 3221.
  rig_.PassSeconds(25);
  EXPECT_THAT(rig_.Inserts(), ElementsAre(Field(&OrderRequest::price, 3210)));
  rig_.Trade("rb2605", 3220);
  rig_.PassSeconds(1);
  EXPECT_THAT(rig_.Inserts(), ElementsAre(_, Field(&OrderRequest::price, 3221)));
  rig_.PassSeconds(70);
  EXPECT_THAT(rig_.Inserts(), SizeIs(2));
  EXPECT_FALSE(rig_.events().TakeNotices().join(QString()).contains("错过"));
}

TEST_F(Conditions, NeitherAPausedNorAnEditedOneFiresAndAnEditLeavesTheState) {
  const ConditionKey paused[] = {*book().Add(RebarCondition())};
  const ConditionKey edited = *book().Add(RebarCondition());
  {
    // Holds the condition back for as long as this object lives. The block ends it before the
    // trade at 3211, which may then fire the edited condition.
    const ConditionEdit edit(book(), edited);
    EXPECT_TRUE(book().SetPaused(paused, true));
    rig_.Trade("rb2605", 3210);
    EXPECT_THAT(rig_.Inserts(), IsEmpty());
    // The replacement comes with the default state, yet the stored condition stays paused. The
    // login that follows must not end the edit either.
    EXPECT_TRUE(book().Replace(paused[0], RebarCondition()));
    ASSERT_TRUE(rig_.LogIn());
  }
  rig_.Trade("rb2605", 3211);
  EXPECT_THAT(book().all(), ElementsAre(Field(&ConditionOrder::state, ConditionState::kPaused),
                                        Field(&ConditionOrder::state, ConditionState::kFired)));
}

TEST_F(Conditions, OneThatWasReachedUnderItsEditFiresOnceThatIsOver) {
  const ConditionKey key = *book().Add(RebarCondition());
  {
    const ConditionEdit edit(book(), key);
    rig_.Trade("rb2605", 3210);
    rig_.PassSeconds(1);
    EXPECT_THAT(rig_.Inserts(), IsEmpty());
  }
  // No new quote arrives. The trigger that was reached during the edit is found again as time goes
  // on.
  rig_.PassSeconds(1);
  EXPECT_THAT(rig_.Inserts(), SizeIs(1));
}

TEST_F(Conditions, ATimeThatPassesUnderItsEditIsReported) {
  ConditionOrder order = RebarCondition();
  order.kind = ConditionKind::kAtTime;
  order.SetTriggerTime(CTime32::FromDateTime(2020, 1, 1, 9, 35, 2));
  // Both edits stay open until the end of the test. They keep the times from firing but must not
  // hide that these were missed.
  const ConditionEdit edit(book(), *book().Add(order));
  order.valid_until = 20260311;
  const ConditionEdit edit_for_today(book(), *book().Add(order));
  rig_.PassSeconds(70);
  EXPECT_THAT(rig_.Inserts(), IsEmpty());
  EXPECT_THAT(rig_.events().TakeNotices(),
              ElementsAre("条件单 rb2605(09:35:02) 错过了时间，没有下单，将等到下一日。  \r\n"
                          "条件单 rb2605(09:35:02) 错过了时间，没有下单，现已过期。  "));
}

TEST_F(Conditions, FiringByHandIsRefusedPastItsStop) {
  ConditionOrder order = RebarCondition();
  order.kind = ConditionKind::kPreset;
  order.stop_loss = 3200;
  const ConditionKey keys[] = {*book().Add(order)};
  // The last price of 3200 equals the stop, which counts as reached. The call still returns true,
  // and the refusal follows as a notice that leaves the condition armed.
  EXPECT_TRUE(book().FireByHand(keys));
  rig_.Trade("rb2605", 3201);
  EXPECT_THAT(rig_.events().TakeNotices(),
              ElementsAre("最新价已达到或超过止损价，请先修改止损价。  "));
  EXPECT_EQ(book().all()[0].state, ConditionState::kArmed);

  EXPECT_TRUE(book().FireByHand(keys));
  // The first call has already set it in motion, so a second one is turned down. Otherwise four
  // lots would be held instead of two.
  EXPECT_FALSE(book().FireByHand(keys));
  rig_.Settle();
  EXPECT_EQ(rig_.Held("rb2605"), 2);
}

TEST_F(Conditions, AReviewRemovesOnlyThoseThatCouldFire) {
  ConditionOrder preset = RebarCondition();
  preset.kind = ConditionKind::kPreset;
  // Neither of these can fire by itself: a preset one waits for FireByHand, and the other is
  // paused right below. The third condition is armed on a price, and it is the one to be removed.
  const std::optional<ConditionKey> kept[] = {book().Add(preset), book().Add(RebarCondition())};
  ASSERT_TRUE(book().SetPaused({&*kept[1], 1}, true));
  book().Add(RebarCondition());
  ASSERT_TRUE(rig_.LogIn(TradeStage::kReview));
  book().RemoveAllReviewed();
  ASSERT_THAT(book().all(), SizeIs(2));
  for (const auto& key : kept) EXPECT_TRUE(book().Find(*key));
}

TEST_F(Conditions, TheBrokersSurviveTheReviewAndAreCancelledThere) {
  book().Add(RebarCondition());
  rig_.account().orders().InsertServerCondition({.order = {.exchange_id = GbkView("SHFE"),
                                                           .instrument_id = GbkView("rb2605"),
                                                           .price = 3200,
                                                           .volume = 1},
                                                 .trigger_price = 3300});
  rig_.Settle();
  ASSERT_TRUE(rig_.LogIn(TradeStage::kReview));
  ASSERT_THAT(book().all(), SizeIs(2));
  // Removes only the local condition, since the broker's is kept there and not in this program.
  book().RemoveAllReviewed();
  ASSERT_THAT(book().all(), SizeIs(1));

  rig_.session().ConfirmStage();
  // Asks the broker to cancel the condition. The entry therefore stays in the book and changes its
  // state instead of disappearing.
  book().Delete(std::vector{book().all()[0].key()});
  rig_.Settle();
  EXPECT_EQ(book().all()[0].state, ConditionState::kCancelled);
}

TEST_F(Conditions, AFullDiskIsReportedWithEachChangeByHandAndStopsNoneFromFiring) {
  constexpr char kNotSaved[] = "写文件失败，条件单无法保存。  ";
  {
    // Writing fails from the first time on until the block ends. Two equal conditions must still
    // get different keys, and the failure is told once for each Add but not when the conditions
    // fire.
    const FileFault full_disk(1, FileFault::Lasting::kFromThenOn);
    EXPECT_NE(book().Add(RebarCondition()), book().Add(RebarCondition()));
    rig_.Settle();
    EXPECT_THAT(rig_.events().TakeNotices(), ElementsAre(kNotSaved, kNotSaved));
    rig_.Trade("rb2605", 3211);
    EXPECT_THAT(rig_.events().TakeNotices(), IsEmpty());
  }
  // Nothing is changed by hand after the fault has ended, and still the new states must be on disk
  // by now. If they were lost, both conditions could fire a second time.
  rig_.Restart();
  ASSERT_TRUE(rig_.LogIn());
  const auto has_fired = Field(&ConditionOrder::state, ConditionState::kFired);
  EXPECT_THAT(book().all(), ElementsAre(has_fired, has_fired));
}

TEST_F(Conditions, OneThatIsRefusedIsTriedAgainForTwoMinutesWhileItsPriceIsReached) {
  for (const BrokerMishap refusal : {BrokerMishap::kRefuse, BrokerMishap::kRefuseAfterNumber}) {
    SCOPED_TRACE(CodeOf(refusal));
    rig_.Trade("rb2605", 3200);
    rig_.broker().requests().clear();
    rig_.broker().faults().Add<gateway::InsertOrder>({.mishap = refusal, .times = 2});
    book().Add(RebarCondition());
    rig_.Trade("rb2605", 3210);
    // Below the trigger the refused order is not tried again, however long it takes. At 3211 the
    // attempts go on, and the third succeeds because the fault covers only two.
    rig_.Trade("rb2605", 3209);
    rig_.PassSeconds(10);
    EXPECT_THAT(rig_.Inserts(), SizeIs(1));
    rig_.Trade("rb2605", 3211);
    rig_.PassSeconds(4);
    EXPECT_THAT(rig_.Inserts(), SizeIs(3));
    EXPECT_EQ(rig_.account().tasks().state(), OrderTaskRunner::State::kIdle);

    rig_.Trade("rb2605", 3200);
    rig_.broker().faults().Add<gateway::InsertOrder>({.mishap = refusal, .times = 99});
    book().Add(RebarCondition());
    rig_.Trade("rb2605", 3210);
    rig_.PassSeconds(119);
    // Three inserts are left from the first condition. Seven attempts in 119 seconds, after two
    // within 4 seconds above, show that the pauses grow. The task fails at 120 seconds and not
    // before.
    EXPECT_THAT(rig_.Inserts(), SizeIs(3 + 7));
    EXPECT_EQ(rig_.account().tasks().failure_count(), 0);
    rig_.PassSeconds(1);
    EXPECT_EQ(rig_.account().tasks().failure_count(), 1);
    rig_.account().tasks().Dismiss();
    rig_.broker().faults().Clear();
    EXPECT_THAT(rig_.events().TakeNotices(), SizeIs(2)) << "one for each condition";
  }
}

TEST_F(Conditions, AFirstRefusalIsToldAtOnceAndTheEndOnlyForAnotherReason) {
  const std::pair<const char*, size_t> cases[] = {{"资金不足", 0}, {"已闭市", 1}};
  for (const auto& [last_refusal, news] : cases) {
    SCOPED_TRACE(last_refusal);
    rig_.Trade("rb2605", 3200);
    auto& faults = rig_.broker().faults();
    // The faults are used up in the order they were added: the first insert is refused for lack of
    // funds, the later ones for the reason of this case. If both reasons are the same, the user
    // already knows it, and the end brings no further news although the task counts as failed.
    faults.Add<gateway::InsertOrder>({BrokerMishap::kRefuse, "资金不足"});
    faults.Add<gateway::InsertOrder>({BrokerMishap::kRefuse, last_refusal, 99});
    book().Add(RebarCondition());
    rig_.Trade("rb2605", 3210);
    rig_.Settle();
    EXPECT_THAT(rig_.events().TakeNotices(),
                ElementsAre("条件单: rb2605(最新价) >= 3210，2手没有下单：资金不足\r\n\r\n"
                            "2分钟内会继续尝试，请检查持仓和委托。  "));
    rig_.PassSeconds(120);
    OrderTaskRunner& tasks = rig_.account().tasks();
    EXPECT_EQ(tasks.failure_count(), 1);
    EXPECT_THAT(tasks.TakeFailures(), SizeIs(news));
    EXPECT_THAT(rig_.events().TakeNotices(), IsEmpty());
    rig_.account().tasks().Dismiss();
    faults.Clear();
  }
}

TEST_F(Conditions, ADeletedOneOrdersNoMoreOnceItsOrderIsOver) {
  using enum BrokerMishap;
  // In the last case the condition is deleted while the answer to its order is still due, and the
  // refusal comes afterwards. Until then MayOrderAgain is false, because the outcome of the order
  // is open. The expected count is the one order sent before the deletion, or none where there was
  // no seller.
  const struct {
    const char* name;
    BrokerMishap mishap;
    double ask;
    // Whether it is deleted before anything has become of its order.
    bool is_on_its_way;
    size_t orders;
  } cases[] = {{"refused", kRefuse, 3211, false, 1},
               {"refused by the exchange", kRefuseAfterNumber, 3211, false, 1},
               {"without a seller", kRefuse, 0, false, 0},
               {"refused later", kRefuseAfterNumber, 3211, true, 1}};
  for (const auto& [name, mishap, ask, is_on_its_way, orders] : cases) {
    SCOPED_TRACE(name);
    rig_.Trade("rb2605", 3200);
    rig_.broker().requests().clear();
    rig_.broker().faults().Add<gateway::InsertOrder>({.mishap = mishap, .times = 99});
    ConditionOrder order = RebarCondition();
    order.price_mode = TaskPriceKind::kOpposite;
    const ConditionKey keys[] = {*book().Add(order)};
    rig_.Quote("rb2605", 3210, 3210, ask);
    if (!is_on_its_way) rig_.Settle();
    EXPECT_EQ(book().MayOrderAgain(keys[0]), !is_on_its_way);
    book().Delete(keys);
    rig_.Settle();
    // From here on the broker would accept an order and the price is at the trigger, so an attempt
    // left over from the deleted condition would show up.
    rig_.broker().faults().Clear();
    rig_.Trade("rb2605", 3210);
    rig_.PassSeconds(120);
    EXPECT_THAT(rig_.Inserts(), SizeIs(orders));
    EXPECT_EQ(rig_.account().tasks().task_count(), 0u);
    rig_.account().tasks().Dismiss();
  }
}

TEST_F(Conditions, TheOrderOfADeletedOneIsSeenThroughAndNoOtherFollows) {
  ConditionOrder order = RebarCondition();
  order.price_mode = TaskPriceKind::kOpposite;
  // Left alone, the order would be withdrawn after its time-out and placed anew. Once the
  // condition is deleted, the withdrawal still takes place for the lot that is not filled, but no
  // new order may follow.
  order.time_out = 5;
  order.reorder = 1;
  const ConditionKey keys[] = {*book().Add(order)};
  rig_.broker().desk().SetMatching(false);
  const int number = rig_.broker().next_order_number();
  rig_.Quote("rb2605", 3210);
  rig_.Settle();
  EXPECT_TRUE(book().MayOrderAgain(keys[0]));
  book().Delete(keys);
  rig_.broker().desk().Fill(number, 1);
  rig_.PassSeconds(4);
  EXPECT_TRUE(IsOrderWorking(*rig_.book().FindOrder(number)));
  rig_.PassSeconds(20);
  EXPECT_FALSE(IsOrderWorking(*rig_.book().FindOrder(number)));
  EXPECT_THAT(rig_.Inserts(), SizeIs(1));
  EXPECT_EQ(rig_.account().tasks().state(), OrderTaskRunner::State::kIdle);
}

TEST_F(Conditions, AllOrdersOfALargeOneAreTriedAgainOnTheirOwn) {
  rig_.Trade("rb2605", 3200);
  ConditionOrder large = RebarCondition();
  large.price_mode = TaskPriceKind::kFixed;
  large.order_price = 3215;
  large.volume = 600;
  // The condition goes out as several orders, and three of the inserts are refused, two of them
  // after getting a number. Each has to be repeated for its own volume, so that exactly 600 lots
  // are held in the end.
  rig_.broker().faults().Add<gateway::InsertOrder>(
      {.mishap = BrokerMishap::kRefuseAfterNumber, .times = 2});
  rig_.broker().faults().Add<gateway::InsertOrder>({.mishap = BrokerMishap::kRefuse});
  book().Add(large);
  rig_.Trade("rb2605", 3210);
  rig_.Trade("rb2605", 3211);
  rig_.PassSeconds(10);
  EXPECT_EQ(rig_.Held("rb2605"), 600);
  EXPECT_EQ(rig_.account().tasks().state(), OrderTaskRunner::State::kIdle);
}

TEST_F(Conditions, OneThatIsToCloseClosesWhatIsHeldAndNothingThatComesLater) {
  ConditionOrder order = RebarCondition();
  order.offset = OffsetFlag::kClose;
  order.direction = TradeDirection::kSell;
  order.volume = 4;
  rig_.Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 3);
  rig_.broker().requests().clear();
  book().Add(order);
  rig_.Trade("rb2605", 3210);
  rig_.Trade("rb2605", 3211);
  // Four lots were asked for but three are held, so the order is cut to three.
  EXPECT_THAT(rig_.Inserts(), ElementsAre(testing::Field(&OrderRequest::volume, 3)));
  EXPECT_EQ(rig_.Held("rb2605"), 0);

  rig_.Trade("rb2605", 3200);
  book().Add(order);
  rig_.Trade("rb2605", 3210);
  rig_.Trade("rb2605", 3211);
  // With nothing to close, the task fails at once. The lots bought afterwards must still be there
  // 10 seconds later.
  EXPECT_EQ(rig_.account().tasks().state(), OrderTaskRunner::State::kFailed);
  rig_.Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 3);
  rig_.PassSeconds(10);
  EXPECT_EQ(rig_.Held("rb2605"), 3);
}

TEST_F(Conditions, OneThatIsToCloseNamesTheLotsThatAWorkingOrderHoldsBack) {
  ConditionOrder order = RebarCondition();
  order.offset = OffsetFlag::kClose;
  order.direction = TradeDirection::kSell;
  order.volume = 4;
  rig_.Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 3);
  // This sell at 3300 rests and ties up one of the three lots. The condition can close only the
  // other two, which leaves one held, and the notice has to say why.
  rig_.Order("rb2605", TradeDirection::kSell, OffsetFlag::kClose, 1, 3300);
  book().Add(order);
  rig_.Trade("rb2605", 3210);
  rig_.Trade("rb2605", 3211);
  EXPECT_EQ(rig_.Held("rb2605"), 1);
  const QStringList notices = rig_.events().TakeNotices();
  EXPECT_THAT(notices, SizeIs(1));
  EXPECT_TRUE(notices.value(0).startsWith("条件单只平 2手，另外 1手已有平仓委托"));
}

TEST_F(Conditions, OneThatHasFiredWithoutAnOrderIsNamedByTheNextLogin) {
  for (const bool is_exit : {true, false}) {
    SCOPED_TRACE(is_exit);
    ConditionOrder order = RebarCondition();
    order.price_mode = TaskPriceKind::kOpposite;
    book().Add(order);
    rig_.Quote("rb2605", 3210, 3210, 0);
    rig_.Quote("rb2605", 3211, 3211, 0);
    ASSERT_THAT(rig_.account().tasks().ConditionsWithoutOrder(), SizeIs(1));
    // One round leaves the session in order before the program ends, the other ends it without
    // warning. Both must have recorded that the fired condition has no order yet.
    if (is_exit) rig_.session().CloseAtExit();
    rig_.Restart();
    ASSERT_TRUE(rig_.LogIn());
    EXPECT_THAT(rig_.events().TakeNotices().join(u'\n').toStdString(),
                testing::AllOf(testing::HasSubstr("条件单已触发，但还没有下单"),
                               testing::HasSubstr("2手没有下单")));
    // A second restart without anything new must stay silent, as the condition has already been
    // named.
    rig_.Restart();
    ASSERT_TRUE(rig_.LogIn());
    EXPECT_THAT(rig_.events().TakeNotices(), testing::IsEmpty());
    rig_.Trade("rb2605", 3200);
  }
}

}  // namespace
}  // namespace vexa
