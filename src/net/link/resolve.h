// Finding a host's address, with patience for a name server that fails once in a while.
#pragma once

#include <functional>

#include "platform/os/network/socket.h"

namespace vexa {

// Server lists come over plain links, and their hosts go into a proxy's request.
[[nodiscard]] bool IsHostName(GbkView host);

// Waits for so long, and tells whether to try again.
using ResolvePause = std::function<bool(std::chrono::milliseconds)>;

// Blocks. Without a `pause` it sleeps between its attempts; a `pause` that says no ends it at once,
// even while the name server is silent.
std::optional<Ipv4Address> ResolveWithRetries(GbkView host, const ResolvePause& pause = {});

}  // namespace vexa
