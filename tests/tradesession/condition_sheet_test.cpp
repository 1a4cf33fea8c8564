/*
 * Submits condition terms through a ConditionSheet and checks what comes back: whether an order
 * was stored, which field is at fault, and which texts the user was shown. The fixture logs in and
 * trades rb2605 at 3200, the last price that most trigger, stop and profit values here are set
 * around. Submit builds a fresh sheet for each call and lets the rig settle, so stored orders, log
 * records and broker requests can be read right after it. Prompts are answered by prompts_, or by
 * a presenter that a test puts in its place to make something happen while the question is open.
 */
#include "tradesession/sheets/condition_sheet.h"

#include <gmock/gmock.h>

#include "platform/os/files/profile_files.h"
#include "platform/os/format.h"
#include "support/platform/scripted_prompts.h"
#include "support/tradesession/trade_rig.h"
#include "tradesession/log/trade_time.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;
using Field = ConditionField;

class ConditionSheetTest : public testing::Test, protected TradeRig {
 protected:
  void SetUp() override {
    ASSERT_TRUE(LogIn());
    Trade("rb2605", 3200);
  }
  // Nothing in a sheet carries over from one submission to the next, because it lives for this
  // call only. The hedge flag chosen here is the 3 that the later tests expect in stored records
  // and broker requests.
  ConditionSheet::Outcome Submit(const ConditionTerms& terms) {
    const auto outcome = ConditionSheet(session(), HedgeFlag::kHedge).Submit(terms, true);
    Settle();
    return outcome;
  }
  std::span<const ConditionOrder> orders() { return account().conditions().all(); }

  ScriptedPrompts prompts_;
};

// Each step mends what was refused before it, and so uncovers the next refusal. Prices are given
// for a buy, and mirrored about the last price for a sell.
TEST_F(ConditionSheetTest, RefusalsComeInOrderForABuyAndASell) {
  for (const TradeDirection direction : {TradeDirection::kBuy, TradeDirection::kSell}) {
    const bool buys = direction == TradeDirection::kBuy;
    // Counts ticks in the direction of the trade: at(5) is 3205 for a buy and 3195 for a sell. The
    // words for higher and lower swap in the same way, so one table serves both directions.
    const auto at = [buys](int ticks) { return 3200.0 + (buys ? ticks : -ticks); };
    const char* above = buys ? "大" : "小";
    const char* below = buys ? "小" : "大";
    // Several faults are present from the start. For a buy the stop of 3250 lies above the last
    // price and the profit of 3150 below it, yet each submission must report just one of them.
    ConditionTerms t{.code = "xx2605",
                     .direction = direction,
                     .trigger = {.falling = !buys},
                     .price_text = "0.000000",
                     .stop_loss = at(50),
                     .trailing_distance = 5,
                     .take_profit = at(-50)};
    // The lambdas change the one t by reference and the changes pile up, so the rows depend on
    // their order. Equality is refused too: for a buy, a trigger of 3200 at a last price of 3200,
    // a stop of 3250 at a trigger of 3250, and under kPreset a stop of 3205 at an order price of
    // 3205. Once the price text is the market, no order price is left to compare with, and the
    // stop of 3204 is held against the profit of 3150.
    const struct {
      std::function<void()> mend;
      QString text;
      Field field;
    } steps[] = {
        {[] {}, "指定的合约不可交易。  ", Field::kContract},
        {[&] { t.code = "RB2605"; }, "请填入正确的下单价格。  ", Field::kPrice},
        {[&] { t.price_text = "3,210"; }, "请填入正确的下单价格。  ", Field::kPrice},
        {[&] { t.price_text = "市价3210"; }, "请填入正确的下单价格。  ", Field::kPrice},
        {[&] { t.price_text = QString::number(at(5)); }, "请指定条件价格。  ", Field::kTrigger},
        {[&] { t.trigger.price = at(0); }, Format("条件价格必须%s于最新价。  ", above),
         Field::kTrigger},
        {[&] { t.trigger.price = at(50); }, Format("止损价应%s于触发价格。  ", below),
         Field::kStopLoss},
        {[&] { t.stop_loss = at(5); }, Format("止盈价应%s于触发价格。  ", above),
         Field::kTakeProfit},
        {[&] { t.trigger.way = ConditionWay::kPreset; }, Format("止损价应%s于下单价格。  ", below),
         Field::kStopLoss},
        {[&] { t.stop_loss = at(4); }, Format("止盈价应%s于下单价格。  ", above),
         Field::kTakeProfit},
        {[&] { t.price_text = "市价"; }, Format("止损价应%s于止盈价。  ", below), Field::kStopLoss},
        {[&] { t.stop_loss = 0; }, "浮动止损必须与止损同时指定，单独使用时浮动止损无效。  ",
         Field::kTrailing},
        {[&] {
           t = {.code = "rb2605", .trigger = {ConditionWay::kServerPrice}, .price_text = "对手价"};
         },
         "服务器条件单的下单价格只能为“市价”或具体价格。  ", Field::kPrice},
    };
    for (const auto& [mend, text, field] : steps) {
      mend();
      EXPECT_EQ(Submit(t).field, field) << text.toStdString();
      EXPECT_THAT(prompts_.TakeTexts(), ElementsAre(text));
    }
  }
  EXPECT_THAT(orders(), IsEmpty());
}

