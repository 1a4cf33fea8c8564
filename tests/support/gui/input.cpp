/*
 * Sends mouse events straight to a widget, and makes a window active before a test uses it.
 */
#include "support/gui/input.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QMouseEvent>
#include <QWidget>

#include "platform/gui/leftover_clicks.h"
#include "support/platform/waiting.h"

namespace vexa {
namespace {

void SendMouse(QWidget& widget, QEvent::Type type, QPoint global, Qt::MouseButtons held) {
  // A move is caused by no button. What is held down is told apart from that, and is empty on a
  // release.
  const Qt::MouseButton button = type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton;
  QMouseEvent event(type, widget.mapFromGlobal(global), global, button, held, Qt::NoModifier);
  QCoreApplication::sendEvent(&widget, &event);
}

}  // namespace

void ShowAndActivate(QWidget& window) {
  LeftoverClicks::WatchPresses();
  // What exec() has opened would be told again that it is shown.
  if (!window.isVisible()) window.show();
  window.activateWindow();
  // A failure here returns from this function alone, and the caller goes on.
  ASSERT_TRUE(WaitUntil([&] { return window.isActiveWindow(); }));
  DrainEvents();
}

void HoverMouse(QWidget& widget, QPoint point) {
  SendMouse(widget, QEvent::MouseMove, widget.mapToGlobal(point), Qt::NoButton);
}

void DragMouse(QWidget& widget, QPoint from, QPoint to) {
  // Mapped before the press, so that the goal stays put if the widget moves during the drag.
  const QPoint end = widget.mapToGlobal(to);
  SendMouse(widget, QEvent::MouseButtonPress, widget.mapToGlobal(from), Qt::LeftButton);
  SendMouse(widget, QEvent::MouseMove, end, Qt::LeftButton);
  SendMouse(widget, QEvent::MouseButtonRelease, end, Qt::NoButton);
}

}  // namespace vexa
