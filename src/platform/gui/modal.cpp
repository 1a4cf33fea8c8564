#include "platform/gui/modal.h"

#include <algorithm>

#include <QApplication>
#include <QKeyEvent>
#include <QWindow>

#include "platform/gui/leftover_clicks.h"

namespace vexa {
namespace {

// A dialog may open under the pointer, or while a key is still down. What is left of the double
// click or the held key that has opened it must not answer it.
class LeftoverInput : public QObject {
 protected:
  bool eventFilter(QObject* watched, QEvent* event) override {
    if (clicks_.Include(*watched, *event)) return true;
    if (key_is_up_ || !watched->isWidgetType() || event->type() != QEvent::KeyPress) return false;
    key_is_up_ = !static_cast<QKeyEvent*>(event)->isAutoRepeat();
    return !key_is_up_;
  }

 private:
  LeftoverClicks clicks_;
  bool key_is_up_ = false;
};

// On Wayland a click on a window that the dialog blocks takes the keyboard there, where neither
// Enter nor Escape would answer.
void KeepKeyboard(QDialog& dialog) {
  QObject::connect(qApp, &QGuiApplication::focusWindowChanged, &dialog, [&dialog](QWindow* front) {
    const QWindow* own = dialog.windowHandle();
    const bool is_in_front = QApplication::activeModalWidget() == &dialog;
    const bool is_blocked = front && own && front != own && !own->isAncestorOf(front);
    if (is_in_front && is_blocked) dialog.activateWindow();
  });
}

bool StaysOnTop(const QWidget* window) {
  return window->isVisible() && window->windowFlags().testFlag(Qt::WindowStaysOnTopHint);
}

// When a dialog goes, Qt lights up what lies under the pointer, and forgets to put it out again.
void ForgetPointer() {
  QEvent leave(QEvent::Leave);
  if (QWidget* under = QApplication::widgetAt(QCursor::pos())) {
    QApplication::sendEvent(under, &leave);
  }
}

// The desktop may pass a tool window over, and hand the keyboard on to the main window behind it.
void ReturnKeyboard(QWidget* opener) {
  const bool in_use = QGuiApplication::applicationState() == Qt::ApplicationActive;
  if (in_use && opener && opener->isVisible() && opener->windowType() == Qt::Tool) {
    opener->activateWindow();
  }
}

}  // namespace

int RunModal(QDialog* dialog) {
  const QPointer<QDialog> alive(dialog);
  const int result = RunModalAndKeep(*dialog);
  delete alive.data();
  return result;
}

int RunModalAndKeep(QDialog& dialog) {
  // Such a window would hide the dialog, and could not be closed while the dialog blocks it.
  if (std::ranges::any_of(QApplication::topLevelWidgets(), StaysOnTop)) {
    dialog.setWindowFlag(Qt::WindowStaysOnTopHint);
  }
  const QPointer<QWidget> opener = QApplication::activeWindow();
  LeftoverInput leftover;
  qApp->installEventFilter(&leftover);
  KeepKeyboard(dialog);
  const int result = dialog.exec();
  ForgetPointer();
  ReturnKeyboard(opener);
  return result;
}

}  // namespace vexa