TEST_F(ConditionSheetTest, PricesBetweenTicksAreAskedAboutAndTheMarketIsCheckedAgain) {
  Trade("IF2603", 3600);
  const ConditionTerms terms{.code = "IF2603",
                             .trigger = {.price = 3610},
                             .price_text = "对手价",
                             .for_today = true,
                             .stop_loss = 3500.3,
                             .trailing_distance = 0.6,
                             .take_profit = 3700.1};
  // Only the question about the stop is answered with OK. The one about the profit is not, so the
  // submission ends at that field with nothing stored. The trailing distance of 0.6 is a multiple
  // of 0.2 and raises no question.
  prompts_.WillAnswer(Answer::kOk);
  EXPECT_EQ(Submit(terms).field, Field::kTakeProfit);
  EXPECT_THAT(
      prompts_.TakeTexts(),
      ElementsAre("止损价不是 0.2 的倍数。如启用了“止损时以止损价下单”功能，下单可能失败。  \r\n"
                  "如需修改止损价，请点击“取消”。  ",
                  "止盈价不是 0.2 的倍数。如启用了“止盈时以止盈价下单”功能，下单可能失败。  \r\n"
                  "如需修改止盈价，请点击“取消”。  "));
  // The choice to let the order expire today is remembered although the submission was broken off.
  // SetCO still reads as its default of -1; it becomes 1 once orders are stored, as the record
  // test shows.
  EXPECT_EQ(GetProfileInt(account().ConsignFile(), "Script", "COExpiredDefault", 0), 1);
  EXPECT_EQ(GetProfileInt(account().ConsignFile(), "UI", "SetCO", -1), -1);

  // Each event happens while a question is open. A trade at 3610 reaches the trigger, so the order
  // may no longer be stored; a rebuilt contract list must do no harm; a closed session stores
  // nothing. The closing comes last because no row logs in again.
  const std::pair<std::function<void()>, bool> meanwhile[] = {
      {[&] { Trade("IF2603", 3610); }, false},
      {[&] {
         Trade("IF2603", 3600), ReplaceTradeNames(kTradeCffex, 3),
             session().RebuildContractInfoList(kTradeCffex);
       },
       true},
      {[&] { session().Close(); }, false},
  };
  for (const auto& [happen, stored] : meanwhile) {
    const PromptPresenter scripted = SetPromptPresenter([&, happen = happen](const Prompt&) {
      happen();
      return Answer::kOk;
    });
    // Takes back the 3610 of the row before. Otherwise the trigger of 3610 would already be
    // reached when the terms are submitted.
    if (stored) Trade("IF2603", 3600);
    EXPECT_EQ(Submit(terms).stored, stored);
    SetPromptPresenter(scripted);
  }
}

