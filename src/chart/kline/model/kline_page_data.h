// What a pane remembers of its K-line chart, and so what a saved page holds of it.
#pragma once

#include "chart/kline/model/kline_model.h"
#include "views/records/view_data.h"

namespace vexa {

void RestoreKLineModel(KLineModel& model, const MVCDATA_17& data);
// Overlays beyond the eighth are left out.
void StoreKLineModel(const KLineModel& model, MVCDATA_17& data);

// The usual period in place of one that there is not; a free period is at least 1 long.
BarCycle BarCycleOf(const VIEW_ATTR_15& attr);

}  // namespace vexa
