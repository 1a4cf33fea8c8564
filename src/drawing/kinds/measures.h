// The kinds that measure a move between two anchors and write their figures beside it.
#pragma once

#include "drawing/model/line_shape.h"

namespace vexa {

// Whether the prices of the first two anchors differ in a decimal that is shown.
bool SpansPrices(const LineShape& shape);

// Derives the anchors, the far end of the ruler, and the ends of its nine ticks.
void ComputeWaveRuler(LineShape& shape);
void DrawWaveRuler(const LineShape& shape, LineFigure& figure);

// Derives the ends of the upper and the lower anchor's row, and of the two targets' rows.
void ComputeMeasureTarget(LineShape& shape);
void DrawMeasureTarget(const LineShape& shape, LineFigure& figure);

// Derives the segment from left to right.
void ComputeDistanceMeasure(LineShape& shape);
void DrawDistanceMeasure(const LineShape& shape, LineFigure& figure);

}  // namespace vexa
