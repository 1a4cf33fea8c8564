/*
 * Merges neighbouring bars of the same group into longer ones, and builds today's minute bars from
 * the trend's running totals. Minutes are grouped by their place in the trading day and longer
 * periods by the calendar, so groups do not shift with where the loaded bars begin. Both minute
 * paths end in AppendGroups, which joins neighbours alone and so needs its bars in time order.
 */
#include "marketdata/history/kline_convert.h"

#include <algorithm>
#include <chrono>
#include <optional>

#include "marketdata/market/trading_day.h"

namespace vexa {
namespace {

constexpr int kWeekdays = 5;
// Ends the search for a trading day when the date is nonsense and will not step back.
constexpr int kLongestHoliday = 31;

bool HasNoPrices(const KLineBar& bar) {
  return bar.open == 0 && bar.high == 0 && bar.low == 0 && bar.close == 0;
}

void ExtendPrices(KLineBar& group, const KLineBar& bar) {
  // A group that has no prices yet takes these whole. Its zeros would otherwise stay as the open
  // and the low.
  if (HasNoPrices(group)) {
    group.open = bar.open;
    group.high = bar.high;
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

// A minute without trades carries the price on. Not all servers send one, so it gives its group no
// price.
KLineBar WithoutCarriedPrice(KLineBar bar, int32_t price_before) {
  // After a price of 500, an idle bar at 500 is cleared, while one at 505 keeps its prices.
  if (IsIdle(bar) && bar.close == price_before) bar.open = bar.high = bar.low = bar.close = 0;
  return bar;
}

// A group is the bars of which `key_of` gives the same.
template <typename KeyOf>
void AppendGroups(std::span<const KLineBar> source, KeyOf key_of, std::vector<KLineBar>& out) {
  int32_t price = out.empty() ? 0 : out.back().close;
  std::optional<size_t> group_key;
  for (const KLineBar& bar : source) {
    const size_t key = key_of(bar);
    const KLineBar own = WithoutCarriedPrice(bar, price);
    // Compares with the key before and stores the new one in one step. The key starts empty, so
    // the first bar opens a group even when the output already holds bars.
    if (std::exchange(group_key, key) == key) {
      Extend(out.back(), own);
    } else {
      out.push_back(own);
    }
    if (!HasNoPrices(own)) price = own.close;
  }
}

void GroupMinutes(BarCycle cycle, std::span<const KLineBar> source, const LoadedStock& stock,
                  std::vector<KLineBar>& out) {
  const int friday_end = GetFridayExMinute(stock.market);
  const auto group_of = [&](const KLineBar& bar) {
    const DateTimeFields last = LastMinuteOf(bar.time, stock.market, friday_end);
    const size_t date = PackedDateTime(last.year, last.month, last.day).value();
    // In a 15-minute cycle, five-minute bars whose last minutes have the indexes 4, 9 and 14 all
    // give 0, and 19 gives 1. By its end, index 15, the third would fall into the next group. The
    // date keeps different days apart.
    return date + stock.type().MinuteToIndex(last.MinuteOfDay()) / cycle.Minutes();
  };
  AppendGroups(source, group_of, out);
}

void GroupDays(BarCycle cycle, std::span<const KLineBar> days, std::vector<KLineBar>& out) {
  const size_t first = out.size();
  for (const KLineBar& day : days) {
    // Bars that were in the output before the call are not joined.
    if (out.size() > first && SameCalendarPeriod(cycle, out.back().time, day.time)) {
      Extend(out.back(), day);
    } else {
      out.push_back(day);
    }
  }
}

// A weekend belongs to its Friday.
int WeekdaysSinceMonday(PackedDateTime date) {
  using namespace std::chrono;
  constexpr sys_days kAMonday = 1900y / January / 1;
  const sys_days day = year(date.year()) / date.month() / date.day();
  const int days = (day - kAMonday).count();
  // Day 4, a Friday, and days 5 and 6 all give 4; day 7, the next Monday, gives 5.
  return days / kDaysPerWeek * kWeekdays + std::min(days % kDaysPerWeek, kWeekdays - 1);
}

KLineBar BarOf(const TrendRecord& minute) {
  // Volume and amount are left out, because a trend record holds running totals and
  // BuildMinuteBarsFromTrend takes their differences.
  return {.close = minute.price,
          .open = FirstGiven({minute.open, minute.price}),
          .high = FirstGiven({minute.high, minute.price}),
          .low = FirstGiven({minute.low, minute.price}),
          .open_interest = minute.open_interest};
}

KLineBar FirstBarOf(std::span<const TrendRecord> trend, int32_t open_of_day) {
  KLineBar bar = BarOf(trend[0]);
  // BarOf has put the price in for a missing open. The raw value comes back so that a zero can be
  // noticed below.
  bar.open = trend[0].open;
  if (trend.size() == 1) return bar;
  // With no volume in the auction's record, trades in the next and an open other than the day's,
  // the auction's prices count as filled in, and the bar rests on the next record alone.
  const bool filled_in = trend[0].volume == 0 && trend[1].volume > 0 && bar.open != open_of_day;
  if (bar.open == 0 || filled_in) return BarOf(trend[1]);
  Extend(bar, BarOf(trend[1]));
  return bar;
}

KLineBar FlatBarAfter(const TrendRecord& last) {
  return BarOf({.price = last.price, .open_interest = last.open_interest});
}

double GainOf(double total, double total_before) {
  // A total of 120 after 100 gives 20. One of 30 after 100 counts as started afresh and gives 30
  // rather than -70.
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

bool SameCalendarPeriod(BarCycle cycle, PackedDateTime a, PackedDateTime b) {
  switch (cycle.cycle) {
    case ChartCycle::kWeek:
      return SamePackedWeek(a, b);
    case ChartCycle::kMonth:
      return SamePackedMonth(a, b);
    case ChartCycle::kQuarter:
      return SamePackedQuarter(a, b);
    case ChartCycle::kAnyDays: {
      const int length = static_cast<int>(std::max(cycle.multiplier, 1u));
      // With 3 days, weekdays 3, 4 and 5 make one bar: a Thursday, a Friday and the next Monday.
      // Counting from a fixed date keeps the blocks in place when more history is loaded.
      return WeekdaysSinceMonday(a) / length == WeekdaysSinceMonday(b) / length;
    }
    default:
      return false;
  }
}

DateTimeFields LastMinuteOf(PackedDateTime end, const TMarketData& market, int friday_end) {
  return ToNightTime(DateTimeFields::FromPacked(MinuteBefore(end)), friday_end,
                     market.HasNightSession(), market.info().close);
}

bool IsBefore(const DateTimeFields& day, const KLineBar& bar, bool day_based,
              const TMarketData& market) {
  if (day_based) return bar.time < market.ToTradingDate(day).ToPacked().Date();
  return LastMinuteOf(bar.time, market, GetFridayExMinute(market)).ToYmd() < day.ToYmd();
}

bool IsBeforeToday(const KLineBar& bar, bool day_based, const TMarketData& market) {
  return IsBefore(market.trading_day(), bar, day_based, market);
}

bool IsIdle(const KLineBar& bar) {
  // Without volume but with differing prices, a bar is not idle. One with neither volume nor
  // prices is.
  return bar.volume == 0 && bar.open == bar.close && bar.high == bar.close && bar.low == bar.close;
}

void ConvertKLinePeriod(BarCycle cycle, std::span<const KLineBar> source, const LoadedStock& stock,
                        std::vector<KLineBar>& out) {
  if (cycle.IsDayBased()) {
    GroupDays(cycle, source, out);
  } else if (cycle.Minutes() > CycleOf(FileTypeOf(cycle)).Minutes()) {
    GroupMinutes(cycle, source, stock, out);
  } else {
    out.insert(out.end(), source.begin(), source.end());
  }
}

bool BeginsGroup(BarCycle cycle, PackedDateTime time, const LoadedStock& stock) {
  if (cycle.IsDayBased()) {
    DateTimeFields before = DateTimeFields::FromPacked(time);
    for (int passed = 0; passed < kLongestHoliday; ++passed) {
      before.PrevDay();
      // The period is tested before the trading day. If 1 and 2 May are holidays, a monthly bar of
      // 3 May steps back to 30 April and begins a group; had 2 May been a trading day, the search
      // would end there with false.
      if (!SameCalendarPeriod(cycle, before.ToPacked(), time)) return true;
      if (stock.market.IsTradingDay(before)) break;
    }
    return false;
  }
  const DateTimeFields last = LastMinuteOf(time, stock.market, GetFridayExMinute(stock.market));
  const uint32_t index = stock.type().MinuteToIndex(last.MinuteOfDay());
  // In a 15-minute cycle from a five-minute file, index 19 leaves 4, which is below 5, and begins
  // a group. Index 9 leaves 9 and does not.
  return index % cycle.Minutes() < CycleOf(FileTypeOf(cycle)).Minutes();
}

void ConvertMinuteBars(BarCycle cycle, std::span<const KLineBar> minutes, size_t first,
                       std::vector<KLineBar>& out) {
  if (cycle.Minutes() == 1) {
    out.insert(out.end(), minutes.begin(), minutes.end());
    return;
  }
  const auto group_of = [&](const KLineBar& bar) {
    // The address gives the minute's place, so AppendGroups must hand over the span's own element,
    // not a copy.
    return (first + (&bar - minutes.data())) / cycle.Minutes();
  };
  AppendGroups(minutes, group_of, out);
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
  // The totals before the first bar. At the start of the day they are empty, so bar 0 takes in the
  // auction: totals of 100, 150 and 180 give bars of 150 and 30.
  TrendRecord before = first == 0 ? TrendRecord() : trend[std::min(first, trend.size() - 1)];
  for (size_t index = first; index < end; ++index) {
    // The auction has no bar of its own, so minutes are one ahead of bars.
    const bool traded = index + 1 < trend.size();
    // Past the trend's end the last record stands in, which makes flat bars without any gain in
    // volume.
    const TrendRecord& minute = traded ? trend[index + 1] : trend.back();
    KLineBar bar = index == 0 ? FirstBarOf(trend, stock.quote.open)
                   : traded   ? BarOf(minute)
                              : FlatBarAfter(minute);
    // A running total still at zero, in a trend that has volume later, marks a minute before the
    // first trade. If the whole trend has no volume, the prices stay.
    if (minute.volume == 0 && trend.back().volume > 0 && bar.high == bar.low) {
      bar = {.open_interest = minute.open_interest};
    }
    // Time and volumes are set after the reset above, which would wipe them.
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
  // One minute after 23:59 is midnight, at the start of the next date.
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
