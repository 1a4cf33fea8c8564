/*
 * Asks the simulator's information port for past data as raw frames and checks that the answers
 * agree with each other and with the live quote. Day bars, shorter bars, minute trends and ticks
 * must all tell of the same trades. The fixture logs in first, then Ask decodes the fragments of a
 * reply into records, and Bars does so for one request of bars.
 */
#include <gmock/gmock.h>

#include "net/wire/history_replies.h"
#include "raw_client.h"
#include "support/platform/temp_home.h"

namespace vexa {
namespace {

using namespace sim_stock;

class SimHistoryServer : public testing::Test {
 protected:
  SimHistoryServer() { client_.LogIn(); }

  // Joins the records of all fragments. Each fragment starts with a Head, but the preface comes
  // once, so exchange sets its size to zero after the first fragment.
  template <Record Head, Record T, Record Request>
  std::vector<T> Ask(const Request& request, size_t preface_size = 0) {
    std::vector<T> records;
    for (const RawClient::Frame& frame : client_.Ask(request)) {
      ByteView body(frame.body);
      EXPECT_EQ(frame.head.type, Request::kType);
      EXPECT_TRUE(body.Skip(sizeof(Head) + std::exchange(preface_size, 0)));
      while (const auto record = body.Read<T>()) records.push_back(*record);
    }
    return records;
  }

  std::vector<WireBar> Bars(const SimStock& stock, uint8_t file_type, uint32_t count,
                            PackedDateTime from = {}, PackedDateTime to = {}) {
    return Ask<KLineReplyHead, WireBar>(
        KLineRequest{file_type, stock.market_code, stock.code.view(), count,
                     PackedMsDateTime::FromInt(from), PackedMsDateTime::FromInt(to)});
  }

