#include "chart/stock_pager.h"

#include "marketdata/market/lookups.h"
#include "views/child_view.h"
#include "views/records/stored_names.h"

namespace vexa {

StockPager::StockPager(VIEW_ATTR_15& attr) : attr_(attr) {
  SetStock(attr.stock);
  SetList(attr.stock_list);
}

void StockPager::SetStock(STKPTR stock) {
  attr_.stock = stock;
  stock_text_ = StockTextOf(stock);
}

void StockPager::SetList(StockList list) {
  attr_.stock_list = std::move(list);
  list_texts_.clear();
  if (!attr_.stock_list.items) return;
  for (const STKPTR stock : *attr_.stock_list.items) list_texts_.push_back(StockTextOf(stock));
}

std::optional<STKPTR> StockPager::Step(int step) {
  if (auto& [items, current] = attr_.stock_list; items) {
    const int count = static_cast<int>(items->size());
    if (count == 0) return std::nullopt;
    current = (std::clamp(current, 0, count - 1) + step + count) % count;
    return (*items)[current];
  }
  const STKPTR stock = attr_.stock;
  const STKPTR next = (step > 0 ? NextStockInBlock : PrevStockInBlock)(attr_.current_block, stock);
  const TMarketData* market = FindMarketByIndex(stock.market);
  if (!next.SameInstrument(stock) || !market) return next;
  return (step > 0 ? NextStockInMarket : PrevStockInMarket)(*market, stock);
}

void StockPager::FindAgain() {
  attr_.stock = FindStockByText(stock_text_).value_or(STKPTR());
  if (!attr_.stock_list.items) return;
  auto items = std::make_shared<std::vector<STKPTR>>();
  int current = 0;
  for (int i = 0; i < std::ssize(list_texts_); ++i) {
    const auto stock = FindStockByText(list_texts_[i]);
    if (!stock) continue;
    if (i <= attr_.stock_list.current) current = static_cast<int>(items->size());
    items->push_back(*stock);
  }
  SetList({std::move(items), current});
}

}  // namespace vexa
