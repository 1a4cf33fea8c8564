// Which figures a chart's information panel shows, and in what order, for each kind of instrument.
#pragma once

#include <array>

#include "marketdata/market/stk_ptr.h"

namespace vexa {

// The numbers are in the settings' keys, and give the order of the dialog's tabs.
enum class DetailCategory : uint8_t {
  kFutures = 0,
  kStocks = 1,
  kForex = 2,
  kIndices = 3,
  kHongKongStocks = 4,
  kForeignFutures = 5,
  kSpot = 6,
  kBonds = 7,
  kBondFutures = 8,
};

inline constexpr size_t kDetailCategoryCount = 9;

// Item numbers, up to the first 0.
using DetailItems = std::array<uint8_t, 128>;

DetailCategory StockDetailCategory(STKPTR stock);

DetailItems LoadDetailItems(DetailCategory category, bool system_only = false);
DetailItems LoadStockDetailItems(STKPTR stock, bool system_only = false);
[[nodiscard]] bool SaveDetailItems(DetailCategory category, const DetailItems& items);
[[nodiscard]] bool SaveStockDetailItems(STKPTR stock, const DetailItems& items);

}  // namespace vexa
