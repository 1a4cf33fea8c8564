// The level sets: rows across the pane that divide the distance between two anchors.
#pragma once

#include "drawing/model/line_shape.h"

namespace vexa {

// These derive the left and the right end of each level.
void ComputeRatioLevels(LineShape& shape);
// The eighths from 0 to 8, then the two thirds.
void ComputeCompoundLevels(LineShape& shape);

void DrawGoldLevels(const LineShape& shape, LineFigure& figure);
void DrawPercentLevels(const LineShape& shape, LineFigure& figure);
void DrawCompoundLevels(const LineShape& shape, LineFigure& figure);

}  // namespace vexa
