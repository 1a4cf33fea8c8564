// From a handle to an instrument's records, and from a code to the instrument.
//
// Codes match without regard to case, and the first of equal codes counts. What is not there is
// null.
#pragma once

#include "marketdata/market/market_table.h"

namespace vexa {

struct KLineBar;

// These go by the handle's market and index; its type plays no part.
const IDS* GetNameRecord(STKPTR stock);
const StockExtName* GetExtNameRecord(STKPTR stock);
QuoteRecord* GetQuoteRecord(STKPTR stock);
RecentTrades* GetRecentTrades(STKPTR stock);
FinanceRecord* GetFinanceRecord(STKPTR stock);
const StockTypeInfo* GetStockType(STKPTR stock);
bool IsIndex(STKPTR stock);

const IDS* FindStockByCode(GbkView code, uint8_t market_index);
// Searches the given market, which must be a loaded one, and then the others if `all_markets`. The
// result tells the market in which the code was found.
const IDS* FindStockRecordAnyMarket(GbkView code, uint8_t market_index = 0,
                                    bool all_markets = true);
[[nodiscard]] std::optional<STKPTR> LookupStockCode(GbkView code, uint8_t market_index,
                                                    bool all_markets);

// ResolveMappedCode through a cache, which remembers misses too.
const IDS* FindStockByMappedCode(GbkView code, uint8_t market_index);
// By the instrument's own code if there is such a one, and otherwise by mapping.
const IDS* FindStockByAnyCode(GbkView code, uint8_t market_index);
void ClearCodeCache();

// The price that a change is measured against: the previous settlement or the previous close as
// the stock type has it, each standing in for the other. 0 for null.
bool UsesSettlementRef(const IDS* record);
int32_t GetRefPrice(const IDS* record);
int32_t GetRefPriceOfStock(STKPTR stock);
// What a position is valued at: the last price, and until the day's first trade the previous
// settlement. 0 without either.
double GetValuationPrice(const IDS* record);
// The same for the day after `bar`.
int32_t GetBarRefPrice(const KLineBar& bar, const IDS* record);

}  // namespace vexa
