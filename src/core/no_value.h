// The mark of an integer that carries no value, in quotes and in files.
#pragma once

#include <cstdint>
#include <limits>

namespace vexa {

inline constexpr int32_t kNoValue = std::numeric_limits<int32_t>::min();

constexpr int32_t ValueOrZero(int32_t value) { return value == kNoValue ? 0 : value; }

}  // namespace vexa
