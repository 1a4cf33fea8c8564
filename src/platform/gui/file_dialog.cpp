#include "platform/gui/file_dialog.h"

#include "platform/gui/modal.h"

namespace vexa {

QString ChooseFile(QFileDialog* dialog) {
  // The detailed view cuts sizes and dates short, and words them in the desktop's language.
  dialog->setViewMode(QFileDialog::List);
  QString chosen;
  QObject::connect(dialog, &QFileDialog::fileSelected, [&](const QString& file) { chosen = file; });
  RunModal(dialog);
  return chosen;
}

}  // namespace vexa
