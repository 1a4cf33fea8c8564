/*
 * Tests the trading calendar and the conversion of times between exchange, UTC and display zone.
 * The fixtures write small configuration files and then reload the store, so that the singletons
 * CWorkdayMgr and CReferMgr read them. Tables of cases are run forward and back, since a converted
 * time has to return to where it began. One test uses the shipped configuration instead. The
 * chosen display zone is state of the singleton, so a conversion depends on the last
 * SelectReference before it.
 */
#include <gmock/gmock.h>

#include "core/settings/configure_mgr.h"
#include "marketdata/calendar/display_zone.h"
#include "marketdata/calendar/trading_calendar.h"
#include "support/marketdata/test_store.h"

namespace vexa {
namespace {

constexpr uint8_t kUnknownMarket = 200;

// The 14th is a Friday.
constexpr DateTimeFields October(int day, int hour = 0, int minute = 0) {
  return {2016, 10, day, hour, minute};
}

class Calendar : public testing::Test {
 protected:
  Calendar() {
    // Members are built before this body runs, so store_ has loaded once without these files and
    // needs the Reload below. Section names differ in case, one day is quoted and one is padded as
    // 06, and lookups have to cope with that.
    WriteText("..\\cfg\\holiday.ini", "[shfe-2016]\n05=2,\"3\"\n10=3,4,5,06,7,9\n");
    WriteText("..\\cfg\\exwkday.ini", "[SHFE-2016]\n10=8,9\n");
    // Only SHFE is usable here: CZCE has its flag off and CFFEX a negative value, and both then
    // count as having no Friday night.
    WriteText("..\\cfg\\FridayEx.ini",
              "[Shfe]\nFlag=1\nValue=230\n[CZCE]\nFlag=0\nValue=100\n[CFFEX]\nFlag=1\nValue=-5\n");
    store_.Reload();
  }

  TestStore store_;
  CWorkdayMgr& calendar_ = CWorkdayMgr::GetInstance();
};

TEST_F(Calendar, KnowsTheTradingDaysOfEachMarketAndYear) {
  // The 8th is a Saturday that the extra working days turn into a trading day. The 9th, a Sunday,
  // stands in both files, and there the holiday wins. A market or year without a section follows
  // the plain week.
  const struct {
    const char* what;
    uint8_t market;
    DateTimeFields date;
    bool trades;
  } cases[] = {
      {"a weekday", kSampleShfe, October(10), true},
      {"a weekend", kSampleShfe, October(15), false},
      {"a holiday", kSampleShfe, October(6), false},
      {"a quoted holiday", kSampleShfe, {2016, 5, 3}, false},
      {"an extra working day", kSampleShfe, October(8), true},
      {"a day in both files", kSampleShfe, October(9), false},
      {"another year", kSampleShfe, {2017, 10, 6}, true},
      {"another market", kSampleCzce, October(6), true},
      {"no market", kUnknownMarket, October(6), true},
  };
  for (const auto& [what, market, date, trades] : cases) {
    EXPECT_EQ(calendar_.IsTradingDay(market, date), trades) << what;
  }
}

TEST_F(Calendar, BooksANightUnderTheNextWeekdayAndBack) {
  // Friday 30 September is booked under Monday 3 October although that day is a listed holiday, as
  // only the weekend is passed over. CZCE has nights but no Friday minute, so its Friday night
  // goes to Saturday the 15th.
  const struct {
    const char* what;
    uint8_t market;
    DateTimeFields night, booked;
  } cases[] = {
      {"Thursday night", kSampleShfe, October(13), October(14)},
      {"Friday night", kSampleShfe, October(14), October(17)},
      {"a holiday eve, whose holiday is not skipped", kSampleShfe, {2016, 9, 30}, October(3)},
      {"Friday night without a Friday minute", kSampleCzce, October(14), October(15)},
      {"a day market", kSampleCffex, October(14), October(14)},
      {"no market", kUnknownMarket, October(14, 21), October(14, 21)},
  };
  for (const auto& [what, market, night, booked] : cases) {
    EXPECT_EQ(calendar_.NightToTradingDate(market, night), booked) << what;
    EXPECT_EQ(calendar_.TradingToNightDate(market, booked), night) << what;
  }
  // Dates that fall on a weekend still resolve: Saturday goes on to Monday, and Sunday goes back
  // to Friday. The time of day is dropped for a known market, whereas an unknown one gets its
  // argument back whole.
  EXPECT_EQ(calendar_.NightToTradingDate(kSampleShfe, October(15, 25, 30)), October(17));
  EXPECT_EQ(calendar_.TradingToNightDate(kSampleShfe, October(16, 9)), October(14));
}

TEST_F(Calendar, HasAFridayMinuteOnlyForAUsableSectionAndForgetsAllAtAReload) {
  // The value 230 means 02:30 on the following day, counted in minutes from the start of Friday:
  // 24 * 60 + 2 * 60 + 30 = 1590.
  EXPECT_EQ(calendar_.GetFridayExMinute(kSampleShfe), 1590);
  EXPECT_EQ(calendar_.GetFridayExMinute(kSampleCzce), kNoFridayNight);
  EXPECT_EQ(calendar_.GetFridayExMinute(kSampleCffex), kNoFridayNight);
  EXPECT_EQ(calendar_.GetFridayExMinute(kUnknownMarket), 0);

  // Files that cannot be found leave an empty calendar and not the previous one: Thursday the 6th
  // trades again and Saturday the 8th no longer does.
  calendar_.Load("missing", "missing", "missing");
  EXPECT_EQ(calendar_.GetFridayExMinute(kSampleShfe), kNoFridayNight);
  EXPECT_TRUE(calendar_.IsTradingDay(kSampleShfe, October(6)));
  EXPECT_FALSE(calendar_.IsTradingDay(kSampleShfe, October(8)));
}

TEST(ShippedCalendar, KnowsTheNightMarketsTheHolidaysAndTheZones) {
  const TestStore store(TestStore::Content::kShipped);
  const CWorkdayMgr& calendar = CWorkdayMgr::GetInstance();
  // Friday the 14th leads to Monday only with a usable Friday minute, so the shipped file must
  // have one for CZCE too, unlike the fixture above.
  for (uint8_t market : {kSampleShfe, kSampleCzce}) {
    EXPECT_EQ(calendar.NightToTradingDate(market, October(14)), October(17));
    EXPECT_FALSE(calendar.IsTradingDay(market, {2026, 10, 1}));
  }
  EXPECT_EQ(CReferMgr::GetInstance().GetReferName(1), "北京");
  EXPECT_EQ(CReferMgr::GetMarketZoneName(kSampleCffex), "北京");
}

class Zones : public testing::Test {
 protected:
  // These are positions in the loaded list, not Refer numbers. The exchange's own time is 0, and
  // Refer2 is left out for want of a name, so Refer3 is at 2 and Refer4 at 3. Refer6 lies beyond
  // TotalNum=5.
  enum Choice { kExchange, kGreenwich, kTokyo, kNewYork, kDamaged, kChoiceCount };
  // Markets() appends NYMEX after the sample markets, so this index holds only while the forex
  // market is the last of those.
  static constexpr uint8_t kNymex = kSampleForex + 1;

