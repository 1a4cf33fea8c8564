// A chart's own copy of one instrument's bars, and the time axis that several such series share.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "chart/chart_agents.h"
#include "chart/kline/model/ex_rights.h"

namespace vexa {

// Holds the agent for as long as it lives. The copy changes only in Update, so what was calculated
// from it stays in step with it, whatever the agent receives meanwhile.
class BarSeries {
 public:
  // `window` gets the agent's messages. The copy is empty until the first Update. Its minutes have
  // the time of the chart's market, where those of another zone meet them.
  BarSeries(STKPTR stock, AgentPeriod period, Handle window, uint8_t chart_market)
      : window_(window), agent_(stock, period, window), chart_market_(chart_market) {}
  BarSeries() = default;

  const HeldAgent& agent() const { return agent_; }
  std::span<const KLineBar> bars() const { return bars_; }

  // Looks only at the bars that can have changed, and returns the first that has, if any.
  std::optional<size_t> Update(const WeightTable& weights = {}, ExRights mode = ExRights::kNone);
  // Has the next Update look at all of them, as it must when the adjustment is another.
  void Unsettle() { settled_ = {}; }

 private:
  void ConvertTimes();
  void AdjustMixedBars(const WeightTable& weights, ExRights mode);

  Handle window_ = Handle::kNone;
  HeldAgent agent_;
  uint8_t chart_market_ = kNoMarket;
  // Held once a longer bar has to be put together from its days.
  HeldAgent days_;
  std::vector<KLineBar> bars_;
  // As the agent had them at the last Update.
  SettledBars settled_;
  std::vector<KLineBar> scratch_;
};

// The index of the first bar that is not before `time`.
size_t FirstBarFrom(std::span<const KLineBar> bars, PackedDateTime time);

// Keeps the axis before `from`, and replaces the rest by the times that any of the series has.
void BuildTimeAxis(std::vector<PackedDateTime>& axis,
                   std::span<const std::span<const KLineBar>> series, PackedDateTime from = {});

}  // namespace vexa
