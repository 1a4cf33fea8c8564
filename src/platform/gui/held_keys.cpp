#include "platform/gui/held_keys.h"

#include <QApplication>
#include <QKeyEvent>

namespace vexa {

bool HeldKeys::IsMissedRepeat(const QKeyEvent& press) const {
  return !press.isAutoRepeat() && press.key() == released_key_ && press.timestamp() == released_at_;
}

QWidget* HeldKeys::WindowInUse() {
  // A menu goes with the press, and neither it nor a tooltip or a notice ever becomes active.
  const bool is_pressed = pressed_window_ && pressed_window_->isVisible() &&
                          pressed_window_->type() != Qt::Popup &&
                          pressed_window_->type() != Qt::ToolTip &&
                          !(pressed_window_->flags() & Qt::WindowDoesNotAcceptFocus);
  return is_pressed ? QWidget::find(pressed_window_->winId()) : QApplication::activeWindow();
}

// At the window, from where it goes on to the widget that has the focus.
bool HeldKeys::eventFilter(QObject* watched, QEvent* event) {
  if (!watched->isWindowType()) return false;
  const bool pressed = event->type() == QEvent::KeyPress;
  if (pressed || event->type() == QEvent::FocusIn) pressed_window_.clear();
  if (event->type() == QEvent::MouseButtonPress) {
    last_press_.reset();
    pressed_window_ = static_cast<QWindow*>(watched);
  }
  if (!pressed && event->type() != QEvent::KeyRelease) return false;
  const auto& key = *static_cast<QKeyEvent*>(event);
  if (pressed) last_press_ = {key.key(), key.timestamp()};
  if (pressed && !key.isAutoRepeat()) down_.insert(key.key());
  if (!pressed) {
    if (!key.isAutoRepeat()) down_.remove(key.key());
    released_key_ = key.key();
    released_at_ = key.timestamp();
    return false;
  }
  if (!IsMissedRepeat(key)) return false;
  QKeyEvent repeat(QEvent::KeyPress, key.key(), key.modifiers(), key.nativeScanCode(),
                   key.nativeVirtualKey(), key.nativeModifiers(), key.text(), true);
  repeat.setTimestamp(key.timestamp());
  QCoreApplication::sendEvent(watched, &repeat);
  event->setAccepted(repeat.isAccepted());
  return true;
}

}  // namespace vexa
