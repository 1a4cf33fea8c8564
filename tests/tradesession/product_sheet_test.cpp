#include "tradesession/sheets/product_sheet.h"

#include <gmock/gmock.h>

#include "platform/os/format.h"
#include "support/marketdata/test_store.h"
#include "support/tradesession/hand_session.h"

namespace vexa {
namespace {

TEST(ProductSheet, AProductWhoseContractsLieApartIsListedOnceAndChangedWhole) {
  std::vector<BrokerInstrument> futures;
  std::vector<TestInstrument> quoted;
  for (const GbkView id : {GbkView("rb2605"), GbkView("cu2604"), GbkView("rb2610")}) {
    BrokerInstrument& future = futures.emplace_back();
    future.exchange_id = GbkView("SHFE");
    future.instrument_id = id;
    future.price_tick = 1;
    quoted.push_back({FormatGbk("%06i", quoted.size()), "合约", id});
  }
  const TestStore store({MakeMarket(market_code::kShfe, "SHFE", MarketKind::kDomesticFutures,
                                    {MakeStockType(StockKind::kFuture, "FUTURE")}, quoted)});
  HandSession trader;
  trader.LogIn(futures, {});
  ContractTable& table = trader.session().account()->contracts();

  EXPECT_THAT(ListProductCodes(table), testing::ElementsAre(Gbk("rb"), Gbk("cu")));
  ASSERT_TRUE(ChangeProduct(table, "rb", [](ProductDefaults& defaults) {
    defaults.auto_stops[ProductDefaults::kLong].stop_loss_ticks = 30;
  }));
  std::vector<uint32_t> ticks;
  for (const CContractInfo& contract : table.all()) {
    ticks.push_back(contract.auto_stops[ProductDefaults::kLong].stop_loss_ticks);
  }
  EXPECT_THAT(ticks, testing::ElementsAre(30, 0, 30));
}

}  // namespace
}  // namespace vexa
