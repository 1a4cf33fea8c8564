/*
 * Carries one run of the terminal from the lock on the user's folder to the end of the event loop,
 * and reports how it ended. Pending updates, write access and leftovers are dealt with before the
 * main frame is built, and a step that cannot go on returns its outcome at once. A restart is
 * asked for after an applied update, or by the frame itself.
 */
#include "shell/startup/startup.h"

#include <QApplication>
#include <QDir>
#include <QIcon>

#include "core/process_values.h"
#include "core/settings/configure_mgr.h"
#include "marketdata/market/market_data.h"
#include "net/clock/clock_check.h"
#include "platform/gui/notice_window.h"
#include "platform/os/files/folder.h"
#include "platform/os/files/folder_lock.h"
#include "platform/os/files/unfinished_saves.h"
#include "platform/os/process.h"
#include "platform/os/prompt.h"
#include "platform/os/stop_signals.h"
#include "shell/link/login_flow.h"
#include "shell/main_frame/main_frame.h"
#include "shell/main_frame/view_kinds.h"
#include "shell/startup/pending_update.h"

namespace vexa {
namespace {

constexpr char kCompanionProgram[] = ".\\l2.exe";
constexpr char kWriteProbe[] = ".\\___wt___.dat";
// A broker's own icon goes before ours.
constexpr const char* kIconFiles[] = {".\\main.ico", ".\\skin\\icon.png"};
// This is 52,428,800 bytes, the 50M that the warning speaks of.
constexpr int64_t kComfortableFreeBytes = int64_t{50} << 20;

bool CheckInstallationIsWritable() {
  // Write access is tried out rather than looked up: an empty file must be both written and
  // removed. Its content does not matter, so it is not flushed.
  if (SaveFile(kWriteProbe, {}, {.flush = false}) && RemoveFile(kWriteProbe)) return true;
  ShowError(
      "由于以下原因，无法正常运行:\n\n    * 您没有写入安装目录的权限。\n\n解决问题的方法:\n\n"
      "    * 重新安装，并将安装路径设置为“C:\\”、“D:\\”等根目录。\n");
  return false;
}

bool WantsSecondTerminal() {
  constexpr int kDefaultsToNo = 1;
  return ShowPrompt(
             {"本程序已在运行。同时运行两个，板块、页面、预警和设置会互相覆盖。\n\n是否继续？  ",
              "警告", PromptIcon::kWarning, PromptButtons::kYesNo, kDefaultsToNo}) == Answer::kYes;
}

void WarnIfDiskIsFull(const Path& folder) {
  // If the free space cannot be read, the threshold stands in for it and no warning appears.
  if (FreeBytes(folder).value_or(kComfortableFreeBytes) >= kComfortableFreeBytes) return;
  ShowWarning(QDir(folder.Resolve()).canonicalPath() +
              " 所在磁盘剩余空间小于50M，可能无法正常运行。  ");
}

// The user's folder may be set to any, whose tree is not ours to walk. An account's own folder is
// cleared at its login.
void RemoveAbandonedSaves() {
  for (const Path folder : {".", "..\\cfg", kDataFolder}) RemoveAbandonedSaves(folder, true);
  RemoveAbandonedSaves(UserFolder(), false);
}

void LoadApplicationIcon() {
  for (const Path file : kIconFiles) {
    const QIcon icon(file.Resolve());
    // A file that gives no picture has no sizes, so the next one is tried. If none will do, the
    // icon stays as it was.
    if (!icon.availableSizes().isEmpty()) return QApplication::setWindowIcon(icon);
  }
}

RunOutcome RunFrame() {
  TMFrame frame;
  if (!frame.FormCreate()) {
    return frame.login().nothing_to_browse() ? RunOutcome::kFailed : RunOutcome::kEnded;
  }
  const NoticeWindow notices;
  // Unlike quit(), exit() asks no window, and also ends the loops of open menus and dialogs.
  QObject::connect(&frame, &TMFrame::Closed, &frame, [] { QApplication::exit(); });
  // Locals are destroyed in reverse order, so this goes before the frame that its handler refers
  // to.
  const StopSignals stop_signals([&frame] { frame.FormClose(); });
  QObject::connect(qApp, &QGuiApplication::commitDataRequest, &frame, &TMFrame::FormClose);
  // A restart may be wanted as soon as the frame is created, and then no window is shown and no
  // loop entered. The question is put again below for a request made while the loop ran.
  if (!frame.RestartRequested()) {
    frame.FormShow(AllViewKinds());
    QApplication::exec();
  }
  return frame.RestartRequested() ? RunOutcome::kRestart : RunOutcome::kEnded;
}

// Ends a run that throws a std::exception with a message and kFailed. Exceptions of other types
// pass through.
RunOutcome RunFrameGuarded() {
  try {
    return RunFrame();
  } catch (const std::exception& error) {
    ShowError(QString::fromUtf8(error.what()));
    return RunOutcome::kFailed;
  }
}

}  // namespace

RunOutcome Startup::Run() {
  LoadApplicationIcon();
  // Held until this method returns, so the folder stays locked through the whole event loop.
  const FolderLock home(UserFolder());
  if (home.taken() && !WantsSecondTerminal()) return RunOutcome::kEnded;
  if (const std::optional<RunOutcome> outcome = Prepare()) return *outcome;
  StartClockCheck();
  const bool wants_core_dump =
      ConfigureMgr::GetInstance().GetBool(ConfigFile::kSetting, "Debug", "SaveCrashDump", false);
  // With SaveCrashDump on, an exception leaves this method uncaught. Catching it here would unwind
  // the stack that a dump is meant to show.
  return wants_core_dump ? RunFrame() : RunFrameGuarded();
}

std::optional<RunOutcome> Startup::Prepare() {
  const UpdateOutcome update = ApplyPendingUpdate();
  if (update == UpdateOutcome::kApplied) return RunOutcome::kRestart;
  // The companion is not started while an update is stuck, but the terminal itself goes on. A
  // failure to start it is ignored.
  if (update == UpdateOutcome::kNothingPending && PathExists(kCompanionProgram)) {
    std::ignore = StartProgram(kCompanionProgram);
  }
  if (!CheckInstallationIsWritable()) return RunOutcome::kFailed;
  RemoveAbandonedSaves();
  WarnIfDiskIsFull(WorkingFolder());
  WarnIfDiskIsFull(UserFolder());
  DeleteMinuteCacheFiles(kDataFolder);
  return std::nullopt;
}

// Walks the subfolders too, and takes the extension in either case.
void DeleteMinuteCacheFiles(const Path& folder) {
  for (const FolderEntry& entry : ListFolder(folder)) {
    if (entry.is_folder) {
      DeleteMinuteCacheFiles(folder / entry.name);
    } else if (entry.name.endsWith(u".m12", Qt::CaseInsensitive)) {
      RemoveFile(folder / entry.name);
    }
  }
}

}  // namespace vexa
