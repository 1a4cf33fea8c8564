#include "platform/gui/modal.h"

#include <algorithm>

#include <QApplication>

namespace vexa {
namespace {

bool StaysOnTop(const QWidget* window) {
  return window->isVisible() && window->windowFlags().testFlag(Qt::WindowStaysOnTopHint);
}

}  // namespace

int RunModal(QDialog* dialog) {
  // Such a window would hide the dialog, and could not be closed while the dialog blocks it.
  if (std::ranges::any_of(QApplication::topLevelWidgets(), StaysOnTop)) {
    dialog->setWindowFlag(Qt::WindowStaysOnTopHint);
  }
  const QPointer<QDialog> alive(dialog);
  const int result = dialog->exec();
  delete alive.data();
  return result;
}

}  // namespace vexa
