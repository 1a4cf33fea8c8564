// The pictures on the tool box's buttons. They are drawn rather than stored, so that they are sharp
// on any screen.
#pragma once

#include "drawing/control/line_tools.h"
#include "platform/gui/paint/canvas.h"

namespace vexa {

// Each in the middle of `rect`, for a light ground.
void PaintToolGlyph(Canvas& canvas, const Rect& rect, LineTool tool);
void PaintFoldGlyph(Canvas& canvas, const Rect& rect, bool folded);
// For a dark ground.
void PaintCloseGlyph(Canvas& canvas, const Rect& rect);

}  // namespace vexa
