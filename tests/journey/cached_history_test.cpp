// What the terminal has on its disk under a code belongs to one contract, and to one day.
#include "journey/kline_journey.h"
#include "support/marketdata/history_aids.h"

namespace vexa {
namespace {

using namespace std::chrono_literals;
using sim_stock::kCopper;
using sim_stock::kRebar;

class ReusedCode : public KLineJourney {
 protected:
  // cu2604 has expired, and its code goes to a contract of twice the price.
  void GiveTheCodeToAnotherContract() {
    simulator_.With([](Simulator& simulator) {
      SimMarket& market = *simulator.world().FindMarket(kCopper.market_code);
      SimListing next = market.Find(kCopper.code)->listing();
      market.Remove(kCopper.code);
      next.name = "沪铜2804"_gbk;
      next.extended_name = "cu2804";
      next.price *= 2;
      market.Add(next);
    });
  }

  void ExpectOnlyItsOwnBars() {
    const int32_t between = simulator_.Quote(kCopper).last * 3 / 4;
    const auto is_its_own = [&](const KLineBar& bar) { return bar.low > between; };
    for (const ChartCycle period : {ChartCycle::kDay, ChartCycle::kMinute5}) {
      ASSERT_TRUE(Open(kCopper, period));
      EXPECT_GT(bars().size(), 100u);
      EXPECT_TRUE(std::ranges::all_of(bars(), is_its_own)) << static_cast<int>(period);
    }
  }
};

TEST_F(ReusedCode, ANewContractHasNoBarsOfTheOneBefore) {
  ASSERT_TRUE(Open(kCopper, ChartCycle::kMinute5));
  ASSERT_TRUE(Open(kCopper));
  GiveTheCodeToAnotherContract();
  ASSERT_TRUE(FetchNameTable());
  ExpectOnlyItsOwnBars();
}

TEST_F(ReusedCode, ANewContractHasNoBarsOfTheOneBeforeAtTheNextStart) {
  ASSERT_TRUE(Open(kCopper, ChartCycle::kMinute5));
  ASSERT_TRUE(Open(kCopper));
  terminal_.Quit();
  GiveTheCodeToAnotherContract();
  ASSERT_TRUE(terminal_.Start());
  ExpectOnlyItsOwnBars();
}

class SecondRun : public KLineJourney {
 protected:
  // Another server on the same address, whose day begins where the first one's did.
  void BeginTheDayAnew() {
    simulator_.Stop();
    simulator_.With([](Simulator& server) {
      std::destroy_at(&server);
      std::construct_at(&server, SimOptions{.start = TestStartTime()});
    });
    simulator_.Return();
  }

  // All that the chart has of the day has been traded on this server.
  void ExpectTheServersDay(const SimStock& stock) {
    ASSERT_TRUE(Open(stock, ChartCycle::kMinute1));
    EXPECT_TRUE(StoreHasQuote(simulator_, stock));
    const HistoryWindow window(StoredStock(stock), {AgentKind::kTrend});
    const SimQuote quote = simulator_.Quote(stock);
    ASSERT_FALSE(window.trend().empty());
    EXPECT_EQ(window.trend().back().volume, quote.volume);
    EXPECT_EQ(std::ranges::max(window.trend(), {}, &TrendRecord::high).high, quote.high);
  }
};

TEST_F(SecondRun, OnOneDayShowsNothingOfTheFirst) {
  simulator_.AdvanceClock(15min, Prices::kMove);
  for (const SimStock& stock : {kCopper, kRebar}) {
    simulator_.PushPrice(stock, simulator_.Quote(stock).limit_up, 100'000);
  }
  simulator_.AdvanceClock(2min, Prices::kMove);
  for (const SimStock& stock : {kCopper, kRebar}) ASSERT_TRUE(Open(stock, ChartCycle::kMinute1));
  terminal_.Quit();

  BeginTheDayAnew();
  ASSERT_TRUE(terminal_.Start());
  ExpectTheServersDay(kCopper);
  // By now its clock has passed the time at which the first run left off.
  simulator_.AdvanceClock(30min, Prices::kMove);
  for (const SimStock& stock : {kCopper, kRebar}) ExpectTheServersDay(stock);
}

}  // namespace
}  // namespace vexa
