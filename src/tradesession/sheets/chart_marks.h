// What a chart shows of the account's positions and working orders.
#pragma once

#include <vector>

#include "marketdata/market/stk_ptr.h"
#include "tradegw/records.h"

namespace vexa {

class TradeAccount;

struct PositionMark {
  ContractCode instrument_id;
  // Of the orders that opened it.
  TradeDirection direction = TradeDirection::kBuy;
  int volume = 0;
  double open_price = 0;
  double volume_multiple = 0;
};

struct PL_ORDER {
  ExchangeId exchange_id;
  ContractCode instrument_id;
  int order_number = 0;
  TradeDirection direction = TradeDirection::kBuy;
  OffsetFlag offset = OffsetFlag::kOpen;
  int volume = 0;
  int traded_volume = 0;
  double price = 0;
  // It has been cancelled in order to be placed again.
  bool being_modified = false;
};

struct ChartOrderMarks {
  static constexpr size_t kMostPositions = 4;

  std::vector<PositionMark> positions;
  std::vector<PL_ORDER> orders;
};

// Empty without an account.
ChartOrderMarks CollectChartOrderMarks(const TradeAccount* account, STKPTR stock);

}  // namespace vexa
