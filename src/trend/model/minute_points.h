// From a day's stored minutes, with their running totals and their gaps, to the points of a line.
#pragma once

#include <optional>
#include <span>

#include "core/settings/frame_options.h"
#include "marketdata/history/files/history_records.h"
#include "trend/model/trend_axis.h"
#include "trend/model/trend_plot.h"

namespace vexa {

struct IDS;

// Nothing takes the records' own averages.
using AverageRule = std::optional<AveragePriceMethod>;
AverageRule ChosenAverageRule();

// A day may hold more records than its axis has points.
std::span<const TrendRecord> WithinAxis(std::span<const TrendRecord> minutes,
                                        const TrendAxis& axis);

// Record n lies in slot n. The run begins with the first price; after it, what is missing is
// carried forward. An index, and a day without volume, has no average.
TrendRun MinuteRun(std::span<const TrendRecord> minutes, const IDS& name, AverageRule rule);

// A run of one of the axes that were joined. It stays level while only the others trade.
TrendRun OnJoinedAxis(const TrendRun& run, const TrendAxis& own, const TrendAxis& joined);

bool IsIndexInstrument(const IDS& name);
// What a file holds for a volume or an amount, or 0 if that is not a sensible figure.
double SoundQuantity(double stored);

}  // namespace vexa
