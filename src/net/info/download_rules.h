// What a server may decide by the files that it sends: facts about markets, calendars and
// instruments. Its link is plain, so whoever is on the way can write them, and every setting stays
// as this machine has it.
#pragma once

#include <vector>

#include "platform/os/files/path.h"

namespace vexa {

inline constexpr size_t kLargestDownload = 16 << 20;
// For this file, in bytes. Those of the blocks also share a limit, with the ones that are here.
size_t SizeLimitOf(GbkView name);

// The server's list of its files, which it calls as we call them in the configuration folder.
inline constexpr GbkView kFileListName = "sysdnlst.ini";

// Those on the list that may be fetched.
std::vector<Gbk> ListedDownloads(const Path& list);
// A server has one flat list of files, and sends a market's list of options as "SHFE_option.xml".
Path PlaceOfDownload(GbkView name);
// Trading days, hours and time zones are read from it.
bool IsCalendarFile(GbkView name);

}  // namespace vexa
