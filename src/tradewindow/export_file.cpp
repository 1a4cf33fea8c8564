#include "tradewindow/export_file.h"

#include <QFileInfo>

#include "platform/gui/file_dialog.h"
#include "platform/os/files/file.h"
#include "platform/os/prompt.h"
#include "views/modal_scope.h"

namespace vexa {

void ExportToChosenFile(QWidget& owner, const QString& filter, const QString& ending, Gbk content,
                        EndingRule rule) {
  const ModalScope modal;
  auto* dialog = new QFileDialog(&owner, {}, {}, filter);
  dialog->setAcceptMode(QFileDialog::AcceptSave);
  // It would ask about the name as typed, which may not be the file's.
  dialog->setOption(QFileDialog::DontConfirmOverwrite);
  QString name = ChooseFile(dialog);
  if (name.isEmpty()) return;
  const bool has_ending =
      rule == EndingRule::kAtEnd ? name.endsWith(ending) : Path(name).FileName().contains(ending);
  if (!has_ending) name += ending;

  const Path path(name);
  if (PathExists(path) && !Confirm(path.FileName() + " 已存在。要替换它吗？")) return;
  if (SaveFile(path, ByteView(content.view()))) return;
  const QFileInfo file(path.Resolve());
  const bool could_open = QFileInfo(file.path()).isWritable() && !file.isDir();
  ShowError(could_open ? "写文件失败！" : "打开文件失败！");
}

}  // namespace vexa
