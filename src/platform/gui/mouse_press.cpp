#include "platform/gui/mouse_press.h"

#include <private/qguiapplication_p.h>

#include <QCoreApplication>
#include <QCursor>
#include <QMouseEvent>
#include <qpa/qwindowsysteminterface_p.h>

namespace vexa {
namespace {

// Qt drops a press on a blocked window before any event filter, and since 6.8 it also forgets its
// time and place. It would then take the rest of a double click there for a press of its own.
class PressKeeper : public QWindowSystemEventHandler {
  using Interface = QWindowSystemInterfacePrivate;

  bool sendEvent(Interface::WindowSystemEvent* event) override {
    const bool is_sent = QWindowSystemEventHandler::sendEvent(event);
    if (event->type == Interface::Mouse && QGuiApplication::modalWindow()) {
      Keep(static_cast<const Interface::MouseEvent&>(*event));
    }
    return is_sent;
  }

  // Qt notes the time and place of an event as it is made.
  static void Keep(const Interface::MouseEvent& mouse) {
    const bool is_press = mouse.buttonType == QEvent::MouseButtonPress;
    if (!is_press || MousePress::Last().made_at >= mouse.timestamp) return;
    QMouseEvent press(mouse.buttonType, mouse.localPos, mouse.globalPos, mouse.button,
                      mouse.buttons, mouse.modifiers);
    press.setTimestamp(mouse.timestamp);
  }
};

void KeepPresses() {
  static PressKeeper keeper;
  QWindowSystemInterfacePrivate::installWindowSystemEventHandler(&keeper);
}
Q_COREAPP_STARTUP_FUNCTION(KeepPresses)

}  // namespace

MousePress MousePress::Last() {
  const QPointF pointer = QCursor::pos();
  const QMouseEvent now(QEvent::MouseMove, pointer, pointer, Qt::NoButton, Qt::NoButton, {});
  const QEventPoint& kept = now.points().front();
  return {kept.pressTimestamp(), kept.globalPressPosition().toPoint(),
          QGuiApplicationPrivate::mousePressButton};
}

}  // namespace vexa
