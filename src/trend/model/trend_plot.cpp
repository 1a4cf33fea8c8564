/*
 * Finds points, references and neighbours by slot in runs that may have gaps between them.
 */
#include "trend/model/trend_plot.h"

#include <algorithm>
#include <cstdlib>

namespace vexa {

const TrendPoint* TrendPlot::At(int slot) const {
  for (const TrendRun& run : runs) {
    if (run.Holds(slot)) return &run.points[slot - run.first];
  }
  return nullptr;
}

int32_t TrendPlot::ReferenceAt(int slot) const {
  const auto run =
      std::ranges::find_if(runs, [slot](const auto& each) { return each.Holds(slot); });
  // A slot in a gap, or in a run without a reference of its own, gets the plot's.
  return run != runs.end() && run->reference != 0 ? run->reference : reference;
}

int TrendPlot::NearestSlot(int slot) const {
  int nearest = LastSlot();
  for (const TrendRun& run : runs) {
    const int candidate = std::clamp(slot, run.first, run.end() - 1);
    // With runs over slots 0 to 9 and 20 to 29, slot 14 gives 9: five slots away, against six to
    // 20.
    if (std::abs(candidate - slot) < std::abs(nearest - slot)) nearest = candidate;
  }
  return nearest;
}

int TrendPlot::SlotBeside(int slot, int step) const {
  for (int next = slot + step; runs.front().first <= next && next <= LastSlot(); next += step) {
    if (At(next)) return next;
  }
  return NearestSlot(slot);
}

}  // namespace vexa
