// Finding a host's address, with patience for a name server that fails once in a while.
#pragma once

#include <functional>

#include "platform/os/network/socket.h"

namespace vexa {

// Waits for so long, and tells whether to try again.
using ResolvePause = std::function<bool(std::chrono::milliseconds)>;

// Blocks. Without a `pause` it sleeps between its attempts.
std::optional<Ipv4Address> ResolveWithRetries(GbkView host, const ResolvePause& pause = {});

}  // namespace vexa
