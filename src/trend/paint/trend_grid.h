// The intraday chart's frame, its grid, and the labels of its axes.
#pragma once

#include <vector>

#include "platform/gui/paint/canvas.h"
#include "trend/paint/trend_scene.h"

namespace vexa {

struct TimeLabel {
  Rect rect;
  const TimeMark* mark = nullptr;
};

// As many as fit without touching, the weightiest first.
std::vector<TimeLabel> PlaceTimeLabels(const TrendScene& scene);

void PaintTrendGrid(Canvas& canvas, const TrendScene& scene);

}  // namespace vexa
