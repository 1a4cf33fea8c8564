// What a server may decide by the files that it sends: facts about markets, calendars and
// instruments. Its link is plain, so whoever is on the way can write them, and every setting stays
// as this machine has it.
#pragma once

#include "platform/os/gbk.h"

namespace vexa {

inline constexpr size_t kLargestDownload = 16 << 20;

// `name` is one that the server's list gives for a file in the configuration folder.
[[nodiscard]] bool MayBeDownloaded(GbkView name);

// A server has one flat list of files, and sends a market's list of options as "SHFE_option.xml".
// The folder of the market; empty for every other file.
GbkView FolderOfOptionList(GbkView name);

}  // namespace vexa
