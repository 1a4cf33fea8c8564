#include "marketdata/market/market_table.h"

#include <algorithm>
#include <array>
#include <atomic>

namespace vexa {
namespace {

// The slots never move and the count follows them, so a timer that fires during a login sees only
// whole markets.
std::array<std::unique_ptr<TMarketData>, kMaxMarkets> markets;
std::atomic<uint8_t> market_count = 0;
std::vector<uint8_t> priority_markets;

template <typename Predicate>
TMarketData* FindMarketIf(Predicate matches) {
  for (const auto& market : MarketTable()) {
    if (matches(*market)) return market.get();
  }
  return nullptr;
}

}  // namespace

std::span<const std::unique_ptr<TMarketData>> MarketTable() {
  return {markets.data(), MarketCount()};
}

uint8_t MarketCount() { return market_count.load(std::memory_order_acquire); }

TMarketData* GetMarket(uint8_t market_index) {
  return FindMarketByIndex(market_index < MarketCount() ? market_index : 0);
}

TMarketData* FindMarketByIndex(size_t market_index) {
  return market_index < MarketCount() ? markets[market_index].get() : nullptr;
}

TMarketData* FindMarketByCode(uint16_t market_code) {
  return FindMarketIf([&](const TMarketData& market) { return market.code() == market_code; });
}

TMarketData* FindMarketByName(GbkView folder) {
  return FindMarketIf(
      [&](const TMarketData& market) { return EqualsIgnoringCase(market.folder(), folder); });
}

uint8_t FindMarketIndexByCode(uint16_t market_code) {
  const TMarketData* market = FindMarketByCode(market_code);
  return market ? market->index() : kNoMarket;
}

uint16_t GetMarketCode(uint8_t market_index) {
  const TMarketData* market = FindMarketByIndex(market_index);
  return market ? market->code() : 0;
}

int FindStockTypeByGroupCode(uint8_t market_index, GbkView group_code) {
  const TMarketData* market = FindMarketByIndex(market_index);
  if (!market) return -1;
  const auto types = market->types();
  const auto found = std::ranges::find_if(types, [&](const StockTypeInfo& type) {
    return EqualsIgnoringCase(type.group_code, group_code);
  });
  return found == types.end() ? -1 : static_cast<int>(found - types.begin());
}

std::span<const uint8_t> PriorityMarkets() { return priority_markets; }

size_t GetPriorityMarketCount() { return priority_markets.size(); }

uint8_t GetPriorityMarket(size_t position) {
  return position < priority_markets.size() ? priority_markets[position] : 0;
}

TMarketData& AddMarket(const MarketInfo& info) {
  const uint8_t index = MarketCount();
  if (info.kind == MarketKind::kDomesticFutures) AddPriorityMarket(index);
  markets.at(index) = std::make_unique<TMarketData>(index, info);
  market_count.store(index + 1, std::memory_order_release);
  return *markets[index];
}

void ClearMarkets() {
  market_count = 0;
  for (auto& market : markets) market.reset();
}

void AddPriorityMarket(uint8_t market_index) {
  if (std::ranges::count(priority_markets, market_index) == 0) {
    priority_markets.push_back(market_index);
  }
}

void ClearPriorityMarkets() { priority_markets.clear(); }

}  // namespace vexa
