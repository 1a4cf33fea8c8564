/*
 * Translates between a chart's cycles, an agent's kind with its period, and the file types kept on
 * disk. One table of the fixed cycles is searched in both directions, while the two cycles with a
 * multiplier are handled outside it. The choice of a file builds on both directions, because it
 * compares lengths in minutes.
 */
#include "marketdata/history/periods.h"

#include <algorithm>

namespace vexa {
namespace {

struct FixedCycle {
  ChartCycle cycle;
  AgentPeriod period;
};

constexpr FixedCycle kFixedCycles[] = {
    {ChartCycle::kMinute1, {AgentKind::kMinutes, 1}},
    {ChartCycle::kMinute3, {AgentKind::kMinutes, 3}},
    {ChartCycle::kMinute5, {AgentKind::kMinutes, 5}},
    {ChartCycle::kMinute15, {AgentKind::kMinutes, 15}},
    {ChartCycle::kMinute30, {AgentKind::kMinutes, 30}},
    {ChartCycle::kMinute60, {AgentKind::kMinutes, 60}},
    {ChartCycle::kMinute120, {AgentKind::kMinutes, 120}},
    {ChartCycle::kMinute240, {AgentKind::kMinutes, 240}},
    {ChartCycle::kDay, {AgentKind::kDays, 1}},
    {ChartCycle::kWeek, {AgentKind::kWeek, 1}},
    {ChartCycle::kMonth, {AgentKind::kMonth, 1}},
    {ChartCycle::kQuarter, {AgentKind::kQuarter, 1}},
};
// All but the tick chart and the two of any length.
static_assert(std::size(kFixedCycles) == kChartCycleCount - 3);

}  // namespace

uint32_t BarCycle::Minutes() const {
  const AgentPeriod agent = MapCycleToAgentKind(cycle, multiplier);
  // A multiplier of 0 counts as one minute, so 0 is left to mean a cycle that is not of minutes.
  return agent.kind == AgentKind::kMinutes ? std::max(agent.period, 1u) : 0;
}

AgentPeriod MapCycleToAgentKind(ChartCycle cycle, uint32_t multiplier) {
  if (cycle == ChartCycle::kAnyMinutes) return {AgentKind::kMinutes, multiplier};
  if (cycle == ChartCycle::kAnyDays) return {AgentKind::kDays, multiplier};
  const auto* fixed = std::ranges::find(kFixedCycles, cycle, &FixedCycle::cycle);
  return fixed == std::end(kFixedCycles) ? AgentPeriod{AgentKind::kDays, 1} : fixed->period;
}

BarCycle CycleOf(AgentPeriod period) {
  // The table has longer bars with period 1 only, so a week with period 0 or 3 must still find its
  // row.
  if (period.kind > AgentKind::kDays) period.period = 1;
  const auto* fixed = std::ranges::find(kFixedCycles, period, &FixedCycle::period);
  if (fixed != std::end(kFixedCycles)) return {fixed->cycle};
  const bool minutes = period.kind == AgentKind::kMinutes;
  return {minutes ? ChartCycle::kAnyMinutes : ChartCycle::kAnyDays, period.period};
}

KLineFileType FileTypeOf(BarCycle cycle) {
  if (cycle.IsDayBased()) return KLineFileType::kDay;
  // A cycle without minutes gives 0, which 60 would divide evenly; raised to 1, it falls through
  // to the one-minute file.
  const uint32_t minutes = std::max(cycle.Minutes(), 1u);
  for (const KLineFileType type : {KLineFileType::kMinute60, KLineFileType::kMinute5}) {
    // Longest first: 120 takes the 60-minute file, 15 the 5-minute one, and 3 fits neither.
    if (minutes % CycleOf(type).Minutes() == 0) return type;
  }
  return KLineFileType::kMinute1;
}

// A file type has the number of its cycle.
BarCycle CycleOf(KLineFileType type) { return {static_cast<ChartCycle>(type)}; }

}  // namespace vexa
