/*
 * Checks the summary figures of a span of bars and how a time range picks those bars. Three fixed
 * bars serve both tests; instrument and period decide the number format, the filled fields and the
 * base of the percentages.
 */
#include "chart/kline/model/zone_statistics.h"

#include "support/marketdata/test_store.h"
#include "support/printers.h"

namespace vexa {
namespace {

// Time, close, open, high, low, volume, open interest, amount, settlement.
const KLineBar kZoneBars[] = {
    {{2026, 10, 8}, 1000, 990, 1010, 980, 100, 500, 4e7, 1250},
    {{2026, 10, 9}, 1200, 1000, 1300, 1000, 300, 450, 8e7, 1150},
    {{2026, 10, 12}, 1100, 1200, 1250, 900, 100, 420, 3e6, 1100},
};

TEST(ZoneStatistics, FollowTheMarketAndThePeriod) {
  const TestStore store;
  GetFinanceRecord(store.Stock("600000"))->figures.float_shares = 2000;
  const struct {
    GbkView code;
    AgentKind period;
    // Change and amplitude divide by the first bar's settlement for futures on days, (1100 - 1250)
    // / 1250 = -12%, and otherwise by its close, (1100 - 1000) / 1000 = +10%. The futures amount
    // field holds the change in open interest, 420 - 500 = -80.
    const char* figures;
  } cases[] = {
      {"010101", AgentKind::kDays, "990|1300|900|1100|500|-80|1140|-12.00%|32.00%|"},
      {"010101", AgentKind::kWeek, "990|1300|900|1100|500|-80|1140|+10.00%|40.00%|"},
      {"600000", AgentKind::kDays, "9.90|13.00|9.00|11.00|500|1.23亿|11.40|+10.00%|40.00%|0.25%"},
      {"EURUSD", AgentKind::kDays, "0.0990|0.1300|0.0900|0.1100||||+10.00%|40.00%|"},
  };
  for (const auto& [code, period, figures] : cases) {
    const auto zone = ZoneStatistics::Of(kZoneBars, store.Stock(code), period);
    EXPECT_EQ(QStringList({zone.open, zone.high, zone.low, zone.close, zone.volume, zone.amount,
                           zone.weighted_price, zone.change, zone.amplitude, zone.turnover})
                  .join('|'),
              figures);
  }

  // One all-zero bar has neither volume nor a base price to divide by: the weighted price stays
  // empty and the change is zero.
  const KLineBar nothing[1] = {};
  const auto zone = ZoneStatistics::Of(nothing, store.Stock("010101"), AgentKind::kDays);
  EXPECT_EQ(zone.change + zone.weighted_price, "+0.00%");
}

TEST(ZoneStatistics, SnapTheirEndsInwardToBars) {
  // A minute past midnight already excludes the bar of the 8th.
  EXPECT_EQ(BarsInRange(kZoneBars, {{2026, 10, 8, 0, 1}, {2026, 10, 11}}).data(), &kZoneBars[1]);
  EXPECT_EQ(BarsInRange(kZoneBars, {{2026, 10, 9}, {2026, 10, 12}}).size(), 2);
  EXPECT_EQ(BarsInRange(kZoneBars, {{2026, 10, 10}, {2026, 10, 11}}).size(), 0);
}

}  // namespace
}  // namespace vexa
