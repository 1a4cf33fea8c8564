// What follows the pointer over a K-line chart. It is painted over the cached image.
#pragma once

#include <QRegion>

#include "chart/kline/model/kline_cursor.h"

namespace vexa {

// Around the axis of the selected sub-chart.
void DrawSelectedPaneFrame(Canvas& canvas, const KLineModel& model);

// The value at that height as its pane's axis would write it; empty on a legend.
QString CrossValueText(const KLineModel& model, int y);

// The labels of the point, the cross-hair with the data window, and what is being dragged.
void DrawKLineCursor(Canvas& canvas, const KLineModel& model, const KLineCursor& cursor);

// All that may look different when the pointer comes to that point or leaves it.
QRegion KLineCursorRegion(const KLineLayout& layout, QPoint at);

}  // namespace vexa
