#include "platform/gui/file_dialog.h"

#include <QStandardPaths>

#include "platform/gui/modal.h"

namespace vexa {

QString DocumentsFolder() {
  const QString documents = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
  return QFileInfo(documents).isDir() ? documents : QDir::homePath();
}

QString ChooseFile(QFileDialog* dialog) {
  if (dialog->acceptMode() == QFileDialog::AcceptSave && dialog->directory() == QDir::current()) {
    dialog->setDirectory(DocumentsFolder());
  }
  // The detailed view cuts sizes and dates short, and words them in the desktop's language.
  dialog->setViewMode(QFileDialog::List);
  QString chosen;
  QObject::connect(dialog, &QFileDialog::fileSelected, [&](const QString& file) { chosen = file; });
  RunModal(dialog);
  return chosen;
}

}  // namespace vexa
