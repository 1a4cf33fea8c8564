#include "sim/market/price_curve.h"

#include <algorithm>
#include <cmath>

#include "sim/market/random.h"

namespace vexa {
namespace {

using namespace std::chrono;

// How fast prices move in China, in eighths of the usual pace, from three in the morning on. They
// must hardly move while the exchanges rest, or else each morning would open far from where the
// night has ended. Over a day this evens out.
constexpr struct {
  hours length;
  int eighths;
} kPaces[] = {{6h, 1}, {6h, 21}, {6h, 1}, {2h, 21}, {4h, 3}};
constexpr days kWorkingWeek{5};

// The time that it would be if prices had always moved at the usual pace since some Monday.
SimTime MovingTime(SimTime time) {
  const SimTime monday = BeijingTime(2026y / March / 9, 3h);
  const weeks earlier = floor<weeks>(time - monday);
  const seconds this_week = std::min<seconds>(time - monday - earlier, kWorkingWeek);
  const days earlier_days = floor<days>(this_week);
  seconds today = this_week - earlier_days, eighths{};
  for (const auto& [length, pace] : kPaces) {
    const seconds part = std::min<seconds>(today, length);
    eighths += pace * part;
    today -= part;
  }
  return monday + earlier.count() * kWorkingWeek + earlier_days + eighths / 8;
}

// The curve is a sum of waves. Each is four times as long as the one before and twice as high,
// which is how a random walk scales; they last from 16 seconds to 48 days, counted in bits.
constexpr int kShortestWave = 4;
constexpr int kLongestWave = 22;
constexpr int kWaveStep = 2;
// Makes a day's move about 1.
constexpr double kShortestHeight = 0.012;
// Far below any tick, but a curve is never 0.
constexpr double kLeastPremium = 1e-6;

// From -1 to 1: straight lines between random heights.
double Wave(uint64_t seed, int length_bits, int64_t second) {
  const int64_t length = int64_t{1} << length_bits;
  const double from = FractionOf(MixBits(seed, second / length));
  const double to = FractionOf(MixBits(seed, second / length + 1));
  const double progress = static_cast<double>(second % length) / static_cast<double>(length);
  return 2 * (from + (to - from) * progress) - 1;
}

}  // namespace

double PriceCurve::At(SimTime time) const {
  const double drift = Drift(time);
  return level * (option ? std::max(option->At(drift, time).premium, kLeastPremium) : drift);
}

double PriceCurve::Drift(SimTime time) const {
  const int64_t second = (rests ? MovingTime(time) : time).time_since_epoch().count();
  double sum = 0;
  double height = kShortestHeight;
  for (int wave = kShortestWave; wave <= kLongestWave; wave += kWaveStep, height *= 2) {
    sum += height * Wave(MixBits(family, wave), wave, second);
  }
  return std::exp(volatility * sum);
}

}  // namespace vexa
