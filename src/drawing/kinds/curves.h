// The curved kinds. Their cost is bounded by the pane, however far away the anchors are.
#pragma once

#include "drawing/model/line_shape.h"

namespace vexa {

// The first anchor is a zero crossing, and the second the crest next to it.
void DrawSine(const LineShape& shape, LineFigure& figure);
// From the first anchor through the second, which is its apex.
void DrawHalfEllipse(const LineShape& shape, LineFigure& figure);

// Half circles around the first anchor, on the side of the second.
void DrawArcs(const LineShape& shape, LineFigure& figure);
bool HitTestArcs(const LineShape& shape, QPoint point);

// In the box that the anchors span.
void DrawEllipse(const LineShape& shape, LineFigure& figure);
bool HitTestEllipse(const LineShape& shape, QPoint point);

}  // namespace vexa
