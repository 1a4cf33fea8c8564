// What the tables and the charts must agree on when they show an instrument.
#pragma once

#include "marketdata/market/market_info.h"
#include "marketdata/market/stk_ptr.h"
#include "platform/os/gbk.h"

namespace vexa {

// The exchange's own code for the instrument where it has one, else ours.
GbkView DisplayCode(STKPTR stock);

constexpr bool KeepsOpenInterest(MarketKind kind) {
  return kind == MarketKind::kDomesticFutures || kind == MarketKind::kForeignFutures ||
         kind == MarketKind::kSpot;
}

}  // namespace vexa
