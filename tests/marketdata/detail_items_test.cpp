/*
 * Tests which detail category a stock falls into and how the item list of a category is read from
 * and saved to the user's defui.ini. The first test builds one market with one stock for each row
 * of its table, so a row's number is also its market index. The second writes the user's file
 * first and then loads and saves against it.
 */
#include "marketdata/market/detail_items.h"

#include <gmock/gmock.h>

#include "core/process_values.h"
#include "platform/os/files/profile_files.h"
#include "platform/os/format.h"
#include "support/marketdata/test_store.h"

namespace vexa {
namespace {

TEST(DetailItems, TheCategoryGoesByTheStockTypeBeforeTheMarket) {
  // Futures, bonds and spot contracts go by the stock's kind even in a market of another kind. A
  // currency depends on its market: it is forex in a domestic stock market but stays with the
  // stocks in Hong Kong.
  const struct {
    MarketKind market;
    StockKind stock;
    DetailCategory category;
  } cases[] = {
      {MarketKind::kDomesticFutures, StockKind::kFuture, DetailCategory::kFutures},
      {MarketKind::kDomesticFutures, StockKind::kBondFuture, DetailCategory::kBondFutures},
      {MarketKind::kDomesticStocks, StockKind::kStockIndex, DetailCategory::kStocks},
      {MarketKind::kDomesticStocks, StockKind::kFuture, DetailCategory::kFutures},
      {MarketKind::kDomesticStocks, StockKind::kCurrency, DetailCategory::kForex},
      {MarketKind::kHongKongStocks, StockKind::kCurrency, DetailCategory::kHongKongStocks},
      {MarketKind::kHongKongStocks, StockKind::kBond, DetailCategory::kBonds},
      {MarketKind::kForex, StockKind::kRate, DetailCategory::kForex},
      {MarketKind::kForex, StockKind::kSpotContract, DetailCategory::kSpot},
      {MarketKind::kGlobalIndices, StockKind::kGlobalIndex, DetailCategory::kIndices},
      {MarketKind::kForeignFutures, StockKind::kForeignFuture, DetailCategory::kForeignFutures},
  };
  std::vector<TestMarket> markets;
  for (const auto& row : cases) {
    const auto code = static_cast<uint16_t>(markets.size() + 1);
    markets.push_back(MakeMarket(code, FormatGbk("M%d", code), row.market,
                                 {MakeStockType(row.stock, "ALL")}, {{"1", "一", ""}}));
  }
  const TestStore store(markets);

  for (uint8_t market = 0; market < std::size(cases); ++market) {
    EXPECT_EQ(StockDetailCategory(STKPTR::FromIndex(market, 0)), cases[market].category) << +market;
  }
  EXPECT_EQ(StockDetailCategory(STKPTR()), DetailCategory::kFutures);
}

TEST(DetailItems, EachCategoryKeepsAListOfItsOwn) {
  const TestStore store;
  const Path file = UserFolder() / "defui.ini";
  // The empty entry in "5,,7" is skipped. The 200 nines test a long list, which must not yield a
  // broken or stray entry.
  WriteText(file, Gbk("[UI]\nDetailItem30=5,,7\nDetailItem31=" + QString("9,").repeated(200)));

  EXPECT_EQ(LoadStockDetailItems(store.Stock("010101")), (DetailItems{5, 7}));
  // With system_only the user's file is passed over, or the first item would be 5.
  EXPECT_EQ(LoadDetailItems(DetailCategory::kFutures, /*system_only=*/true).front(), 31);
  EXPECT_THAT(LoadDetailItems(DetailCategory::kStocks), testing::Each(9));

  // A zero ends the list, so the 3 behind it is not saved.
  ASSERT_TRUE(SaveStockDetailItems(store.Stock("040512"), {48, 1, 0, 3}));
  EXPECT_EQ(GetProfileString(file, "UI", "DetailItem38"), "48,1");
}

}  // namespace
}  // namespace vexa
