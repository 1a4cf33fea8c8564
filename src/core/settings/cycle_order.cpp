#include "core/settings/cycle_order.h"

#include <algorithm>
#include <vector>

#include "core/settings/configure_mgr.h"

namespace vexa {
namespace {

// An item of the setting is '0' for hidden or '1' for visible, and then the cycle's text.
constexpr GbkView kDefaultOrder = "0T,11,13,15,115,130,160,1120,1240,0Y,1D,1W,1M,1S,0X";
constexpr size_t kMaxSettingBytes = 63;
// By ChartCycle.
constexpr std::string_view kCycleTexts[] = {"T", "1", "3", "Y", "5", "15",  "30", "60",
                                            "D", "W", "M", "S", "X", "120", "240"};
static_assert(std::size(kCycleTexts) == kChartCycleCount);

void AddIfNew(std::vector<ChartPeriod>& periods, size_t code, bool visible) {
  const auto cycle = static_cast<ChartCycle>(code);
  if (std::ranges::count(periods, cycle, &ChartPeriod::cycle) == 0) {
    periods.push_back({cycle, visible});
  }
}

CycleOrder ParseCycleOrder(GbkView setting) {
  std::vector<ChartPeriod> periods;
  std::string_view rest = setting.Left(kMaxSettingBytes).bytes();
  while (!rest.empty()) {
    const bool visible = rest.front() != '0';
    rest.remove_prefix(1);
    const std::string_view text = rest.substr(0, rest.find(','));
    const size_t code = std::ranges::find(kCycleTexts, text) - kCycleTexts;
    const bool known = code < kChartCycleCount;
    if (known) AddIfNew(periods, code, visible);
    rest.remove_prefix(std::min(rest.size(), known ? text.size() + 1 : 1));
  }
  for (size_t code = 0; code < kChartCycleCount; ++code) AddIfNew(periods, code, false);

  CycleOrder order;
  std::ranges::copy(periods, order.begin());
  return order;
}

}  // namespace

CycleOrder& ChartPeriodOrder() {
  static CycleOrder order = ParseCycleOrder(kDefaultOrder);
  return order;
}

void LoadCycleOrder() {
  ChartPeriodOrder() = ParseCycleOrder(ConfigureMgr::GetInstance().GetString(
      ConfigFile::kSetting, "Parameter", "CycleOrder", kDefaultOrder));
}

bool SaveCycleOrder() {
  std::string setting;
  for (const ChartPeriod& period : ChartPeriodOrder()) {
    if (!setting.empty()) setting += ',';
    setting += period.visible ? '1' : '0';
    setting += kCycleTexts[static_cast<size_t>(period.cycle)];
  }
  return ConfigureMgr::GetInstance().SetString(ConfigFile::kSetting, "Parameter", "CycleOrder",
                                               GbkView::FromBytes(setting));
}

}  // namespace vexa
