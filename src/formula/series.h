// Functions over columns of numbers. Each writes `result` from cell `first` on, and relies on what
// an earlier call has left before it.
#pragma once

#include <cmath>
#include <limits>
#include <span>

namespace vexa {

// A cell without a value. In a function's input such cells may only lead.
inline constexpr double kEmptyCell = std::numeric_limits<double>::quiet_NaN();
inline bool IsEmptyCell(double cell) { return std::isnan(cell); }

// How many times its `n` back a value still counts in an average. Beyond that, its share is less
// than a millionth.
inline constexpr int kMovingReach = 1, kExponentialReach = 7, kSmoothedReach = 14;

// MA: the mean of the last `n` values; empty until there are so many.
void MovingAverage(std::span<const double> values, int n, size_t first, std::span<double> result);
// EMA: (2 X + (n - 1) Y') / (n + 1), starting at the first value.
void ExponentialAverage(std::span<const double> values, int n, size_t first,
                        std::span<double> result);
// SMA: (X + (n - 1) Y') / n, starting at the first value.
void SmoothedAverage(std::span<const double> values, int n, size_t first, std::span<double> result);

}  // namespace vexa
