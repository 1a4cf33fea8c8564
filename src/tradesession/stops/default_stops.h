// The automatic stops of a contract, for lots that were opened in `direction` at `price`.
#pragma once

#include "tradesession/contracts/contract_info.h"

namespace vexa {

bool HasDefaultStopLoss(TradeDirection direction, const CContractInfo& contract);
bool HasDefaultTakeProfit(TradeDirection direction, const CContractInfo& contract);

// An option's percentage is rounded onto the grid: up after a buy, down after a sell. But a stop
// lies at least a tick from the fill, on the losing side, which may leave no price above 0.
double DefaultStopLossPrice(TradeDirection direction, double price, const CContractInfo& contract);
double DefaultTakeProfitPrice(TradeDirection direction, double price,
                              const CContractInfo& contract);
double DefaultTrailingDistance(TradeDirection direction, const CContractInfo& contract);

}  // namespace vexa
