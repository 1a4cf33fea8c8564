// What the gateway knows of exchanges.
#pragma once

#include "platform/os/gbk.h"

namespace vexa {

// Whether today's lots are closed by an offset of their own. No exchange of ours asks for that.
constexpr bool TradeIsCloseTodayMarket(GbkView /*exchange_id*/) { return false; }

// All others are foreign, and so are their contracts' quotes.
bool IsDomesticExchange(GbkView exchange_id);

// Only seven foreign exchanges have an index, from 1; the others give an empty name, and 0.
GbkView TradeExchangeName(int index);
int TradeExchangeIndex(GbkView exchange_id);

}  // namespace vexa