  static std::vector<TestMarket> Markets() {
    std::vector<TestMarket> markets = SampleMarkets();
    markets.push_back(MakeMarket(3001, "NYMEX", MarketKind::kForeignFutures,
                                 {MakeStockType(StockKind::kForeignFuture, "OIL")}));
    markets.back().info.time_zone = -5;
    return markets;
  }

  Zones() {
    WriteText("..\\cfg\\TimeZone.ini",
              "[Parameter]\nTotalNum=5\n[Refer1]\nName=伦敦\n[Refer2]\nTimeZone=3\n"
              "[Refer3]\nName=东京\nTimeZone=9\n"
              "[Refer4]\nName=纽约\nTimeZone=-5\nbegin=20160313\nend=20161106\nbias=60\n"
              "[Refer5]\nName=?\nTimeZone=2147483647\n[Refer6]\nName=多余\n[NYMEX]\nName=美东\n");
    // The market's rule for NYMEX ends in 2026, but that of the zone Refer4 in November 2016. A
    // date between the two therefore shows which rule was applied.
    WriteText("..\\cfg\\daylight.ini",
              "[nymex]\nbegin=20160313\nend=20261106\nbias=60\n"
              "[FOREX]\nbegin=20160101\nend=20170101\nbias=30\n");
    store_.Reload();
  }

