/*
 * Builds trend axes for sample markets and checks how points, minutes and times lead to one
 * another. An axis strings the sessions of a trading date together without the breaks between
 * them. Sessions are held in minutes from midnight of the eve, so 21:00 of the evening before is
 * 1260 and 09:00 of the date is 1980. Two axes can also be joined, and marks are labelled along an
 * axis.
 */
#include "trend/model/trend_axis.h"

#include <gmock/gmock.h>

#include "calc/data_center.h"
#include "calc/sessions/former_hours_center.h"
#include "marketdata/calendar/display_zone.h"
#include "marketdata/market/market_table.h"
#include "support/calc/calc_scope.h"
#include "support/marketdata/test_store.h"
#include "trend/model/time_marks.h"

namespace vexa {
namespace {

using testing::ElementsAre;

constexpr DateTimeFields kWednesday14(2026, 10, 14);
constexpr DateTimeFields kMonday12(2026, 10, 12);
// An index for SelectReference, whose times run one hour ahead of Beijing: 21:00 shows as 22:00.
constexpr int kTokyo = 2;

std::vector<TestMarket> AxisMarkets() {
  std::vector<TestMarket> markets = SampleMarkets();
  // Hours above 24 lie on the trading date itself: 3300 is 09:00, while 2100 is 21:00 of the
  // evening before. The 1 at 021301 picks the second set of hours, which has no night.
  markets.push_back(MakeMarket(
      market_code::kDce, "DCE", MarketKind::kDomesticFutures,
      {MakeStockType(StockKind::kFuture, "NIGHT", {{2100, 2300}, {3300, 3900}}),
       MakeStockType(StockKind::kFuture, "DAY", {{3300, 3415}, {3430, 3530}, {3730, 3900}})},
      {{"020101", "豆一"}, {"021301", "鸡蛋", "", 1}}));
  markets.push_back(MakeMarket(5000, "COMEX", MarketKind::kForeignFutures,
                               {MakeStockType(StockKind::kForeignFuture, "METAL", {{1800, 4100}})},
                               {{"GC12", "美黄金"}}));
  markets.back().info.time_zone = -5;
  return markets;
}

class TrendAxisTest : public testing::Test {
 protected:
  TrendAxisTest() { DataCenter::Get<HisInfoDataCenter>().Load(); }

  static TrendAxis Axis(GbkView code, const DateTimeFields& date = kWednesday14) {
    return TrendAxis::Former(TestStore::Stock(code), date);
  }

