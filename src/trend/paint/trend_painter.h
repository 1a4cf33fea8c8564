// Paints all of the intraday chart that does not follow the cross-hair.
#pragma once

#include "platform/gui/paint/canvas.h"
#include "trend/paint/trend_scene.h"

namespace vexa {

// On a canvas that is filled with the background.
void PaintTrend(Canvas& canvas, const TrendScene& scene);

}  // namespace vexa
