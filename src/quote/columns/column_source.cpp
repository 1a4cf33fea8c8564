/*
 * Gathers references to one instrument's records, so that the column rules share a single lookup.
 */
#include "quote/columns/column_source.h"

#include "core/no_value.h"
#include "marketdata/market/lookups.h"
#include "marketdata/market/shown_facts.h"

namespace vexa {

std::optional<ColumnSource> ColumnSource::Of(STKPTR stock) {
  const TMarketData* market = FindMarketByIndex(stock.market);
  // The index subscripts both the instruments and the quotes below, so it must be under the
  // market's count.
  if (!market || stock.index >= market->stock_count()) return std::nullopt;
  const IDS& record = market->instruments()[stock.index];
  // The key's type comes from the record, whatever type the caller passed.
  return ColumnSource{.stock = {stock.market, record.type, stock.index},
                      .market = *market,
                      .type = market->GetTypeInfo(record),
                      .record = record,
                      .quote = market->quotes()[stock.index],
                      .reference = GetRefPrice(&record)};
}

bool ColumnSource::HasOpenInterest() const { return KeepsOpenInterest(market.kind()); }

double ColumnSource::Price(int32_t stored) const { return record.ToPrice(ValueOrZero(stored)); }

}  // namespace vexa
