// The other instruments that lie over today's minute chart.
#pragma once

#include <vector>

#include "chart/chart_agents.h"
#include "platform/os/gbk.h"
#include "trend/model/trend_axis.h"
#include "trend/model/trend_plot.h"

namespace vexa {

enum class OverlayAnswer { kAdded, kAlreadyShown, kFull, kAxisTooLong };

class TrendOverlays {
 public:
  static constexpr size_t kMaxCount = 6;

  // Their agents report to `window`.
  explicit TrendOverlays(Handle window) : window_(window) {}

  // `axis` is that of the chart's own instrument.
  [[nodiscard]] OverlayAnswer Add(STKPTR stock, const TrendAxis& axis);
  void Clear() { overlays_.clear(); }
  // After a new name table. Those that it lacks are dropped.
  void FindAgain();

  bool empty() const { return overlays_.empty(); }
  bool full() const { return overlays_.size() == kMaxCount; }
  std::vector<STKPTR> Stocks() const;

  // The axis with all their sessions.
  TrendAxis Widen(TrendAxis axis) const;
  // One for each, on that wider axis. It is empty when its market is on another trading date.
  std::vector<OverlayRun> Runs(const TrendAxis& widened) const;

 private:
  struct Overlay {
    STKPTR stock;
    Gbk code;
    HeldAgent trend;
  };

  void Append(const IDS& name);

  Handle window_;
  std::vector<Overlay> overlays_;
};

}  // namespace vexa
