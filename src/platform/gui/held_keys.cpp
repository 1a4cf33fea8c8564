#include "platform/gui/held_keys.h"

#include <QCoreApplication>
#include <QKeyEvent>

namespace vexa {

bool HeldKeys::IsMissedRepeat(const QKeyEvent& press) const {
  return !press.isAutoRepeat() && press.key() == released_key_ && press.timestamp() == released_at_;
}

// At the window, from where it goes on to the widget that has the focus.
bool HeldKeys::eventFilter(QObject* watched, QEvent* event) {
  const bool pressed = event->type() == QEvent::KeyPress;
  if ((!pressed && event->type() != QEvent::KeyRelease) || !watched->isWindowType()) return false;
  const auto& key = *static_cast<QKeyEvent*>(event);
  if (!pressed) {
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
