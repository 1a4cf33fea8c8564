// The three names of a period: a chart's cycle, an agent's kind, and the file that serves it.
#pragma once

#include <cstdint>

#include "core/settings/cycle_order.h"

namespace vexa {

enum class AgentKind : uint8_t {
  kTicks = 1,        // All of the day's.
  kRecentTicks = 2,  // The last 50.
  kTrend = 3,
  kNoData = 4,
  // From here to kLastBars an agent holds KLineBars; the two bounds themselves never have any.
  kFirstBars = 5,
  kMinutes = 6,
  kDays = 7,
  kWeek = 8,
  kMonth = 9,
  kQuarter = 10,
  kLastBars = 11,
};

struct AgentPeriod {
  bool operator==(const AgentPeriod&) const = default;

  AgentKind kind = AgentKind::kNoData;
  // The minutes or days of a bar; 1 for longer bars, and 0 for the kinds that have no bars.
  uint32_t period = 0;
};

struct BarCycle {
  bool operator==(const BarCycle&) const = default;
  bool IsDayBased() const { return cycle >= ChartCycle::kDay && cycle <= ChartCycle::kAnyDays; }
  // 0 unless it is a cycle of minutes.
  uint32_t Minutes() const;

  ChartCycle cycle = ChartCycle::kDay;
  // Counts for kAnyMinutes and kAnyDays only.
  uint32_t multiplier = 1;
};

// The periods that the server supplies and that are kept on disk.
enum class KLineFileType : uint8_t { kMinute1 = 1, kMinute5 = 4, kMinute60 = 7, kDay = 8 };

// A cycle that has no bars gives days.
AgentPeriod MapCycleToAgentKind(ChartCycle cycle, uint32_t multiplier = 1);
// For kMinutes to kQuarter.
BarCycle CycleOf(AgentPeriod period);

// The longest base period of which the cycle is a multiple.
KLineFileType FileTypeOf(BarCycle cycle);
BarCycle CycleOf(KLineFileType type);

}  // namespace vexa
