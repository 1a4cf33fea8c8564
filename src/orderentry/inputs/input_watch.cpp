#include "orderentry/inputs/input_watch.h"

#include <QApplication>
#include <QInputEvent>
#include <QPointer>

#include "platform/os/last_press.h"

namespace vexa {

InputWatch& InputWatch::Get() {
  static QPointer<InputWatch> watch;
  if (!watch) {
    watch = new InputWatch(qApp);
    qApp->installEventFilter(watch);
  }
  return *watch;
}

// At the window, from where it goes on to a widget.
bool InputWatch::eventFilter(QObject* watched, QEvent* event) {
  const bool is_input = event->type() == QEvent::MouseButtonPress ||
                        event->type() == QEvent::MouseButtonDblClick ||
                        event->type() == QEvent::KeyPress;
  if (!is_input || !watched->isWindowType()) return false;
  NotePress();
  Q_EMIT InputComes(*static_cast<QInputEvent*>(event));
  return false;
}

}  // namespace vexa
