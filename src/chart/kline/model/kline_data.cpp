/*
 * Keeps the bars of the chart's instrument and of its overlays in step on one time axis.
 * BindDataAgents sets up a series and weights for each, and LoadBars updates them all and then
 * rebuilds the axis from the earliest change. A position on the axis leads to a bar of any series
 * through its time, as the series need not have the same bars. Whatever changes the set of series
 * clears the axis, which makes the next LoadBars build it from the start.
 */
#include "chart/kline/model/kline_data.h"

#include "marketdata/calendar/display_zone.h"
#include "marketdata/history/files/kline_files.h"
#include "views/records/stored_names.h"

namespace vexa {
namespace {

constexpr int kRatioDecimals = 4;

}  // namespace

void KLineData::BindDataAgents(STKPTR stock, BarCycle cycle, const PriceDisplay& prices) {
  own_ = {};
  for (KLineOverlay& overlay : overlays_) overlay.series = {};
  time_axis_.clear();

  // These come before the calls below, as SeriesOf takes the market from stock_ and Bind the price
  // factor from prices_.
  stock_ = stock;
  cycle_ = cycle;
  prices_ = prices;
  own_ = SeriesOf(stock);
  weights_ = WeightsOf(stock);
  for (KLineOverlay& overlay : overlays_) Bind(overlay);
}

void KLineData::LoadWeights() {
  weights_ = WeightsOf(stock_);
  for (KLineOverlay& overlay : overlays_) overlay.weights = WeightsOf(overlay.stock);
  // Sets the same mode again for its effect on the series: settled bars would otherwise keep the
  // prices adjusted with the old events.
  SetExRights(ex_rights_);
}

// The prices change only at the next LoadBars, which then looks at every bar.
void KLineData::SetExRights(ExRights mode) {
  ex_rights_ = mode;
  own_.Unsettle();
  for (KLineOverlay& overlay : overlays_) overlay.series.Unsettle();
}

BarChanges KLineData::LoadBars() {
  BarChanges changes{own_.Update(weights_, ex_rights_), {}};
  for (KLineOverlay& overlay : overlays_) {
    const auto first = overlay.series.Update(overlay.weights, ex_rights_);
    // Points into overlays_, so the changes must be used before an overlay is added or removed.
    if (first) changes.overlays.emplace_back(&overlay, *first);
  }
  if (changes.any() || time_axis_.empty()) RebuildTimeAxis(changes);
  return changes;
}

bool KLineData::Holds(AgentId agent) const {
  return own_.agent().id() == agent ||
         std::ranges::any_of(overlays_, [agent](const KLineOverlay& overlay) {
           return overlay.series.agent().id() == agent;
         });
}

bool KLineData::Shows(STKPTR stock) const {
  return stock_.SameInstrument(stock) || LiesOver(stock);
}

void KLineData::RequestOlderBars() const {
  own_.agent()->RequestHistory();
  for (const KLineOverlay& overlay : overlays_) overlay.series.agent()->RequestHistory();
}

// The chart's own series also needs `history` bars before the time, as when 60 are wanted and the
// time is found at index 40. A series without bars yet is passed over.
void KLineData::RequestBarsFrom(PackedDateTime time, size_t history) const {
  const auto request = [&](const BarSeries& series, size_t earlier_bars) {
    if (series.bars().empty()) return;
    const bool begins_later = series.bars().front().time.value() > time.value();
    if (begins_later || FirstBarFrom(series.bars(), time) < earlier_bars) {
      series.agent()->RequestHistory();
    }
  };
  request(own_, history);
  // Overlays have to reach back as far as the chart's own bars, even where those begin before the
  // time asked for.
  if (!bars().empty()) time = std::min<PackedDateTime>(time, bars().front().time);
  for (const KLineOverlay& overlay : overlays_) request(overlay.series, 0);
}

// Gives the position count when the whole axis is earlier.
int KLineData::PositionFrom(PackedDateTime time) const {
  return static_cast<int>(std::ranges::lower_bound(time_axis_, time) - time_axis_.begin());
}

int KLineData::BarAt(int position, std::span<const KLineBar> bars) const {
  if (position < 0 || position >= position_count()) return -1;
  return FindKLineBarByTime(bars, time_axis_[position]);
}

PackedDateTime KLineData::ShownTime(PackedDateTime time) const {
  if (cycle_.IsDayBased()) return time;
  return CReferMgr::GetInstance().ExchangeToDisplay(stock_.market, time);
}

// Only the first overlay can be the partner. The pointer holds until the overlays change.
const KLineOverlay* KLineData::partner() const {
  return !overlays_.empty() && overlays_.front().IsArbitragePartner() ? overlays_.data() : nullptr;
}

int KLineData::MainPaneDecimals() const {
  const IDS* name = record();
  return ShowsRatio() || !name ? kRatioDecimals : prices_.Decimals(*name);
}

bool KLineData::IsOverlaid(STKPTR stock) const { return HasOverlays() && LiesOver(stock); }

// The reference holds only until the next overlay is added or removed. The bars come with the next
// LoadBars.
KLineOverlay& KLineData::AddOverlay(STKPTR stock) {
  KLineOverlay& overlay = overlays_.emplace_back();
  overlay.stock = stock;
  overlay.text = StockTextOf(stock);
  Bind(overlay);
  return overlay;
}

void KLineData::RemoveOverlay(STKPTR stock) {
  std::erase_if(overlays_, [stock](const auto& each) { return each.stock.SameInstrument(stock); });
  // A removal is no change of bars, so the times that only this overlay had would otherwise stay
  // on the axis.
  time_axis_.clear();
}

void KLineData::ClearOverlays() {
  overlays_.clear();
  time_axis_.clear();
}

void KLineData::FindOverlaysAgain() {
  for (KLineOverlay& overlay : overlays_) {
    // Those not found get the empty stock, by which the call below removes them all at once.
    overlay.stock = FindStockByText(overlay.text).value_or(STKPTR());
  }
  RemoveOverlay(STKPTR());
}

bool KLineData::LiesOver(STKPTR stock) const {
  return std::ranges::any_of(overlays_, [stock](const KLineOverlay& overlay) {
    return overlay.stock.SameInstrument(stock);
  });
}

BarSeries KLineData::SeriesOf(STKPTR stock) const {
  return record() ? BarSeries(stock, period(), window_, stock_.market) : BarSeries();
}

WeightTable KLineData::WeightsOf(STKPTR stock) const {
  return record() ? WeightTable::LoadWeights(stock, static_cast<RequestId>(window_))
                  : WeightTable();
}

void KLineData::Bind(KLineOverlay& overlay) const {
  overlay.series = SeriesOf(overlay.stock);
  overlay.weights = WeightsOf(overlay.stock);
  overlay.price_factor = prices_.FactorOf(overlay.stock);
}

// An empty axis is built from the start, whatever has changed.
void KLineData::RebuildTimeAxis(const BarChanges& changes) {
  // The highest value stands for no change at all; each change below can only move the start back.
  PackedDateTime from(time_axis_.empty() ? 0 : UINT32_MAX);
  if (changes.own) from = std::min(from, TimeOfChange(bars(), *changes.own));
  std::vector series{bars()};
  if (HasOverlays()) {
    for (const KLineOverlay& overlay : overlays_) series.push_back(overlay.bars());
    for (const auto& [overlay, first] : changes.overlays) {
      from = std::min(from, TimeOfChange(overlay->bars(), first));
    }
  }
  BuildTimeAxis(time_axis_, series, from);
}

// Starts just after the last unchanged bar instead of at the changed one, whose old time may have
// been earlier than its new one. After an unchanged bar with the value 500 the axis is rebuilt
// from 501. It also never reads the bar at `first_changed`, which is not there when a series has
// only become shorter.
PackedDateTime TimeOfChange(std::span<const KLineBar> bars, size_t first_changed) {
  return PackedDateTime(first_changed == 0 ? 0 : bars[first_changed - 1].time.value() + 1);
}

}  // namespace vexa
