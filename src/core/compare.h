// Small comparisons of unsigned and floating numbers.
#pragma once

#include <cstdint>

namespace vexa {

// -1, 0 or 1.
constexpr int CompareUnsigned(uint32_t a, uint32_t b) { return a < b ? -1 : a > b ? 1 : 0; }

// For values of TickCount(); right across their wrap.
constexpr bool TicksElapsed(uint32_t start, uint32_t now, uint32_t interval) {
  return now - start >= interval;
}

// numerator / denominator, moved by powers of ten to between half and five times `reference`.
// `reference` itself when an argument is too small or too large for that to mean anything.
double RescaleRatioByDecades(double denominator, double numerator, double reference);

}  // namespace vexa
