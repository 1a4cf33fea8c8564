// The loaded markets. TDataIO fills the table; everyone else reads it.
#pragma once

#include <memory>
#include <span>

#include "marketdata/market/market_data.h"

namespace vexa {

// By market index.
std::span<const std::unique_ptr<TMarketData>> MarketTable();
uint8_t MarketCount();

// Market 0 for an index past the count; null only while there is no market.
TMarketData* GetMarket(uint8_t market_index);
// Null for an index past the count.
TMarketData* FindMarketByIndex(size_t market_index);
TMarketData* FindMarketByCode(uint16_t market_code);
TMarketData* FindMarketByName(GbkView folder);
// kNoMarket when there is none.
uint8_t FindMarketIndexByCode(uint16_t market_code);
// 0 for an index past the count.
uint16_t GetMarketCode(uint8_t market_index);
// -1 when there is none. Case is ignored.
int FindStockTypeByGroupCode(uint8_t market_index, GbkView group_code);

// Priority markets hold the contracts that can be traded: they keep extended names, and their
// codes are mapped.
std::span<const uint8_t> PriorityMarkets();
size_t GetPriorityMarketCount();
// 0 for a position past the count.
uint8_t GetPriorityMarket(size_t position);

// For the loader.
TMarketData& AddMarket(const MarketInfo& info);
void ClearMarkets();
void AddPriorityMarket(uint8_t market_index);
void ClearPriorityMarkets();

}  // namespace vexa
