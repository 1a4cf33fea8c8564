// The least-squares line over the closes between two anchors, and its parallels through the highest
// high and the lowest low.
#pragma once

#include "drawing/model/line_shape.h"

namespace vexa {

// Derives the ends of the upper, the lower and the middle line, and moves the anchors onto the
// last.
void ComputeRegressionBand(LineShape& shape);
// The same, then where the upper, the middle and the lower line leave the pane.
void ComputeRegressionChannel(LineShape& shape);

void DrawRegressionBand(const LineShape& shape, LineFigure& figure);
void DrawRegressionChannel(const LineShape& shape, LineFigure& figure);

}  // namespace vexa
