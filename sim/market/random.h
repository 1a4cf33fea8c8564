// The simulator's source of chance. The same seed gives the same numbers on every machine.
#pragma once

#include <cstdint>
#include <string_view>

namespace vexa {

// Scrambles two numbers into one (SplitMix64's finaliser).
constexpr uint64_t MixBits(uint64_t seed, uint64_t value) {
  uint64_t bits = seed + (value + 1) * 0x9E3779B97F4A7C15;
  bits = (bits ^ bits >> 30) * 0xBF58476D1CE4E5B9;
  bits = (bits ^ bits >> 27) * 0x94D049BB133111EB;
  return bits ^ bits >> 31;
}

constexpr uint64_t MixText(uint64_t seed, std::string_view text) {
  for (const char byte : text) seed = MixBits(seed, static_cast<uint8_t>(byte));
  return seed;
}

// From 0 up to, but not including, 1.
constexpr double FractionOf(uint64_t bits) { return static_cast<double>(bits >> 11) * 0x1p-53; }

class SimRandom {
 public:
  explicit SimRandom(uint64_t seed) : seed_(seed) {}

  uint64_t Next() { return MixBits(seed_, drawn_++); }
  uint64_t Below(uint64_t limit) { return Next() % limit; }
  double Fraction() { return FractionOf(Next()); }
  double Between(double low, double high) { return low + (high - low) * Fraction(); }
  bool Coin() { return Below(2) == 0; }

 private:
  uint64_t seed_;
  uint64_t drawn_ = 0;
};

}  // namespace vexa
