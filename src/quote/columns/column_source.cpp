#include "quote/columns/column_source.h"

#include "core/no_value.h"
#include "marketdata/market/lookups.h"

namespace vexa {

std::optional<ColumnSource> ColumnSource::Of(STKPTR stock) {
  const TMarketData* market = FindMarketByIndex(stock.market);
  if (!market || stock.index >= market->stock_count()) return std::nullopt;
  const IDS& record = market->instruments()[stock.index];
  return ColumnSource{.stock = {stock.market, record.type, stock.index},
                      .market = *market,
                      .type = market->GetTypeInfo(record),
                      .record = record,
                      .quote = market->quotes()[stock.index],
                      .reference = GetRefPrice(&record)};
}

bool ColumnSource::HasOpenInterest() const {
  const MarketKind kind = market.kind();
  return kind == MarketKind::kDomesticFutures || kind == MarketKind::kForeignFutures ||
         kind == MarketKind::kSpot;
}

double ColumnSource::Price(int32_t stored) const { return record.ToPrice(ValueOrZero(stored)); }

GbkView DisplayCode(STKPTR stock) {
  const StockExtName* extended = GetExtNameRecord(stock);
  if (extended && !extended->empty()) return *extended;
  const IDS* record = GetNameRecord(stock);
  return record ? record->code.view() : GbkView();
}

}  // namespace vexa
