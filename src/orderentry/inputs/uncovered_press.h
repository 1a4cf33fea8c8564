// What trades or cancels without a question leaves out a press that may still be meant for what has
// just lain over it.
#pragma once

class QAbstractButton;
class QMouseEvent;
class QWidget;

namespace vexa {

// If so, it tells the user.
bool IsHeldBackAsUncovered(QWidget& place, const QMouseEvent& press);

// Each such press of that button.
void HoldBackUncovered(QAbstractButton& button);

}  // namespace vexa
