// The periods of a K-line chart, as menus offer them.
#pragma once

#include "core/keys/commands.h"
#include "core/settings/cycle_order.h"

namespace vexa {

struct KLinePeriod {
  const char* name;
  const char* caption;
  ChartCycle period;
  Command key;
};

// In the order of the chart's menu.
inline constexpr KLinePeriod kKLinePeriods[] = {
    {"N12", "日线", ChartCycle::kDay, Command::kDay},
    {"N13", "周线", ChartCycle::kWeek, Command::kWeek},
    {"N14", "月线", ChartCycle::kMonth, Command::kMonth},
    {"N17", "季线", ChartCycle::kQuarter, Command::kQuarter},
    {"N21", "任意天", ChartCycle::kAnyDays, Command::kAnyDays},
    {"N16", "1分钟", ChartCycle::kMinute1, Command::kMinute1},
    {"N31", "3分钟", ChartCycle::kMinute3, Command::kMinute3},
    {"N51", "5分钟", ChartCycle::kMinute5, Command::kMinute5},
    {"N151", "15分钟", ChartCycle::kMinute15, Command::kMinute15},
    {"N301", "30分钟", ChartCycle::kMinute30, Command::kMinute30},
    {"N601", "60分钟", ChartCycle::kMinute60, Command::kMinute60},
    {"N1201", "120分钟", ChartCycle::kMinute120, Command::kMinute120},
    {"N2401", "240分钟", ChartCycle::kMinute240, Command::kMinute240},
    {"N22", "任意分", ChartCycle::kAnyMinutes, Command::kAnyMinutes},
};
// All but the tick chart.
static_assert(std::size(kKLinePeriods) == kChartCycleCount - 1);

}  // namespace vexa
