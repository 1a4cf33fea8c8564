/*
 * Sorts an instrument into a settings category and reads or writes that category's item list. The
 * functions that take a handle work out its category and pass on to those that take a category, so
 * loading and saving meet at the same key. In memory a list is a fixed array that a 0 closes; in
 * the settings it is stored without that 0, unless it has no items.
 */
#include "marketdata/market/detail_items.h"

#include <algorithm>

#include "core/settings/configure_mgr.h"
#include "marketdata/market/market_table.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr GbkView kDefaultItems =
    "31,30,29,28,27,17,18,19,20,21,1,2,3,4,5,6,7,8,9,10,37,38,11,12,13,14";

Gbk SettingKey(DetailCategory category) {
  // The category's number directly follows the 3, so kBonds (7) has the key "DetailItem37".
  // Renumbering the enum would hand stored lists to other categories.
  return FormatGbk("DetailItem3%i", static_cast<int>(category));
}

DetailCategory CategoryOf(MarketKind market, StockKind stock) {
  // The first match wins, and the bond and spot kinds go before the market: a bond on a domestic
  // stock market gets kBonds, not kStocks.
  if (stock == StockKind::kBond) return DetailCategory::kBonds;
  if (stock == StockKind::kBondFuture) return DetailCategory::kBondFutures;
  if (stock == StockKind::kSpotContract) return DetailCategory::kSpot;
  if (market == MarketKind::kHongKongStocks) return DetailCategory::kHongKongStocks;
  if (stock == StockKind::kCurrency || market == MarketKind::kForex) return DetailCategory::kForex;
  if (market == MarketKind::kDomesticStocks && stock != StockKind::kFuture) {
    return DetailCategory::kStocks;
  }
  if (market == MarketKind::kGlobalIndices) return DetailCategory::kIndices;
  if (market == MarketKind::kForeignFutures) return DetailCategory::kForeignFutures;
  return DetailCategory::kFutures;
}

}  // namespace

DetailCategory StockDetailCategory(STKPTR stock) {
  const TMarketData* market = GetMarket(stock.market);
  if (!market) return DetailCategory::kFutures;
  return CategoryOf(market->kind(), market->GetTypeInfo(stock.type).kind);
}

DetailItems LoadDetailItems(DetailCategory category, bool system_only) {
  const std::vector<int> numbers = ConfigureMgr::GetInstance().GetIntList(
      ConfigFile::kDetailItems, "UI", SettingKey(category), kDefaultItems, ",", system_only);
  // Zero-filled, so fewer than 128 numbers are closed by a 0. Numbers past the 128th are dropped.
  DetailItems items{};
  std::copy_n(numbers.begin(), std::min(numbers.size(), items.size()), items.begin());
  return items;
}

DetailItems LoadStockDetailItems(STKPTR stock, bool system_only) {
  return LoadDetailItems(StockDetailCategory(stock), system_only);
}

bool SaveDetailItems(DetailCategory category, const DetailItems& items) {
  // An empty value would bring the shipped list back, so one without items has its end alone.
  const auto end = std::max(std::ranges::find(items, 0), items.begin() + 1);
  // 5, 9, 0 is stored as 5 and 9, and a leading 0 as a single 0.
  const std::vector<int> numbers(items.begin(), end);
  return ConfigureMgr::GetInstance().SetIntList(ConfigFile::kDetailItems, "UI",
                                                SettingKey(category), numbers);
}

bool SaveStockDetailItems(STKPTR stock, const DetailItems& items) {
  return SaveDetailItems(StockDetailCategory(stock), items);
}

}  // namespace vexa
