#include "views/records/view_data.h"

#include "core/settings/configure_mgr.h"
#include "views/view_settings.h"

namespace vexa {
namespace {

constexpr uint32_t kDefaultTrendWindows = 2;

void LoadOverlayIndicators(ChartData& chart) {
  const Gbk names = view_setting::kMainFormulas.Get();
  size_t count = 0;
  for (GbkView name : names.view().Split(',')) {
    const FormulaDescriptor* formula = ZqCalc_GetIndexByName(name.Trimmed());
    if (formula && formula->pane == FormulaPane::kOverlay && count < kMaxOverlays) {
      chart.overlay_indicators[count++] = name.Trimmed();
    }
  }
}

}  // namespace

ChartData::ChartData() {
  for (auto& lines : reference_lines) lines[0].value_bits = CVxIndexRefLine::kEndMark;
}

MVCDATA_17 MVCDATA_17::ForNewPane() {
  MVCDATA_17 data;
  data.StoreReport(DefaultViewAttr(ViewType::kReport));
  data.blocks.current = 0;

  data.chart.trend_window_count = kDefaultTrendWindows;
  data.chart.info_visible =
      ConfigureMgr::GetInstance().GetInt(ConfigFile::kDefUi, "UI", "InfoVisible", 1) != 0;
  data.property_flags = UserPropertyFlags();
  return data;
}

void MVCDATA_17::StoreReport(const VIEW_ATTR_15& attr) {
  blocks.Assign(attr.blocks, attr.current_block);
  columns = decltype(columns)::Of(attr);
  sorted_upwards = !attr.descending;
}

bool MVCDATA_17::NamesFormulas() const {
  return chart.windows.count != 0 || !chart.windows.indicators[0].empty();
}

void MVCDATA_17::NameUsualFormulas() {
  const VIEW_ATTR_15 kline = DefaultViewAttr(ViewType::kKLine);
  chart.windows = {kline.window_count, kline.indicators};
  LoadOverlayIndicators(chart);
  // The heights may be those of fewer windows, or of more.
  const WindowRatios ratios = window_ratios;
  const size_t measured = std::ranges::count_if(ratios, [](float ratio) { return ratio > 0; });
  if (measured != std::min<size_t>(kline.window_count, ratios.size())) window_ratios = {};
}

void MVCDATA_17::ForgetFormulas() {
  chart.windows = {};
  chart.overlay_indicators = {};
}

}  // namespace vexa
