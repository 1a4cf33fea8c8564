// The point-and-figure chart. It ignores time: the columns of the shown bars share the plot.
#pragma once

#include "indicator/paint/line_painters.h"

namespace vexa {

std::optional<ScaleRange> RangeOfPointAndFigure(const LineScene& scene);
void DrawPointAndFigure(const LineScene& scene, FigureSink& sink);

// Each column's newest shown point, with the middle of the column.
std::vector<ShownPoint> FigureColumnsOf(const LineScene& scene);

}  // namespace vexa
