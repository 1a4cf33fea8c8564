// Ranking the largest block there can be, against a stable sort of the bare values.
#include <algorithm>
#include <random>
#include <vector>

#include "benchmarks/support/ratio.h"
#include "marketdata/block/block.h"
#include "quote/sorting/row_sorts.h"

namespace vexa {
namespace {

// Changes in percent, to two places, so that many are equal.
std::vector<double> Changes() {
  std::mt19937 random(1);
  std::uniform_int_distribution<int> hundredths(-1000, 1000);
  std::vector<double> values(kMaxBlockItems);
  for (double& value : values) value = hundredths(random) / 100.0;
  return values;
}

void RankRows(benchmark::State& state) {
  const std::vector<double> changes = Changes();
  std::vector<BLKSTKPTR> rows(changes.size());
  for (auto _ : state) {
    std::vector<double> values = changes;
    SortRowsByValues(rows, values, true);
    benchmark::DoNotOptimize(rows.data());
  }
}

void SortReadyKeys(benchmark::State& state) {
  const std::vector<double> changes = Changes();
  for (auto _ : state) {
    std::vector<double> values = changes;
    std::stable_sort(values.begin(), values.end(), std::greater());
    benchmark::DoNotOptimize(values.data());
  }
}

const Ratio kTableSort("table-sort", 3, Timed(RankRows), Timed(SortReadyKeys));

}  // namespace
}  // namespace vexa
