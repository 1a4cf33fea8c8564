/*
 * Joins the file's bars and today's, which are built from the trend or the quote, in one vector.
 * LoadKLineHistory fills the settled part and holds the last history bar back; BuildToday puts it
 * in again. Each BuildToday cuts the vector back to what can no longer change and builds the rest
 * anew, while whole minute bars move into the kept part. Counts are turned into lots once for each
 * bar, and CleanFrom keeps the times strictly rising.
 */
#include "marketdata/history/kline_series.h"

#include "core/no_value.h"
#include "core/process_values.h"
#include "core/settings/frame_options.h"
#include "core/settings/shared_settings.h"
#include "marketdata/history/files/kline_files.h"
#include "marketdata/history/kline_convert.h"
#include "marketdata/history/trend_series.h"
#include "marketdata/market/shown_facts.h"
#include "marketdata/market/trading_day.h"

namespace vexa {
namespace {

// What today will add to a file of this type.
int BarsOfOneDay(KLineFileType type, const TMarketData& market) {
  if (type == KLineFileType::kDay) return 1;
  if (type == KLineFileType::kMinute1) return market.LongestTradingDay();
  // The division loses a short last bar, so one is added: 225 minutes in 60-minute bars make 3 + 1
  // = 4.
  return market.LongestTradingDay() / static_cast<int>(CycleOf(type).Minutes()) + 1;
}

void CountInLots(std::span<KLineBar> bars, const LoadedStock& stock) {
  const int unit = stock.name.VolumeUnit();
  if (unit == 1) return;
  const bool has_positions = KeepsOpenInterest(stock.market.kind());
  for (KLineBar& bar : bars) {
    bar.volume /= unit;
    if (has_positions) bar.open_interest /= unit;
  }
}

KLineBar DayBarOf(const QuoteRecord& quote, PackedDateTime today) {
  return {.time = today,
          .close = quote.last,
          .open = FirstGiven({quote.open, quote.last}),
          .high = FirstGiven({quote.high, quote.last}),
          .low = FirstGiven({quote.low, quote.last}),
          .volume = quote.volume,
          .open_interest = quote.open_interest,
          .amount = static_cast<float>(quote.amount),
          .settlement = FirstGiven({quote.average, quote.last})};
}

// The settlement stays that of the last finished day.
void TakeDay(KLineBar& group, const KLineBar& day, int volume_unit) {
  group.time = day.time;
  group.close = day.close;
  if (day.high > group.high) group.high = day.high;
  if (day.low < group.low) group.low = day.low;
  // The group's volume is in lots already, the quote's is not.
  group.volume += day.volume / volume_unit;
  group.open_interest = day.open_interest / volume_unit;
  group.amount += day.amount;
}

// Until then, the file may end in the middle of the day.
bool WrittenAfterClose(const Path& file, const TMarketData& market) {
  const auto written = MarketTimeOfFile(file, market);
  DateTimeFields close = market.trading_day();
  close.minute = market.info().close;
  // Date and minute are compared as a pair, so a file written late on an earlier day does not
  // count.
  return written && std::pair(written->ToYmd(), written->MinuteOfDay()) >=
                        std::pair(close.ToYmd(), close.MinuteOfDay());
}

PackedDateTime WithoutNightHours(PackedDateTime time) {
  if (time.hour() < kHoursPerDay) return time;
  // 25:30 on the 4th becomes 01:30 on the 5th.
  return PackedDateNextDay(time.WithTime(time.hour() - kHoursPerDay, time.minute()));
}

void ClearMissingPrices(KLineBar& bar) {
  bar.open = ValueOrZero(bar.open);
  bar.high = ValueOrZero(bar.high);
  bar.low = ValueOrZero(bar.low);
  bar.close = ValueOrZero(bar.close);
  bar.settlement = ValueOrZero(bar.settlement);
}

}  // namespace

std::span<const KLineBar> KLineSeries::records() const {
  const auto bars = std::span(bars_).last(std::min<size_t>(bars_.size(), MaxDataRecords()));
  // Halving keeps the older half and leaves out the newest bars.
  return halved_ ? bars.first(bars.size() / 2) : bars;
}

SettledBars KLineSeries::settled() const {
  const size_t dropped = bars_.size() - std::min<size_t>(bars_.size(), MaxDataRecords());
  // Taking the largest of the three keeps the subtraction from going below zero. With 1050 bars,
  // room for 1030 and finished ones up to 1040, 20 are dropped and 1020 are settled. Halved
  // records hold 515, which is then the limit.
  const size_t count = std::max({settled_count_, finished_.end, dropped}) - dropped;
  return {load_count_, dropped, std::min(count, records().size())};
}

bool KLineSeries::HasRoomForOlder(const TMarketData& market) const {
  return !file_complete_ && !ShowsTodayOnly(market) && std::ssize(records()) < MaxDataRecords();
}

void KLineSeries::LoadKLineHistory(const LoadedStock& stock, BarsWanted wanted, RequestId asker) {
  ++load_count_;
  bars_.clear();
  settled_count_ = 0;
  finished_ = {};
  last_history_bar_.reset();
  if (ShowsTodayOnly(stock.market)) return;
  const RecordFile file = KLineFile(stock.market, stock.name.code, FileTypeOf(cycle_));
  // Once the file is empty, it no longer begins with the server's first bar, so older ones may be
  // asked for again.
  if (asker != RequestId::kNone && file.Count() == 0) file_complete_ = false;
  const std::vector<KLineBar> stored = ReadFinishedDays(stock, file);
  ConvertKLinePeriod(cycle_, stored, stock, bars_);
  if (!bars_.empty() && IsFirstBarCut(stored, stock, file)) bars_.erase(bars_.begin());
  if (!bars_.empty()) {
    CountInLots(bars_, stock);
    // Taken after the change to lots but before cleaning. BuildToday appends it and cleans it
    // there, perhaps with today added.
    last_history_bar_ = bars_.back();
    bars_.pop_back();
    CleanFrom(0);
    settled_count_ = bars_.size();
  }
  if (HistoryRequester* server = RequesterFor(asker)) {
    server->RequestKLineHistory(stock.stock, cycle_, wanted, asker);
  }
}

// Today's bars are built here for as long as the server's may be unfinished.
std::vector<KLineBar> KLineSeries::ReadFinishedDays(const LoadedStock& stock,
                                                    const RecordFile& file) const {
  const TMarketData& market = stock.market;
  const KLineFileType type = FileTypeOf(cycle_);
  // Leaves room for today, whose bars would otherwise push the oldest out of records().
  auto stored = ReadKLineFile(stock, type, MaxDataRecords() - BarsOfOneDay(type, market));
  const bool runs = market.IsRunning() && !AwaitsNextDay(market);
  // Offline there may be nothing to build them from.
  const bool replaceable = HasHistoryRequester() || stock.quote.last != 0;
  // Today's stored bars are dropped while the day runs. Otherwise they stay if the file was
  // written after the close, or if nothing could take their place.
  const bool built_here = runs || (market.IsRunningOrDormant() && replaceable &&
                                   !WrittenAfterClose(file.path(), market));
  const auto is_finished = [&](const KLineBar& bar) {
    return IsBeforeToday(bar, cycle_.IsDayBased(), market);
  };
  // This is a binary search, so the file's bars must be in time order.
  if (built_here) stored.erase(std::ranges::partition_point(stored, is_finished), stored.end());
  return stored;
}

// Older bars may yet come that belong to it. Offline, days are shown as they are: a contract may
// have no more than the one quarter.
bool KLineSeries::IsFirstBarCut(std::span<const KLineBar> stored, const LoadedStock& stock,
                                const RecordFile& file) const {
  if (BeginsGroup(cycle_, stored.front().time, stock)) return false;
  const auto first_held = file.Read<KLineBar>(0, 1);
  // The read took the newest bars, so the file may still hold the beginning of this group.
  const bool starts_later = first_held.empty() || first_held[0].time != stored.front().time;
  return starts_later || (!file_complete_ && (!cycle_.IsDayBased() || HasHistoryRequester()));
}

void KLineSeries::BuildToday(const LoadedStock& stock, const TrendSeries& trend) {
  const FrameOptions& options = FrameOptions::Current();
  const PackedDateTime today = stock.market.GetTradingDayDate().ToPacked().Date();
  // A last history bar of today means that the file already covers the day, so nothing is added.
  const bool wanted =
      stock.market.IsRunningOrDormant() && !options.history_bars_only &&
      (!last_history_bar_ || IsBeforeToday(*last_history_bar_, cycle_.IsDayBased(), stock.market));
  const DateTimeFields& clock = stock.market.clock();
  const PackedDateTime date(clock.year, clock.month, clock.day);
  // Finished minutes hold for one reading of the trend and one date, and while the clock is ahead
  // of them.
  if (!wanted || finished_.trend_load != trend.load_count() || finished_.date != date ||
      finished_.minutes >= MinutesSoFar(stock)) {
    // Counts up when finished bars are thrown away; SharedWith would otherwise take their
    // replacements for the same bars.
    load_count_ += finished_.end > 0;
    finished_ = {trend.load_count(), date};
  }

  // Cuts off whatever may still change. Finished minutes lie behind the last history bar and keep
  // it in, so it is put back just while there are none.
  bars_.resize(std::max(settled_count_, finished_.end));
  if (finished_.minutes == 0 && last_history_bar_) bars_.push_back(*last_history_bar_);
  if (wanted) cycle_.IsDayBased() ? AddDay(stock, today) : AddMinutes(stock, trend.records());
  CleanFrom(std::max(settled_count_, finished_.end));
  halved_ = options.halve_bar_count;
}

bool KLineSeries::ShowsTodayOnly(const TMarketData& market) const {
  return !cycle_.IsDayBased() && cycle_.Minutes() < kMinutesPerHour &&
         market.IsRunningOrDormant() && setting::kTodayMinutesOnly.IsOn();
}

void KLineSeries::AddMinutes(const LoadedStock& stock, std::span<const TrendRecord> trend) {
  const size_t count = MinutesSoFar(stock);
  // The auction's record has no bar.
  const size_t closed =
      std::min(count, trend.size() - std::min(trend.size(), TrendSeries::kOpenMinutes + 1));
  // With 47 closed minutes and a 15-minute cycle, 45 are finished for good and the other two are
  // built again each time.
  const size_t in_whole_bars = closed - closed % cycle_.Minutes();
  if (in_whole_bars > finished_.minutes) {
    AddMinutesUpTo(in_whole_bars, stock, trend);
    // Cleaning may drop bars, so the end is taken after it. The finished minutes must be set
    // before the second AddMinutesUpTo, which starts from them.
    CleanFrom(std::max(settled_count_, finished_.end));
    finished_.minutes = in_whole_bars;
    finished_.end = bars_.size();
  }
  AddMinutesUpTo(count, stock, trend);
}

void KLineSeries::AddMinutesUpTo(size_t end, const LoadedStock& stock,
                                 std::span<const TrendRecord> trend) {
  // Marks the new bars, as those before are in lots already. The bar before still gives
  // ConvertMinuteBars the price by which it knows idle minutes.
  const size_t first = bars_.size();
  BuildMinuteBarsFromTrend(stock, trend, finished_.minutes, end, minutes_);
  ConvertMinuteBars(cycle_, minutes_, finished_.minutes, bars_);
  CountInLots(std::span(bars_).subspan(first), stock);
}

void KLineSeries::AddDay(const LoadedStock& stock, PackedDateTime today) {
  if (ValueOrZero(stock.quote.last) == 0) return;
  const KLineBar day = DayBarOf(stock.quote, today);
  // BuildToday has just put the last history bar at the back. A week's bar that ends on Monday
  // takes in Tuesday's quote, while a new week gets its own bar.
  if (last_history_bar_ && SameCalendarPeriod(cycle_, bars_.back().time, today)) {
    return TakeDay(bars_.back(), day, stock.name.VolumeUnit());
  }
  bars_.push_back(day);
  CountInLots(std::span(bars_).last(1), stock);
}

// Drops the bars in which nothing traded, and those that do not come after the one before.
void KLineSeries::CleanFrom(size_t first) {
  // Packs the kept bars in place; the write position never passes the one being read.
  size_t kept = first;
  for (KLineBar bar : std::span(bars_).subspan(first)) {
    bar.time = cycle_.IsDayBased() ? bar.time.Date() : WithoutNightHours(bar.time);
    // The time is put right first, since 25:00 must be compared as 01:00 of the next date. Of two
    // bars with the same time, the earlier one stays.
    if (IsIdle(bar) || (kept > 0 && bar.time.value() <= bars_[kept - 1].time.value())) continue;
    ClearMissingPrices(bar);
    bars_[kept++] = bar;
  }
  bars_.resize(kept);
}

}  // namespace vexa
