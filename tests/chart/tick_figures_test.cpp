/*
 * Checks how stored and live trades become table rows, a volume profile by price, and time ranges.
 * The fixture sets a market clock and a previous open interest; tests store ticks, open a
 * HistoryWindow on them, and let TickRows or PriceVolumeCounter read that window by its id. Hours
 * run on past midnight within a trading day, so 33 is 09:00 in the morning.
 */
#include "chart/figures/price_volume.h"
#include "chart/figures/tick_rows.h"
#include "platform/os/format.h"
#include "support/chart/live_ticks.h"
#include "support/marketdata/test_store.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using Time = PriceVolumeRange::Time;

constexpr TickSide kBuyer = TickSide::kBuyer;
constexpr TickSide kSeller = TickSide::kSeller;

TEST(TickNature, FollowsTheSideAndTheOpenInterest) {
  // A change equal to the volume of 5 means both sides opened or closed, a smaller or larger one
  // names a single side, and none means a swap. kNeither goes with the seller.
  const struct {
    TickSide side;
    int change;
    const char* names;
  } cases[] = {
      {kBuyer, 0, "多换 多换"},   {kSeller, 0, "空换 空换"}, {TickSide::kNeither, 0, "空换 空换"},
      {kSeller, 5, "双开 双订"},  {kBuyer, -5, "双平 双转"}, {kBuyer, 2, "多开 多订"},
      {kSeller, 10, "空开 空订"}, {kBuyer, -2, "空平 空转"}, {kSeller, -2, "多平 多转"},
  };
  for (const auto& [side, change, names] : cases) {
    const TickNature nature = NatureOfTick(side, 5, change);
    EXPECT_EQ(Format("%s %s", TickNatureName(nature, MarketKind::kDomesticFutures),
                     TickNatureName(nature, MarketKind::kSpot)),
              names);
  }
}

// Copper on Monday morning, in the trading day that began on Friday 9 October.
class TickFigures : public testing::Test {
 protected:
  TickFigures() {
    SetMarketClock(copper_, {2026, 10, 9, 34, 0, 30});
    store_.Quote("010101") = {.prev_settlement = 100, .prev_open_interest = 1000};
  }

  static PackedTickTime At(int hour, int minute, int second = 0) {
    return {10, 9, hour, minute, second};
  }

  // Each is one lot, and opens one.
  void StoreOpeningTicks(HistoryFileKind kind, int count, uint32_t interest_before) {
    std::vector<TickRecord> ticks;
    for (int i = 1; i <= count; ++i)
      ticks.push_back({At(33, 0), kBuyer, 100, 1, interest_before + i});
    StoreTicks(copper_, kind, ticks);
  }

  // Gives hour and minute for the first row of a minute and seconds for the others; trimmed()
  // drops the blanks of rows without figures.
  QString RowText(int position) const {
    const TickRow row = rows_.At(position, {}).value();
    return Format("%s %s %s %s %s",
                  row.new_minute ? Format("%02d:%02d", row.hour, row.minute)
                                 : Format(":%02d", row.second),
                  row.price, row.volume, row.interest_change, row.nature)
        .trimmed();
  }

  // Columns are time, side, price, volume and open interest. Against the previous 1000 the
  // interest changes by +6, -4, 0, +15 and -10.
  void StoreSampleDay() {
    StoreTicks(copper_, HistoryFileKind::kTicks,
               {{At(20, 59), kBuyer, 100, 10, 1006},
                {At(21, 0, 1), kSeller, 102, 10, 1002},
                {At(24, 30, 59), TickSide::kNeither, 100, 5, 1002},
                {At(33, 0, 0), kBuyer, 104, 15, 1017},
                {At(33, 0, 20), kBuyer, 100, 10, 1007}});
  }

  // The result refers to the one counter_, so read it before the next Count.
  const PriceVolumeFigures& Count(const HistoryWindow& day, const PriceVolumeRange& range = {}) {
    counter_.ComputePriceVolumeStats(day.id(), range);
    return counter_.figures();
  }

