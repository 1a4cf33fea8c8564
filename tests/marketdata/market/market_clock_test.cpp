/*
 * Checks how a market turns time into a trading day, a position within its sessions and a trading
 * state. The clock is set from the system time or from the server, ComputeTradingDay then derives
 * the day from it, and AdvanceClock moves it on while the market runs. A market with a night
 * session keeps the evening's date until the next day session is over, so its hours run past 24.
 * Tests that need a holiday write the file first and then reload the store.
 */
#include "core/process_values.h"
#include "marketdata/market/trading_day.h"
#include "support/marketdata/test_store.h"

namespace vexa {
namespace {

using namespace std::chrono_literals;

// 12 October 2026 is a Monday.
constexpr DateTimeFields October(int day, int hour = 0, int minute = 0, int second = 0) {
  // The hour may exceed 23 and then goes on counting from the same date: hour 34 of Monday the
  // 12th is 10:00 on Tuesday, and hour 33 of Friday the 16th is 09:00 on the Monday after it.
  return {2026, 10, day, hour, minute, second};
}

// The sessions last 75 and 60 minutes, so indexes run from 0 to 134. Times outside are clamped: 0
// gives index 0, and 700 gives 134. The break from 615 to 630 is split at its middle, with 621
// still on index 74 and 622 already on 75.
TEST(Sessions, MinutesAndIndexesAroundABreak) {
  StockTypeInfo type = MakeStockType(StockKind::kFuture, "", {{540, 615}, {630, 690}});
  type.total_minutes = type.SumSessionMinutes();
  const std::pair<uint16_t, uint16_t> indexes[] = {{0, 0},    {540, 0},  {600, 60}, {615, 74},
                                                   {621, 74}, {622, 75}, {630, 75}, {700, 134}};
  for (const auto& [minute, index] : indexes) {
    EXPECT_EQ(type.MinuteToIndex(minute), index) << minute;
    EXPECT_EQ(type.SessionAt(minute), index >= 75) << minute;
  }
  // A close is exclusive, so index 74 is minute 614 and not 615. Index 200 is clamped to 134,
  // which is 630 + 59 = 689.
  const std::pair<uint16_t, uint16_t> minutes[] = {{0, 540}, {74, 614}, {75, 630}, {200, 689}};
  for (const auto& [index, minute] : minutes) EXPECT_EQ(type.IndexToMinute(index), minute) << index;
}

TEST(Sessions, ATypePastTheCountHasNone) {
  const TestStore store;
  const TMarketData& market = *GetMarket(kSampleShfe);
  // The night session from 21:00 to 02:30 has 330 minutes, and the day sessions add 225.
  EXPECT_EQ(market.LongestTradingDay(), 330 + 225);
  EXPECT_EQ(market.MinuteToIndex(1300, kNoStockType), 0);
  EXPECT_EQ(market.IndexToMinute(10, kNoStockType), 0);
}

TEST(MarketClock, StartsFromLocalTime) {
  struct Case {
    const char* what;
    SampleMarket market;
    DateTimeFields beijing;
    DateTimeFields clock;
    int trading_date;
    bool trading;
    // The first that still has a session to come or to end.
    int open_date;
  };
  // In a night market the wall time 10:00 on the 13th reads as hour 34 of the 12th. Over a weekend
  // the clock stands at the night's close, 26:30 on Friday, and goes on from there on Monday. The
  // night before a day that follows a holiday has no session, so the trading date stays on the
  // 20th until 09:00 on the 22nd.
  const Case cases[] = {
      {"day session", kSampleShfe, October(13, 10), October(12, 34), 13, true, 13},
      {"after the close", kSampleShfe, October(13, 20, 59), October(12, 44, 59), 13, false, 14},
      {"night open", kSampleShfe, October(13, 21), October(13, 21), 14, true, 14},
      {"Friday night", kSampleShfe, October(17, 1, 30), October(16, 25, 30), 19, true, 19},
      {"Saturday noon", kSampleShfe, October(17, 12), October(16, 26, 30), 19, false, 19},
      {"Sunday evening", kSampleShfe, October(18, 22), October(16, 26, 30), 19, false, 19},
      {"Monday morning", kSampleShfe, October(19, 9, 30), October(16, 33, 30), 19, true, 19},
      {"holiday", kSampleShfe, October(21, 10), October(20, 34), 20, false, 21},
      {"holiday evening", kSampleShfe, October(21, 22), October(21, 22), 20, false, 22},
      {"morning after it", kSampleShfe, October(22, 8, 59), October(21, 32, 59), 20, false, 22},
      {"its open", kSampleShfe, October(22, 9), October(21, 33), 22, true, 22},
      {"before the open", kSampleCffex, October(19, 9), October(19, 9), 16, false, 19},
      {"lunch", kSampleCffex, October(19, 12), October(19, 12), 19, false, 19},
      {"Saturday", kSampleCffex, October(17, 10), October(17, 10), 16, false, 17},
      {"another zone", kSampleForex, October(14, 7), October(13, 23), 13, true, 13},
  };
  TestStore store;
  // The 21st becomes a holiday for SHFE alone; the reload makes the market take it up.
  WriteText("..\\cfg\\holiday.ini", "[SHFE-2026]\n10=21\n");
  store.Reload();
  for (const Case& each : cases) {
    SCOPED_TRACE(each.what);
    DateTimeFields utc = each.beijing;
    // Stepping hour by hour carries over midnight, so 01:30 on the 17th becomes 17:30 UTC on the
    // 16th.
    for (int hour = 0; hour < kChinaZone.count(); ++hour) utc.PrevHour();
    SetSystemNow(utc.ToPacked());
    TMarketData& market = *GetMarket(each.market);
    market.InitClock();
    EXPECT_TRUE(market.ComputeTradingDay());
    EXPECT_EQ(market.clock(), each.clock);
    EXPECT_EQ(market.GetTradingDayDate(), October(each.trading_date));
    EXPECT_EQ(market.IsAnyTypeTrading(), each.trading);
    // The cases use days well inside the month, so one less than the date as a number is the day
    // before. The two checks pin down the first day that has not ended.
    const auto open_date = static_cast<int32_t>(October(each.open_date).ToYmd());
    EXPECT_TRUE(HasEndedFor(market, 0, open_date - 1));
    EXPECT_FALSE(HasEndedFor(market, 0, open_date));
  }
}

// The last day is named by the date its clock carried, not by its calendar date. On the evening of
// Wednesday the 14th, the day just finished had its night on the 13th, so the 13th is expected.
// With Monday the 19th a holiday, the last day is that of Friday the 16th, named the 15th. A
// market without a night session simply names the day before.
TEST(MarketClock, BeforeTheOpenTheLastDayCountsUnderItsOwnName) {
  struct Case {
    const char* what;
    SampleMarket market;
    DateTimeFields clock;
    DateTimeFields last_day;
  };
  const Case cases[] = {
      {"evening", kSampleShfe, October(14, 20, 40), October(13)},
      {"Monday evening", kSampleShfe, October(12, 20, 40), October(9)},
      {"evening of a holiday", kSampleShfe, October(19, 20, 40), October(15)},
      {"evening after it", kSampleShfe, October(20, 20, 40), October(19)},
      {"morning", kSampleCffex, October(14, 9), October(13)},
      {"Monday morning", kSampleCffex, October(12, 9), October(9)},
  };
  TestStore store;
  WriteText("..\\cfg\\holiday.ini", "[SHFE-2026]\n10=19\n");
  store.Reload();
  for (const auto& [what, index, clock, last_day] : cases) {
    SCOPED_TRACE(what);
    TMarketData& market = *GetMarket(index);
    market.SetServerTime(clock);
    EXPECT_TRUE(market.ComputeTradingDay());
    EXPECT_EQ(market.trading_day(), last_day);
    // A dormant market still shows the quotes of the last day, while a running one files them
    // under the date of its clock.
    market.set_status(MarketStatus::kDormant);
    EXPECT_EQ(DayOfQuotes(market), last_day);
    market.set_status(MarketStatus::kRunning);
    EXPECT_TRUE(DayOfQuotes(market).SameDate(clock));
  }
}

TEST(MarketClock, AdvancesOnlyForwardsAndWhileRunning) {
  const TestStore store;
  // The 32-bit count starts 1000 below its maximum, so the first Advance takes it over the wrap
  // and the elapsed time has to come out right regardless.
  FakeClock time(UtcNow(), UINT32_MAX - 1000);
  TMarketData& market = *GetMarket(kSampleShfe);
  market.SetServerTime(October(13, 23, 59, 55));
  EXPECT_EQ(market.GetTypeInfo(0).elapsed_minutes, 179);
  time.Advance(70s);
  // The market is not running yet, so the 70 seconds leave the clock where it was.
  market.AdvanceClock(0);
  EXPECT_EQ(market.clock(), October(13, 23, 59, 55));

  market.set_status(MarketStatus::kRunning);
  market.AdvanceClock(0);
  // With no server time to go by, the clock moves 10 seconds for the 70 that passed. It crosses
  // midnight as hour 24 and keeps its date.
  EXPECT_EQ(market.clock(), October(13, 24, 0, 5));
  // Server times are digits of hour, minute and second, with hours past 24 as on the clock: 240205
  // is 24:02:05.
  market.AdvanceClock(240205);
  EXPECT_EQ(market.clock(), October(13, 24, 2, 5));
  // This is earlier than the clock and is ignored, since time may not run backwards.
  market.AdvanceClock(240100);
  market.AdvanceClock(253000);  // Yesterday's, as the server's time and the wait since show.
  EXPECT_EQ(market.clock(), October(13, 24, 2, 5));
  // The same 253000 is believable once 90 minutes have gone by.
  time.Advance(90min);
  market.AdvanceClock(253000);
  EXPECT_EQ(market.clock(), October(13, 25, 30));
  EXPECT_FALSE(market.IsTypeTradingNow(0));
  EXPECT_TRUE(market.IsTypeTradingNow(1));
  // From 21:00 to 25:30 are 270 minutes. The first type has closed by then and the second has not.
  EXPECT_EQ(market.GetTypeInfo(1).elapsed_minutes, 270);
}

TEST(MarketClock, NonsenseFromTheServerDoesNotHangIt) {
  const TestStore store;
  TMarketData& market = *GetMarket(kSampleCffex);
  // A seven-day run of dates that do not exist holds a weekend, from which there is no stepping.
  int found = 0;
  for (int day = 40; day < 47; ++day) {
    market.SetServerTime(October(day, 10));
    // Each success adds one, so seven days less the two of the weekend leave five.
    found += market.ComputeTradingDay();
  }
  EXPECT_EQ(found, 5);
}

}  // namespace
}  // namespace vexa
