// An instrument's records in the store, looked up once for an operation on its history.
#pragma once

#include <optional>

#include "marketdata/market/market_data.h"

namespace vexa {

// A price of 0 is "none".
int32_t FirstGiven(std::initializer_list<int32_t> prices);

struct LoadedStock {
  // Nothing when the tables do not hold it.
  static std::optional<LoadedStock> Of(STKPTR stock);

  const StockTypeInfo& type() const { return market.GetTypeInfo(name); }
  bool IsVolumeTickType() const { return market.IsVolumeTickType(name.type); }
  // There, a tick's open interest is a running total.
  bool InStockMarket() const {
    return market.kind() == MarketKind::kDomesticStocks ||
           market.kind() == MarketKind::kHongKongStocks;
  }
  // There, open interest cannot move by more than a trade's volume unless trades were missed.
  bool InFuturesMarket() const { return market.kind() == MarketKind::kDomesticFutures; }

  // Stretches the quote's high and low, where it has them, to a price from the day's history.
  void WidenQuoteRange(int32_t price) const;
  // Where the day's history has come further than the quote. It does not always tell the time.
  void CatchUpQuote(double volume, int32_t price, PackedTickTime traded_at = {}) const;

  STKPTR stock;
  TMarketData& market;
  const IDS& name;
  QuoteRecord& quote;
};

}  // namespace vexa