  TestStore store_{AxisMarkets(), TempHome::Content::kShipped};
  CalcScope calculators_;
};

TEST_F(TrendAxisTest, PointsRunThroughTheSessionsAndTheirTimesLeadBackToThem) {
  // The count is the sum of the session minutes plus one: 330 at night and 225 by day give 556. A
  // joint has one point for both sides, so 330 is 02:30 and 331 is already 09:01.
  const struct {
    const char* what;
    const char* code;
    DateTimeFields date;
    int points;
    std::vector<std::pair<int, DateTimeFields>> times;
    int zone = 0;
  } cases[] = {
      {"a night to 02:30",
       "010902",
       kWednesday14,
       556,
       {{0, {2026, 10, 13, 21, 0}},
        {1, {2026, 10, 13, 21, 1}},
        {180, {2026, 10, 14, 0, 0}},
        {330, {2026, 10, 14, 2, 30}},
        {331, {2026, 10, 14, 9, 1}},
        {555, {2026, 10, 14, 15, 0}}}},
      {"Friday night",
       "010902",
       kMonday12,
       556,
       {{0, {2026, 10, 9, 21, 0}}, {330, {2026, 10, 10, 2, 30}}, {331, {2026, 10, 12, 9, 1}}}},
      {"no night in a night market",
       "021301",
       kMonday12,
       226,
       {{0, {2026, 10, 12, 9, 0}}, {76, {2026, 10, 12, 10, 31}}, {225, {2026, 10, 12, 15, 0}}}},
      {"a day market",
       "040112",
       kWednesday14,
       241,
       {{0, {2026, 10, 14, 9, 30}}, {120, {2026, 10, 14, 11, 30}}, {121, {2026, 10, 14, 13, 1}}}},
      {"a week that opens on Sunday",
       "GC12",
       kMonday12,
       1381,
       {{0, {2026, 10, 11, 18, 0}}, {1380, {2026, 10, 12, 17, 0}}}},
      {"former hours",
       "040112",
       {2015, 6, 3},
       271,
       {{0, {2015, 6, 3, 9, 15}}, {270, {2015, 6, 3, 15, 15}}}},
      {"another zone",
       "010902",
       kMonday12,
       556,
       {{0, {2026, 10, 9, 22, 0}}, {120, {2026, 10, 10, 0, 0}}, {555, {2026, 10, 12, 16, 0}}},
       kTokyo},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.what);
    CReferMgr::GetInstance().SelectReference(test.zone);
    const TrendAxis axis = Axis(Gbk(test.code), test.date);
    ASSERT_EQ(axis.point_count(), test.points);
    for (const auto& [point, time] : test.times) {
      EXPECT_EQ(axis.ShownTimeOf(axis.MinuteAt(point)), time);
    }
    // Drawn lines find their minutes by bisection.
    const auto stamp = [&](int point) { return axis.TimeOf(axis.MinuteAt(point)).ToPacked(); };
    for (int point = 1; point < test.points; ++point) {
      ASSERT_EQ(axis.PointAt(axis.MinuteAt(point)), point);
      ASSERT_LT(stamp(point - 1), stamp(point));
    }
  }
}

TEST_F(TrendAxisTest, SessionsAreLabelledWhereTheyJoin) {
  const TrendAxis day[] = {Axis("010101")};
  QStringList labels;
  for (const TimeMark& mark : MinuteMarks(day, 0.5)) labels.append(mark.label);
  // The marks do not come in order of time: first both ends, then the joints with their two times,
  // then some full hours between.
  EXPECT_THAT(labels, ElementsAre("21:00", "15:00", "01:00/09:00", "10:15/10:30", "11:30/13:30",
                                  "22:00", "00:00", "10:00", "14:00"));
}

TEST_F(TrendAxisTest, JoinedAxesHoldAllSessionsOfTheTradingDateInOneZone) {
  // Friday night lies on the eve of Monday.
  const TrendAxis index_future = Axis("040112", kMonday12);
  const TrendAxis copper = Axis("010101", kMonday12);
  const TrendAxis joined = index_future.JoinedWith(copper).value();
  // Copper's break from 10:15 to 10:30 vanishes, as the index future trades through it, and the
  // afternoon starts at the index future's 13:00 instead of copper's 13:30.
  EXPECT_THAT(joined.sessions(),
              ElementsAre(TrendSession{21 * 60, 25 * 60}, TrendSession{33 * 60, 35 * 60 + 30},
                          TrendSession{37 * 60, 39 * 60}));
  EXPECT_EQ(joined.PointOf(copper, 0), 0);
  EXPECT_EQ(joined.TimeOf(joined.MinuteAt(joined.PointOf(index_future, 1))),
            DateTimeFields(2026, 10, 12, 9, 31));

  // 09:30 in Beijing is 20:30 of the evening before in New York.
  const TrendAxis gold = Axis("GC12");
  // 150 minutes lie between gold's opening at 18:00 and 20:30.
  EXPECT_EQ(gold.JoinedWith(Axis("040112")).value().PointOf(Axis("040112"), 0), 150);
  // In Beijing gold runs from 07:00 on the 14th to 06:00 on the 15th, and copper opens at 21:00 on
  // the 13th; together they would span 33 hours, and no axis comes back.
  EXPECT_FALSE(Axis("010101").JoinedWith(gold));
}

TEST_F(TrendAxisTest, DamagedHoursGiveAtMostOneDayInOrder) {
  // Of the four pairs, the second opens at 500, before the first, and the third closes at 800
  // before it opens at 900, so both are dropped. The last is cut to 2040, which is 1440 minutes
  // after 600.
  const StockTypeInfo hours = {
      .session_count = 200, .opens = {600, 500, 900, 1000}, .closes = {700, 650, 800, 60000}};
  const TrendAxis axis(*GetMarket(kSampleCffex), kWednesday14, hours);
  EXPECT_THAT(axis.sessions(), ElementsAre(TrendSession{600, 700}, TrendSession{1000, 2040}));
}

}  // namespace
}  // namespace vexa
