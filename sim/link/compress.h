// The encoders of frame bodies.
#pragma once

#include "sim/link/link_conditions.h"

namespace vexa {

Bytes Compress(Compression method, ByteView body);

}  // namespace vexa
