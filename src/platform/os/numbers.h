// Conversions between number types that are defined for every input.
#pragma once

#include <concepts>
#include <limits>

namespace vexa {

// Truncates toward zero; a value out of range gives the nearest limit, and NaN gives 0.
template <std::integral To, std::floating_point From>
constexpr To SaturateCast(From value) {
  using Limits = std::numeric_limits<To>;
  if (value != value) return 0;  // NOLINT(misc-redundant-expression): isnan is not constexpr.
  if (value <= static_cast<From>(Limits::min())) return Limits::min();
  if (value >= static_cast<From>(Limits::max())) return Limits::max();
  return static_cast<To>(value);
}

}  // namespace vexa
