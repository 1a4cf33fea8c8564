// The kinds that mark a series of bars with upright lines, while their first bar is in view.
#pragma once

#include "drawing/model/line_shape.h"

namespace vexa {

void DrawCycleLines(const LineShape& shape, LineFigure& figure);
void DrawFibonacciTimeLines(const LineShape& shape, LineFigure& figure);
void DrawFibonacciExtension(const LineShape& shape, LineFigure& figure);

}  // namespace vexa
