// 量比: how fast an instrument trades today, against its recent days.
#pragma once

#include "marketdata/market/trading_day.h"

namespace vexa {

// `base` is the volume of an average day.
inline double PaceOfVolume(const TMarketData& market, const StockTypeInfo& type, double volume,
                           double base) {
  return type.total_minutes * volume / base / MinutesOfQuotes(market, type);
}

}  // namespace vexa
