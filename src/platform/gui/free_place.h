// Where a window can come up without taking a click that was aimed at something else.
#pragma once

#include <QPoint>

class QWidget;

namespace vexa {

// The nearest place that is clear of the pointer and of what is to be kept clear, or else the one
// that covers least. What comes unasked also leaves small windows alone.
QPoint FreePlaceNear(QPoint wanted, const QWidget& window);

// For the part of a window where a click trades: clear of what comes unasked.
void KeepClearOfUnasked(QWidget& area);
bool IsKeptClearOfUnasked(const QWidget& widget);

// For where the next click may already be aimed when the question about an order comes.
void KeepClearOfQuestions(QWidget& area);

}  // namespace vexa
