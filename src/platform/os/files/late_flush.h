// Saving what must not wait for the disk, such as a stop that has fired while its order waits.
#pragma once

#include "platform/os/files/file.h"

namespace vexa {

// As SaveFile does, but the flush follows on another thread: only a power cut can forestall it.
[[nodiscard]] bool SaveFileFlushLater(const Path& path, ByteView content);

}  // namespace vexa
