// Saving without a wait for the disk: quotes, stops and orders run on the UI thread. SaveFile does
// so there, and tells the user if the flush fails later.
#pragma once

#include "platform/os/files/file.h"
#include "platform/os/messages.h"

namespace vexa {

// `save` replaces the file, or says that it could not. The flush follows on another thread: only a
// power cut can forestall it. If it fails, `lost` runs there.
[[nodiscard]] bool SaveThenFlush(const Path& path, const std::function<bool()>& save,
                                 std::function<void()> lost);

// While one lives, SaveFile waits for the disk there, too: for the close, after which nothing can
// be told any more.
class WaitForDisk {
 public:
  WaitForDisk() { is_wanted_ = true; }
  WaitForDisk(const WaitForDisk&) = delete;
  WaitForDisk& operator=(const WaitForDisk&) = delete;
  ~WaitForDisk() { is_wanted_ = false; }

  static bool IsWanted() { return is_wanted_; }

 private:
  static inline bool is_wanted_ = false;
};

// As SaveFile does, but `lost` runs as a task of `owner`. A full disk has no room for a second
// file, so there the old one is written over, unless the new content is longer.
[[nodiscard]] bool SaveFileFlushLater(const Path& path, ByteView content, Handle owner,
                                      std::function<void()> lost);

}  // namespace vexa
