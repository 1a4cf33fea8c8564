// The kinds that keep their size: a text, and the six small arrows.
#pragma once

#include "drawing/model/line_shape.h"

namespace vexa {

void DrawLineText(const LineShape& shape, LineFigure& figure);
bool HitsLineText(const LineShape& shape, QPoint point);

// In the colour of a rising or a falling candle, and only while it fits into the pane.
void DrawArrowMark(const LineShape& shape, LineFigure& figure);
bool HitsArrowMark(const LineShape& shape, QPoint point);

}  // namespace vexa
