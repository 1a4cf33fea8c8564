// Which quotes of the store are live: they have come since the server began to stream them, and it
// still does. Any other is from before, or has been cleared. UI thread only.
#pragma once

#include "marketdata/market/stk_ptr.h"

namespace vexa {

bool IsQuoteLive(STKPTR stock);
void MarkQuoteLive(STKPTR stock);
// The server streams it no more.
void EndLiveQuote(STKPTR stock);
void EndLiveQuotes(uint8_t market_index);

}  // namespace vexa
