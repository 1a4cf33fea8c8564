/*
 * Runs the user's saves and sees to it that a failure reaches him. Outside the close, a failed
 * save is told in a box, either at once or from a posted task that first tries again. While
 * RunLastSaves runs its steps, both routes add failures to one shared list instead, which it then
 * offers to retry. Unreadable files are renamed out of the way, so that a new save does not
 * replace them.
 */
#include "core/saving.h"

#include <vector>

#include <QScopedValueRollback>
#include <QStringList>

#include "platform/os/files/late_flush.h"
#include "platform/os/format.h"
#include "platform/os/unasked.h"

namespace vexa {
namespace {

// Set while RunLastSaves collects them.
std::vector<UserSave>* failed_saves = nullptr;

bool WantsAnotherTry(const std::vector<UserSave>& failed) {
  QStringList lines;
  for (const UserSave& save : failed) lines.append(save.failure);
  // Saves that share a failure text appear as one line.
  lines.removeDuplicates();
  return ShowPrompt({lines.join(u'\n') + "\n\n请检查磁盘空间。是否重试？  ", "错误",
                     PromptIcon::kError, PromptButtons::kYesNo}) == Answer::kYes;
}

}  // namespace

void SaveOrTell(UserSave save) {
  if (save.attempt()) return;
  failed_saves ? failed_saves->push_back(std::move(save)) : ShowError(save.failure);
}

void SaveOrTellLater(Handle owner, UserSave save) {
  if (failed_saves) return SaveOrTell(std::move(save));
  if (!save.attempt()) PostTask(owner, [save] { SaveOrTell(save); });
}

void RunLastSaves(const std::function<void()>& steps) {
  const WaitForDisk to_tell_all;
  std::vector<UserSave> failed;
  {
    // Collecting ends with this scope, even if a step throws, so the pointer never outlives the
    // list.
    const QScopedValueRollback collecting(failed_saves, &failed);
    steps();
  }
  while (!failed.empty() && WantsAnotherTry(failed)) {
    // Each remaining save is tried once per "yes", and the next prompt names only those that
    // failed again.
    std::erase_if(failed, [](const UserSave& save) { return save.attempt(); });
  }
}

QString RenameAside(const Path& file) {
  for (int number = 1;; ++number) {
    const Path aside = file + Format(".bad%d", number);
    if (PathExists(aside)) continue;
    return RenameFile(file, aside)
               ? Format("文件 %s 已损坏或来自更新的版本，无法读取。原文件保存为 %s。  ",
                        file.FileName(), aside.FileName())
               : Format("文件 %s 已损坏或来自更新的版本，无法读取。  ", file.FileName());
  }
}

bool SetAside(const Path& file) {
  const QString told = RenameAside(file);
  // RenameAside returns only a text, so whether the rename worked is seen from the file itself.
  if (PathExists(file)) return false;
  PostTask([told] { ShowUnasked(told, "警告", PromptIcon::kWarning); });
  return true;
}

}  // namespace vexa
