// The downloads that come before the markets are loaded: the version, the market list and the
// configuration files.
#include <QProcess>

#include "core/settings/configure_mgr.h"
#include "core/xml_parser.h"
#include "marketdata/loading/data_version.h"
#include "marketdata/market/market_data.h"
#include "net/info/download_rules.h"
#include "net/info/info_client.h"
#include "net/info/local_files.h"
#include "net/info/login_exchange.h"
#include "net/info/replies/market_list.h"
#include "net/login/login_events.h"
#include "platform/os/files/folder.h"
#include "platform/os/files/profile.h"
#include "platform/os/process.h"

namespace vexa {
namespace {

constexpr GbkView kFileListName = "sysdnlst.ini";
constexpr size_t kMaxFileNameSize = sizeof(CfgFileHead::file_name) - 1;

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

void MoveOptionList(GbkView name) {
  const GbkView market = FolderOfOptionList(name);
  if (market.empty()) return;
  const Path source = Path(kDownloadFolder) / name;
  const Path folder = Path(kDataFolder) / market;
  if (PathExists(source) && CreateFolders(folder) && CopyFile(source, folder / "option.xml")) {
    RemoveFile(source);
  }
}

// Every list in XML has one document element, and a page about an error has another.
class ListReader : public CommonParser {
 public:
  void OnStartElement(std::string_view name, const XmlAttributes& attributes,
                      XmlPosition position) override {
    if (element_path().empty()) is_list_ = name == "Root";
    CommonParser::OnStartElement(name, attributes, position);
  }
  bool is_list() const { return is_list_; }

 private:
  bool is_list_ = false;
};

bool IsWholeList(const Path& file) {
  ListReader reader;
  return reader.Parse(file) && reader.is_list();
}

// A file on its way, which touches its target only when it is whole.
class IncomingFile {
 public:
  enum class State { kIncomplete, kComplete, kNotOffered, kFailed };

  explicit IncomingFile(CfgFileHead& progress) : progress_(progress) {}
  IncomingFile(const IncomingFile&) = delete;
  ~IncomingFile() { RemoveFile(kPartialFile); }

  [[nodiscard]] bool Start() { return SaveFile(kPartialFile, {}, {.flush = false}); }

  State Add(const WholeReply& reply) {
    if (!reply.complete()) return State::kFailed;
    State state = State::kIncomplete;
    for (const Bytes& fragment : reply.fragments()) {
      if (state == State::kIncomplete) state = AddFragment(fragment);
    }
    return state;
  }

  // A damaged list would cost all that the old one tells of its markets.
  [[nodiscard]] bool CopyTo(const Path& target) const {
    const bool is_xml = target.FileName().endsWith(".xml", Qt::CaseInsensitive);
    return (!is_xml || IsWholeList(kPartialFile)) &&
           SetModifiedTime(kPartialFile, ModifiedTimeOf(progress_)) &&
           CreateFolders(target.Folder()) && CopyFile(kPartialFile, target);
  }

 private:
  static constexpr char kPartialFile[] = ".\\updt.tmp";

  State AddFragment(ByteView body) {
    const auto head = body.Read<CfgFileHead>();
    if (!head) return State::kFailed;
    const bool started = progress_.received > 0;
    if (body.empty() || head->size == 0) return started ? State::kFailed : State::kNotOffered;
    if (started && head->size != progress_.size) return State::kFailed;
    if (head->size > kLargestDownload) return State::kFailed;

    const ByteView data = body.TakeUpTo(head->size - progress_.received);
    if (!AppendToFile(kPartialFile, data)) return State::kFailed;
    progress_.size = head->size;
    progress_.date = head->date;
    progress_.time = head->time;
    progress_.received += data.size();
    return progress_.received < head->size ? State::kIncomplete : State::kComplete;
  }

  CfgFileHead& progress_;
};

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
  const Path list = Path(kDownloadFolder) / kFileListName;
  const int count = DownloadCfgStep(window, kFileListName, list_code, common)
                        ? DownloadListedFiles(window, list, progress_base, common)
                        : 0;
  RemoveFile(list);
  return count;
}

int TNormalClnt::DownloadListedFiles(Handle window, const Path& list, int progress_base,
                                     bool common) {
  const Profile files(ReadWholeFile(list).value_or(Bytes()));
  int count = 0;
  for (const auto& [key, name] : files.Entries("SYSCFG")) {
    if (name.size() > kMaxFileNameSize || !MayBeDownloaded(name)) continue;
    DownloadCfgStep(window, name, progress_base + ++count, common);
    MoveOptionList(name);
  }
  return count;
}

bool TNormalClnt::DownloadCfgStep(Handle window, GbkView name, int progress_code, bool common) {
  Post(window, LoginDownloadStep{progress_code});
  return DownloadCfgFile(name, kDownloadFolder, common);
}

bool TNormalClnt::DownloadCfgFile(GbkView name, const Path& folder, bool common) {
  using enum IncomingFile::State;
  CfgFileHead request{.file_name = name,
                      .broker_id = common ? kCommonFilesBroker : ConfiguredBrokerId()};
  IncomingFile file(request);
  if (!file.Start()) return false;
  auto state = kIncomplete;
  while (state == kIncomplete) state = file.Add(Exchange(request));
  return state == kNotOffered || (state == kComplete && file.CopyTo(folder / name));
}

}  // namespace vexa
