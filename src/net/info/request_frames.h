// Lays requests out as frames.
#pragma once

#include <optional>

#include "net/info/info_request.h"

namespace vexa {

// Nothing for a kind without a layout, or a ranking that the server cannot be asked for.
std::optional<Bytes> BuildRequestFrame(const InfoRequest& request, uint16_t serial);

}  // namespace vexa
