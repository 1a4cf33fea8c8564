/*
 * Steps to a neighbouring instrument through the record's list if it has one, else through the
 * block or the market.
 */
#include "chart/stock_pager.h"

#include "marketdata/market/lookups.h"
#include "views/child_view.h"

namespace vexa {

std::optional<STKPTR> StepThroughStocks(VIEW_ATTR_15& attr, int step) {
  if (auto& [items, current] = attr.stock_list; items) {
    const int count = static_cast<int>(items->size());
    if (count == 0) return std::nullopt;
    // Adding count keeps the sum from going negative: of 5, from 0 by -1 gives 4.
    current = (std::clamp(current, 0, count - 1) + step + count) % count;
    return (*items)[current];
  }
  const STKPTR stock = attr.stock;
  const STKPTR next = (step > 0 ? NextStockInBlock : PrevStockInBlock)(attr.current_block, stock);
  const TMarketData* market = FindMarketByIndex(stock.market);
  // The block led nowhere else, so the market is tried.
  if (!next.SameInstrument(stock) || !market) return next;
  return (step > 0 ? NextStockInMarket : PrevStockInMarket)(*market, stock);
}

}  // namespace vexa
