// What a pane remembers of its K-line chart, and so what a saved page holds of it.
#pragma once

#include "chart/kline/model/kline_model.h"
#include "views/records/view_data.h"

namespace vexa {

void RestoreKLineModel(KLineModel& model, const MVCDATA_17& data);
// Overlays beyond the eighth are left out.
void StoreKLineModel(const KLineModel& model, MVCDATA_17& data);

// What no page holds, for VIEW_ATTR_15::chart_look.
std::any LookOf(const KLineModel& model);
void RestoreLook(KLineModel& model, const std::any& look);
// To where the same bars were left. Call it once its bars are loaded.
void ScrollBack(KLineModel& model, const std::any& look);

// The usual period in place of one that there is not; a free period is at least 1 long.
BarCycle BarCycleOf(const VIEW_ATTR_15& attr);

}  // namespace vexa
