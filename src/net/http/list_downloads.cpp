/*
 * Fetches two server lists, each on a detached thread, and replaces the local copy only after the
 * download has proved to unpack. Both threads run the same steps with a list name and a temporary
 * file of their own, so they do not write over each other's download.
 */
#include "net/http/list_downloads.h"

#include <thread>

#include "net/http/http_get.h"
#include "net/http/packed_list.h"
#include "platform/os/files/profile_files.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr std::chrono::seconds kTimeout{5};

void DownloadList(const char* name, const Path& temporary) {
  const Gbk host = GetProfileString(kUpdaterSettings, "Options", "Host");
  const int client = GetProfileInt(kUpdaterSettings, "Options", "Client", 0);
  if (host.empty() || client == 0) return;

  const Gbk remote_path = FormatGbk("toupdate/%i/cfg/%s", client, name);
  if (!HttpGetToFile(host, remote_path, temporary, kTimeout)) return;

  const std::optional<Bytes> packed = ReadWholeFile(temporary);
  // Unpacking serves only as a test here: the content is dropped and the file is copied in its
  // packed form.
  if (packed && UnpackList(*packed)) std::ignore = CopyFile(temporary, Path("..\\cfg") / name);
  RemoveFile(temporary);
}

}  // namespace

void StartListDownloads() {
  std::thread(DownloadTradeFrontListThread).detach();
  std::thread(DownloadPublicServerListThread).detach();
}

void DownloadTradeFrontListThread() { DownloadList("consign_ctp.ini", "http2.tmp"); }

void DownloadPublicServerListThread() { DownloadList("publiccrtds.xml", "http3.tmp"); }

}  // namespace vexa
