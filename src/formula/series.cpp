#include "formula/series.h"

#include <algorithm>
#include <numeric>

namespace vexa {
namespace {

// Empties `result` from `first` up to `end`, and returns where to go on.
size_t LeaveEmpty(std::span<double> result, size_t first, size_t end) {
  for (; first < std::min(end, result.size()); ++first) result[first] = kEmptyCell;
  return first;
}

// The first cell with a value, looking no further back than `reach` cells before `first`.
size_t FirstValue(std::span<const double> values, size_t first, size_t reach) {
  size_t i = first - std::min(first, reach);
  while (i < values.size() && IsEmptyCell(values[i])) ++i;
  return i;
}

// Written as a step towards the value, so that a flat series stays exactly flat.
void Approach(std::span<const double> values, double weight, size_t first,
              std::span<double> result) {
  const size_t start = FirstValue(values, first, 1);
  size_t i = LeaveEmpty(result, first, start);
  if (i >= values.size()) return;
  for (double average = i == start ? values[i] : result[i - 1]; i < values.size(); ++i) {
    average += weight * (values[i] - average);
    result[i] = average;
  }
}

}  // namespace

void MovingAverage(std::span<const double> values, int n, size_t first, std::span<double> result) {
  const size_t earlier = n - 1;
  size_t i = LeaveEmpty(result, first, FirstValue(values, first, earlier) + earlier);
  if (i >= values.size()) return;
  const std::span<const double> window = values.subspan(i - earlier, earlier + 1);
  double sum = std::accumulate(window.begin(), window.end(), 0.0);
  result[i] = sum / n;
  for (++i; i < values.size(); ++i) {
    sum += values[i] - values[i - n];
    result[i] = sum / n;
  }
}

void ExponentialAverage(std::span<const double> values, int n, size_t first,
                        std::span<double> result) {
  Approach(values, 2.0 / (n + 1), first, result);
}

void SmoothedAverage(std::span<const double> values, int n, size_t first,
                     std::span<double> result) {
  Approach(values, 1.0 / n, first, result);
}

}  // namespace vexa
