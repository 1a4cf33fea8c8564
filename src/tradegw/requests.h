// What the terminal asks of the broker.
#pragma once

#include "tradegw/records.h"

namespace vexa {

struct OrderRequest {
  ExchangeId exchange_id;
  ContractCode instrument_id;
  TradeDirection direction = TradeDirection::kBuy;
  OffsetFlag offset = OffsetFlag::kOpen;
  HedgeFlag hedge = HedgeFlag::kSpeculation;
  OrderPriceType price_type = OrderPriceType::kLimit;
  double price = 0;  // Goes out to the finest tick, and as 0 for any price.
  int32_t volume = 0;
};

struct ConditionOrderRequest {
  OrderRequest order;
  TriggerCondition trigger = TriggerCondition::kLastAtOrAbove;
  double trigger_price = 0;
  int32_t expiry_day = 0;  // 0: until cancelled. Any other: for this trading day.
};

struct CancelConditionRequest {
  ExchangeId exchange_id;
  ContractCode instrument_id;
  int32_t order_number = 0;
  FixedGbk<21> order_sys_id;
};

struct MaxVolumeRequest {
  ExchangeId exchange_id;
  ContractCode instrument_id;
  TradeDirection direction = TradeDirection::kBuy;
  OffsetFlag offset = OffsetFlag::kOpen;
  HedgeFlag hedge = HedgeFlag::kSpeculation;
};

struct SinglePositionRequest {
  ContractCode instrument_id;
  PositionDirection direction = PositionDirection::kLong;
  HedgeFlag hedge = HedgeFlag::kSpeculation;
};

enum class StatementKind : int32_t { kDay = 1, kMonth = 2 };
enum class StatementStyle : int32_t { kTradeByTrade = 0, kMarkToMarket = 1 };

struct StatementRequest {
  Gbk date;  // YYYYMMDD or YYYYMM, as typed; empty for the latest.
  StatementKind kind = StatementKind::kDay;
  StatementStyle style = StatementStyle::kTradeByTrade;
};

// What a request that has failed did at the broker.
enum class RequestFate {
  kRefused,
  kNotSent,  // The link was down.
  kUnknown,  // It left and got no answer, so it may well have been carried out.
};

enum class PasswordKind : int32_t { kTrading = 0, kFunds = 1 };

}  // namespace vexa
