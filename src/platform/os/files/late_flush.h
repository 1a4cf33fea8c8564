// Saving what must not wait for the disk, such as a stop that has fired while its order waits.
#pragma once

#include "platform/os/files/file.h"
#include "platform/os/messages.h"

namespace vexa {

// As SaveFile does, but the flush follows on another thread: only a power cut can forestall it. If
// it fails, `lost` runs as a task of `owner`. A full disk has no room for a second file, so there
// the old one is written over, unless the new content is longer.
[[nodiscard]] bool SaveFileFlushLater(const Path& path, ByteView content, Handle owner,
                                      std::function<void()> lost);

}  // namespace vexa
