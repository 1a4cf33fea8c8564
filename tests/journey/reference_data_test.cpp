#include <gtest/gtest.h>

#include "calc/data_center.h"
#include "calc/options/options_data_center.h"
#include "marketdata/market/lookups.h"
#include "net/info/info_events.h"
#include "support/marketdata/served_names.h"
#include "support/shell/terminal.h"

namespace vexa {
namespace {

TEST(ReferenceData, OptionsFollowAnUnderlyingThatMovesInAnotherMarket) {
  Terminal terminal;
  ASSERT_TRUE(terminal.Start());
  const auto underlying_code = [] {
    const IDS* fund =
        DataCenter::Get<OptionsDataCenter>().FindSeriesUnderlyingRecord("50ETF", "2603");
    return fund ? Gbk(fund->code.view()) : Gbk();
  };
  ASSERT_EQ(underlying_code(), "510050");

  TMarketData& exchange = *FindMarketByCode(market_code::kShse);
  ServedTables tables = TablesOf(exchange);
  tables.names.erase(tables.names.begin());
  Send(terminal.frame().mailbox().handle(), MarketTablesArrived{exchange.index(), tables});
  EXPECT_EQ(underlying_code(), "510050");
}

}  // namespace
}  // namespace vexa
