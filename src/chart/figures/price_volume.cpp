/*
 * Sums the volume of ticks by price and by side, and in a futures market also by the nature of
 * each trade. The counter remembers how far it has read, so a repeated call adds just the new
 * ticks. That holds while the basis stays the same: the agent, the load of its series, the time
 * range and the least volume. Any change of it resets the figures and counts from the first tick.
 */
#include "chart/figures/price_volume.h"

#include <cmath>

#include "core/percent.h"

namespace vexa {

double PriceVolumeFigures::Percent(double volume) const {
  return Total() > 0 ? volume * kPercent / Total() : 0;
}

double PriceVolumeFigures::AveragePrice(double SideVolumes::* side) const {
  return volumes.*side > 0 ? turnovers.*side / volumes.*side : 0;
}

// A target outside the traded prices gets the lowest or the highest one, and a tie goes to the
// lower: between 100 and 110, 105 gives 100 and 106 gives 110. The 64-bit differences cannot
// overflow.
int32_t PriceVolumeFigures::NearestPrice(int32_t target) const {
  if (by_price.empty()) return 0;
  const auto above = by_price.lower_bound(target);
  if (above == by_price.begin()) return above->first;
  const int32_t below = std::prev(above)->first;
  if (above == by_price.end()) return below;
  return int64_t{target} - below <= int64_t{above->first} - target ? below : above->first;
}

void PriceVolumeCounter::ComputePriceVolumeStats(AgentId agent, const PriceVolumeRange& range) {
  const TickSeries* series = CDataAgent::At(agent).ticks();
  const auto stock = LoadedStock::Of(CDataAgent::At(agent).stock());
  if (!series || !stock || series->records().empty()) return Reset();
  const std::span<const TickRecord> ticks = series->records();
  const TradingHours hours = TradingHours::Of(*stock);

  Basis basis{agent, series->load_count(), stock->quote.prev_open_interest,
              static_cast<double>(range.least_lots) * stock->name.volume_unit};
  const int64_t seconds = int64_t{range.first} * kSecondsPerMinute;
  if (range.time == PriceVolumeRange::Time::kLatest) {
    // The start moves along with the last tick, so a tick in a later second changes the basis and
    // has everything counted anew.
    basis.first_second = hours.SecondOf(ticks.back().time) - seconds;
  } else if (range.time == PriceVolumeRange::Time::kBetween) {
    basis.first_second = seconds;
    // The last minute is included whole: from 30 to 31 gives the seconds 1800 to 1919.
    basis.last_second = (int64_t{range.last} + 1) * kSecondsPerMinute - 1;
  }
  if (basis != basis_) Reset();
  basis_ = basis;

  for (; examined_ < ticks.size(); ++examined_) {
    const TickRecord& tick = ticks[examined_];
    const int second = hours.SecondOf(tick.time);
    const bool in_time = second >= basis.first_second && second <= basis.last_second;
    // Ticks that are passed over count as examined too. A volume that is not finite would spoil
    // every later sum.
    if (!in_time || !std::isfinite(tick.volume) || tick.volume < basis.least_volume) continue;
    Count(tick);
    if (!stock->InFuturesMarket()) continue;
    if (const auto change = InterestChangeAt(CDataAgent::At(agent), examined_, stock->quote)) {
      CountNature(tick, *change, stock->name.VolumeUnit());
    }
  }
}

void PriceVolumeCounter::Count(const TickRecord& tick) {
  // Whatever is not marked as the buyer's counts as sold.
  const auto side = tick.side == TickSide::kBuyer ? &SideVolumes::bought : &SideVolumes::sold;
  SideVolumes& level = figures_.by_price[int32_t{tick.price}];
  level.*side += tick.volume;
  figures_.largest_side = std::max(figures_.largest_side, level.*side);
  figures_.largest_total = std::max(figures_.largest_total, level.bought + level.sold);
  figures_.volumes.*side += tick.volume;
  figures_.turnovers.*side += tick.price * tick.volume;
}

void PriceVolumeCounter::CountNature(const TickRecord& tick, double interest_change,
                                     int volume_unit) {
  const TickNature nature =
      NatureOfTick(tick.side, std::trunc(tick.volume / volume_unit), interest_change);
  PriceVolumeFigures::Nature& sums = figures_.natures[static_cast<size_t>(nature)];
  sums.volume += tick.volume;
  // The change is in lots and the volume is not: a volume of 100 at 10 a lot with a change of 4
  // leaves 100 - 40 = 60. A change of 12 would give -20, and counts as 0.
  sums.swapped += std::max(tick.volume - std::abs(interest_change) * volume_unit, 0.0);
}

}  // namespace vexa
