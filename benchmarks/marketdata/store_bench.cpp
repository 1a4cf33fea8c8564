/*
 * Measures finding instruments by code and loading a market. MarketOf makes numbered instruments,
 * and the two lookups run through the same shuffled codes, one with FindStockByCode and one in a
 * hash map. Loading times the construction of TDataIO for a large and a small market.
 */
#include <random>

#include "benchmarks/support/ratio.h"
#include "platform/os/format.h"
#include "support/marketdata/test_store.h"

namespace vexa {
namespace {

constexpr int kManyInstruments = 20'000;
constexpr int kFewInstruments = 2'000;

TestMarket MarketOf(int instrument_count) {
  std::vector<TestInstrument> instruments;
  for (int i = 0; i < instrument_count; ++i) {
    // Instrument 7 gets the code 000007 and the names 合约7 and cu7.
    instruments.push_back({FormatGbk("%06d", i), FormatGbk("合约%d", i), FormatGbk("cu%d", i)});
  }
  return MakeMarket(market_code::kShfe, "SHFE", MarketKind::kDomesticFutures,
                    {MakeStockType(StockKind::kFuture, "ALL")}, std::move(instruments));
}

std::vector<Gbk> ShuffledCodes(const TestMarket& market) {
  std::vector<Gbk> codes;
  for (const TestInstrument& instrument : market.instruments) codes.push_back(instrument.code);
  // The generator has its default seed, so both lookups see the same order; the shuffle keeps them
  // from simply walking through neighbours.
  std::ranges::shuffle(codes, std::mt19937());
  return codes;
}

void LookUpInStore(benchmark::State& state) {
  const TestMarket market = MarketOf(kManyInstruments);
  const std::vector<Gbk> codes = ShuffledCodes(market);
  const TestStore store({market});
  for (auto _ : state) {
    for (const Gbk& code : codes) benchmark::DoNotOptimize(FindStockByCode(code, 0));
  }
}

void LookUpInHashMap(benchmark::State& state) {
  const TestMarket market = MarketOf(kManyInstruments);
  const std::vector<Gbk> codes = ShuffledCodes(market);
  std::unordered_map<std::string, size_t> index;
  // The map's size before an insertion is the instrument's place, from 0.
  for (const TestInstrument& each : market.instruments)
    index.emplace(each.code.bytes(), index.size());
  for (auto _ : state) {
    for (const Gbk& code : codes) benchmark::DoNotOptimize(index.find(code.bytes()));
  }
}

// An offline start: names, extended names and the last run's quotes.
Measurement Loading(int instrument_count) {
  return Timed([instrument_count](benchmark::State& state) {
    TestStore store({MarketOf(instrument_count)});
    // Drops what the store has loaded, so that the TDataIO made below does the loading itself.
    store.Unload();
    std::optional<TDataIO> data;
    for (auto _ : state) {
      data.emplace();
      // Taking the data down is off the clock, and the next pass starts with an empty optional
      // again.
      state.PauseTiming();
      data.reset();
      state.ResumeTiming();
    }
  });
}

const Ratio kCodeLookup("code-lookup", 1.5, Timed(LookUpInStore), Timed(LookUpInHashMap));
const Ratio kMarketLoad("market-load", 15, Loading(kManyInstruments), Loading(kFewInstruments));

}  // namespace
}  // namespace vexa
