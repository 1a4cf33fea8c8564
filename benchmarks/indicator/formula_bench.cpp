/*
 * Times five indicators calculated through CVxIndex2. ThroughTheBridge changes the last bar and
 * recalculates all bars or just that one. InPlainLoops does comparable sums on plain vectors, as
 * the yardstick for a full calculation. For a single bar the yardstick is the same code on a short
 * history.
 */
#include "benchmarks/support/ratio.h"
#include "support/core/core_home.h"
#include "support/indicator/test_bars.h"

namespace vexa {
namespace {

constexpr int kLongHistory = 15'000;
constexpr int kShortHistory = 500;

// Calculates the five on all bars, or from the last one after a change to it.
Measurement ThroughTheBridge(int bar_count, bool last_bar_only) {
  return Timed([=](benchmark::State& state) {
    const CoreHome home;
    ZqCalc_Init();
    TestBars bars = TestBars::Walk(bar_count);
    std::vector<CVxIndex2> indicators;
    for (const char* name : {"MA", "VOL", "MACD", "RSI", "DMA"}) {
      indicators.push_back(bars.Indicator(Gbk(name)));
    }
    for (auto _ : state) {
      // Flips the lowest bit, so the close differs from the pass before but moves by no more than
      // 1.
      bars.bars.back().close ^= 1;
      const CVxDataReady data = bars.Data();
      for (CVxIndex2& index : indicators) index.Calculate(data, last_bar_only ? bar_count - 1 : 0);
      benchmark::ClobberMemory();
    }
  });
}

using Numbers = std::vector<double>;

void PlainMean(const Numbers& x, size_t n, Numbers& mean) {
  double sum = 0;
  for (size_t i = 0; i < x.size(); ++i) {
    // A running sum makes the cost independent of n. The divisor is n from the start: with n = 5,
    // the values 10 and 20 give 2 and 6.
    sum += x[i] - (i < n ? 0 : x[i - n]);
    mean[i] = sum / static_cast<double>(n);
  }
}

void PlainMacd(const Numbers& close, Numbers& diff, Numbers& dea, Numbers& macd) {
  // Both averages start at the first close, so diff[0] is 0. `close` must not be empty.
  double fast = close[0], slow = close[0], signal = 0;
  for (size_t i = 0; i < close.size(); ++i) {
    fast += (close[i] - fast) * (2.0 / 13);
    slow += (close[i] - slow) * (2.0 / 27);
    diff[i] = fast - slow;
    dea[i] = signal += (diff[i] - signal) * (2.0 / 10);
    macd[i] = 2 * (diff[i] - dea[i]);
  }
}

void PlainRsi(const Numbers& close, int n, Numbers& rsi) {
  const double weight = 1.0 / n;
  double rise = 0, move = 0;
  for (size_t i = 1; i < close.size(); ++i) {
    const double change = close[i] - close[i - 1];
    // Half of change plus its size is the rise alone: 4 gives 4, and -4 gives 0.
    rise += ((change + std::abs(change)) / 2 - rise) * weight;
    move += (std::abs(change) - move) * weight;
    rsi[i] = 100 * rise / move;
  }
}

// Its inputs are ready as numbers, and it keeps nothing for a later change.
void InPlainLoops(benchmark::State& state) {
  const TestBars bars = TestBars::Walk(kLongHistory);
  Numbers close, volume;
  for (const KLineBar& bar : bars.bars) {
    close.push_back(bars.record.ToPrice(bar.close));
    volume.push_back(double{bar.volume});
  }
  // Four means of the close, two of the volume, three of RSI, three of MACD and three of DMA make
  // 15.
  std::vector<Numbers> lines(15, Numbers(kLongHistory));
  for (auto _ : state) {
    Numbers* line = lines.data();
    for (const size_t n : {5, 10, 20, 60}) PlainMean(close, n, *line++);
    for (const size_t n : {5, 10}) PlainMean(volume, n, *line++);
    for (const int n : {6, 12, 24}) PlainRsi(close, n, *line++);
    // The loops above have moved `line` on by nine, so 0 to 5 are the last six vectors.
    PlainMacd(close, line[0], line[1], line[2]);
    Numbers &ddd = line[3], &long_mean = line[4], &ama = line[5];
    PlainMean(close, 10, ddd);
    PlainMean(close, 50, long_mean);
    // `ddd` holds the short mean until here and the difference afterwards, so its own mean has to
    // follow.
    for (size_t i = 0; i < ddd.size(); ++i) ddd[i] -= long_mean[i];
    PlainMean(ddd, 10, ama);
    benchmark::DoNotOptimize(lines);
  }
}

const Ratio kFormulaFull("formula-full", 4, ThroughTheBridge(kLongHistory, false),
                         Timed(InPlainLoops));
const Ratio kFormulaTick("formula-tick", 2, ThroughTheBridge(kLongHistory, true),
                         ThroughTheBridge(kShortHistory, true));

}  // namespace
}  // namespace vexa
