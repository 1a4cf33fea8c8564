// Turns of the mouse wheel, in whole notches.
#pragma once

#include <QWheelEvent>

namespace vexa {

// Positive is away from the user. A touchpad sends a notch in many small pieces: `rest` keeps what
// falls short of one until the next event.
inline int TakeNotches(const QWheelEvent& event, int& rest) {
  rest += event.angleDelta().y();
  const int notches = rest / QWheelEvent::DefaultDeltasPerStep;
  rest %= QWheelEvent::DefaultDeltasPerStep;
  return notches;
}

}  // namespace vexa
