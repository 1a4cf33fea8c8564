// The user's hands, where QTest has no word for what they do.
#pragma once

#include <QPoint>

class QWidget;

namespace vexa {

// Returns once the window is on screen, painted, and has the keyboard.
void ShowAndActivate(QWidget& window);

// Points are the widget's, where it lay when the call began.
void HoverMouse(QWidget& widget, QPoint point);
void DragMouse(QWidget& widget, QPoint from, QPoint to);

}  // namespace vexa
