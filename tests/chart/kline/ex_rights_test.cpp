/*
 * Checks how dividends, bonus shares and rights issues are taken out of prices, marked on a time
 * axis and put into words. A weight table holds the events by date: it adjusts bars in place, and
 * answers whether a span of dates has an event and how to describe it. A bar series given such a
 * table adjusts the days before it joins them into weeks.
 */
#include "chart/kline/model/ex_rights.h"

#include <gmock/gmock.h>

#include "chart/kline/model/bar_series.h"
#include "support/marketdata/history_aids.h"
#include "support/marketdata/test_store.h"
#include "support/printers.h"

namespace vexa {
namespace {

using testing::ElementsAre;

constexpr uint32_t kOneShare = WeightRecord::kRatioScale;

// A dividend of 0.2 a share; later 5 bonus shares, and 5 more at 4.00, for every ten.
WeightTable TwoEvents() {
  // Amounts stand for ten shares and count thousandths, so 2000 is 2.00 for ten. The rights price
  // is for one share.
  return WeightTable({{.date = {2020, 6, 10}, .dividend = 2000},
                      {.date = {2021, 3, 1},
                       .bonus_shares = 5 * kOneShare,
                       .rights_shares = 5 * kOneShare,
                       .rights_price = 4000}});
}

TEST(ExRights, TakesEachEventOutOfThePricesOnItsFarSide) {
  // A bar on the day of an event already counts as after it. Fractions are dropped: 9801 goes
  // forward to (20000 + 98010) / 20 = 5900.5, kept as 5900, and backward to (98010 + 2000) / 10 =
  // 10001.
  const struct {
    PackedDateTime time;
    int32_t price;
    int32_t forward;
    int32_t backward;
  } cases[] = {
      // (100000 - 2000) / 10 = 9800, and then (20000 + 98000) / 20.
      {{2020, 6, 9, 15, 0}, 10000, 5900, 10000},
      {{2020, 6, 10}, 9800, 5900, 10000},
      {{2021, 2, 28}, 9801, 5900, 10001},
      // (20 * 5900 - 20000) / 10 = 9800, and then (98000 + 2000) / 10.
      {{2021, 3, 1, 9, 31}, 5900, 5900, 10000},
  };
  for (const auto& [time, price, forward, backward] : cases) {
    for (const auto& [mode, wanted] : {std::pair(ExRights::kNone, price),
                                       {ExRights::kForward, forward},
                                       {ExRights::kBackward, backward}}) {
      KLineBar bar{time, price, price, price, price, 700, 0, 0, price};
      TwoEvents().Adjust({&bar, 1}, mode);
      EXPECT_THAT((std::array{bar.open, bar.high, bar.low, bar.close}), testing::Each(wanted))
          << testing::PrintToString(time) << " in mode " << static_cast<int>(mode);
      // Volume and settlement stay as they were in every mode.
      EXPECT_TRUE(bar.volume == 700 && bar.settlement == price);
    }
  }
}

// The dividend of 0.2 is paid on a Wednesday, between closes of 10.0 and 9.8.
TEST(ExRights, AWeekIsPutTogetherFromItsAdjustedDays) {
  TestStore store;
  const STKPTR share = store.Stock("600000");
  std::vector<ShownBar> days;
  // These days fall into three weeks, and the event lies inside the middle one. Joined before
  // adjustment, that week would open at 10000 and close at 9800; adjusted first, all its days lie
  // on one level.
  for (const int day : {1, 2, 8, 9, 10, 11, 12, 15}) {
    const int32_t price = day < 10 ? 10000 : 9800;
    days.push_back({{2020, 6, day}, price, price + 10, price - 10, price, 1});
  }
  WriteBars(share, KLineFileType::kDay, days);
  const std::pair<ExRights, int32_t> cases[] = {{ExRights::kForward, 9800},
                                                {ExRights::kBackward, 10000}};
  for (const auto& [mode, level] : cases) {
    BarSeries weeks(share, {AgentKind::kWeek, 1}, Handle::kNone, share.market);
    weeks.Update(WeightTable({{.date = {2020, 6, 10}, .dividend = 2000}}), mode);
    ASSERT_EQ(weeks.bars().size(), 3U);
    for (const ShownBar& week : Shown(weeks.bars())) {
      EXPECT_THAT((std::array{week.open, week.high, week.low, week.close}),
                  ElementsAre(level, level + 10, level - 10, level));
    }
  }
}

TEST(ExRights, MarksOnlyTheFirstBarFromTheEventOn) {
  const struct {
    bool day_based;
    std::vector<PackedDateTime> axis;
  } cases[] = {
      {true, {{2020, 6, 5}, {2020, 6, 12}, {2020, 6, 19}}},
      {true, {{2020, 6, 9}, {2020, 6, 10}, {2020, 6, 11}}},
      {false, {{2020, 6, 9, 15, 0}, {2020, 6, 10, 9, 31}, {2020, 6, 10, 9, 32}}},
      {false, {{2020, 6, 9, 23, 59}, {2020, 6, 10, 0, 0}, {2020, 6, 10, 0, 1}}},
  };
  for (const auto& [day_based, axis] : cases) {
    std::vector<bool> marked;
    for (size_t i = 0; i < axis.size(); ++i) {
      // A position covers the time after the bar before it up to its own. The week ending on 12
      // June therefore takes the event of the 10th, and the bars after it do not mark it again.
      marked.push_back(TwoEvents().HasWeightInRange(RangeOfPositions(axis, i, i, day_based)));
    }
    EXPECT_THAT(marked, ElementsAre(false, true, false)) << testing::PrintToString(axis);
  }
}

TEST(ExRights, TellsOfThreeEventsAtMost) {
  // The first record also has share totals, but its text leaves them out; they are written for the
  // second, where nothing else changed. The fourth event lies in the range and is dropped.
  const WeightTable table({
      {{2020, 1, 2}, 25'000, kOneShare, 4500, 1200, 3 * kOneShare, 900, 800},
      {.date = {2020, 2, 3}, .total_shares = 900, .float_shares = 800},
      {.date = {2020, 3, 4}, .dividend = 50},
      {.date = {2020, 4, 5}, .dividend = 60},
  });
  const IDS name{.decimals = 2, .divisor = 1000};
  EXPECT_THAT(table.FormatWeightText({{2020, 1, 1}, {2020, 12, 31}}, name).split("\r\n"),
              ElementsAre("除权日 2020-01-02", "每10股送2.500股", "每10股配1.000股", "配股价4.50元",
                          "每10股送红利1.20元", "每10股转增3.000股", "", "除权日 2020-02-03",
                          "上市后流通股本800万股", "上市后总股本900万股", "", "除权日 2020-03-04",
                          "每10股送红利0.05元"));
  // The range starts a day after one event and ends a day before the next, so there is nothing to
  // tell.
  EXPECT_EQ(table.FormatWeightText({{2020, 1, 3}, {2020, 2, 2}}, name), "");
}

}  // namespace
}  // namespace vexa
