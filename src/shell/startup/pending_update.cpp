/*
 * Installs the files that wait in the staging folder, by way of a list that is read first and
 * removed before the first file moves. A run that is cut short is therefore not repeated at the
 * next start. Failures do not stop the loop: they are gathered into one message, and the outcome
 * is still kApplied.
 */
#include "shell/startup/pending_update.h"

#include <QStringList>

#include "net/http/list_downloads.h"
#include "platform/os/files/file.h"
#include "platform/os/files/folder.h"
#include "platform/os/files/profile_files.h"
#include "platform/os/format.h"
#include "platform/os/prompt.h"

namespace vexa {
namespace {

constexpr char kStagingFolder[] = ".\\cmsupdate";
constexpr char kUpdateList[] = ".\\cmsupdate\\updatelist.ini";
constexpr GbkView kListSection = "Update";
constexpr int kDownloadFinished = 1;

// Reads File0, File1 and so on. The first empty name ends the list, whatever follows it.
std::vector<Gbk> ListedFiles() {
  const auto list = LoadProfile(kUpdateList);
  std::vector<Gbk> names;
  if (list->GetInt(kListSection, "Result", 0) != kDownloadFinished) return names;
  while (true) {
    const GbkView name = list->GetString(kListSection, FormatGbk("File%d", names.size()));
    if (name.empty()) return names;
    names.emplace_back(name);
  }
}

// Written rather than renamed, so that a program stays executable and the disk may be another.
bool MoveIntoPlace(const Path& source, const Path& target) {
  const std::optional<FileStatus> status = StatusOf(source);
  // A listed file that is not in the staging folder counts as done and is not reported.
  if (!status) return true;
  const std::optional<Bytes> content = ReadWholeFile(source);
  if (!content || !CreateFolders(target.Folder())) return false;
  if (!SaveFile(target, *content, {.modified = status->modified})) return false;
  // Removed only after the target is saved, so a failed save leaves the staged copy where it was.
  RemoveFile(source);
  return true;
}

}  // namespace

UpdateOutcome ApplyPendingUpdate() {
  const std::vector<Gbk> names = ListedFiles();
  if (names.empty()) return UpdateOutcome::kNothingPending;
  if (!RemoveFile(kUpdateList)) return UpdateOutcome::kStuck;

  const Gbk configured = GetProfileString(kUpdaterSettings, "Options", "DstPath");
  const Path destination = configured.empty() ? Path(".\\") : Path(configured);
  QStringList left_behind;
  for (const Gbk& name : names) {
    // The name is checked before a path is built from it, and a refused one is reported with the
    // failures.
    if (!StaysInsideFolder(name) ||
        !MoveIntoPlace(Path(kStagingFolder) / name, destination / name)) {
      left_behind += name.ToQString();
    }
  }
  if (!left_behind.isEmpty()) ShowError("以下文件未能升级:\n\n" + left_behind.join('\n'));
  return UpdateOutcome::kApplied;
}

}  // namespace vexa
