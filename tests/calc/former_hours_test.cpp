/*
 * Checks which trading hours HisInfoDataCenter gives back for a date in the past. The fixture
 * writes XML built by Definition to kHisInfoPath and reloads the centre, so a Load replaces the
 * definitions of the one before. A lookup then takes an instrument from the test store and a date.
 * Where no definition applies, the centre returns the very object that GetStockType returns, and
 * the tests use that pointer to tell former hours from today's. The last test reads the shipped
 * content instead of written definitions.
 */
#include <gtest/gtest.h>

#include "calc/sessions/former_hours_center.h"
#include "platform/os/format.h"
#include "support/marketdata/test_store.h"

namespace vexa {
namespace {

constexpr char kWholeShfe[] = R"(<Rule Category="Market" MarketID="2000"/>)";

// `sessions` is written "9:00-10:15 10:30-11:30".
Gbk Definition(GbkView expires, GbkView sessions, const char* rules = kWholeShfe) {
  Gbk fields;
  for (const GbkView session : sessions.Split(' ')) {
    const std::vector<GbkView> times = session.Split('-');
    // A piece without a hyphen yields no field, so an empty session list gives a definition whose
    // TradeFields element is empty.
    if (times.size() < 2) continue;
    fields += FormatGbk(R"(<TradeField Start="%s" End="%s"/>)", times[0], times[1]);
  }
  return FormatGbk(R"(<HisInfo ExpireDate="%s"><TradeFields>%s</TradeFields>)"
                   "<Rules>%s</Rules></HisInfo>",
                   expires, fields, rules);
}

class FormerHoursTest : public testing::Test {
 protected:
  void Load(GbkView definitions) {
    WriteText(kHisInfoPath, "<Root><FileInfo><Name>x</Name></FileInfo>" + definitions + "</Root>");
    center_.Load();
  }

  const StockTypeInfo* HoursOf(GbkView code, DateTimeFields date = {2020, 1, 1}) const {
    return center_.GetSessionInfo(store_.Stock(code), date);
  }

  bool HasTodaysHours(GbkView code, DateTimeFields date = {2020, 1, 1}) const {
    // Compares addresses, not contents: a definition with the same times as today's would still
    // count as former hours.
    return HoursOf(code, date) == GetStockType(store_.Stock(code));
  }

  TestStore store_;
  HisInfoDataCenter center_;
};

TEST_F(FormerHoursTest, TheEarliestToExpireAfterTheDateApplies) {
  Load(Definition("2024-01-01", "9:00-9:02") + Definition("2024-01-01", "9:00-9:03") +
       Definition("2023-06-01", "") + Definition("2023-06-01", "9:00-9:01") +
       Definition("", "9:00-9:04"));
  // Two definitions expire on 2023-06-01. The one without sessions is passed over although it
  // stands first, so the 9:00-9:01 one gives 1 minute.
  EXPECT_EQ(int{HoursOf("010101", {2023, 5, 31})->total_minutes}, 1);
  // A definition no longer applies on its own expiry date. From 2023-06-01 the next expiry is
  // 2024-01-01, and of the two with that date the first in the file wins: 2 minutes, not 3.
  EXPECT_EQ(int{HoursOf("010101", {2023, 6, 1})->total_minutes}, 2);
  EXPECT_EQ(int{HoursOf("010101", {2023, 12, 31})->total_minutes}, 2);
  // Past the last expiry the definition with a blank date is not a fallback; its 4 minutes are
  // never used.
  EXPECT_TRUE(HasTodaysHours("010101", {2024, 1, 1}));
  EXPECT_FALSE(center_.GetSessionInfo(STKPTR(), {2020, 1, 1}));
}

TEST_F(FormerHoursTest, RulesChooseTheInstruments) {
  Load(Definition("2024-01-01", "9:00-15:00", R"(
      <Rule Category="MarketAndCode" MarketID="2000"><Code Category="Wildcards">0101*</Code></Rule>
      <Rule Category="MarketAndCode" MarketID="2000"><Code Category="Regex">0109*</Code></Rule>
      <Rule Category="MarketAndCode" MarketID="2200"/>
      <Rule Category="Other" MarketID="2200"/>
      <Rule Category="MarketAndGroup" MarketID="2300" GroupCode="BOND"/>)"));
  const std::pair<Gbk, bool> cases[] = {
      {"010102", true}, {"010902", false}, {"030101", false}, {"040512", true}, {"040112", false}};
  // A chosen instrument gets former hours, so the two flags must differ. 010102 fits the wildcard
  // 0101*, while 010902 keeps today's hours in spite of the Regex entry.
  for (const auto& [code, chosen] : cases) EXPECT_NE(HasTodaysHours(code), chosen) << code.bytes();
}

TEST_F(FormerHoursTest, SessionsAfterMidnightCountOn) {
  // Bounds are minutes from midnight, and once a time falls behind the one before it, 1440 is
  // added: 02:30 becomes 150 + 1440 = 1590 and the following 9:00 becomes 1980. Hours above 24 are
  // taken as written, so 33:00 is 1980 too. The first row has five sessions but keeps four, 330 +
  // 75 + 60 + 90 = 555 minutes. A time without a colon reads as 0, hence 0 to 615 for 0900-10:15.
  const std::tuple<Gbk, std::vector<int>, int> cases[] = {
      {"21:00-02:30 9:00-10:15 10:30-11:30 13:30-15:00 16:00-17:00",
       {1260, 1590, 1980, 2055, 2070, 2130, 2250, 2340},
       555},
      {"21:00-23:00 9:00-10:15", {1260, 1380, 1980, 2055}, 195},
      {"21:00-25:00 33:00-10:15", {1260, 1500, 1980, 2055}, 315},
      {"9:00-11:30 21:00-23:00", {540, 690, 1260, 1380}, 270},
      {"-9:00 0900-10:15", {0, 0, 0, 615}, 615},
  };
  for (const auto& [sessions, bounds, total] : cases) {
    Load(Definition("2024-01-01", sessions));
    const StockTypeInfo day = *HoursOf("010101");
    std::vector<int> found;
    for (int i = 0; i < day.session_count; ++i)
      found.insert(found.end(), {day.opens[i], day.closes[i]});
    EXPECT_EQ(found, bounds);
    EXPECT_EQ(int{day.total_minutes}, total);
  }
}

TEST_F(FormerHoursTest, AMalformedFileLeavesTodaysHours) {
  // The unclosed element spoils the whole file: the complete definition in front of it is not used
  // either.
  Load(Definition("2024-01-01", "9:00-15:00") + "<HisInfo>");
  EXPECT_TRUE(HasTodaysHours("010101"));
}

TEST(ShippedFormerHours, KnowTheEarlierOpenOfTreasuryFutures) {
  TestStore store(TempHome::Content::kShipped);
  HisInfoDataCenter center;
  center.Load();
  EXPECT_EQ(int{center.GetSessionInfo(store.Stock("040512"), {2020, 7, 17})->total_minutes}, 270);
}

}  // namespace
}  // namespace vexa
