// 量比: how fast an instrument trades today, against its recent days.
#pragma once

#include "marketdata/market/stock_type.h"

namespace vexa {

// `base` is the volume of an average day.
inline double PaceOfVolume(const StockTypeInfo& type, double volume, double base) {
  return type.total_minutes * volume / base / (type.elapsed_minutes + 1);
}

}  // namespace vexa
