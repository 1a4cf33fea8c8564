// Points, averages and scales, worked by hand.
#include <gmock/gmock.h>

#include "core/no_value.h"
#include "support/marketdata/history_aids.h"
#include "support/marketdata/test_store.h"
#include "trend/model/minute_points.h"
#include "trend/model/past_days.h"
#include "trend/model/tick_trend.h"
#include "trend/model/trend_scale.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using testing::ElementsAreArray;

// Takes one field out of each point as a list of doubles. The matcher of the same name is written
// `testing::Each` below to tell the two apart.
template <typename Field>
std::vector<double> Each(const TrendRun& run, Field field) {
  std::vector<double> values;
  for (const TrendPoint& point : run.points) values.push_back(point.*field);
  return values;
}

// Five tons to the lot. Nothing trades in the auction or in the third minute, which is stored
// empty.
const TrendRecord kFewMinutes[] = {
    {},
    {.price = 100, .volume = 10, .open_interest = 50, .amount = 5 * 1020, .average = 103},
    {.price = 130, .volume = 40, .open_interest = 60, .amount = 5 * 4720, .average = 119},
    {},
    {.price = 160, .volume = 50, .open_interest = 55, .amount = 5 * 6300, .average = kNoValue},
};

TEST(MinutePoints, GapsAreCarriedForwardAndEachMethodGivesItsOwnAverage) {
  const TestStore store;
  IDS copper = store.Record("010101");
  // These units are set by hand so that the sums can be followed: a volume unit of 2 halves
  // volumes, and a trade unit of 5 cancels the 5 in the amounts.
  copper.divisor = 1;
  copper.trade_unit = 5;
  copper.volume_unit = 2;

  const TrendRun run = MinuteRun(kFewMinutes, copper, {});
  // The empty first minute has no earlier price to carry, so the run starts at slot 1. Stored
  // volumes are totals: 10, 40, 40, 50 become steps of 10, 30, 0, 10, halved to 5, 15, 0, 5.
  EXPECT_EQ(run.first, 1);
  EXPECT_THAT(Each(run, &TrendPoint::price), ElementsAre(100, 130, 130, 160));
  EXPECT_THAT(Each(run, &TrendPoint::volume), ElementsAre(5, 15, 0, 5));
  EXPECT_THAT(Each(run, &TrendPoint::open_interest), ElementsAre(50, 60, 60, 55));

  using enum AveragePriceMethod;
  // Without a rule the stored averages serve, and a missing one repeats the last. By amount, 5 *
  // 4720 / (5 * 40) is 118. By accumulated amount, (100 * 10 + 130 * 30) / 40 is 122.5, cut to
  // 122. By count, the prices are averaged, and the carried minute is not counted: (100 + 130 +
  // 160) / 3 is 130.
  const std::pair<AverageRule, std::vector<double>> cases[] = {
      {std::nullopt, {103, 119, 119, 119}},
      {kAmount, {102, 118, 118, 126}},
      {kAccumulatedAmount, {100, 122, 122, 130}},
      {kAccumulatedCount, {100, 115, 115, 130}},
  };
  for (const auto& [rule, averages] : cases) {
    EXPECT_THAT(Each(MinuteRun(kFewMinutes, copper, rule), &TrendPoint::average),
                ElementsAreArray(averages));
  }
}

TEST(MinutePoints, AnIndexAndADayWithoutVolumeHaveNoAverage) {
  const TestStore store;
  // This record has a stored average but no volume, and the average must still come out as 0.
  const TrendRecord quotes_only[] = {{.price = 11000, .average = 11000}};
  EXPECT_THAT(Each(MinuteRun(kFewMinutes, store.Record("000300"), {}), &TrendPoint::average),
              testing::Each(0));
  EXPECT_THAT(Each(MinuteRun(quotes_only, store.Record("EURUSD"), {}), &TrendPoint::average),
              ElementsAre(0));
}

// A day's name, its trading date, and the price and the volume with which it ended.
struct StoredDay {
  DateTimeFields name;
  int32_t price;
};

// Stores a day as its closing minute alone. The header is left at its defaults, so what ties the
// file to a date is its price and its volume of ten times that, which match one of the day bars:
// 90 with 900 or 120 with 1200.
void StorePastDay(STKPTR stock, const StoredDay& day) {
  const auto loaded = LoadedStock::Of(stock);
  const RecordFile file = HisTrendFile(loaded->market, loaded->name.code, day.name);
  const HisTrendRecord last{.price = day.price, .volume = 10.0 * day.price};
  ASSERT_TRUE(file.WriteHeader(ByteView::Of(TrendFileHeader())) &&
              file.WriteFrom(0, ByteView::Of(last)));
}

