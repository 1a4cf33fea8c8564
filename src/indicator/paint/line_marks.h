// What is written and marked on top of an indicator's lines.
#pragma once

#include "indicator/indicator.h"
#include "indicator/paint/line_painters.h"

namespace vexa {

// An arrow and the price at the highest and the lowest of the shown candles.
void MarkExtremes(Canvas& canvas, const LineScene& scene);
// The small squares of a selected indicator.
void MarkSelection(FigureSink& sink, const LineScene& scene);
void DrawReferenceLine(PlotCanvas& canvas, const IndicatorPlot& plot, const IndexRefLine& line);

}  // namespace vexa
