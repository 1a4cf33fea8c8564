// Finds a window's controls by their object names.
#pragma once

#include "ui/layout/make.h"

namespace vexa {

// Ends the test program when there is no such control.
template <typename Control>
Control& Find(const QWidget& window, const char* name) {
  auto* control = window.findChild<Control*>(name);
  if (!control) qFatal("%s has no control %s", qPrintable(window.objectName()), name);
  return *control;
}

inline void Press(const QWidget& window, const char* button) {
  Find<QAbstractButton>(window, button).click();
}

}  // namespace vexa
