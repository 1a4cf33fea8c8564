#include "platform/gui/mouse_press.h"

#include <QCoreApplication>
#include <QCursor>
#include <QMouseEvent>
#include <qpa/qwindowsysteminterface_p.h>

namespace vexa {
namespace {

MousePress last_press;

// Qt drops a press on a blocked window before any event filter, and since 6.8 without keeping its
// time and place.
class PressWatch : public QWindowSystemEventHandler {
  using Interface = QWindowSystemInterfacePrivate;

  bool sendEvent(Interface::WindowSystemEvent* event) override {
    if (event->type == Interface::Mouse) {
      const auto& mouse = static_cast<const Interface::MouseEvent&>(*event);
      if (mouse.buttonType == QEvent::MouseButtonPress) {
        last_press = {mouse.timestamp, mouse.globalPos.toPoint()};
      }
    }
    return QWindowSystemEventHandler::sendEvent(event);
  }
};

void WatchPresses() {
  static PressWatch watch;
  QWindowSystemInterfacePrivate::installWindowSystemEventHandler(&watch);
}
Q_COREAPP_STARTUP_FUNCTION(WatchPresses)

}  // namespace

// Qt 6.4 hands a synchronous event past the watch, as a test sends it, but keeps what it was.
MousePress MousePress::Last() {
  const QPointF pointer = QCursor::pos();
  const QMouseEvent now(QEvent::MouseMove, pointer, pointer, Qt::NoButton, Qt::NoButton, {});
  const QEventPoint& kept = now.points().front();
  if (kept.pressTimestamp() <= last_press.made_at) return last_press;
  return {kept.pressTimestamp(), kept.globalPressPosition().toPoint()};
}

}  // namespace vexa
