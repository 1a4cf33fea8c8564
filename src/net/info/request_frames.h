// Lays requests out as frames.
#pragma once

#include <optional>

#include "net/info/info_request.h"

namespace vexa {

// Nothing for a body that no frame can hold.
std::optional<Bytes> BuildRequestFrame(const InfoRequest& request, uint16_t serial);

}  // namespace vexa
