#include "marketdata/market/live_quotes.h"

#include <array>
#include <vector>

namespace vexa {
namespace {

// By the instrument's index.
std::vector<bool>& LiveOnesOf(uint8_t market_index) {
  static std::array<std::vector<bool>, kNoMarket + 1> live;
  return live[market_index];
}

}  // namespace

bool IsQuoteLive(STKPTR stock) {
  const std::vector<bool>& live = LiveOnesOf(stock.market);
  return stock.index < live.size() && live[stock.index];
}

void MarkQuoteLive(STKPTR stock) {
  std::vector<bool>& live = LiveOnesOf(stock.market);
  if (stock.index >= live.size()) live.resize(stock.index + 1);
  live[stock.index] = true;
}

void EndLiveQuote(STKPTR stock) {
  if (IsQuoteLive(stock)) LiveOnesOf(stock.market)[stock.index] = false;
}

void EndLiveQuotes(uint8_t market_index) { LiveOnesOf(market_index).clear(); }

}  // namespace vexa
