// For a long run: VEXA_SEEDS=1-10000 tradesession_test --gtest_filter='FaultSimulation.TheBook*'
#include <gmock/gmock.h>

#include "faulty_day.h"
#include "platform/os/format.h"
#include "support/tradesession/trade_rig.h"

namespace vexa {
namespace {

class FaultSimulation : public testing::Test {
  void SetUp() override {
    Gbk holidays;
    for (const TestMarket& market : TradeMarkets()) {
      holidays +=
          FormatGbk("[%s-2026]\n03=%i,%i\n", market.info.folder, kHolidays[0], kHolidays[1]);
    }
    WriteText("..\\cfg\\holiday.ini", holidays);
    store_.Reload();
    for (const auto& market : MarketTable()) market->ComputeTradingDay();
  }

  OptionStore store_{TradeMarkets()};
};

TEST_F(FaultSimulation, TheBookEqualsTheBrokersAndEveryOrderHasOneCause) {
  const QStringList range = qEnvironmentVariable("VEXA_SEEDS", "1-16").split(u'-');
  const int first = range.front().toInt();
  const int last = range.back().toInt();
  size_t sent = 0;
  int fired = 0;
  for (int seed = first; seed <= last && !HasFailure(); ++seed) {
    SCOPED_TRACE(testing::Message() << "seed " << seed);
    FaultyDay day(seed);
    day.Run();
    sent += day.story().size();
    fired += day.fired_count();
    EXPECT_FALSE(HasFailure()) << day.story().join(u'\n').toStdString();
  }
  std::cout << sent << " orders, " << fired << " stops and conditions fired\n";
  EXPECT_TRUE(HasFailure() || fired >= last - first);
}

TEST_F(FaultSimulation, ASeedReplaysExactly) {
  const auto story_of = [](uint64_t seed) {
    FaultyDay day(seed);
    day.Run();
    return day.story();
  };
  const QStringList story = story_of(2);
  EXPECT_THAT(story, testing::SizeIs(testing::Gt(5)));
  EXPECT_EQ(story_of(2), story);
}

}  // namespace
}  // namespace vexa
