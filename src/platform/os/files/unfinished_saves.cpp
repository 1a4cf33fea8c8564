#include "platform/os/files/unfinished_saves.h"

#include <signal.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>

#include <QRegularExpression>

#include "platform/os/files/file.h"
#include "platform/os/files/folder.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

bool IsAbandonedSave(const QString& file_name) {
  if (!file_name.endsWith(u".new")) return false;
  const pid_t writer =
      QRegularExpression(R"(\.(\d+)-\d+\.new$)").match(file_name).captured(1).toInt();
  return writer > 0 && kill(writer, 0) != 0 && errno == ESRCH;
}

}  // namespace

QString NewUnfinishedSuffix() {
  static std::atomic<int> serial;
  return Format(".%d-%d.new", getpid(), ++serial);
}

void RemoveAbandonedSaves(const Path& folder, bool with_subfolders) {
  for (const FolderEntry& entry : ListFolder(folder)) {
    if (entry.is_folder && with_subfolders) RemoveAbandonedSaves(folder / entry.name, true);
    if (IsAbandonedSave(entry.name)) RemoveFile(folder / entry.name);
  }
}

}  // namespace vexa
