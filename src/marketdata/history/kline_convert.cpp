#include "marketdata/history/kline_convert.h"

#include <algorithm>

#include "marketdata/market/trading_day.h"

namespace vexa {
namespace {

bool HasNoPrices(const KLineBar& bar) {
  return bar.open == 0 && bar.high == 0 && bar.low == 0 && bar.close == 0;
}

void ExtendPrices(KLineBar& group, const KLineBar& bar) {
  if (HasNoPrices(group)) {
    group.open = bar.open;
    group.low = bar.low;
  }
  group.close = bar.close;
  if (bar.high > group.high) group.high = bar.high;
  if (bar.low < group.low) group.low = bar.low;
}

// The side volumes stay those of the group's first bar.
void Extend(KLineBar& group, const KLineBar& bar) {
  if (!HasNoPrices(bar)) ExtendPrices(group, bar);
  group.time = bar.time;
  group.volume += bar.volume;
  group.open_interest = bar.open_interest;
  group.amount += bar.amount;
  group.settlement = bar.settlement;
}

// A group ends after `size` bars, or where `key_of` a bar's time changes. Returns the last's size.
template <typename KeyOf>
uint32_t AppendGroups(std::span<const KLineBar> source, uint32_t size, KeyOf key_of,
                      std::vector<KLineBar>& out) {
  uint32_t filled = 0;
  PackedDateTime group_key;
  for (const KLineBar& bar : source) {
    const PackedDateTime key = key_of(bar.time);
    if (filled > 0 && filled < size && key == group_key) {
      Extend(out.back(), bar);
      ++filled;
    } else {
      out.push_back(bar);
      filled = 1;
      group_key = key;
    }
  }
  return filled;
}

uint32_t GroupMinutes(std::span<const KLineBar> source, uint32_t size, const TMarketData& market,
                      std::vector<KLineBar>& out) {
  if (size <= 1) {
    out.insert(out.end(), source.begin(), source.end());
    return 1;
  }
  const int friday_end = GetFridayExMinute(market);
  // By the bar's last minute: its end may be the close itself, which lies outside the day.
  const auto trading_day_of = [&](PackedDateTime end) {
    const DateTimeFields day =
        ToNightTime(DateTimeFields::FromPacked(MinuteBefore(end)), friday_end,
                    market.HasNightSession(), market.info().close);
    return PackedDateTime(day.year, day.month, day.day);
  };
  return AppendGroups(source, size, trading_day_of, out);
}

void GroupByCalendar(ChartCycle cycle, std::span<const KLineBar> days, std::vector<KLineBar>& out) {
  const size_t first = out.size();
  for (const KLineBar& day : days) {
    if (out.size() > first && SameCalendarPeriod(cycle, out.back().time, day.time)) {
      Extend(out.back(), day);
    } else {
      out.push_back(day);
    }
  }
}

KLineBar BarOf(const TrendRecord& minute) {
  return {.close = minute.price,
          .open = FirstGiven({minute.open, minute.price}),
          .high = FirstGiven({minute.high, minute.price}),
          .low = FirstGiven({minute.low, minute.price}),
          .open_interest = minute.open_interest};
}

KLineBar FirstBarOf(std::span<const TrendRecord> trend, int32_t open_of_day) {
  KLineBar bar = BarOf(trend[0]);
  bar.open = trend[0].open;
  if (trend.size() == 1) return bar;
  const bool filled_in = trend[0].volume == 0 && trend[1].volume > 0 && bar.open != open_of_day;
  if (bar.open == 0 || filled_in) return BarOf(trend[1]);
  Extend(bar, BarOf(trend[1]));
  return bar;
}

KLineBar FlatBarAfter(const TrendRecord& last) {
  return BarOf({.price = last.price, .open_interest = last.open_interest});
}

double GainOf(double total, double total_before) {
  return total >= total_before ? total - total_before : total;
}

PackedDateTime EndOfMinute(const LoadedStock& stock, size_t index, int friday_end) {
  const int minute = stock.type().IndexToMinute(static_cast<uint16_t>(index));
  DateTimeFields start = stock.market.trading_day();
  start.hour = minute / kMinutesPerHour;
  start.minute = minute % kMinutesPerHour;
  return MinuteAfter(NormalizeNightTime(start, friday_end).ToPacked());
}

bool IsCalendarTime(PackedDateTime time) {
  return time.month() >= 1 && time.month() <= kMonthsPerYear && time.day() != 0 &&
         time.hour() < kHoursPerDay && time.minute() < kMinutesPerHour;
}

}  // namespace

bool SameCalendarPeriod(ChartCycle cycle, PackedDateTime a, PackedDateTime b) {
  if (cycle == ChartCycle::kWeek) return SamePackedWeek(a, b);
  if (cycle == ChartCycle::kMonth) return SamePackedMonth(a, b);
  return cycle == ChartCycle::kQuarter && SamePackedQuarter(a, b);
}

bool ConvertKLinePeriod(BarCycle cycle, std::span<const KLineBar> source, const TMarketData& market,
                        std::vector<KLineBar>& out) {
  if (cycle.cycle == ChartCycle::kAnyDays) {
    const auto any_day = [](PackedDateTime) { return PackedDateTime(); };
    return source.empty() ||
           AppendGroups(source, cycle.multiplier, any_day, out) >= cycle.multiplier;
  }
  if (cycle.IsDayBased()) {
    GroupByCalendar(cycle.cycle, source, out);
  } else {
    GroupMinutes(source, cycle.Minutes() / CycleOf(FileTypeOf(cycle)).Minutes(), market, out);
  }
  return true;
}

size_t ConvertMinuteBars(BarCycle cycle, std::span<const KLineBar> minutes,
                         const TMarketData& market, std::vector<KLineBar>& out) {
  return GroupMinutes(minutes, cycle.Minutes(), market, out);
}

size_t MinutesSoFar(const LoadedStock& stock) {
  const StockTypeInfo& type = stock.type();
  const bool unfinished = stock.market.IsRunningOrDormant() && !AwaitsNextDay(stock.market);
  return unfinished ? type.elapsed_minutes + 1 : type.total_minutes;
}

void BuildMinuteBarsFromTrend(const LoadedStock& stock, std::span<const TrendRecord> trend,
                              size_t first, size_t end, std::vector<KLineBar>& out) {
  out.clear();
  if (trend.empty()) return;
  const int friday_end = GetFridayExMinute(stock.market);
  TrendRecord before = first == 0 ? TrendRecord() : trend[std::min(first, trend.size() - 1)];
  for (size_t index = first; index < end; ++index) {
    // The auction has no bar of its own, so minutes are one ahead of bars.
    const bool traded = index + 1 < trend.size();
    const TrendRecord& minute = traded ? trend[index + 1] : trend.back();
    KLineBar bar = index == 0 ? FirstBarOf(trend, stock.quote.open)
                   : traded   ? BarOf(minute)
                              : FlatBarAfter(minute);
    if (minute.volume == 0 && trend.back().volume > 0 && bar.high == bar.low) {
      bar = {.open_interest = minute.open_interest};
    }
    bar.time = EndOfMinute(stock, index, friday_end);
    bar.volume = GainOf(minute.volume, before.volume);
    bar.amount = static_cast<float>(GainOf(minute.amount, before.amount));
    out.push_back(bar);
    before = minute;
  }
}

PackedDateTime MinuteAfter(PackedDateTime time) {
  if (!IsCalendarTime(time)) return time;
  const int minute = time.MinuteOfDay() + 1;
  if (minute == kMinutesPerDay) return PackedDateNextDay(time).Date();
  return time.WithTime(minute / kMinutesPerHour, minute % kMinutesPerHour);
}

PackedDateTime MinuteBefore(PackedDateTime time) {
  if (!IsCalendarTime(time)) return time;
  DateTimeFields fields = DateTimeFields::FromPacked(time);
  fields.PrevMinute();
  return fields.ToPacked();
}

}  // namespace vexa
