/*
 * Lists nine markets whose options are written on instruments of the same list, and keeps the data
 * centres in step with them. The markets are loaded first and the centres after them. A reload
 * takes the centres down before the markets change, and then loads them again.
 */
#include "support/calc/option_store.h"

namespace vexa {

// The order must match OptionMarket, whose values are the indexes into this list. An entry gives
// code, name, extended name, type and decimals, with the type counting the market's own stock
// types from 0.
std::vector<TestMarket> OptionMarkets() {
  using namespace market_code;
  using enum MarketKind;
  using enum StockKind;
  constexpr uint16_t kGfexCode = 2400;
  constexpr uint16_t kShopCode = 2500;
  constexpr uint16_t kSzopCode = 2501;
  constexpr StockKind kFund{30};
  const StockTypeInfo futures = MakeStockType(kFuture, "FUTURE");
  const std::vector commodities = {futures, MakeStockType(kFutureOption, "OPTION")};
  const std::vector securities = {MakeStockType(kFund, "FUND"),
                                  MakeStockType(kStockIndex, "INDEX")};
  // SHOP and SZOP hold options alone, written on funds in SHSE and SZSE. Their contract stands in
  // the name and not in the extended name: 510050C2612M02800 is the call at 2.8.
  const std::vector stock_options = {MakeStockType(kStockOption, "OPTION")};
  return {
      MakeMarket(kShfe, "SHFE", kDomesticFutures, commodities,
                 {{"cu2701", "沪铜2701", "cu2701"}, {"cu-call", "沪铜2701购", "cu2701C70000", 1}}),
      MakeMarket(kDce, "DCE", kDomesticFutures, commodities,
                 {{"m2701", "豆粕2701", "m2701"},
                  {"m2705", "豆粕2705", "m2705"},
                  {"m-call", "豆粕2701购2800", "m2701-C-2800", 1, 1},
                  {"m-put", "豆粕2701沽2800", "m2701-P-2800", 1, 1},
                  {"m-far", "豆粕2705购3100", "m2705-C-3100", 1, 1}}),
      MakeMarket(kCzce, "CZCE", kDomesticFutures, commodities,
                 {{"SR2701", "白糖2701", "SR2701"}, {"SR-put", "白糖2701沽", "SR701P5800", 1, 1}}),
      MakeMarket(kGfexCode, "GFEX", kDomesticFutures, commodities,
                 {{"si2701", "工业硅2701", "si2701"}, {"si-call", "工业硅购", "C9000si2701", 1}}),
      MakeMarket(kCffex, "CFFEX", kDomesticFutures,
                 {futures, MakeStockType(kIndexOption, "OPTION")},
                 {{"IF2612", "沪深2612", "IF2612", 0, 1},
                  {"IO-call", "沪深2612购4000", "IO2612-C-4000", 1, 1},
                  {"IO-put", "沪深2612沽4000", "IO2612-P-4000", 1, 1}}),
      MakeMarket(kShse, "SHSE", kDomesticStocks, securities,
                 {{"000300", "沪深300", "", 1, 2}, {"510050", "50ETF", "", 0, 3}}),
      MakeMarket(kSzse, "SZSE", kDomesticStocks, securities, {{"159919", "300ETF", "", 0, 3}}),
      MakeMarket(kShopCode, "SHOP", kDomesticFutures, stock_options,
                 {{"50-call", "510050C2612M02800", "50ETF购12月2800", 0, 4},
                  {"50-put", "510050P2612M03200", "50ETF沽12月3200", 0, 4}}),
      MakeMarket(kSzopCode, "SZOP", kDomesticFutures, stock_options,
                 {{"300-call", "159919C2703M004000", "300ETF购3月4000", 0, 4}}),
  };
}

OptionStore::OptionStore(const std::vector<TestMarket>& markets, Content content)
    : TestStore(markets, content) {
  DataCenter::GetInstance().LoadAll();
}

void OptionStore::Reload() {
  // Goes first, so that no centre outlives the markets it was loaded from.
  DataCenter::GetInstance().DestroyAll();
  TestStore::Reload();
  DataCenter::GetInstance().LoadAll();
}

}  // namespace vexa
