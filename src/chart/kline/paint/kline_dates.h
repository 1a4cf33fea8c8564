// What a K-line chart marks along its time axis.
#pragma once

#include "chart/kline/model/kline_model.h"

namespace vexa {

struct DateLabel {
  QString text;
  int left = 0;
};

// One where a day, or in a chart of days a month, begins, for as many as have room.
std::vector<DateLabel> DateLabelsOf(const KLineModel& model, const Font& font);

// In a chart of minutes, the first position of the latest trading day. Nothing unless it shows,
// with an earlier one before it.
std::optional<int> FirstPositionOfToday(const KLineModel& model);

}  // namespace vexa
