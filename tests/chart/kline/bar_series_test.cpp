/*
 * Writes a single bar to a history file, reads it back through a series made for a chart of some
 * market, and compares the time that the bar carries.
 */
#include "chart/kline/model/bar_series.h"

#include <gmock/gmock.h>

#include "support/marketdata/history_aids.h"
#include "support/marketdata/test_store.h"
#include "support/printers.h"

namespace vexa {
namespace {

TEST(BarSeries, MinutesOfAnotherZoneMeetTheChartsOwnAndDaysKeepTheirDate) {
  TestStore store;
  const STKPTR euro = store.Stock("EURUSD");
  const struct {
    KLineFileType file;
    AgentPeriod period;
    PackedDateTime time;
    PackedDateTime in_shanghai;
  } cases[] = {
      {KLineFileType::kMinute60,
       {AgentKind::kMinutes, 60},
       {2020, 6, 9, 17, 0},
       {2020, 6, 10, 1, 0}},
      {KLineFileType::kDay, {AgentKind::kDays, 1}, {2020, 6, 9}, {2020, 6, 9}},
  };
  for (const auto& [file, period, time, in_shanghai] : cases) {
    WriteBars(euro, file, {{time, 1, 1, 1, 1, 1}});
    // For its own market the bar keeps its stored time. For a Shanghai chart 17:00 moves on eight
    // hours to 01:00 the next day, but a day's date stays.
    for (const auto& [chart_market, shown] :
         {std::pair(euro.market, time), {uint8_t{kSampleShfe}, in_shanghai}}) {
      BarSeries series(euro, period, Handle::kNone, chart_market);
      series.Update();
      ASSERT_EQ(series.bars().size(), 1u);
      EXPECT_EQ(series.bars()[0].time, shown);
    }
  }
}

}  // namespace
}  // namespace vexa
