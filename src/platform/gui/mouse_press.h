// The mouse's last press. Qt tells of it also where a question keeps it from a window, and after a
// tap, whose release has come before anybody could look for a button that is held.
#pragma once

#include <QCursor>
#include <QMouseEvent>

namespace vexa {

struct MousePress {
  static MousePress Last() {
    const QPointF pointer = QCursor::pos();
    const QMouseEvent now(QEvent::MouseMove, pointer, pointer, Qt::NoButton, Qt::NoButton, {});
    return {now.points().front().pressTimestamp(),
            now.points().front().globalPressPosition().toPoint()};
  }

  quint64 made_at = 0;
  QPoint place;
};

}  // namespace vexa
