// A minimal HTTP/1.0 client. It goes through the proxy in http_proxy when that names a port.
#pragma once

#include <chrono>

#include "platform/os/files/path.h"

namespace vexa {

// Blocks, for at most `timeout` at each step. `host` may end in ":port"; `path` has no leading
// slash. True once a 200 answer's declared length, 16 MiB at most, is stored; a broken download
// leaves no file.
[[nodiscard]] bool HttpGetToFile(GbkView host, GbkView path, const Path& file,
                                 std::chrono::milliseconds timeout);

}  // namespace vexa
