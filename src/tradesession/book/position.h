// All that is held of one contract, side and hedge flag. No exchange of ours closes today's lots
// apart from older ones, so one record holds both.
#pragma once

#include <span>

#include "marketdata/market/stk_ptr.h"
#include "tradesession/book/stop_order.h"
#include "tradesession/context/position_key.h"
#include "tradesession/log/trade_log.h"

namespace vexa {

struct InvestorPosition_Lite : PositionKey {
  const PositionKey& key() const { return *this; }
  int ClosableVolume() const { return std::max(volume - frozen_volume - closing_volume, 0); }
  int LotsWithoutStopLoss() const { return volume - stops.StopLossVolume(); }
  int CountStopOrders() const { return static_cast<int>(stops.entries.size()); }
  void SortStopOrders() { stops.Sort(direction); }
  NearestStops GetNearestStops() const { return stops.Nearest(direction); }

  int volume = 0;
  // By working close orders.
  int frozen_volume = 0;
  // By closes of which the broker has yet to tell, or whose fills have yet to come.
  int closing_volume = 0;
  // Averages; 0 while the contract is not tradable. The holding price of an older lot is its last
  // settlement price.
  double open_price = 0;
  double holding_price = 0;
  // The same of the lots from before today.
  double old_open_price = 0;
  double old_holding_price = 0;
  // Some of those were closed, and only the broker knows what the others cost.
  bool needs_refresh = false;
  StopOrderPointer stops;
  // No instrument while the contract is not tradable.
  STKPTR stock;
};

// A list in the log ends with an empty record.
void LogPositionStops(const TradeLog& log, std::span<const InvestorPosition_Lite> positions);

}  // namespace vexa
