// What a run of bars adds up to.
#pragma once

#include <span>

#include <QString>

#include "chart/kline/model/ex_rights.h"
#include "chart/price_display.h"
#include "marketdata/history/periods.h"
#include "marketdata/market/market_info.h"

namespace vexa {

// The bars whose times lie in the range.
std::span<const KLineBar> BarsInRange(std::span<const KLineBar> bars, TimeRange range);

// A figure that the instrument or the bars do not have is empty.
struct ZoneStatistics {
  static ZoneStatistics Of(std::span<const KLineBar> bars, STKPTR stock, AgentKind period,
                           const PriceDisplay& prices = {});

  QString open;
  QString high;
  QString low;
  QString close;
  QString volume;
  // For futures, the change of the open interest.
  QString amount;
  QString weighted_price;
  QString change;
  QString amplitude;
  QString turnover;
};

}  // namespace vexa
