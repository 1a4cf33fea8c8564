// Between fractions and percentages.
#pragma once

namespace vexa {

inline constexpr double kPercent = 100;
inline constexpr double kOnePercent = 0.01;

}  // namespace vexa
