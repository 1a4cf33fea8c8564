/*
 * Decides which trading days the minute chart covers and assembles them into one plot. Load
 * settles the dates, builds an axis for each and hands over those whose minutes must come from
 * files; Recall changes the range and goes through Load. Plot lays the days side by side in
 * consecutive slots, or puts the day on a widened axis when there are overlays. It takes a day's
 * minutes from the past days or, for a last day that is live, from its caller.
 */
#include "trend/model/multi_trend.h"

#include <algorithm>

#include "core/no_value.h"
#include "marketdata/market/lookups.h"
#include "marketdata/market/market_data.h"
#include "marketdata/market/market_table.h"
#include "marketdata/market/trading_day.h"
#include "platform/os/format.h"
#include "trend/model/time_marks.h"

namespace vexa {
namespace {

// Ends the search for a trading day in a calendar that has none.
constexpr int kLongestHolidays = 366;

// Moves at least one day, so a trading day passed in is not its own answer. If the limit is
// reached, the date arrived at is returned as it is.
DateTimeFields TradingDayBeside(const TMarketData& market, DateTimeFields date, int step) {
  for (int passed = 0; passed < kLongestHolidays; ++passed) {
    step < 0 ? date.PrevDay() : date.NextDay();
    if (market.IsTradingDay(date)) break;
  }
  return date;
}

// A Saturday becomes the Friday before it. A result that is not before the market's current day
// gives nothing, which the range takes to mean today.
std::optional<DateTimeFields> PastTradingDay(const TMarketData& market, DateTimeFields date) {
  // The comparison below is between days, and a time of day would upset it.
  date.ClearTime();
  if (!market.IsTradingDay(date)) date = TradingDayBeside(market, date, -1);
  return date < market.GetTradingDayDate() ? std::optional(date) : std::nullopt;
}

QString RecalledDateText(const TrendAxis& day) {
  const DateTimeFields& date = day.trading_date();
  return Format("%04d-%02d-%02d", date.year, date.month, date.day);
}

}  // namespace

void CMultiTrend::Load(STKPTR stock) {
  stock_ = stock;
  days_.clear();
  if (!GetNameRecord(stock)) return past_.Want(stock, {});
  const TMarketData& market = *GetMarket(stock.market);
  today_ = market.GetTradingDayDate();
  // Checked on each Load, since the market's current day may have changed since the range was set.
  if (range_.last) range_.last = PastTradingDay(market, *range_.last);

  std::vector<DateTimeFields> dates{range_.last.value_or(today_)};
  while (std::ssize(dates) < range_.days) {
    // Going back from the front keeps the dates oldest first: three days up to a Monday become
    // Thursday, Friday, Monday, if no holiday intervenes.
    dates.insert(dates.begin(), TradingDayBeside(market, dates.front(), -1));
  }
  for (const DateTimeFields& date : dates) {
    const bool is_today = ShowsToday() && date == dates.back();
    days_.push_back(is_today ? TrendAxis::Present(stock, date) : TrendAxis::Former(stock, date));
  }
  // Before the next open, the server may already have begun that day.
  if (ShowsToday() && !AwaitsNextDay(market)) dates.pop_back();
  past_.Want(stock, std::move(dates));
}

void CMultiTrend::Recall(RecallRange range) {
  range_ = range;
  range_.days = std::clamp(range.days, 1, RecallRange::kMaxDays);
  // Remembered only for ranges that end today, so that EndWithToday can restore the count after a
  // look at the past.
  if (!range.last) usual_days_ = range_.days;
  Load(stock_);
  // Asked after Load, which may have turned the last date into today. A single day that ends up as
  // today keeps its overlays.
  if (recalled()) overlays_.Clear();
}

RecallRange CMultiTrend::DayBeside(int step) const {
  if (days_.empty()) return range_;
  // The count falls back to one day. A step beyond the current day is not stopped here, as Load
  // turns it into today.
  return {.last = TradingDayBeside(*GetMarket(stock_.market), days_.back().trading_date(), step)};
}

bool CMultiTrend::IsOutdated() const {
  return !days_.empty() && GetMarket(stock_.market)->GetTradingDayDate() != today_;
}

OverlayAnswer CMultiTrend::AddOverlay(STKPTR stock) {
  if (days_.empty() || stock.SameInstrument(stock_)) return OverlayAnswer::kAlreadyShown;
  return overlays_.Add(stock, days_.back());
}

std::vector<TrendAxis> CMultiTrend::Axes() const {
  if (days_.empty() || overlays_.empty()) return days_;
  return {overlays_.Widen(days_.back())};
}

TrendPlot CMultiTrend::Plot(std::span<const TrendRecord> today, int width, AverageRule rule) const {
  TrendPlot plot{.stock = stock_, .caption = Caption()};
  const IDS* name = GetNameRecord(stock_);
  if (!name || days_.empty()) return plot;

  const std::vector<TrendAxis> axes = Axes();
  const int32_t present_reference = ValueOrZero(GetRefPrice(name));
  int first_slot = 0;
  // The slots advance in the loop header, so a day skipped for want of data still keeps its room.
  for (size_t i = 0; i < axes.size(); first_slot += axes[i++].point_count()) {
    const PastDay* past = past_.Find(axes[i].trading_date());
    // A day that has been read from its file goes before the live records.
    const bool live = !past && ShowsToday() && i + 1 == axes.size();
    if (!live && !past) continue;
    // Record numbers follow the day's own axis, so the cut is made by that one, before the run
    // moves to the widened axis.
    TrendRun run = MinuteRun(WithinAxis(live ? today : past->minutes, days_[i]), *name, rule);
    if (!overlays_.empty()) run = OnJoinedAxis(run, days_[i], axes[i]);
    run.reference = live ? present_reference : past->reference;
    // A live day without points yet still gives the plot its reference; otherwise the first run
    // that has points does.
    if (plot.empty() && live) plot.reference = present_reference;
    if (run.points.empty()) continue;
    if (plot.empty()) plot.reference = run.reference;
    run.first += first_slot;
    plot.runs.push_back(std::move(run));
  }
  // N points have N - 1 gaps: 241 points on 961 pixels lie 960 / 240 = 4 apart. The lower bound of
  // 1 avoids a division by zero on an axis of one point.
  plot.pitch = std::max(width - 1, 0) / std::max(first_slot - 1.0, 1.0);
  plot.overlays = overlays_.Runs(axes.back());
  plot.marks = MinuteMarks(axes, plot.pitch);
  // The axes are copied into the function, because the plot outlives this call.
  plot.time_text = [axes](int slot) { return MinuteText(axes, slot); };
  return plot;
}

QString CMultiTrend::Caption() const {
  if (!recalled() || days_.empty()) return "分时图";
  const QString last = RecalledDateText(days_.back());
  return days_.size() == 1 ? last : RecalledDateText(days_.front()) + " ~ " + last;
}

}  // namespace vexa
