// The snapshots of the trade log, from which a complaint can be traced afterwards. A list ends with
// an empty record.
#pragma once

#include "tradesession/book/position.h"
#include "tradesession/conditions/condition_order.h"
#include "tradesession/contracts/contract_table.h"

namespace vexa {

// Its prices are the stored numbers times 0.001, whatever the instrument's divisor.
void LogStopTriggerQuote(const TradeLog& log, GbkView code, const TriggerPrices& prices);
void LogPositionStops(const TradeLog& log, std::span<const InvestorPosition_Lite> positions);

// The local ones, newest first.
void LogConditionOrders(const TradeLog& log, std::span<const ConditionOrder> orders);
// Up to the creation time. The snapshot has the state as its 14th field, a firing the number.
Gbk ConditionLogFields(const ConditionOrder& order, int fourteenth);

// `hedge` is the order entry's.
void LogTradeSettings(const TradeLog& log, const TradeSettings& settings, HedgeFlag hedge);

// `side` is an index of ProductDefaults::auto_stops.
void LogAutoStop(const TradeLog& log, GbkView code, const TradeProduct& product, size_t side);
// Of those that have any.
void LogAutoStopSettings(const TradeLog& log, const ContractTable::Products& products);

}  // namespace vexa
