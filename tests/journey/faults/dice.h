// Choices that follow from a seed.
#pragma once

#include <iterator>
#include <random>

namespace vexa {

class Dice {
 public:
  explicit Dice(uint32_t seed) : engine_(seed) {}

  int Below(size_t bound) { return bound == 0 ? 0 : static_cast<int>(engine_() % bound); }
  bool OneIn(size_t cases) { return Below(cases) == 0; }
  uint32_t NewSeed() { return engine_(); }

  template <typename Range>
  auto Pick(const Range& choices) {
    return *std::next(std::begin(choices), Below(std::size(choices)));
  }

 private:
  std::mt19937 engine_;
};

}  // namespace vexa
