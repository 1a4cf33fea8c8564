// What a server may not decide by the configuration files that it sends. Its link is plain, so
// whoever is on the way can write them: which program runs here, where the user's files lie, who
// gets a login and which address opens unasked stay as this machine has them.
#pragma once

#include "platform/os/files/path.h"

namespace vexa {

inline constexpr size_t kLargestDownload = 16 << 20;

// `name` is that of a file in the configuration folder.
[[nodiscard]] bool MayBeDownloaded(GbkView name);

// Gives the downloaded file the settings of the one that it replaces, where they are not the
// server's to choose. One that is missing there is missing afterwards.
[[nodiscard]] bool KeepOwnSettings(const Path& downloaded, const Path& replaced);

}  // namespace vexa
