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

  const VIEW_ATTR_15 kline = DefaultViewAttr(ViewType::kKLine);
  data.chart.trend_window_count = kDefaultTrendWindows;
  data.chart.windows = {kline.window_count, kline.indicators};
  data.chart.info_visible =
      ConfigureMgr::GetInstance().GetInt(ConfigFile::kDefUi, "UI", "InfoVisible", 1) != 0;
  LoadOverlayIndicators(data.chart);
  data.property_flags = kline.property_flags;
  return data;
}

void MVCDATA_17::StoreReport(const VIEW_ATTR_15& attr) {
  blocks.Assign(attr.blocks, attr.current_block);
  columns = decltype(columns)::Of(attr);
}

}  // namespace vexa
