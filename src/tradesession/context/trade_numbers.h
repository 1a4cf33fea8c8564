// How trading compares prices and adds lots.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>

namespace vexa {

// Sums of ticks miss a quoted price by a rounding error, so nothing is compared more finely.
inline constexpr double kPriceTolerance = 1e-7;

// Also of a distance.
inline bool IsPriceSet(double price) { return price > kPriceTolerance && std::isfinite(price); }
inline bool SamePrice(double a, double b) { return std::abs(a - b) < kPriceTolerance; }

// Never with a tick of 0.
inline double FloorToTick(double price, double tick) {
  return std::floor(price / tick + kPriceTolerance) * tick;
}
inline double CeilToTick(double price, double tick) { return -FloorToTick(-price, tick); }
inline bool IsPriceOnTick(double price, double tick) {
  return std::abs(price - FloorToTick(price, tick)) <= kPriceTolerance;
}

// Saturates: lots come from files and from the broker.
constexpr int AddLots(int64_t a, int64_t b) {
  return static_cast<int>(std::clamp<int64_t>(a + b, 0, std::numeric_limits<int>::max()));
}

}  // namespace vexa
