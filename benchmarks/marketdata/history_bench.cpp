/*
 * Times the way from quotes and files to K-line bars. OneQuoteInto varies the length of the
 * history behind a live quote, OneQuoteInMinute the time of day, and BuildingFrom the size of the
 * file that a series is built from. CopperWithMinutes prepares the files for the first and the
 * last of these and needs a live TestStore.
 */
#include "benchmarks/support/ratio.h"
#include "marketdata/history/kline_convert.h"
#include "support/marketdata/history_aids.h"
#include "support/marketdata/test_store.h"

namespace vexa {
namespace {

constexpr int kFullSeries = 15'000;
constexpr uint16_t kLastMinute = kMinutesPerDay;
constexpr int32_t kPrice = 70'000;

// Ten minutes into a day, so that today's bars do not hide what the history costs.
STKPTR CopperWithMinutes(int count) {
  const STKPTR copper = TestStore::Stock("010101");
  SetMarketClock(copper, {2026, 10, 12, 21, 10});
  std::vector<ShownBar> bars(count, {{}, kPrice, kPrice + 1, kPrice - 1, kPrice, 1});
  PackedDateTime time(2026, 9, 1);
  // Carries the time from bar to bar, so that the bars are in order.
  for (ShownBar& bar : bars) bar.time = time = MinuteAfter(time);
  WriteBars(copper, KLineFileType::kMinute1, bars);
  // Eleven records cover minutes 0 to 10 of the day.
  WriteTrend(copper, std::vector<TrendRecord>(11, {.price = kPrice, .open = kPrice}));
  return copper;
}

// The agent has no window to post to, which would cost the same on both sides.
Measurement OneQuoteInto(int bar_count) {
  return Timed([bar_count](benchmark::State& state) {
    const TestStore store;
    const STKPTR copper = CopperWithMinutes(bar_count);
    // Acquired after the files are written, so the history is there for the agent's bars.
    const AgentId agent = CDataAgent::Acquire(copper, {AgentKind::kMinutes, 1}, Handle::kNone);
    QuoteRecord& quote = store.Quote("010101");
    quote.last = kPrice;
    for (auto _ : state) {
      // A new trade shows as a higher total volume, so the volume rises before the update is
      // applied.
      quote.volume += 1;
      CDataAgent::ApplyQuoteUpdate(copper, QuoteChange::kNewTrade);
    }
    // Pairs with Acquire, and uses the same handle.
    CDataAgent::Release(agent, Handle::kNone);
  });
}

// A quote into gold's bars of one and of five minutes, in that minute of its day.
Measurement OneQuoteInMinute(uint16_t index) {
  return Timed([index](benchmark::State& state) {
    const TestStore store;
    const STKPTR gold = TestStore::Stock("010902");
    const int minute = LoadedStock::Of(gold)->type().IndexToMinute(index);
    // Splits a minute of the day into hour and minute: 570 would be 9:30.
    SetMarketClock(gold, {2026, 10, 12, minute / kMinutesPerHour, minute % kMinutesPerHour});
    std::vector<TrendRecord> minutes(LoadedStock::Of(gold)->type().elapsed_minutes + 2,
                                     {.price = kPrice, .open = kPrice});
    QuoteRecord& quote = store.Quote("010902");
    // The volumes are running totals: the quote rises by 1 per record and ends equal to the last
    // record. The first timed trade therefore adds exactly 1.
    for (TrendRecord& record : minutes) record.volume = quote.volume += 1;
    WriteTrend(gold, minutes);
    // Both agents watch the same stock, so one quote has to update the bars of both periods.
    const AgentId agents[] = {CDataAgent::Acquire(gold, {AgentKind::kMinutes, 1}, Handle::kNone),
                              CDataAgent::Acquire(gold, {AgentKind::kMinutes, 5}, Handle::kNone)};
    quote.last = kPrice;
    for (auto _ : state) {
      quote.volume += 1;
      CDataAgent::ApplyQuoteUpdate(gold, QuoteChange::kNewTrade);
    }
    for (const AgentId agent : agents) CDataAgent::Release(agent, Handle::kNone);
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
      // Today's bars are built after the history has been loaded, in each pass anew.
      series.BuildToday(copper, {});
      benchmark::DoNotOptimize(series.records().size());
    }
  });
}

// The histories differ 30 times in length, so a cost that followed the length would show clearly.
const Ratio kLiveTick("live-tick", 2, OneQuoteInto(kFullSeries), OneQuoteInto(500));
const Ratio kLiveDay("live-day", 1.3, OneQuoteInMinute(kLastMinute), OneQuoteInMinute(9));
// Ten times the bars: linear work gives a ratio of about 10.
const Ratio kKLineBuild("kline-build", 15, BuildingFrom(kFullSeries), BuildingFrom(1'500));

}  // namespace
}  // namespace vexa
