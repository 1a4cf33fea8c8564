// The pointer's shape over drawn lines.
#pragma once

#include <QCursor>

namespace vexa {

enum class LineCursor {
  kNone,
  // A tool is about to place an anchor.
  kCross,
  // Over a line's body, and while the line is moved.
  kHand,
  kHolding,
  kAnchor,
  // Over a line that the tool in use would delete, or hide.
  kRubber,
  kHide,
};

QCursor ToQCursor(LineCursor cursor, qreal pixel_ratio);

}  // namespace vexa