  TestStore store_;
  const STKPTR copper_ = store_.Stock("010101");
  TickRows rows_;
  PriceVolumeCounter counter_;
};

TEST_F(TickFigures, RowsShowEachTradeAgainstTheOneBefore) {
  StoreSampleDay();
  const HistoryWindow day(copper_, {AgentKind::kTicks});
  rows_.Update(day.id());
  QStringList texts;
  for (int i = 0; i < rows_.count(); ++i) texts << RowText(i);
  EXPECT_THAT(texts,
              ElementsAre("20:59 100 10 +6 多开", "21:00 102 10 -4 多平", "00:30 100 5 +0 空换",
                          "09:00 104 15 +15 双开", ":20 100 10 -10 双平"));
}

TEST_F(TickFigures, TheOldestRecentTickIsNeverComparedWithYesterday) {
  // Of 51 ticks the oldest shown is the second, compared with the first. With 50 there is nothing
  // before it, and 5001 - 1000 would be a false rise, so the figures stay blank. With 7 the
  // previous day's 1000 fits: 1001 - 1000 = +1.
  const std::tuple<int, uint32_t, const char*> cases[] = {
      {51, 5000, "09:00 100 1 +1 双开"}, {50, 5000, "09:00 100"}, {7, 1000, "09:00 100 1 +1 双开"}};
  for (const auto& [count, interest_before, oldest] : cases) {
    StoreOpeningTicks(HistoryFileKind::kRecentTicks, count, interest_before);
    const HistoryWindow recent(copper_, {AgentKind::kRecentTicks});
    rows_.Update(recent.id());
    EXPECT_EQ(RowText(0), oldest) << count;
  }
}

TEST_F(TickFigures, TheFilterTakesUpNewTradesAndReloads) {
  StoreSampleDay();
  const HistoryWindow day(copper_, {AgentKind::kTicks});
  // Takes trades of 11 lots or more: one of the stored day, then the live 11 but not the 10.
  rows_.SetFilter(11);
  rows_.Update(day.id());
  BuyLive(copper_, 101, 10);
  BuyLive(copper_, 103, 11);
  EXPECT_TRUE(rows_.Update(day.id()));
  ASSERT_EQ(rows_.count(), 2);
  EXPECT_EQ(RowText(1), "10:00 103 11 +0 多换");

  StoreTicks(copper_, HistoryFileKind::kTicks,
             std::vector<TickRecord>(1100, {At(33, 0), kBuyer, 100, 11, 1000}));
  // After a reload the rows are built anew, and Update answers false instead of true.
  day.agent().Reload();
  EXPECT_FALSE(rows_.Update(day.id()));
  EXPECT_EQ(rows_.count(), 1100);
}

