// The upright lines of the minute chart, and how it writes times.
#pragma once

#include <span>

#include "trend/model/trend_axis.h"
#include "trend/model/trend_plot.h"

namespace vexa {

// For days side by side, whose points are `pitch` pixels apart.
std::vector<TimeMark> MinuteMarks(std::span<const TrendAxis> days, double pitch);

// With the date if there are several days.
QString MinuteText(std::span<const TrendAxis> days, int slot);

}  // namespace vexa
