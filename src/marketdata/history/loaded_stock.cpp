/*
 * Finds an instrument's rows in the market's tables and hands out references to them, so a change
 * to the quote reaches the store itself, even through the const methods. An unknown market or an
 * index past the table gives nothing.
 */
#include "marketdata/history/loaded_stock.h"

#include <algorithm>

#include "core/no_value.h"
#include "marketdata/market/lookups.h"

namespace vexa {

int32_t FirstGiven(std::initializer_list<int32_t> prices) {
  const auto* given =
      std::ranges::find_if(prices, [](int32_t price) { return ValueOrZero(price) != 0; });
  return given == prices.end() ? 0 : *given;
}

std::optional<LoadedStock> LoadedStock::Of(STKPTR stock) {
  TMarketData* market = FindMarketByIndex(stock.market);
  if (!market || stock.index >= market->stock_count()) return std::nullopt;
  const IDS& name = market->instruments()[stock.index];
  return LoadedStock{STKPTR::FromNameRecord(&name), *market, name, market->quotes()[stock.index]};
}

void LoadedStock::WidenQuoteRange(int32_t price) const {
  if (ValueOrZero(price) == 0) return;
  if (quote.high != 0 && price > quote.high) quote.high = price;
  if (quote.low != 0 && price < quote.low) quote.low = price;
}

void LoadedStock::CatchUpQuote(double volume, int32_t price, PackedTickTime traded_at) const {
  // The larger running total counts as the later state, and an equal one changes nothing.
  if (!(quote.volume < volume)) return;
  quote.volume = volume;
  quote.last = price;
  quote.traded_at = traded_at;
}

}  // namespace vexa
