// The point-and-figure chart. Each column stands where its bars are, so that it agrees with the
// dates and with whatever else is drawn in the pane.
#pragma once

#include "indicator/paint/line_painters.h"

namespace vexa {

// A column's newest shown point, with the middle of the column.
struct ColumnPoint : ShownPoint {
  int oldest_point;
  double width;
};

std::vector<ColumnPoint> FigureColumnsOf(const LineScene& scene);
std::optional<ScaleRange> RangeOfPointAndFigure(const LineScene& scene);
void DrawPointAndFigure(const LineScene& scene, FigureSink& sink);

}  // namespace vexa
