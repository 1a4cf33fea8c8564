// Plays the user's hands and eyes. Input goes through the window system's door, so it moves the
// focus, enters and leaves widgets, and passes event filters as real input does.
#pragma once

#include <optional>

#include <QPoint>
#include <QString>

#include "platform/os/color.h"

class QWidget;

namespace vexa {

// Shows a window in the application's style, and waits until it has the keyboard.
void ShowActive(QWidget& window);

// Points are the widget's own; without one, its middle is meant.
using Spot = std::optional<QPoint>;
void MoveMouse(QWidget& widget, Spot at = {});
void PressMouse(QWidget& widget, Spot at = {}, Qt::MouseButton button = Qt::LeftButton);
void ReleaseMouse(QWidget& widget, Spot at = {}, Qt::MouseButton button = Qt::LeftButton);
void Click(QWidget& widget, Spot at = {}, Qt::MouseButton button = Qt::LeftButton);
void DoubleClick(QWidget& widget, Spot at = {});
// The second half of a double click, for a test that has something happen between the two.
void PressAgain(QWidget& widget, Spot at = {});
// 120 is one notch away from the user.
void TurnWheel(QWidget& widget, int delta);
// By way of its window. The main frame may make a page's turn of it.
void TurnWheelOver(QWidget& widget, int delta);

// These go to whatever has the focus. Text beyond ASCII is committed as by an input method.
void PressKey(Qt::Key key, Qt::KeyboardModifiers modifiers = Qt::NoModifier);
void TypeText(const QString& text);

// What the widget's window shows at a point of the widget.
Color ColorAt(QWidget& widget, int x, int y);

}  // namespace vexa
