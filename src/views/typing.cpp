#include "views/typing.h"

#include <QApplication>

#include "ui/window/keyboard.h"

namespace vexa {

bool TypesBeside(const QWidget& view) {
  return KeyboardIsInUse() && !view.isAncestorOf(QApplication::focusWidget());
}

bool WheelSelects(const QWidget& list) {
  return QApplication::activeWindow() && !TypesBeside(list);
}

}  // namespace vexa
