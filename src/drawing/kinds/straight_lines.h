// The kinds that are made of a few straight lines through their anchors.
#pragma once

#include "drawing/model/line_shape.h"

namespace vexa {

// These derive pairs of points, the ends of one line each.
void ExtendToEdges(LineShape& shape);
void ClipSegmentToChart(LineShape& shape);
void ComputeRay(LineShape& shape);
// The line through the first two anchors, then its parallel through the third.
void ComputeParallel(LineShape& shape);
// The same, and the parallel as far away on the other side.
void ComputeChannel(LineShape& shape);
void DrawPointPairs(const LineShape& shape, LineFigure& figure);

void DrawArrowSegment(const LineShape& shape, LineFigure& figure);
void DrawTriangle(const LineShape& shape, LineFigure& figure);

// The corners in turn, from the first anchor along its row.
void ComputeBox(LineShape& shape);
void DrawRectangle(const LineShape& shape, LineFigure& figure);

void DrawHorizontal(const LineShape& shape, LineFigure& figure);
void DrawVertical(const LineShape& shape, LineFigure& figure);
void DrawUp45(const LineShape& shape, LineFigure& figure);
void DrawDown45(const LineShape& shape, LineFigure& figure);
bool HitsHorizontal(const LineShape& shape, QPoint point);
bool HitsVertical(const LineShape& shape, QPoint point);

// The ends of a segment, moved along it into the rectangle; none if it passes by.
std::vector<QPoint> ClipToChart(QPoint from, QPoint to, const Rect& rect);

}  // namespace vexa
