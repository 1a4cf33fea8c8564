// How many lots the user has agreed to open.
#pragma once

#include <limits>
#include <map>

#include "tradesession/context/position_key.h"

namespace vexa {

// By the position that the order stands against. One that is not named has no limit.
using OpeningLimits = std::map<PositionKey, int>;

inline int LimitFor(const PositionKey& position, const OpeningLimits& limits) {
  const auto found = limits.find(position);
  return found == limits.end() ? std::numeric_limits<int>::max() : found->second;
}

}  // namespace vexa