TEST_F(ConditionSheetTest, ATimeThatFiresAtOnceOrNeverIsAskedAbout) {
  // Negative minutes lie ahead. With the rig's clock at 09:35, minute 575 of the day, 575 + 685 =
  // 1260, which is 21:00.
  constexpr int kMinutesToNine = -685;
  const DateTimeFields now = TradeTimeNow().ToFields();
  // The minute is not wrapped at midnight, so the result has to stay within the current day.
  const auto minutes_ago = [&](int minutes) {
    const int minute = now.MinuteOfDay() - minutes;
    return CTime32::FromDateTime(now.year, now.month, now.day, minute / kMinutesPerHour,
                                 minute % kMinutesPerHour, now.second);
  };
  // A time of this very minute is asked about in both forms. One minute ago is a question only for
  // an order limited to today, since one without a limit can wait for the next day and is stored
  // silently.
  const struct {
    int minutes;
    bool for_today;
    const char* asked;
  } cases[] = {{0, false, "委托将立即发出"},
               {0, true, "委托将立即发出"},
               {1, true, "不会发出"},
               {1, false, nullptr},
               {-1, true, nullptr},
               // Its night belongs to the next trading day.
               {kMinutesToNine, true, "不会发出"},
               {kMinutesToNine, false, nullptr}};
  for (const auto& [minutes, for_today, asked] : cases) {
    SCOPED_TRACE(minutes);
    const ConditionTerms terms{
        .code = "rb2605",
        .trigger = {.way = ConditionWay::kTime, .time = minutes_ago(minutes)},
        .price_text = "对手价",
        .for_today = for_today};
    const ConditionSheet::Outcome outcome = Submit(terms);
    EXPECT_EQ(outcome.stored, !asked);
    const QStringList boxes = prompts_.TakeTexts();
    // Has to stop the test on a mismatch, because boxes[0] is read below.
    ASSERT_THAT(boxes, SizeIs(asked ? 1 : 0));
    if (!asked) continue;
    EXPECT_TRUE(boxes[0].contains(asked)) << boxes[0].toStdString();
    EXPECT_EQ(outcome.field, Field::kTrigger);
  }
}

TEST_F(ConditionSheetTest, AnOrderIsNotStoredOnceItsTimeHasPassedUnderTheQuestion) {
  for (const bool for_today : {false, true}) {
    QStringList boxes;
    const PromptPresenter scripted = SetPromptPresenter([&](const Prompt& prompt) {
      boxes << prompt.text;
      // Each answer takes 61 seconds, longer than the minute in which a time may still fire. The
      // first OK therefore comes too late, a second box follows, and its OK does not store the
      // order either.
      PassSeconds(61);
      return Answer::kOk;
    });
    const ConditionSheet::Outcome outcome =
        Submit({.code = "rb2605",
                .trigger = {.way = ConditionWay::kTime, .time = TradeTimeNow()},
                .price_text = "对手价",
                .for_today = for_today});
    SetPromptPresenter(scripted);
    EXPECT_FALSE(outcome.stored);
    EXPECT_EQ(outcome.field, Field::kTrigger);
    EXPECT_THAT(boxes, SizeIs(2));
  }
}

