/*
 * Shows a window of the day's trades, one point for each at a pitch set by the zoom level. The
 * window is known by its end, which either follows the newest trade or stays put after scrolling
 * back. Plot first extends the averages by the trades that are new, then cuts out the window and
 * adds time marks. The averages run from the day's first trade, so Recount must precede a Plot
 * with trades that were read afresh.
 */
#include "trend/model/tick_trend.h"

#include <algorithm>

#include "core/no_value.h"
#include "marketdata/calendar/display_zone.h"
#include "marketdata/market/instrument.h"
#include "marketdata/market/lookups.h"
#include "platform/os/format.h"
#include "trend/model/minute_points.h"

namespace vexa {
namespace {

// Pixels from one trade to the next at each level. None may exceed kPixelsPerTickMark, or the step
// between marks would be 0 and the remainder by it undefined.
constexpr int kTickPitches[TickTrend::kZoomLevels] = {1, 2, 3, 5, 8, 12, 18};
constexpr int kPixelsPerTickMark = 120;

QString TradeTimeText(uint8_t market, PackedTickTime time) {
  const PackedTickTime shown = CReferMgr::GetInstance().TickTimeToDisplay(market, time);
  return Format("%02d:%02d:%02d", shown.hour(), shown.minute(), shown.second());
}

// The marks keep to their trades, so that they move with the line.
void AddTradeTimes(TrendPlot& plot, std::span<const TickRecord> shown, size_t first) {
  std::vector<PackedTickTime> times;
  times.reserve(shown.size());
  for (const TickRecord& tick : shown) times.push_back(PackedTickTime(tick.time));
  // The function owns the market and the times, so it does not depend on the caller's records
  // later on.
  plot.time_text = [market = plot.stock.market, times = std::move(times)](int slot) {
    return slot < std::ssize(times) ? TradeTimeText(market, times[slot]) : QString();
  };
  const auto step = static_cast<size_t>(kPixelsPerTickMark / plot.pitch);
  // Finds the first shown trade whose number in the day is a multiple of the step. At pitch 8 the
  // step is 15; with 40 trades before the window, slot (15 - 10) % 15 = 5 is trade 45.
  for (auto slot = static_cast<int>((step - first % step) % step); slot < std::ssize(shown);
       slot += static_cast<int>(step)) {
    plot.marks.push_back({slot, TimeMark::Kind::kGrid, plot.time_text(slot)});
  }
}

}  // namespace

void TickTrend::Restart() {
  end_.reset();
  Recount();
}

void TickTrend::Recount() {
  averages_.clear();
  turnover_ = volume_ = 0;
}

void TickTrend::SetZoom(int level) { zoom_ = std::clamp(level, 0, kZoomLevels - 1); }

int TickTrend::Capacity(int width) const {
  // There is one trade more than there are gaps: 101 pixels at pitch 5 hold 100 / 5 + 1 = 21. The
  // result is at least 1.
  return std::max(width - 1, 0) / kTickPitches[zoom_] + 1;
}

size_t TickTrend::ShownEnd(size_t held, int width) const {
  // The lower bound keeps the window full at the start of the day, and the upper one holds when
  // there are fewer trades than fit.
  return std::min(std::max<size_t>(end_.value_or(held), Capacity(width)), held);
}

void TickTrend::Scroll(int trades, size_t held, int width) {
  // Signed arithmetic lets a long way back go below zero before it is bounded: from 500 by -600
  // gives -100, and then the capacity.
  const auto end = static_cast<size_t>(
      std::max<int64_t>(static_cast<int64_t>(ShownEnd(held, width)) + trades, Capacity(width)));
  end_ = end < held ? std::optional(end) : std::nullopt;
}

void TickTrend::ExtendAverages(std::span<const TickRecord> ticks) {
  // Fewer trades than averages means that the list was replaced, so the sums start over.
  if (ticks.size() < averages_.size()) Recount();
  for (const TickRecord& tick : ticks.subspan(averages_.size())) {
    // A trade without a price must not add its volume, which would drag the average towards 0.
    const double volume = tick.price != 0 ? SoundQuantity(tick.volume) : 0;
    turnover_ += tick.price * volume;
    volume_ += volume;
    averages_.push_back(volume_ > 0 ? turnover_ / volume_ : 0);
  }
}

TrendPlot TickTrend::Plot(STKPTR stock, std::span<const TickRecord> ticks, int width,
                          bool with_average) {
  TrendPlot plot{.stock = stock, .caption = "闪电图", .pitch = 1.0 * kTickPitches[zoom_]};
  const IDS* name = GetNameRecord(stock);
  if (!name) return plot;
  plot.reference = ValueOrZero(GetRefPrice(name));
  with_average = with_average && !IsIndexInstrument(*name);
  if (with_average) ExtendAverages(ticks);

  const size_t end = ShownEnd(ticks.size(), width);
  const size_t first = end - std::min<size_t>(end, Capacity(width));
  TrendRun run;
  run.points.reserve(end - first);
  int32_t price = 0;
  for (size_t i = first; i < end; ++i) {
    if (ticks[i].price != 0) price = ticks[i].price;
    if (price == 0) {
      // Leading trades without a price move the run's start instead of giving points, so that
      // later ones keep their slots. Once there is a price it is carried on, and this is not
      // reached again.
      ++run.first;
      continue;
    }
    run.points.push_back({price, uint32_t{ticks[i].open_interest}, with_average ? averages_[i] : 0,
                          SoundQuantity(ticks[i].volume) / name->VolumeUnit()});
  }
  if (!run.points.empty()) plot.runs.push_back(std::move(run));
  AddTradeTimes(plot, ticks.subspan(first, end - first), first);
  return plot;
}

}  // namespace vexa
