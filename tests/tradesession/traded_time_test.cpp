#include "tradesession/contracts/traded_time.h"

#include <gtest/gtest.h>

#include "support/marketdata/test_store.h"

namespace vexa {
namespace {

// Copper trades to one at night. New York's gold is closed from Friday's 17:00 to Sunday's 18:00,
// which is Saturday 05:00 to Monday 06:00 in China.
std::vector<TestMarket> NightAndFarMarkets() {
  constexpr uint16_t kComexCode = 5100;
  std::vector<TestMarket> markets = SampleMarkets();
  markets.push_back(MakeMarket(kComexCode, "COMEX", MarketKind::kForeignFutures,
                               {MakeStockType(StockKind::kForeignFuture, "METAL", {{1800, 4100}})},
                               {{"GC12"}}));
  markets.back().info.time_zone = -5;
  return markets;
}

CTime32 In2026(int month, int day, int hhmm = 0) {
  return CTime32::FromDateTime(2026, month, day, hhmm / 100, hhmm % 100, 0);
}

CContractInfo ContractNamed(GbkView exchange, GbkView code) {
  CContractInfo contract;
  contract.exchange_id = exchange;
  contract.instrument_id = code;
  return contract;
}

// The 9th of October is a Friday, and the holidays are from the 1st to the 7th.
TEST(TradedTimes, ComeRoundOnTradingDaysAndNightsOnly) {
  TestStore store(NightAndFarMarkets());
  WriteText("..\\cfg\\holiday.ini", "[SHFE-2026]\n10=1,2,5,6,7\n");
  store.Reload();
  const CContractInfo copper = ContractNamed("SHFE", "cu2701");
  const CContractInfo stocks = ContractNamed("CFFEX", "IF2612");
  const CContractInfo gold = ContractNamed("CME", "GC2612");
  const struct {
    const char* what;
    const CContractInfo& contract;
    CTime32 from;
    int time;
    CTime32 next;
    int32_t trading_day;
  } cases[] = {
      {"a morning, on Friday night", copper, In2026(10, 9, 2200), 905, In2026(10, 12, 905), 1012},
      {"Friday night's auction", copper, In2026(10, 9, 1600), 2055, In2026(10, 9, 2055), 1012},
      {"Friday's midnight", copper, In2026(10, 9, 1600), 30, In2026(10, 10, 30), 1012},
      {"midnight, on Saturday", copper, In2026(10, 10, 100), 30, In2026(10, 13, 30), 1013},
      {"an evening, on Saturday", copper, In2026(10, 10, 100), 2105, In2026(10, 12, 2105), 1013},
      {"a morning before the holidays", copper, In2026(9, 30, 1600), 855, In2026(10, 8, 855), 1008},
      {"the evening before them", copper, In2026(9, 30, 1600), 2105, In2026(10, 8, 2105), 1009},
      {"a day market", stocks, In2026(10, 9, 1600), 931, In2026(10, 12, 931), 1012},
      {"New York's Friday", gold, In2026(10, 9, 2200), 300, In2026(10, 10, 300), 1009},
      {"New York's Sunday", gold, In2026(10, 10, 600), 730, In2026(10, 12, 730), 1012},
  };
  for (const auto& [what, contract, from, time, next, trading_day] : cases) {
    SCOPED_TRACE(what);
    const TradedTimes times(&contract, 0);
    const CTime32 clock = In2026(1, 1, time);
    const auto found = times.Next(clock, from);
    ASSERT_TRUE(found);
    EXPECT_EQ(found->at.ToFields(), next.ToFields());
    EXPECT_EQ(found->trading_day, 20260000 + trading_day);
    CTime32 just_before = next;
    just_before.PrevMinute();
    EXPECT_EQ(times.Last(clock, next)->at, next);
    EXPECT_LT(times.Last(clock, just_before)->at, from);
  }
  EXPECT_EQ(TradedTimes(nullptr, 0).Next(In2026(1, 1, 905), In2026(9, 30, 1600))->at,
            In2026(10, 8, 905));
  const TradedTimes told_otherwise(&copper, 20261006);
  EXPECT_EQ(told_otherwise.Next(In2026(1, 1, 905), In2026(9, 30, 1600))->at, In2026(10, 6, 905));
}

}  // namespace
}  // namespace vexa
