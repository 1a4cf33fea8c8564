// The bars of a K-line chart: its instrument's, those of the others that it shows, and the time
// axis that they make.
#pragma once

#include "chart/kline/model/bar_series.h"
#include "chart/price_display.h"
#include "indicator/overlapped_stock.h"
#include "marketdata/market/lookups.h"
#include "views/records/stored_fields.h"

namespace vexa {

struct KLineOverlay : COverlappedStock2 {
  std::span<const KLineBar> bars() const { return series.bars(); }

  // By which it is found again in a new name table.
  StockText text;
  // Brings its prices to the unit of the chart's.
  double price_factor = 1;
  WeightTable weights;
  BarSeries series;
};

// The first bar of each series that has changed, for those in which one has.
struct BarChanges {
  bool any() const { return own || !overlays.empty(); }

  std::optional<size_t> own;
  std::vector<std::pair<KLineOverlay*, size_t>> overlays;
};

class KLineData {
 public:
  // `window` gets the messages of the agents.
  explicit KLineData(Handle window) : window_(window) {}

  // Takes new agents and weights, for the overlays too. With an unknown instrument it holds none.
  void BindDataAgents(STKPTR stock, BarCycle cycle, const PriceDisplay& prices);
  // After those of an instrument have come.
  void LoadWeights();
  void SetExRights(ExRights mode);
  // Catches up with the agents. Its cost is that of today's bars, unless others have changed.
  BarChanges LoadBars();

  bool Holds(AgentId agent) const;
  bool Shows(STKPTR stock) const;
  void RequestOlderBars() const;
  // For what begins later than that, and for the overlays that begin later than the chart's own
  // bars. Of these, `history` are wanted before it.
  void RequestBarsFrom(PackedDateTime time, size_t history = 0) const;

  STKPTR stock() const { return stock_; }
  const IDS* record() const { return GetNameRecord(stock_); }
  const PriceDisplay& prices() const { return prices_; }
  BarCycle cycle() const { return cycle_; }
  AgentPeriod period() const { return MapCycleToAgentKind(cycle_.cycle, cycle_.multiplier); }
  ExRights ex_rights() const { return ex_rights_; }
  const WeightTable& weights() const { return weights_; }
  // Adjusted for rights, as the overlays' are for their own.
  std::span<const KLineBar> bars() const { return own_.bars(); }
  // The times of all these bars, but not of an arbitrage partner's.
  std::span<const PackedDateTime> time_axis() const { return time_axis_; }
  int position_count() const { return static_cast<int>(time_axis_.size()); }
  // The first that is not before `time`.
  int PositionFrom(PackedDateTime time) const;
  // The index among `bars` of the bar at a position, or -1.
  int BarAt(int position, std::span<const KLineBar> bars) const;
  // In the zone that the user has chosen. A date is a trading day's name, and stays as it is.
  PackedDateTime ShownTime(PackedDateTime time) const;

  // Either overlays or the one partner. LoadBars must follow any change of them.
  std::span<KLineOverlay> overlays() { return overlays_; }
  std::span<const KLineOverlay> overlays() const { return overlays_; }
  // Null unless it is an arbitrage chart.
  const KLineOverlay* partner() const;
  bool HasOverlays() const { return !overlays_.empty() && !partner(); }
  // Then the main pane has no prices.
  bool ShowsRatio() const { return partner() && partner()->display_mode == ArbitrageMode::kRatio; }
  int MainPaneDecimals() const;
  bool IsOverlaid(STKPTR stock) const;
  KLineOverlay& AddOverlay(STKPTR stock);
  void RemoveOverlay(STKPTR stock);
  void ClearOverlays();
  // After a new name table; those that it lacks are dropped. BindDataAgents must follow.
  void FindOverlaysAgain();

 private:
  // Also as an arbitrage partner.
  bool LiesOver(STKPTR stock) const;
  BarSeries SeriesOf(STKPTR stock) const;
  WeightTable WeightsOf(STKPTR stock) const;
  void Bind(KLineOverlay& overlay) const;
  void RebuildTimeAxis(const BarChanges& changes);

  Handle window_;
  STKPTR stock_;
  BarCycle cycle_;
  PriceDisplay prices_;
  WeightTable weights_;
  ExRights ex_rights_ = ExRights::kNone;
  BarSeries own_;
  std::vector<KLineOverlay> overlays_;
  std::vector<PackedDateTime> time_axis_;
};

// The time from which on a series may differ, when its bars do from `first_changed` on.
PackedDateTime TimeOfChange(std::span<const KLineBar> bars, size_t first_changed);

}  // namespace vexa