TEST_F(ConditionSheetTest, TheRecordHasOnlyWhatItsKindAllows) {
  // The nine confirmations come out as six in both records. The first submission opens, so it
  // keeps its time-out, stop, trailing distance and profit; the second closes at a fixed 3180, and
  // its record holds -1 for the time-out and zeros for the other three.
  ConditionTerms terms{
      .code = "RB2605",
      .direction = TradeDirection::kSell,
      .trigger = {.source = PriceSource::kAsk, .confirmations = 9, .falling = true, .price = 3190},
      .price_text = "对手价超二",
      .volume = 4,
      .for_today = true,
      .time_out = 7,
      .stop_loss = 3250,
      .trailing_distance = 10,
      .take_profit = 3100};
  ASSERT_TRUE(Submit(terms).stored);
  terms.offset = OffsetFlag::kClose;
  terms.price_text = "3180";
  terms.for_today = false;
  ASSERT_TRUE(Submit(terms).stored);

  QStringList records;
  for (const ConditionOrder& o : orders()) {
    // The first three characters are direction, offset and hedge: 103 is a sell that opens, 113 a
    // sell that closes. The last number is the day of expiry, 0 where the order is not limited to
    // today.
    records << Format("%s %c%c%c kind %i/%i x%i @%g; %i+%i @%g x%i; %is %i; %g %g %g; %i",
                      o.instrument_id, CodeOf(o.direction), CodeOf(o.offset), CodeOf(o.hedge),
                      CodeOf(o.kind), CodeOf(o.price_source), o.confirmations, o.trigger_price,
                      CodeOf(o.price_mode), o.price_adjustment, o.order_price, o.volume, o.time_out,
                      o.reorder, o.stop_loss, o.trailing_distance, o.take_profit, o.valid_until);
  }
  EXPECT_THAT(records,
              ElementsAre(Format("rb2605 103 kind 1/2 x6 @3190; 1+2 @0 x4; 7s 1; 3250 10 3100; %i",
                                 account().trading_day()),
                          "rb2605 113 kind 1/2 x6 @3190; 2+0 @3180 x4; -1s 0; 0 0 0; 0"));
  EXPECT_EQ(GetProfileInt(account().ConsignFile(), "UI", "SetCO", -1), 1);
}

TEST_F(ConditionSheetTest, TheBrokerGetsEachTriggerCharacter) {
  // Three price sources times two directions must give six different trigger characters. The
  // rising orders have a fixed price and no limit to today, the falling ones go at the market with
  // price 0 and for today only, so both price types and both time conditions are covered.
  for (const PriceSource source : {PriceSource::kLast, PriceSource::kBid, PriceSource::kAsk}) {
    for (const bool falling : {false, true}) {
      EXPECT_TRUE(Submit({.code = "rb2605",
                          .trigger = {ConditionWay::kServerPrice, source, 2, falling,
                                      falling ? 3150.0 : 3250},
                          .price_text = falling ? "市价" : "3251",
                          .volume = 2,
                          .for_today = falling})
                      .stored);
      PassSeconds(1);
    }
  }
  QStringList requests;
  for (const auto& sent : broker().Requests<gateway::InsertCondition>()) {
    requests << Format("%c %g %s %c %g x%i %c %c", CodeOf(sent.trigger), sent.trigger_price,
                       sent.order.exchange_id, CodeOf(sent.order.price_type), sent.order.price,
                       sent.order.volume, CodeOf(sent.order.hedge), CodeOf(sent.time_condition));
  }
  EXPECT_THAT(requests, ElementsAre("6 3250 SHFE 2 3251 x2 3 5", "8 3150 SHFE 1 0 x2 3 3",
                                    "E 3250 SHFE 2 3251 x2 3 5", "H 3150 SHFE 1 0 x2 3 3",
                                    "A 3250 SHFE 2 3251 x2 3 5", "C 3150 SHFE 1 0 x2 3 3"));
}

TEST_F(ConditionSheetTest, AServerOrderThatCannotBeSentIsNotReportedAsAdded) {
  // Made unreachable before the drop, so that the session cannot simply connect again while the
  // rig settles.
  broker().links().SetReachable(false);
  broker().links().Drop();
  Settle();
  EXPECT_FALSE(Submit({.code = "rb2605",
                       .trigger = {.way = ConditionWay::kServerPrice, .price = 3250},
                       .price_text = "市价"})
                   .stored);
  EXPECT_THAT(prompts_.TakeTexts(), ElementsAre("交易服务器未连接，服务器条件单没有发出。  "));
  EXPECT_FALSE(TradeLogRecords(TradeLogCode::kConditionEvent).contains("0|"));
}

}  // namespace
}  // namespace vexa
