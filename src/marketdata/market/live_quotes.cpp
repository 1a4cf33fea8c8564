#include "marketdata/market/live_quotes.h"

#include <array>
#include <bitset>

namespace vexa {
namespace {

// By the instrument's index. A quote that marks itself must not allocate.
std::bitset<kNoStock + 1>& LiveOnesOf(uint8_t market_index) {
  static std::array<std::bitset<kNoStock + 1>, kNoMarket + 1> live;
  return live[market_index];
}

}  // namespace

bool IsQuoteLive(STKPTR stock) { return LiveOnesOf(stock.market)[stock.index]; }
void MarkQuoteLive(STKPTR stock) { LiveOnesOf(stock.market)[stock.index] = true; }
void EndLiveQuote(STKPTR stock) { LiveOnesOf(stock.market)[stock.index] = false; }
void EndLiveQuotes(uint8_t market_index) { LiveOnesOf(market_index).reset(); }

}  // namespace vexa
