// The periods of a chart, and the order in which F8 steps through them.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

namespace vexa {

// The numbers are stored in pages.
enum class ChartCycle : uint8_t {
  kTick = 0,
  kMinute1 = 1,
  kMinute3 = 2,
  kAnyMinutes = 3,
  kMinute5 = 4,
  kMinute15 = 5,
  kMinute30 = 6,
  kMinute60 = 7,
  kDay = 8,
  kWeek = 9,
  kMonth = 10,
  kQuarter = 11,
  kAnyDays = 12,
  kMinute120 = 13,
  kMinute240 = 14,
};

inline constexpr size_t kChartCycleCount = 15;

struct ChartPeriod {
  bool operator==(const ChartPeriod&) const = default;

  ChartCycle cycle = ChartCycle::kTick;
  // A hidden one is stepped over.
  bool visible = false;
};

// Every cycle exactly once.
using CycleOrder = std::array<ChartPeriod, kChartCycleCount>;

// The default order until it is loaded.
CycleOrder& ChartPeriodOrder();
void LoadCycleOrder();
[[nodiscard]] bool SaveCycleOrder();

}  // namespace vexa
