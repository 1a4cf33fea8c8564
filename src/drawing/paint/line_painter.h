// Paints drawn lines over a finished chart, within their panes.
#pragma once

#include "drawing/model/line_shape.h"
#include "platform/gui/paint/canvas.h"

namespace vexa {

// With `handles`, a square marks each anchor.
void PaintDrawnLine(Canvas& canvas, const LineShape& shape, bool handles);

// The ring around a high or low that an anchor would snap to.
void PaintSnapMark(Canvas& canvas, QPoint center);

}  // namespace vexa
