// The pointers of a drag on the price ladder.
#pragma once

#include <QCursor>

#include "orderentry/ladder/ladder_gestures.h"

namespace vexa {

QCursor DrawLadderCursor(LadderCursor cursor, qreal pixel_ratio);

}  // namespace vexa
