/*
 * Schedules a repaint of a widget and its descendants at any depth.
 */
#include "ui/window/repaint.h"

#include <QWidget>

namespace vexa {

void UpdateWithChildren(QWidget& widget) {
  widget.update();
  for (QWidget* child : widget.findChildren<QWidget*>()) child->update();
}

}  // namespace vexa
