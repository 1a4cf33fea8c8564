// The fans: rays to the right from the first anchor. One drawn leftwards has none.
#pragma once

#include "drawing/model/line_shape.h"

namespace vexa {

// These derive the first anchor and the far end for each ray.
void ComputeGannFan(LineShape& shape);
void ComputeSpeedResistance(LineShape& shape);

void DrawGannFan(const LineShape& shape, LineFigure& figure);
void DrawSpeedResistance(const LineShape& shape, LineFigure& figure);

}  // namespace vexa
