// What the user did with a scroll bar.
#pragma once

class QAbstractSlider;

namespace vexa {

enum class ScrollCode {
  kLineUp,
  kLineDown,
  kPageUp,
  kPageDown,
  kPosition,  // The thumb was let go, or the wheel turned.
  kTrack,     // The thumb is being dragged.
  kTop,
  kBottom,
  kEndScroll,
};

// `action` is what the bar's actionTriggered carries.
ScrollCode ScrollCodeOf(const QAbstractSlider& bar, int action);

}  // namespace vexa
