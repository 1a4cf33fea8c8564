/*
 * Times how OptionsDataCenter::Load grows with the number of options. MarketsWith adds futures and
 * options to the markets of OptionMarkets, and Loading puts them in a store and times Load alone.
 * kOptionLoad sets 20,000 options against 2,000, so linear growth gives about 10 and quadratic
 * growth about 100.
 */
#include "benchmarks/support/ratio.h"
#include "calc/options/options_data_center.h"
#include "platform/os/format.h"
#include "support/calc/option_store.h"

namespace vexa {
namespace {

constexpr int kManyOptions = 20'000;
constexpr int kFewOptions = 2'000;
constexpr int kFuturesPerMarket = 48;

// Futures options in two forms, index options and stock options, in equal numbers.
std::vector<TestMarket> MarketsWith(int option_count) {
  std::vector<TestMarket> markets = OptionMarkets();
  const auto add = [&](OptionMarket index, const Gbk& name, const Gbk& ext_name, uint8_t type) {
    TestMarket& market = markets[index];
    // The old capacity becomes the code and then goes up by one, so codes within a market do not
    // repeat.
    market.instruments.push_back({FormatGbk("%d", market.info.capacity++), name, ext_name, type});
  };
  const auto future = [](int number) {
    // Numbers wrap at 48, so options share the futures added above: 49 means future 1. Number 13
    // gives "xb2702".
    number %= kFuturesPerMarket;
    return FormatGbk("x%c27%02d", 'a' + number / kMonthsPerYear, 1 + number % kMonthsPerYear);
  };
  for (int i = 0; i < kFuturesPerMarket; ++i) {
    for (const OptionMarket market : {kOptionCzce, kOptionDce})
      add(market, future(i), future(i), 0);
  }
  for (int i = 0; i < option_count / 4; ++i) {
    const char side = i % 2 == 0 ? 'C' : 'P';
    const int strike = 1000 + i;
    add(kOptionCzce, "", FormatGbk("%s%c%d", future(i), side, strike), 1);
    add(kOptionDce, "", FormatGbk("%s-%c-%d", future(i), side, strike), 1);
    add(kOptionCffex, "", FormatGbk("IO2612-%c-%d", side, strike), 1);
    add(kOptionShop, FormatGbk("510050%c2612M%05d", side, strike), FormatGbk("12月%d", strike), 0);
  }
  return markets;
}

Measurement Loading(int option_count) {
  return Timed([option_count](benchmark::State& state) {
    const OptionStore store(MarketsWith(option_count));
    OptionsDataCenter& center = DataCenter::Get<OptionsDataCenter>();
    for (auto _ : state) {
      state.PauseTiming();
      // Both are emptied off the clock; otherwise later passes would find the work of the first
      // one done.
      center.Clear();
      ClearCodeCache();
      state.ResumeTiming();
      center.Load();
    }
  });
}

const Ratio kOptionLoad("option-load", 15, Loading(kManyOptions), Loading(kFewOptions));

}  // namespace
}  // namespace vexa
