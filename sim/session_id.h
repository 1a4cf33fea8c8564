// Session ids carry their own proof. After a redirect the terminal presents one simulator's id to
// another, and after a restart to one that has forgotten it.
#pragma once

#include "sim/market/random.h"

namespace vexa {

// Never 0.
constexpr uint32_t MakeSessionId(uint16_t serial) {
  return uint32_t{serial} << 16 | static_cast<uint16_t>(MixBits(0, serial)) | 1;
}

constexpr bool IsSessionId(uint32_t id) { return id == MakeSessionId(id >> 16); }

}  // namespace vexa