// Monday the 12th began on the evening of Friday the 9th.
TEST(PastDays, AreShownUnderTheirOwnDatesHoweverTheServerNamesThem) {
  const DateTimeFields friday(2026, 10, 9), monday(2026, 10, 12);
  for (const auto& [by_trading_date, late_bars] :
       {std::pair(false, false), {true, false}, {false, true}, {true, true}}) {
    TestStore store;
    const HistoryServer server;
    const STKPTR copper = store.Stock("010101");
    // Hour 34 counted from Monday is ten on Tuesday morning, so both Friday's and Monday's
    // sessions are already past.
    SetMarketClock(copper, {2026, 10, 12, 34, 0});
    const HistoryWindow day_bars(copper, {AgentKind::kDays, 1});
    PastDays days(Handle::kNone, RequestId{1});
    const auto receive_bars = [&] {
      WriteBars(copper, KLineFileType::kDay,
                {{{2026, 10, 9}, 1, 1, 1, 90, 900}, {{2026, 10, 12}, 1, 1, 1, 120, 1200}});
      // The agent reloads before `days` is told, so that the new bars are there to be read when it
      // looks.
      day_bars.agent().Reload();
      days.OnHistoryChanged({.agent = day_bars.id(), .code = history_code::kReloaded});
    };
    const auto answer = [&] {
      const DateTimeFields name = DateTimeFields::FromPacked(server.days.back());
      // A server that does not name by trading date calls Monday's session by the Friday evening
      // on which it began; the file under the other name then holds Friday's.
      const DateTimeFields date = by_trading_date ? name : name == friday ? monday : friday;
      StorePastDay(copper, {name, date == monday ? 120 : 90});
      days.OnArrived(copper, server.days.back());
    };
    // When the bars come late, the first file arrives with nothing to match it against, and still
    // must not be lost or asked for again: two requests are all that is allowed.
    if (!late_bars) receive_bars();
    days.Want(copper, {friday, monday});
    answer();
    if (late_bars) receive_bars();
    answer();
    ASSERT_TRUE(days.Find(friday) && days.Find(monday));
    EXPECT_EQ(days.Find(friday)->minutes.back().price + 0, 90);
    EXPECT_EQ(days.Find(monday)->minutes.back().price + 0, 120);
    EXPECT_EQ(server.days.size(), 2U);
  }
}

TEST(TickPoints, TheAverageIsOfTheWholeDayHoweverFewTradesAreShown) {
  const TestStore store;
  const STKPTR share = store.Stock("600000");
  constexpr int kTwoTradesWide = 2;
  std::vector<TickRecord> ticks = {
      {.price = 100, .volume = 10}, {.price = 130, .volume = 30}, {.price = 160, .volume = 10}};
  TickTrend trend;
  const auto averages = [&] {
    return Each(trend.Plot(share, ticks, kTwoTradesWide, true).runs.at(0), &TrendPoint::average);
  };
  // Tick volumes are per trade, not totals. Of three trades two are shown, yet the first average
  // includes the hidden one: (1000 + 3900) / 40 = 122.5, then 6500 / 50 = 130.
  EXPECT_THAT(averages(), ElementsAre(122.5, 130));
  ticks.push_back({.price = 110, .volume = 50});
  EXPECT_THAT(averages(), ElementsAre(130, 120));

  // A scroll far past the beginning stops at the first two trades.
  trend.Scroll(-100, ticks.size(), kTwoTradesWide);
  EXPECT_THAT(averages(), ElementsAre(100, 122.5));
  ticks[0].price = 90;
  // A trade already counted has changed, so the sums are made anew: (900 + 3900) / 40 = 120.
  trend.Recount();
  EXPECT_THAT(averages(), ElementsAre(90, 120));
}

TEST(TrendScale, IsJustWideEnoughButNeverFlat) {
  using enum TrendFit;
  const struct {
    const char* what;
    TrendFit fit;
    int32_t reference;
    std::vector<int32_t> prices;
    double average;
    TrendPriceScale scale;
  } cases[] = {
      {"the further side decides", kAboutReference, 7000, {7030, 6950}, 0, {7050, 6950}},
      {"the average counts", kAboutReference, 7000, {7030}, 7080, {7080, 6920}},
      {"a flat day", kAboutReference, 7000, {7000, 7000}, 7000, {7007, 6993}},
      {"a flat, cheap day", kAboutReference, 50, {50}, 50, {54, 46}},
      {"locked at the limit", kAboutReference, 7000, {7700, 7700}, 7700, {7700, 6300}},
      {"no trade yet", kLines, 7000, {}, 0, {7007, 6993}},
      {"no reference", kAboutReference, 0, {7030, 6950}, 0, {7030, 6950}},
      {"nothing at all", kAboutReference, 0, {}, 0, {}},
      {"fitted", kLines, 7000, {7700, 7650}, 7600, {7700, 7600}},
      {"fitted and flat", kLines, 7000, {7700}, 7700, {7704, 7696}},
      {"trades near their average", kTrades, 7000, {7700, 7680}, 7650, {7700, 7650}},
      {"trades far from it", kTrades, 7000, {7700, 7680}, 7100, {7700, 7680}},
  };
  for (const auto& test : cases) {
    TrendPlot plot{.reference = test.reference};
    for (const int32_t price : test.prices) {
      plot.runs.push_back({0, {{.price = price, .average = test.average}}});
    }
    const TrendPriceScale scale = FitPriceScale(plot, test.fit, 1);
    EXPECT_EQ(std::pair(scale.top, scale.bottom), std::pair(test.scale.top, test.scale.bottom))
        << test.what;
  }
}

}  // namespace
}  // namespace vexa
