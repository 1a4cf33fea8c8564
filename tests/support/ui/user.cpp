/*
 * Turns a test's wishes into Qt input events. Mouse buttons and moves are aimed at the native
 * window, with the widget's point mapped into it, while PressAgain and TurnWheel send their events
 * straight to the widget. Keys and text go to whatever has the focus, so a window must be active
 * first, which ShowActive sees to. Click and PressAgain both depend on QTest's running mouse
 * timestamp, by which Qt tells a double click from two single ones.
 */
#include "support/ui/user.h"

#include <QApplication>
#include <QTest>
#include <QWidget>

#include "platform/gui/paint/image.h"
#include "platform/os/clock.h"
#include "support/gui/input.h"
#include "ui/style/xp_style.h"

namespace vexa {
namespace {

// The handle is null until the window has been created natively, so the widget's window must have
// been shown before.
QWindow* HandleOf(const QWidget& widget) { return widget.window()->windowHandle(); }

QPoint InWindow(const QWidget& widget, Spot at) {
  // Without a point, a widget of 100 by 20 is hit at (49, 9), its middle in whole pixels, before
  // the mapping.
  return widget.mapTo(widget.window(), at.value_or(widget.rect().center()));
}

}  // namespace

void ShowActive(QWidget& window) {
  InstallXPStyle();
  ShowAndActivate(window);
}

void MoveMouse(QWidget& widget, Spot at) {
  QTest::mouseMove(HandleOf(widget), InWindow(widget, at));
}

void PressMouse(QWidget& widget, Spot at, Qt::MouseButton button) {
  MoveMouse(widget, at);
  QTest::mousePress(HandleOf(widget), button, {}, InWindow(widget, at));
}

void ReleaseMouse(QWidget& widget, Spot at, Qt::MouseButton button) {
  QTest::mouseRelease(HandleOf(widget), button, {}, InWindow(widget, at));
}

void Click(QWidget& widget, Spot at, Qt::MouseButton button) {
  MoveMouse(widget, at);
  const uint32_t pressed_at = TickCount();
  QTest::mouseClick(HandleOf(widget), button, {}, InWindow(widget, at));
  // Also on a busy machine the next input comes after the answer that this click has waited for.
  const int waited = static_cast<int>(TickCount() - pressed_at);
  // QTest itself moves its timestamp on by one double-click interval after a release, so only the
  // excess is added. With an interval of 500, a click that took 1700 adds 1200, and one that took
  // 300 adds nothing.
  QTest::lastMouseTimestamp += std::max(waited - QTest::mouseDoubleClickInterval, 0);
}

void DoubleClick(QWidget& widget, Spot at) {
  MoveMouse(widget, at);
  QTest::mouseDClick(HandleOf(widget), Qt::LeftButton, {}, InWindow(widget, at));
}

void PressAgain(QWidget& widget, Spot at) {
  const QPointF spot = at.value_or(widget.rect().center());
  for (const QEvent::Type type : {QEvent::MouseButtonDblClick, QEvent::MouseButtonRelease}) {
    const bool held = type == QEvent::MouseButtonDblClick;
    QMouseEvent press(type, spot, widget.mapToGlobal(spot), Qt::LeftButton,
                      held ? Qt::LeftButton : Qt::NoButton, {});
    // Takes back the interval that QTest added after the last release, so that this press lies
    // close behind it in time.
    press.setTimestamp(QTest::lastMouseTimestamp - QTest::mouseDoubleClickInterval);
    QApplication::sendEvent(&widget, &press);
  }
}

void TurnWheel(QWidget& widget, int delta) {
  const QPointF middle = widget.rect().center();
  QWheelEvent turn(middle, widget.mapToGlobal(middle), {}, {0, delta}, Qt::NoButton, {},
                   Qt::NoScrollPhase, false);
  QApplication::sendEvent(&widget, &turn);
}

void TurnWheelOver(QWidget& widget, int delta) {
  QWidget& window = *widget.window();
  const QPointF at = widget.mapTo(&window, widget.rect().center());
  QWheelEvent turn(at, window.mapToGlobal(at), {}, {0, delta}, Qt::NoButton, {}, Qt::NoScrollPhase,
                   false);
  // The event goes to the window with a position in the window's coordinates, so Qt finds the
  // widget under it and event filters on the way see it.
  QApplication::sendEvent(window.windowHandle(), &turn);
}

void PressKey(Qt::Key key, Qt::KeyboardModifiers modifiers) {
  QTest::keyClick(QApplication::focusWindow(), key, modifiers);
}

void TypeText(const QString& text) {
  // One character beyond ASCII makes the whole text a single commit: "a合" is not split into a key
  // and a commit. Empty text passes this test and sends nothing.
  if (std::ranges::all_of(text, [](QChar c) { return c.unicode() < 0x80; })) {
    for (const QChar c : text) QTest::keyClick(QApplication::focusWindow(), c.toLatin1());
    return;
  }
  QInputMethodEvent commit;
  commit.setCommitString(text);
  QApplication::sendEvent(QApplication::focusObject(), &commit);
}

Color ColorAt(QWidget& widget, int x, int y) {
  // The whole window is grabbed, not the widget, so that a parent showing through or a child on
  // top counts. The grab is one pixel large, hence the read at its origin.
  const QRect pixel(InWindow(widget, QPoint(x, y)), QSize(1, 1));
  return PixelAt(widget.window()->grab(pixel).toImage(), {});
}

}  // namespace vexa
