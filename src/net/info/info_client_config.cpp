// The downloads that come before the markets are loaded: the version, the market list and the
// configuration files.
#include <QProcess>

#include "core/settings/configure_mgr.h"
#include "marketdata/loading/data_version.h"
#include "net/info/download_rules.h"
#include "net/info/info_client.h"
#include "net/info/local_files.h"
#include "net/info/login_exchange.h"
#include "net/info/replies/market_list.h"
#include "net/login/login_events.h"
#include "platform/os/files/folder.h"
#include "platform/os/process.h"

namespace vexa {
namespace {

int LocalVersion() {
  constexpr size_t kMaxDigits = 11;
  auto file = File::Open(".\\version.txt");
  return file ? ByteView(file->ReadUpTo(kMaxDigits)).AsText().ToInt() : 0;
}

// The setting may only name a program that was installed with ours.
bool StartUpdater() {
  const Gbk command = ConfigureMgr::GetInstance().GetString(
      ConfigFile::kSetting, "LiveUpdate", "SilentUpdateCmd", ".\\VXUpd.exe -Silently -runbyvexa");
  QStringList words = QProcess::splitCommand(command.ToQString());
  if (words.isEmpty()) return false;
  const Path program = words.takeFirst();
  const bool is_ours = program.Folder().empty() || program.Folder() == ".\\";
  return is_ours && IsPlainName(Gbk(program.FileName())) &&
         StartProgram(WorkingFolder() / program.FileName(), words);
}

}  // namespace

VersionCheck TNormalClnt::CheckClientVersion() {
  const auto reply = Exchange(ClientVersionBody());
  if (reply.link_failed()) return VersionCheck::kLinkFailed;
  if (!reply.complete()) return VersionCheck::kCurrent;
  const auto newest = ByteView(reply.fragments().front()).Read<ClientVersionBody>();
  if (!newest || LocalVersion() >= newest->version) return VersionCheck::kCurrent;
  return StartUpdater() ? VersionCheck::kUpdaterStarted : VersionCheck::kUpdaterFailed;
}

ConnectResult TNormalClnt::DownloadConfigFiles(Handle window) {
  using Step = LoginDownloadStep;
  // Or the loader would set the data folder aside together with what is put there below.
  PrepareDataFolder();
  Post(window, Step{Step::kMarketList});
  const MarketListUpdate update = DownloadMarketInfo();
  if (update == MarketListUpdate::kNotSaved) {
    SetErrorText("无法保存市场信息，请检查磁盘空间"_gbk);
    return ConnectResult::kNoSocket;  // The fault is at our end: no other server would do better.
  }
  if (update == MarketListUpdate::kNotReceived) {
    SetErrorText("市场信息下载失败"_gbk);
    return ConnectResult::kFailed;
  }
  const int common_files =
      DownloadFileList(window, Step::kCommonFileList, Step::kListedFiles, true);
  DownloadFileList(window, Step::kBrokerFileList, Step::kListedFiles + common_files, false);
  Post(window, Step{Step::kFilesDone});
  Post(window, Step{Step::kDone});
  return ConnectResult::kOk;
}

MarketListUpdate TNormalClnt::DownloadMarketInfo() {
  const auto reply = Exchange(MarketListRequest{HeldMarketList()});
  if (reply.outcome() == WholeReply::Outcome::kOtherReply) return MarketListUpdate::kCurrent;
  if (!reply.complete()) return MarketListUpdate::kNotReceived;
  return SaveMarketList(reply.Joined());
}

int TNormalClnt::DownloadFileList(Handle window, int list_code, int progress_base, bool common) {
  const Path list = PlaceOfDownload(kFileListName);
  const int count = DownloadCfgStep(window, kFileListName, list_code, common)
                        ? DownloadListedFiles(window, list, progress_base, common)
                        : 0;
  RemoveFile(list);
  return count;
}

int TNormalClnt::DownloadListedFiles(Handle window, const Path& list, int progress_base,
                                     bool common) {
  int count = 0;
  for (const Gbk& name : ListedDownloads(list)) {
    DownloadCfgStep(window, name, progress_base + ++count, common);
  }
  return count;
}

bool TNormalClnt::DownloadCfgStep(Handle window, GbkView name, int progress_code, bool common) {
  Post(window, LoginDownloadStep{progress_code});
  return DownloadCfgFile(name, common);
}

bool TNormalClnt::DownloadCfgFile(GbkView name, bool common) {
  using enum IncomingFile::State;
  IncomingFile file(
      {.file_name = name, .broker_id = common ? kCommonFilesBroker : ConfiguredBrokerId()});
  if (!file.Start()) return false;
  auto state = kIncomplete;
  while (state == kIncomplete) state = file.Add(Exchange(file.request()));
  return state == kNotOffered || (state == kComplete && file.CopyTo(PlaceOfDownload(name)));
}

}  // namespace vexa
