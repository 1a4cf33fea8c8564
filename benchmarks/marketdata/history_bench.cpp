#include "benchmarks/support/ratio.h"
#include "marketdata/history/kline_convert.h"
#include "support/marketdata/history_aids.h"
#include "support/marketdata/test_store.h"

namespace vexa {
namespace {

constexpr int kFullSeries = 15'000;
constexpr int32_t kPrice = 70'000;

// Ten minutes into a day, so that today's bars do not hide what the history costs.
STKPTR CopperWithMinutes(int count) {
  const STKPTR copper = TestStore::Stock("010101");
  SetMarketClock(copper, {2026, 10, 12, 21, 10});
  std::vector<ShownBar> bars(count, {{}, kPrice, kPrice + 1, kPrice - 1, kPrice, 1});
  PackedDateTime time(2026, 9, 1);
  for (ShownBar& bar : bars) bar.time = time = MinuteAfter(time);
  WriteBars(copper, KLineFileType::kMinute1, bars);
  WriteTrend(copper, std::vector<TrendRecord>(11, {.price = kPrice, .open = kPrice}));
  return copper;
}

// The agent has no window to post to, which would cost the same on both sides.
Measurement OneQuoteInto(int bar_count) {
  return Timed([bar_count](benchmark::State& state) {
    const TestStore store;
    const STKPTR copper = CopperWithMinutes(bar_count);
    const AgentId agent = CDataAgent::Acquire(copper, {AgentKind::kMinutes, 1}, Handle::kNone);
    QuoteRecord& quote = store.Quote("010101");
    quote.last = kPrice;
    for (auto _ : state) {
      quote.volume += 1;
      CDataAgent::ApplyQuoteUpdate(copper, QuoteChange::kNewTrade);
    }
    CDataAgent::Release(agent, Handle::kNone);
  });
}

// From the file to three-minute bars.
Measurement BuildingFrom(int bar_count) {
  return Timed([bar_count](benchmark::State& state) {
    const TestStore store;
    const LoadedStock copper = *LoadedStock::Of(CopperWithMinutes(bar_count));
    KLineSeries series({ChartCycle::kMinute3});
    for (auto _ : state) {
      series.LoadKLineHistory(copper, BarsWanted::kMissing, RequestId::kNone);
      series.BuildToday(copper, {});
      benchmark::DoNotOptimize(series.records().size());
    }
  });
}

const Ratio kLiveTick("live-tick", 2, OneQuoteInto(kFullSeries), OneQuoteInto(500));
const Ratio kKLineBuild("kline-build", 15, BuildingFrom(kFullSeries), BuildingFrom(1'500));

}  // namespace
}  // namespace vexa
