// Packets as the text of a frame's body.
#pragma once

#include <optional>

#include "tradegw/wire/messages.h"

namespace vexa::gateway {

Gbk Encode(const Packet& packet);
// The same with "***" for every password, one-time code and token.
Gbk EncodeForLog(const Packet& packet);
bool HoldsSecret(const Packet& packet);

// Nothing when not even its letter and numbers can be read.
[[nodiscard]] std::optional<Packet> Decode(GbkView body);

}  // namespace vexa::gateway
