// The mouse's last press on any window of the program, also on one that a question blocks.
#pragma once

#include <QPoint>

namespace vexa {

struct MousePress {
  static MousePress Last();

  quint64 made_at = 0;
  QPoint place;
  Qt::MouseButton button = Qt::NoButton;  // None once the pointer has left the place.
};

}  // namespace vexa
