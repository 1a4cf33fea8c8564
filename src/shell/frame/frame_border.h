// The main frame's own border: three lines in the skin's colours, by which it is resized. A frame
// that fills the screen has none.
#pragma once

#include <QObject>
#include <QSize>

#include "ui/window/window_drag.h"

class QMouseEvent;

namespace vexa {

// The size of the first normal window, and the smallest one until the user has restored it.
inline constexpr QSize kFirstNormalFrame{640, 460};
inline constexpr QSize kSmallestFrame{250, 275};

class FrameBorder : public QObject {
 public:
  explicit FrameBorder(QWidget& frame);

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  bool FillsScreen() const;
  void FollowWindowState();
  void Paint();
  HitZone ZoneAt(QPoint point) const;
  void ShowCursorFor(QPoint point);
  void BeginDrag(const QMouseEvent& press);

  QWidget& frame_;
  WindowDrag drag_;
};

}  // namespace vexa
