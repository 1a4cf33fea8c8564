// An instrument's trades without a server: those of a file, and those that come with quotes.
#pragma once

#include "marketdata/market/lookups.h"
#include "support/marketdata/history_aids.h"

namespace vexa {

// Each tick has its own volume, and the hour of the market's clock. The quote follows the last.
inline void StoreTicks(STKPTR stock, HistoryFileKind kind, std::vector<TickRecord> ticks) {
  QuoteRecord& quote = *GetQuoteRecord(stock);
  quote.volume = 0;
  for (TickRecord& tick : ticks) {
    tick.volume = quote.volume += tick.volume;
    quote.last = tick.price;
    quote.open_interest = tick.open_interest;
  }
  WriteTicks(stock, kind, ticks);
}

// A buyer takes so many lots, which leaves the open interest as it is.
inline void BuyLive(STKPTR stock, int32_t price, int lots) {
  QuoteRecord& quote = *GetQuoteRecord(stock);
  quote.last = price;
  quote.last_volume = static_cast<float>(lots);
  quote.volume += lots;
  CDataAgent::ApplyQuoteUpdate(stock, QuoteChange::kNewTrade | QuoteChange::kBuyerInitiated);
  CDataAgent::EndBatchAll();
}

}  // namespace vexa
