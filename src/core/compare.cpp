/*
 * Divides two numbers and shifts the quotient by whole decades toward a reference; the range check
 * up front is what lets both loops end.
 */
#include "core/compare.h"

#include <cmath>

namespace vexa {

double RescaleRatioByDecades(double denominator, double numerator, double reference) {
  constexpr double kMinTerm = 0.1, kMaxNumerator = 1e15, kMinReference = 0.0001;
  constexpr double kDecade = 10, kLowest = 0.5, kHighest = 5;
  const bool usable = std::isfinite(denominator) && denominator >= kMinTerm &&
                      numerator >= kMinTerm && numerator <= kMaxNumerator &&
                      std::isfinite(reference) && reference >= kMinReference;
  if (!usable) return reference;
  // 12 / 1 against 1.3 is 9.2 times too large, so it becomes 1.2.
  double ratio = numerator / denominator;
  while (ratio / reference > kHighest) ratio /= kDecade;
  while (ratio / reference < kLowest) ratio *= kDecade;
  return ratio;
}

}  // namespace vexa
