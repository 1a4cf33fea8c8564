// A market may come without its name table, or not at all, and have both the next time. What the
// user has stored of its instruments cannot be found then, but is kept.
#pragma once

#include "marketdata/market/market_table.h"

namespace vexa {

inline bool LacksNames(const TMarketData* market) { return !market || market->stock_count() == 0; }

}  // namespace vexa
