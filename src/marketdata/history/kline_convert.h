// Bars of one period from bars of a shorter one, and today's minute bars from its trend.
#pragma once

#include <span>
#include <vector>

#include "marketdata/history/files/history_records.h"
#include "marketdata/history/kline_bar.h"
#include "marketdata/history/loaded_stock.h"
#include "marketdata/history/periods.h"

namespace vexa {

// Whether both dates fall into one bar of a week, a month or a quarter. False for other cycles.
bool SameCalendarPeriod(ChartCycle cycle, PackedDateTime a, PackedDateTime b);

// Appends the cycle's bars, from those of the file that serves it. Returns whether the last group
// is complete, which only one of several days may not be.
bool ConvertKLinePeriod(BarCycle cycle, std::span<const KLineBar> source, const TMarketData& market,
                        std::vector<KLineBar>& out);
// The same for a cycle of minutes, from one-minute bars. Returns how many the last bar took.
size_t ConvertMinuteBars(BarCycle cycle, std::span<const KLineBar> minutes,
                         const TMarketData& market, std::vector<KLineBar>& out);

// How many of today's trading minutes have begun.
size_t MinutesSoFar(const LoadedStock& stock);
// Replaces `out` with the bars of today's minutes from `first` up to `end`. Those before the day's
// first trade have no prices.
void BuildMinuteBarsFromTrend(const LoadedStock& stock, std::span<const TrendRecord> trend,
                              size_t first, size_t end, std::vector<KLineBar>& out);

// A time that is no calendar time stays as it is.
PackedDateTime MinuteAfter(PackedDateTime time);
PackedDateTime MinuteBefore(PackedDateTime time);

}  // namespace vexa
