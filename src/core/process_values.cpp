/*
 * Settles the user folder, the configuration files and a few start-up values, and keeps the
 * results for the rest of the process. The TUtilData constructor does this in a fixed order, each
 * step resting on those before it. The results lie in one static StartUpValues, which the free
 * functions read and Reset puts back to its defaults. The clock is held apart as an atomic, since
 * threads share it, whereas StartUpValues has no lock.
 */
#include "core/process_values.h"

#include <algorithm>
#include <atomic>

#include <QFileInfo>

#include "core/files.h"
#include "core/keys/hot_keys.h"
#include "core/memory/guarded_heap.h"
#include "core/settings/configure_mgr.h"
#include "core/settings/cycle_order.h"
#include "core/settings/shared_settings.h"
#include "core/settings/theme.h"
#include "core/time/date_time_fields.h"
#include "platform/os/files/file.h"
#include "platform/os/files/folder.h"
#include "platform/os/files/profile_files.h"
#include "platform/os/format.h"
#include "platform/os/prompt.h"

namespace vexa {
namespace {

constexpr char kUserPathFile[] = "..\\cfg\\UserPath.ini";
constexpr char kHomeFolder[] = "..\\..\\";
constexpr char kDefaultUserFolder[] = "..\\..\\VexaUser\\";
constexpr size_t kMaxUserFolderBytes = 258;

constexpr char kLastPageRecordName[] = "LP3.DAT";
using LastPageRecord = FixedGbk<260>;

constexpr int kDefaultMaxDataRecords = 15000;
constexpr size_t kBarBytes = 48;
constexpr size_t kBarBufferSlack = 100;

// The initializers are what the readers see before TUtilData is made and again after Reset.
struct StartUpValues {
  Path user_folder = kDefaultUserFolder;
  int max_data_records = kDefaultMaxDataRecords;
  OnlineService online_service = OnlineService::kNone;
  PriceGrab price_grab = PriceGrab::kDoubleClick;
  GuardedPtr<uint8_t> bar_buffer;
};

StartUpValues& Values() {
  static StartUpValues values;
  return values;
}

std::atomic<uint32_t> system_now = 0;

bool IsSeparator(QChar character) { return character == '\\' || character == '/'; }

// Tests by doing: makes the folder if it is missing, then creates and removes a probe file. A
// probe that cannot be removed counts as no access.
bool CanWriteIn(const Path& folder) {
  const Path probe = folder / "___wt___.dat";
  return MakeDirs(folder) && FileOpen(probe, "wb") && RemoveFile(probe);
}

// A folder of the same name in the terminal's home.
Path SubstituteFor(QString folder) {
  while (!folder.isEmpty() && IsSeparator(folder.back())) folder.chop(1);
  const qsizetype last = std::max(folder.lastIndexOf('\\'), folder.lastIndexOf('/'));
  // A bare drive such as "D:\" has no separator left after the trimming, so the home folder itself
  // stands in for it.
  return last < 0 ? Path(kHomeFolder) : Path(kHomeFolder + folder.mid(last) + '\\');
}

// A drive that is not mounted may have left an empty place that can be written to.
void TellOfNewFolder(const QString& folder) {
  ShowWarning(
      Format("用户文件夹 %s 不存在，已新建。如果它在未连接的磁盘上，请连接后重新运行，"
             "否则没有原来的板块、页面、预警和止损设置。  ",
             folder));
}

// Takes the configured folder if it can be written in and the default one if none is configured.
// Otherwise it falls back to a substitute under the home folder and leaves UserPath.ini as it is.
Path SettleUserFolder() {
  const Gbk stored = GetProfileString(kUserPathFile, "Path", "UserPath");
  QString configured = stored.view().Left(kMaxUserFolderBytes).ToQString();
  if (!configured.isEmpty()) {
    if (!IsSeparator(configured.back())) configured += '\\';
    // Has to be asked before CanWriteIn, which creates a missing folder and would make every
    // folder look old.
    const bool is_new = !PathExists(configured);
    if (CanWriteIn(configured)) {
      if (is_new) TellOfNewFolder(configured);
      return configured;
    }
  }
  if (configured.isEmpty()) {
    MakeDirs(kDefaultUserFolder);
    // If this fails, the next start comes to the same folder in the same way.
    std::ignore = WriteProfileString(kUserPathFile, "Path", "UserPath", kDefaultUserFolder);
    return kDefaultUserFolder;
  }
  // For this run only: it may lie on a drive that is not there today.
  const Path folder = SubstituteFor(configured);
  // The substitute is the very folder that failed the probe, so there is nowhere else to turn.
  if (folder == configured) return configured;  // The disk is full.
  MakeDirs(folder);
  if (folder != kHomeFolder) std::ignore = KeepFolderPrivate(folder);
  ShowWarning(
      Format("用户文件夹 %s 无法使用，其中的板块、页面、预警和止损设置本次不可用。"
             "本次运行使用 %s。  ",
             configured, QFileInfo(folder.Resolve()).canonicalFilePath()));
  return folder;
}

// Their readers do without them, so a failure here does not stop the start.
void MakeDefaultUserFiles() {
  // Written only when missing, so the user's own blocks are not replaced.
  const Path blocks = UserFolder() / "blocks.ini";
  const Gbk no_blocks = "[FileInfo]\r\nVersion=1\r\n\r\n[我的板块]\r\n";
  if (!PathExists(blocks)) std::ignore = SaveFile(blocks, ByteView(no_blocks));

  const Path page = LastPageFile();
  // Covers both a record that names no page and one whose page file is gone.
  if (page.empty() || !PathExists(page)) std::ignore = SaveLastPageFile(kDefaultPageFile);
}

void LoadModes() {
  Values().online_service = static_cast<OnlineService>(
      ConfigureMgr::GetInstance().GetInt(ConfigFile::kUserSetting, "Parameter", "OnlineSrvMode",
                                         static_cast<int>(OnlineService::kNone)));
  // Read from the shipped Trading.ini alone; unlike the mode above, a value in the user's copy has
  // no effect.
  Values().price_grab = static_cast<PriceGrab>(
      GetProfileInt(ConfigureMgr::SystemFilePath(ConfigFile::kTrading), "Option", "GrapPriceMode",
                    static_cast<int>(PriceGrab::kDoubleClick)));
}

}  // namespace

// The order matters. Relative paths such as "..\cfg" need the working folder, ConfigureMgr builds
// its user paths from UserFolder(), and the sync may drop user values, so it has to come before
// any setting is loaded from them.
TUtilData::TUtilData(const Path& program_folder) {
  if (!SetWorkingFolder(program_folder)) {
    qWarning("Cannot work in %s", qUtf8Printable(program_folder.text()));
  }
  Values().user_folder = SettleUserFolder();
  // One that the user has chosen keeps its rights.
  if (UserFolder() == kDefaultUserFolder) std::ignore = KeepFolderPrivate(UserFolder());
  ConfigureMgr::EnsureFolders();
  ConfigureMgr::GetInstance().SyncUserOverrides();
  MakeDefaultUserFiles();
  if (!PathExists(kDefaultPageFile)) ShowError("文件 Vxpage0.vpg 不存在，页面无法正常显示。  ");
  UpdateSystemNow();
  LoadThemeSettings();
  LoadModes();
}

TUtilData::~TUtilData() { Reset(); }

void TUtilData::Reset() {
  ConfigureMgr::Destroy();
  // Also frees the bar buffer, so no span from GetSharedBarBuffer() may be used after this.
  Values() = {};
  system_now = 0;
}

// The reference stays good for the whole process, but what it refers to changes with the
// constructor and with Reset.
const Path& UserFolder() { return Values().user_folder; }

Path LastPageFile() {
  const Bytes record = ReadWholeFile(UserFolder() / kLastPageRecordName).value_or(Bytes());
  // A record that cannot be read becomes empty bytes, and so an empty path instead of an error.
  return ByteView(record).TakeUpTo(sizeof(LastPageRecord)).ReadText();
}

bool SaveLastPageFile(const Path& page) {
  return SaveFile(UserFolder() / kLastPageRecordName, ByteView::Of(LastPageRecord(page.ToGbk())));
}

PackedDateTime SystemNow() { return PackedDateTime(system_now.load()); }

void SetSystemNow(PackedDateTime now) { system_now = now.value(); }

void UpdateSystemNow() {
  SetSystemNow(DateTimeFields::FromCalendarTime(ToCalendar(UtcNow())).ToPacked());
}

int MaxDataRecords() { return Values().max_data_records; }

void LoadMaxDataRecords() {
  const int configured = ConfigureMgr::GetInstance().GetInt(
      ConfigFile::kSetting, "Parameter", "MaxDataRecords", kDefaultMaxDataRecords);
  // Zero and negative numbers fall back to 15000, since the bar buffer is sized by this value.
  Values().max_data_records = configured > 0 ? configured : kDefaultMaxDataRecords;
}

std::span<uint8_t> GetSharedBarBuffer() {
  GuardedPtr<uint8_t>& buffer = Values().bar_buffer;
  // With the default limit this asks for 15000 * 48 + 100 = 720100 bytes. Later calls hand out the
  // same block with whatever the last user left in it.
  if (!buffer) buffer = MakeGuarded<uint8_t>(MaxDataRecords() * kBarBytes + kBarBufferSlack);
  // HeapSizeGuarded reads the header in front of the block, so it must not be given null. After a
  // failed allocation the span is empty and the next call tries again.
  return {buffer.get(), buffer ? HeapSizeGuarded(buffer.get()) : 0};
}

void LoadThemeSettings() {
  LoadMaxDataRecords();
  SelectTheme(setting::kLastTheme.Get());
  LoadCycleOrder();
  LoadHotKeys();
}

OnlineService OnlineSrvMode() { return Values().online_service; }

PriceGrab GrapPriceMode() { return Values().price_grab; }

}  // namespace vexa
