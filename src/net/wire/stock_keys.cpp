/*
 * Translates instrument handles into the two forms that wire records use: market code with index,
 * and market code with instrument code.
 */
#include "net/wire/stock_keys.h"

#include "marketdata/market/lookups.h"

namespace vexa {

std::vector<WireStock> ToWireStockList(std::span<const STKPTR> stocks) {
  std::vector<WireStock> list;
  // Keeps the order and any duplicates, and does not check that the index exists.
  for (const STKPTR stock : stocks) list.push_back({GetMarketCode(stock.market), stock.index});
  return list;
}

std::optional<STK_INFO> GetWireStockKey(STKMS stock) {
  const TMarketData* market = FindMarketByIndex(stock.market);
  // Must precede the indexing below; an index equal to the count is already past the end.
  if (!market || stock.index >= market->stock_count()) return std::nullopt;
  return STK_INFO{market->code(), market->instruments()[stock.index].code};
}

}  // namespace vexa