  TempHome home_;
  TestSimulator simulator_;
  RawClient client_{simulator_, kInfoPort};
};

std::vector<double> Summed(const std::vector<WireBar>& bars) {
  // Open, high, low, close and volume, in the form of one bar. The low starts at 1e9 so that any
  // real price replaces it. The list must not be empty, as front and back are read.
  std::vector<double> sum = {1. * bars.front().open, 0, 1e9, 1. * bars.back().close, 0};
  for (const WireBar& bar : bars) {
    sum[1] = std::max(sum[1], 1. * bar.high);
    sum[2] = std::min(sum[2], 1. * bar.low);
    sum[4] += bar.volume;
  }
  return sum;
}

TEST_F(SimHistoryServer, YesterdayIsTheSameInEveryFormAndLeadsToTodaysQuote) {
  const SimQuote quote = simulator_.Quote(kCopper);
  // A jump today must leave yesterday's figures alone, so the quote was taken before it.
  simulator_.PushPrice(kCopper, quote.last + 5000);
  const PackedDateTime close(2026, 3, 10, 15, 0);
  const std::vector<WireBar> day = Bars(kCopperMain, 8, 1, {}, close);
  ASSERT_EQ(day.size(), 1u);
  EXPECT_EQ(day[0].time.value(), PackedDateTime(2026, 3, 10).value());
  // Adding 0 passes a copy of the field, as the test macros take their operands by reference.
  EXPECT_EQ(day[0].close + 0, quote.prev_close);
  EXPECT_EQ(day[0].settlement + 0, quote.prev_settlement);
  EXPECT_EQ(day[0].open_interest + 0, quote.prev_open_interest);
  // The same 465 minutes of trading in three widths: 465 / 5 = 93 bars, and 465 / 60 = 7.75, so 8
  // bars with a short last one.
  for (const auto& [file_type, count] : {std::pair(1, 465u), {4, 93u}, {7, 8u}}) {
    const auto bars = Bars(kCopper, static_cast<uint8_t>(file_type), count, {}, close);
    EXPECT_EQ(bars.size(), count);
    EXPECT_EQ(bars.back().time.value(), close.value());
    EXPECT_EQ(Summed(bars), Summed(day));
  }
  // The trend is asked for by the 9th, the evening on which the session opened, while its day bar
  // carries the 10th. It has 465 minutes and one point more for the opening, and its volume is a
  // running total, so the last one equals the whole day's.
  const auto minutes = Ask<DayTrendReplyHead, WirePastMinute>(
      DayTrendRequest{kCopper.market_code, kCopper.code.view(), PackedDateTime(2026, 3, 9).value()},
      sizeof(TrendDayFigures));
  ASSERT_EQ(minutes.size(), 466u);
  EXPECT_EQ(minutes.front().price + 0, day[0].open + 0);
  EXPECT_EQ(minutes.back().volume + 0, day[0].volume + 0);
}

TEST_F(SimHistoryServer, BarsAreThoseAskedForUpToTheRunningMinuteAndNoneIsWithoutTrades) {
  const std::vector<WireBar> minutes = Bars(kCopper, 1, 200);
  EXPECT_EQ(minutes.size(), 200u);
  // A bar is stamped with the end of its minute, so at 09:35 the running one is 09:36.
  EXPECT_EQ(minutes.back().time.value(), PackedDateTime(2026, 3, 11, 9, 36).value());
  for (const WireBar& minute : minutes) EXPECT_GT(minute.volume, 0);
}

TEST_F(SimHistoryServer, PricesHardlyMoveWhileTheExchangeIsClosed) {
  const std::vector<WireBar> days = Bars(kCopper, 8, 60);
  int by_day = 0;
  int by_night = 0;
  // Starts at 1 because a gap needs the close of the day before. The sum of the daily ranges must
  // be over five times the sum of the gaps.
  for (size_t i = 1; i < days.size(); ++i) {
    by_day += days[i].high - days[i].low;
    by_night += std::abs(days[i].open - days[i - 1].close);
  }
  EXPECT_GT(by_day, 5 * by_night);
}

TEST_F(SimHistoryServer, BarsGoYearsBackInPagesAndSharesDropOnTheirExRightsDays) {
  // The 6th of March 2022 is a Sunday, so the last bar is Friday's. The two requests below lie
  // before the data begins and after today.
  EXPECT_EQ(Bars(kPingAnBank, 8, 3, {}, {2022, 3, 6}).back().time.day(), 4);
  EXPECT_THAT(Bars(kPingAnBank, 8, 3, {}, {2019, 3, 6}), testing::IsEmpty());
  EXPECT_THAT(Bars(kPingAnBank, 8, 3, {2026, 3, 12}), testing::IsEmpty());

  const auto events = Ask<WeightsReplyHead, WeightRecord>(
      WeightsRequest{kPingAnBank.market_code, 0, kPingAnBank.code.view()});
  EXPECT_EQ(events.size(), 5u);
  for (const WeightRecord& event : events) {
    // Of the two bars up to the event, the first is the last day before the price drops.
    const auto days = Bars(kPingAnBank, 8, 2, {}, event.date);
    const double bonus = event.bonus_shares / 1e5;
    // With a close of 1000, a dividend of 500 and bonus_shares of 20000 this is (1000 - 50) / 1.2,
    // about 792.
    const double fair = (days.at(0).close - event.dividend / 10.0) / (1 + bonus);
    // Uses the client directly because the fixture's Ask would skip the very preface that is read
    // here.
    const auto trend = client_.Ask(
        DayTrendRequest{kPingAnBank.market_code, kPingAnBank.code.view(), event.date.value()});
    ByteView body(trend.at(0).body);
    ASSERT_TRUE(body.Skip(sizeof(DayTrendReplyHead)));
    // The tolerance of 2 leaves room for rounding to whole price units.
    EXPECT_NEAR(As<TrendDayFigures>(body).prev_close, fair, 2);
  }
}

TEST_F(SimHistoryServer, TodaysTrendAndTicksEndInTheQuote) {
  const auto index = Ask<TrendReplyHead, WireIndexMinute>(
      TrendRequest{kShanghaiIndex.market_code, kShanghaiIndex.code.view(), 2},
      sizeof(TrendReplyPreface));
  ASSERT_EQ(index.size(), 5u) << "minutes 2 to 6 at 09:35";
  EXPECT_EQ(index.back().price + 0, simulator_.Quote(kShanghaiIndex).last);

  const SimQuote quote = simulator_.Quote(kCopper);
  const auto ticks = Ask<TickHistoryReplyHead, TickRecord>(
      TickHistoryRequest{kCopper.market_code, kCopper.code.view(), 50});
  ASSERT_GE(ticks.size(), 50u);
  // 09:35 on the 11th counts as 33:35 of the 10th, the date of the evening that opened the
  // session.
  EXPECT_EQ(ticks.back().time.value(), PackedTickTime(3, 10, 33, 35, 0).value());
  EXPECT_EQ(ticks.back().volume + 0, quote.volume);
  EXPECT_EQ(ticks.back().open_interest + 0, quote.open_interest);
}

}  // namespace
}  // namespace vexa
