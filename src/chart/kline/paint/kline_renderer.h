// Paints what of a K-line chart stays as it is while the pointer moves.
#pragma once

#include "chart/kline/model/kline_model.h"
#include "chart/kline/paint/kline_title_line.h"

namespace vexa {

struct KLineLook {
  KLineTitleLine::PanelPlace panel = KLineTitleLine::PanelPlace::kHidden;
  bool day_separator = false;
  bool smoothing_allowed = true;
  // The bars that the statistics dialog sums up.
  std::optional<TimeRange> zone;
};

// On an image that has its background, with the scales of the model's last Rescale.
void RenderKLineChart(QImage& image, const KLineModel& model, const KLineLook& look);

}  // namespace vexa
