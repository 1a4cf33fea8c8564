// How much of the day's volume traded at each price, from which side, and with what nature.
#pragma once

#include <array>
#include <map>

#include "chart/figures/price_volume_range.h"
#include "chart/figures/tick_nature.h"
#include "marketdata/history/data_agent.h"

namespace vexa {

// Prices and volumes are as they are stored. Whatever no buyer initiated counts as sold.
struct PriceVolumeFigures {
  struct Nature {
    double volume = 0;
    // The part of it that only passed positions on.
    double swapped = 0;
  };

  double Total() const { return volumes.bought + volumes.sold; }
  // These are 0 without volume.
  double Percent(double volume) const;
  double AveragePrice(double SideVolumes::* side) const;
  // The lower of two that are equally near; 0 without trades.
  int32_t NearestPrice(int32_t target) const;
  const Nature& Of(TickNature nature) const { return natures[static_cast<size_t>(nature)]; }

  std::map<int32_t, SideVolumes> by_price;
  double largest_side = 0;
  double largest_total = 0;
  SideVolumes volumes;
  // Price times volume.
  SideVolumes turnovers;
  // In a futures market only.
  std::array<Nature, kTickNatureCount> natures;
};

class PriceVolumeCounter {
 public:
  // Adds the ticks that are new. It counts afresh when they were reloaded, or the range has moved.
  void ComputePriceVolumeStats(AgentId agent, const PriceVolumeRange& range);
  // Before an agent of another instrument, which may have the same id.
  void Reset() { *this = {}; }

  const PriceVolumeFigures& figures() const { return figures_; }

 private:
  // All that the figures depend on, but for the number of ticks.
  struct Basis {
    bool operator==(const Basis&) const = default;

    AgentId agent = AgentId::kNone;
    uint32_t load_count = 0;
    uint32_t prev_open_interest = 0;
    double least_volume = 0;
    int64_t first_second = 0;
    int64_t last_second = INT64_MAX;
  };

  void Count(const TickRecord& tick);
  void CountNature(const TickRecord& tick, double interest_change, int volume_unit);

  Basis basis_;
  size_t examined_ = 0;
  PriceVolumeFigures figures_;
};

}  // namespace vexa
