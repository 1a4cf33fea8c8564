// What the tables and the charts must agree on when they show an instrument.
#pragma once

#include <optional>

#include "marketdata/market/market_info.h"
#include "marketdata/market/stk_ptr.h"
#include "platform/os/gbk.h"

namespace vexa {

// The exchange's own code for the instrument where it has one, else ours.
GbkView DisplayCode(STKPTR stock);

// Of prices in units of the divisor. A rise is a rise against a negative reference, too. Nothing
// when either is missing.
std::optional<double> PercentChange(int32_t price, int32_t reference);

constexpr bool KeepsOpenInterest(MarketKind kind) {
  return kind == MarketKind::kDomesticFutures || kind == MarketKind::kForeignFutures ||
         kind == MarketKind::kSpot;
}

}  // namespace vexa
