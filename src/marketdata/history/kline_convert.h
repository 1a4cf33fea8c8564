// Bars of one period from bars of a shorter one, and today's minute bars from its trend.
#pragma once

#include <span>
#include <vector>

#include "marketdata/history/files/history_records.h"
#include "marketdata/history/kline_bar.h"
#include "marketdata/history/loaded_stock.h"
#include "marketdata/history/periods.h"

namespace vexa {

// Whether both dates fall into one bar of a week, a month, a quarter or several days. False for
// other cycles. Several days are counted in weekdays, so a bar over a holiday has fewer.
bool SameCalendarPeriod(BarCycle cycle, PackedDateTime a, PackedDateTime b);

// A bar's last minute, with night hours counted on from their evening. Its end may be the close
// itself, which lies outside the day.
DateTimeFields LastMinuteOf(PackedDateTime end, const TMarketData& market, int friday_end);

// Whether it ended before that trading day, or before the one that has opened last.
bool IsBefore(const DateTimeFields& day, const KLineBar& bar, bool day_based,
              const TMarketData& market);
bool IsBeforeToday(const KLineBar& bar, bool day_based, const TMarketData& market);

// Whether nothing traded in it.
bool IsIdle(const KLineBar& bar);

// Appends the cycle's bars, from those of the file that serves it. A bar's place in its trading day
// says which it joins, whatever else is loaded.
void ConvertKLinePeriod(BarCycle cycle, std::span<const KLineBar> source, const LoadedStock& stock,
                        std::vector<KLineBar>& out);
// Whether a bar of the cycle, or of the file that serves it, can begin with this one of the file.
bool BeginsGroup(BarCycle cycle, PackedDateTime time, const LoadedStock& stock);
// The cycle's bars from today's minutes, of which the first has that index in the day.
void ConvertMinuteBars(BarCycle cycle, std::span<const KLineBar> minutes, size_t first,
                       std::vector<KLineBar>& out);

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
