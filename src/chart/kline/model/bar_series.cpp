/*
 * Brings a chart's copy of the bars up to date with its agent at the least cost. Update takes the
 * bars past the settled ones both sides share, converts their times, adjusts their prices and
 * replaces the copy from the first bar that differs. BuildTimeAxis then merges the times of
 * several such copies, and the index that Update returns tells a caller how far back that has to
 * reach.
 */
#include "chart/kline/model/bar_series.h"

#include <algorithm>

#include "marketdata/calendar/display_zone.h"
#include "marketdata/history/kline_convert.h"

namespace vexa {
namespace {

bool SameBar(const KLineBar& a, const KLineBar& b) {
  return std::ranges::equal(ByteView::Of(a), ByteView::Of(b));
}

PackedDateTime TimeOfBar(const KLineBar& bar) { return bar.time; }

}  // namespace

std::optional<size_t> BarSeries::Update(const WeightTable& weights, ExRights mode) {
  const auto source = agent_->GetBuffer<KLineBar>();
  const size_t kept = agent_->settled_bars().SharedWith(settled_);
  settled_ = agent_->settled_bars();

  scratch_.assign(source.begin() + kept, source.end());
  // The adjustment picks its events by the bar's date, so the times have to be final before it.
  ConvertTimes();
  weights.Adjust(scratch_, mode);
  if (mode != ExRights::kNone && !weights.empty()) AdjustMixedBars(weights, mode);
  // With 100 bars held and 98 settled, a source of 101 leaves three to compare. If the first is
  // equal and the second is not, the result is 99 and two bars are appended. When the source has
  // only lost bars at its end, the result is the new size of the copy, which is no valid index.
  const auto [old_bar, new_bar] =
      std::mismatch(bars_.begin() + kept, bars_.end(), scratch_.begin(), scratch_.end(), SameBar);
  if (old_bar == bars_.end() && new_bar == scratch_.end()) return std::nullopt;

  const size_t first_changed = old_bar - bars_.begin();
  bars_.resize(first_changed);
  bars_.insert(bars_.end(), new_bar, scratch_.end());
  return first_changed;
}

void BarSeries::ConvertTimes() {
  const uint8_t market = agent_->stock().market;
  if (market == chart_market_ || agent_->series().kind != AgentKind::kMinutes) return;
  const CReferMgr& zones = CReferMgr::GetInstance();
  for (KLineBar& bar : scratch_) {
    bar.time = zones.UtcToExchange(chart_market_, zones.ExchangeToUtc(market, bar.time));
  }
}

// Where rights were paid in the middle of a week or a longer bar, its days are on two levels.
void BarSeries::AdjustMixedBars(const WeightTable& weights, ExRights mode) {
  const BarCycle cycle = CycleOf(agent_->series());
  if (!cycle.IsDayBased() || cycle.cycle == ChartCycle::kDay) return;
  if (!days_) days_ = HeldAgent(agent_->stock(), {AgentKind::kDays, 1}, window_);
  const auto days = days_->GetBuffer<KLineBar>();
  for (KLineBar& bar : scratch_) {
    const auto end = std::ranges::upper_bound(days, bar.time, {}, TimeOfBar);
    auto first = end;
    while (first != days.begin() && SameCalendarPeriod(cycle, first[-1].time, bar.time)) --first;
    if (first == end) continue;
    // An event on the first day puts all days of the bar on one level, so only later days count.
    // With an event on Wednesday, Monday and Tuesday are on another level than the rest of the
    // week.
    const TimeRange after_first{PackedDateNextDay(first->time),
                                PackedDateTime(bar.time).WithTime(kHoursPerDay - 1, 0)};
    if (!weights.HasWeightInRange(after_first)) continue;
    std::vector<KLineBar> own(first, end);
    weights.Adjust(own, mode);
    bar.open = own.front().open;
    bar.high = std::ranges::max(own, {}, &KLineBar::high).high;
    bar.low = std::ranges::min(own, {}, &KLineBar::low).low;
    bar.close = own.back().close;
  }
}

size_t FirstBarFrom(std::span<const KLineBar> bars, PackedDateTime time) {
  return std::ranges::lower_bound(bars, time, {}, TimeOfBar) - bars.begin();
}

void BuildTimeAxis(std::vector<PackedDateTime>& axis,
                   std::span<const std::span<const KLineBar>> series, PackedDateTime from) {
  axis.erase(std::ranges::lower_bound(axis, from), axis.end());
  const auto kept = std::ssize(axis);
  for (const auto bars : series) {
    const auto merged = std::ssize(axis);
    for (const KLineBar& bar : bars.subspan(FirstBarFrom(bars, from))) {
      axis.push_back(TimeOfBar(bar));
    }
    // Needs each series sorted by time, as the part merged so far already is.
    std::inplace_merge(axis.begin() + kept, axis.begin() + merged, axis.end());
  }
  axis.erase(std::unique(axis.begin() + kept, axis.end()), axis.end());
}

}  // namespace vexa
