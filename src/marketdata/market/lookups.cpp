/*
 * Turns a handle into a pointer to its record in one of the market's tables, and a code into a
 * name record. The handle getters share one bounds-checked access, and the price functions build
 * on them. Code searches try the market's own index first and, where asked, a per-market map of
 * other codes that is kept between calls. The pointers lead into the market's own tables, so they
 * must not outlive the market.
 */
#include "marketdata/market/lookups.h"

#include <map>

#include "core/no_value.h"
#include "marketdata/codes/code_mapping.h"
#include "marketdata/history/kline_bar.h"

namespace vexa {
namespace {

// By market index, made when first searched.
std::map<uint8_t, MarketCodeMap> code_maps;

// The handle's element of one of its market's tables.
template <typename TableOf>
auto ElementOf(STKPTR stock, TableOf table_of) -> decltype(table_of(*GetMarket(0)).data()) {
  TMarketData* market = FindMarketByIndex(stock.market);
  if (!market) return nullptr;
  const auto table = table_of(*market);
  // The bound is that of the table asked for, so a market that keeps no finance records or
  // extended names gives null here, even for an instrument that exists.
  return stock.index < table.size() ? &table[stock.index] : nullptr;
}

int32_t ChooseRefPrice(const IDS* record, int32_t settlement, int32_t close) {
  // 0 counts as missing: with a settlement of 0 and a close of 5000 the result is 5000. It is 0
  // only if both are.
  if (UsesSettlementRef(record)) return settlement ? settlement : close;
  return close ? close : settlement;
}

}  // namespace

const IDS* GetNameRecord(STKPTR stock) {
  return ElementOf(stock, [](TMarketData& market) { return market.instruments(); });
}

const StockExtName* GetExtNameRecord(STKPTR stock) {
  return ElementOf(stock, [](TMarketData& market) { return market.ext_names(); });
}

QuoteRecord* GetQuoteRecord(STKPTR stock) {
  return ElementOf(stock, [](TMarketData& market) { return market.quotes(); });
}

RecentTrades* GetRecentTrades(STKPTR stock) {
  return ElementOf(stock, [](TMarketData& market) { return market.recent_trades(); });
}

FinanceRecord* GetFinanceRecord(STKPTR stock) {
  return ElementOf(stock, [](TMarketData& market) { return market.finance(); });
}

const StockTypeInfo* GetStockType(STKPTR stock) {
  const IDS* record = GetNameRecord(stock);
  // The type comes from the name record, not from the handle. A record was found, so the market
  // exists and needs no check of its own.
  return record ? &GetMarket(stock.market)->GetTypeInfo(*record) : nullptr;
}

bool IsIndex(STKPTR stock) {
  const StockTypeInfo* type = GetStockType(stock);
  return type && IsIndexKind(type->kind);
}

const IDS* FindStockByCode(GbkView code, uint8_t market_index) {
  const TMarketData* market = FindMarketByIndex(market_index);
  return market ? market->FindStockByCode(code) : nullptr;
}

const IDS* FindStockRecordAnyMarket(GbkView code, uint8_t market_index, bool all_markets) {
  if (market_index >= MarketCount()) return nullptr;
  const IDS* record = FindStockByCode(code, market_index);
  // Stops at the first hit, so among the other markets the lowest index wins. The given market
  // comes up again here, which costs a search but changes nothing.
  for (uint8_t other = 0; all_markets && !record && other < MarketCount(); ++other) {
    record = FindStockByCode(code, other);
  }
  return record;
}

std::optional<STKPTR> LookupStockCode(GbkView code, uint8_t market_index, bool all_markets) {
  const IDS* record = FindStockRecordAnyMarket(code, market_index, all_markets);
  if (!record) return std::nullopt;
  return STKPTR::FromNameRecord(record);
}

const IDS* FindStockByMappedCode(GbkView code, uint8_t market_index) {
  const TMarketData* market = FindMarketByIndex(market_index);
  if (!market) return nullptr;
  // try_emplace builds the map only if the market has none yet; later searches go to the same one.
  return code_maps.try_emplace(market_index, *market).first->second.ResolveMappedCode(code);
}

const IDS* FindStockByAnyCode(GbkView code, uint8_t market_index) {
  const IDS* record = FindStockByCode(code, market_index);
  return record ? record : FindStockByMappedCode(code, market_index);
}

// Maps are kept until this is called, and the next search of a market builds its map anew.
void ClearCodeCache() { code_maps.clear(); }

bool UsesSettlementRef(const IDS* record) {
  const TMarketData* market = record ? FindMarketByIndex(record->market) : nullptr;
  return market && UsesSettlementRef(market->GetTypeInfo(*record).kind);
}

int32_t GetRefPrice(const IDS* record) {
  const QuoteRecord* quote = GetQuoteRecord(STKPTR::FromNameRecord(record));
  return quote ? ChooseRefPrice(record, quote->prev_settlement, quote->prev_close) : 0;
}

int32_t GetRefPriceOfStock(STKPTR stock) { return GetRefPrice(GetNameRecord(stock)); }

double GetValuationPrice(const IDS* record) {
  const QuoteRecord* quote = GetQuoteRecord(STKPTR::FromNameRecord(record));
  if (!quote) return 0;
  const int32_t last = ValueOrZero(quote->last);
  // Unlike the reference price, this never falls back on the previous close. With no last price, a
  // previous settlement of 35120 and a divisor of 10, it gives 3512.
  return record->ToPrice(last != 0 ? last : ValueOrZero(quote->prev_settlement));
}

int32_t GetBarRefPrice(const KLineBar& bar, const IDS* record) {
  // The bar's own settlement and close are the previous ones for the day that follows it.
  return record ? ChooseRefPrice(record, bar.settlement, bar.close) : 0;
}

}  // namespace vexa
