// Refreshes the lists of trading servers from the update server, which cmsupdate.ini names. Without
// a host or a client number nothing is fetched. A failure is silent and leaves the old list.
#pragma once

namespace vexa {

inline constexpr char kUpdaterSettings[] = ".\\cmsupdate.ini";

// Runs both downloads on threads of their own. Nothing waits for them.
void StartListDownloads();

void DownloadTradeFrontListThread();
void DownloadPublicServerListThread();

}  // namespace vexa