TEST_F(TickFigures, TheProfileSumsByPriceSideAndNature) {
  StoreSampleDay();
  const HistoryWindow day(copper_, {AgentKind::kTicks});
  const PriceVolumeFigures& figures = Count(day);
  EXPECT_EQ(figures.by_price.at(100).bought, 20);
  EXPECT_EQ(figures.by_price.at(100).sold, 5);
  EXPECT_EQ(figures.largest_side, 20);
  EXPECT_EQ(figures.largest_total, 25);
  // Bought: (100 * 10 + 104 * 15 + 100 * 10) / 35. A trade on neither side counts as sold.
  EXPECT_DOUBLE_EQ(figures.AveragePrice(&SideVolumes::bought), 3560.0 / 35);
  EXPECT_DOUBLE_EQ(figures.AveragePrice(&SideVolumes::sold), 1520.0 / 15);
  std::vector<double> shares;
  for (const auto& nature : figures.natures) shares.push_back(figures.Percent(nature.volume));
  EXPECT_THAT(shares, ElementsAre(0, 10, 30, 20, 20, 0, 0, 20));
  // The part of the volume not matched by a change in interest: 10 - 6 = 4, and 10 - 4 = 6.
  EXPECT_EQ(figures.Of(TickNature::kLongOpen).swapped, 4);
  EXPECT_EQ(figures.Of(TickNature::kLongClose).swapped, 6);
  // A tie goes to the lower price: 101 lies between 100 and 102.
  for (const auto& [target, nearest] : {std::pair{0, 100}, {101, 100}, {103, 102}, {999, 104}}) {
    EXPECT_EQ(figures.NearestPrice(target), nearest);
  }

  // Three times two billion exceeds 32 bits, so the sums need a wider type.
  for (int i = 0; i < 3; ++i) BuyLive(copper_, 100, 2'000'000'000);
  EXPECT_EQ(Count(day).by_price.at(100).bought, 6'000'000'020);

  const HistoryWindow untraded(store_.Stock("010102"), {AgentKind::kTicks});
  EXPECT_EQ(Count(untraded).Of(TickNature::kBothOpen).volume, 0);
  EXPECT_EQ(Count(untraded).AveragePrice(&SideVolumes::bought), 0);
}

TEST_F(TickFigures, RangesGoByTheTradingDaysMinutesAndCountThemWhole) {
  StoreSampleDay();
  const HistoryWindow day(copper_, {AgentKind::kTicks});
  // The last minute counts whole, so 24:30:59 is inside a range ending at 24:30. The latest
  // minutes run back from the newest trade, not the clock: 540 before 33:00 is 24:00, which gives
  // 5 + 15 + 10 = 30.
  const std::pair<PriceVolumeRange, double> cases[] = {
      {{10}, 45},
      {{11}, 15},
      {{0, Time::kBetween, 21 * 60, 24 * 60 + 30}, 15},
      {{0, Time::kBetween, 24 * 60 + 31, 33 * 60}, 25},
      {{0, Time::kBetween, 20 * 60, 20 * 60 + 59}, 10},
      {{0, Time::kLatest, 1}, 25},
      {{0, Time::kLatest, 9 * 60}, 30},
  };
  for (const auto& [range, volume] : cases)
    EXPECT_EQ(Count(day, range).Total(), volume) << range.first;

  // A skipped trade is still the one before the next.
  EXPECT_EQ(Count(day, {11}).Of(TickNature::kBothOpen).volume, 15);
  Count(day, {0, Time::kLatest, 30});
  // A trade at 34:00 moves the window on, and those of 33:00 must drop out of the total.
  BuyLive(copper_, 100, 2);
  EXPECT_EQ(Count(day, {0, Time::kLatest, 30}).Total(), 2);
}

TEST_F(TickFigures, EnteredRangesMayCrossMidnightOnlyInANightMarket) {
  const auto outcome = [this](GbkView code, const PriceVolumeRange& entered) {
    const TradingHours hours = TradingHours::Of(LoadedStock::Of(store_.Stock(code)).value());
    // In a night market a morning time gets a day added: 600 becomes 600 + 1440 = 2040, while 1260
    // stays.
    const PriceVolumeRange range = hours.OnTradingDay(entered);
    const QStringList faults = hours.FaultsOf(entered);
    return faults.isEmpty() ? Format("%d %d", range.first, range.last) : faults.join("").trimmed();
  };
  EXPECT_EQ(outcome("010101", {0, Time::kBetween, 1260, 600}), "1260 2040");
  EXPECT_EQ(outcome("010101", {0, Time::kBetween, 540, 540}), "1980 1980");
  EXPECT_EQ(outcome("010101", {0, Time::kBetween, 600, 540}), "起始时间应早于结束时间。");
  EXPECT_EQ(outcome("010101", {32767, Time::kLatest, 30}), "30 0");
  EXPECT_EQ(outcome("040112", {0, Time::kBetween, 570, 600}), "570 600");
  EXPECT_EQ(outcome("040112", {0, Time::kBetween, 1260, 600}), "起始时间应早于结束时间。");
  EXPECT_EQ(outcome("040112", {40000, Time::kLatest, 241}),
            "数量限制不能超过 32767。  分钟数不能超过 240。");
}

}  // namespace
}  // namespace vexa