  TestStore store_{Markets()};
  CReferMgr& zones_ = CReferMgr::GetInstance();
};

TEST_F(Zones, ListsTheNamedOnesAndRemembersTheChoice) {
  EXPECT_EQ(zones_.GetReferCount(), kChoiceCount);
  EXPECT_EQ(zones_.GetReferName(kTokyo), "东京");
  EXPECT_EQ(zones_.GetReferName(-1), "交易所");
  EXPECT_EQ(CReferMgr::GetMarketZoneName(kNymex), "美东");
  EXPECT_EQ(CReferMgr::GetMarketZoneName(kSampleShfe), "交易所");

  zones_.SelectReference(kTokyo);
  EXPECT_EQ(ConfigureMgr::GetInstance().GetInt(ConfigFile::kSetting, "Parameter", "TimeZone", 0),
            2);
  zones_.SelectReference(kChoiceCount);
  EXPECT_EQ(zones_.GetSelected(), kExchange);

  ConfigureMgr::GetInstance().SetInt(ConfigFile::kSetting, "Parameter", "TimeZone", kNewYork);
  zones_.Load();
  EXPECT_EQ(zones_.GetSelected(), kNewYork);
  // The stored choice is now past the end of a list without named zones, so Load falls back to
  // exchange time.
  WriteText("..\\cfg\\TimeZone.ini", "");
  zones_.Load();
  EXPECT_EQ(zones_.GetSelected(), kExchange);
}

TEST_F(Zones, ShowsExchangeTimeInTheChosenOneAndBack) {
  // SHFE is at UTC+8, so 03:15 becomes 19:15 of the day before in Greenwich. NYMEX is 5 hours
  // behind, or 4 under its summer rule, which includes the begin date and excludes the end date.
  // The damaged zone leaves the time as it is.
  const struct {
    const char* what;
    uint8_t market;
    Choice choice;
    DateTimeFields exchange, display;
  } cases[] = {
      {"exchange time", kNymex, kExchange, October(12, 3, 15), October(12, 3, 15)},
      {"the day before", kSampleShfe, kGreenwich, October(1, 3, 15), {2016, 9, 30, 19, 15}},
      {"the year after", kSampleShfe, kTokyo, {2016, 12, 31, 23, 40}, {2017, 1, 1, 0, 40}},
      {"the eve of summer time", kNymex, kGreenwich, {2016, 3, 12, 10}, {2016, 3, 12, 15}},
      {"its first day", kNymex, kGreenwich, {2016, 3, 13, 10}, {2016, 3, 13, 14}},
      {"its midnight", kNymex, kGreenwich, {2016, 7, 1, 0, 30}, {2016, 7, 1, 4, 30}},
      {"its end", kNymex, kGreenwich, {2026, 11, 6, 10}, {2026, 11, 6, 15}},
      {"a bias of half an hour", kSampleForex, kGreenwich, October(12, 10), October(12, 10)},
      {"no market", kUnknownMarket, kTokyo, October(12, 10), October(12, 10)},
      {"a damaged zone", kSampleShfe, kDamaged, October(12, 10), October(12, 10)},
  };
  for (const auto& [what, market, choice, exchange, display] : cases) {
    zones_.SelectReference(choice);
    EXPECT_EQ(zones_.ExchangeToDisplay(market, exchange.ToPacked()), display.ToPacked()) << what;
    EXPECT_EQ(zones_.ExchangeToDisplayFields(market, exchange), display) << what;
    EXPECT_EQ(zones_.DisplayToExchange(market, display), exchange) << what;
  }
}

TEST_F(Zones, ConvertsUtcByTheMarketsRuleOrByTheChosenZonesOwn) {
  const PackedDateTime utc(2016, 7, 1, 14, 0), new_york(2016, 7, 1, 10, 0);
  EXPECT_EQ(zones_.ExchangeToUtc(kNymex, new_york), utc);
  EXPECT_EQ(zones_.UtcToExchange(kNymex, utc), new_york);
  EXPECT_EQ(zones_.UtcToExchangeFields(kSampleShfe, October(14, 17, 5)), October(15, 1, 5));
  // While exchange time is chosen, a UTC time given without a market has no zone to go to and
  // comes back unchanged.
  EXPECT_EQ(zones_.UtcToDisplay(utc), utc);

  zones_.SelectReference(kNewYork);
  EXPECT_EQ(zones_.UtcToDisplay(utc), new_york);
  // December lies after the zone's own summer time, so 14:00 - 5 gives 09:00. The market's rule
  // would still have given 10:00.
  EXPECT_EQ(zones_.UtcToDisplay({2016, 12, 1, 14, 0}), PackedDateTime(2016, 12, 1, 9, 0));
}

TEST_F(Zones, NeverShowsNightHours) {
  // Hours from 24 on continue past midnight: Friday 25:30 is Saturday 01:30. Hour 33 is 09:00 of
  // the following day session, which after a Friday means Monday the 17th.
  EXPECT_EQ(zones_.ExchangeToDisplayFields(kSampleShfe, October(14, 25, 30)), October(15, 1, 30));
  EXPECT_EQ(zones_.ExchangeToDisplayFields(kSampleShfe, October(14, 33)), October(17, 9));
  EXPECT_EQ(zones_.ExchangeToDisplayFields(kUnknownMarket, October(14, 33)), October(17, 9));

  const PackedTickTime tick(10, 14, 25, 10, 5);
  // A tick keeps its date and has only its hour converted: 25 shows as 1, and in Greenwich as 25 -
  // 8 = 17.
  EXPECT_EQ(zones_.TickTimeToDisplay(kSampleShfe, tick), PackedTickTime(10, 14, 1, 10, 5));
  zones_.SelectReference(kGreenwich);
  EXPECT_EQ(zones_.TickTimeToDisplay(kSampleShfe, tick), PackedTickTime(10, 14, 17, 10, 5));
  // The store's date lies in the market's summer time.
  EXPECT_EQ(zones_.ExchangeHourToDisplay(kNymex, 22), 2);
}

}  // namespace
}  // namespace vexa
