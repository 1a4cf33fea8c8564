// The terminal against a server that does otherwise what our simulator is free to choose.
#include <gmock/gmock.h>

#include "marketdata/block/block_group.h"
#include "marketdata/market/lookups.h"
#include "quote/grid/table_grid.h"
#include "quote/sorting/report_sorter.h"
#include "quote/table/quote_table.h"
#include "support/platform/waiting.h"
#include "support/shell/terminal.h"
#include "views/pages/page_file.h"
#include "views/pages/page_store.h"

namespace vexa {
namespace {

class OtherServer : public testing::Test {
 protected:
  void SetUp() override {
    terminal_.simulator().With([](Simulator& simulator) {
      simulator.content().habits = {.ranks_backwards = true,
                                    .lists_markets_backwards = true,
                                    .group_prefix = "X",
                                    .broken_names = market_code::kSzse,
                                    .no_folder = market_code::kForex};
    });
    ASSERT_TRUE(terminal_.Start());
  }

  TReport& table() { return dynamic_cast<TReport&>(terminal_.active_view()); }

  Terminal terminal_;
};

TEST_F(OtherServer, TheLoginGoesOnWithoutWhatIsUnsoundAndThePagesOpenOnFutures) {
  EXPECT_EQ(FindMarketByCode(market_code::kForex), nullptr);
  EXPECT_EQ(FindMarketByCode(market_code::kSzse)->stock_count(), 0);
  EXPECT_EQ(GetMarketCode(table().selected_stock().market), market_code::kShfe);

  OpenPage(terminal_.page(), SystemPagePath(1));
  DrainEvents();
  for (TMultiViewChild* view : terminal_.page().views()) {
    auto& exchange = dynamic_cast<TReport&>(*view);
    EXPECT_FALSE(exchange.rows().empty());
    EXPECT_EQ(exchange.grid().TopRow(), TableGrid::kFirstRow);
  }
}

TEST_F(OtherServer, ARankingGoesByTheInstrumentsThatItNames) {
  const auto closes_fall = [&] {
    std::vector<double> closes;
    for (int index = 0; index < table().rows().count(); ++index) {
      const IDS& record = *GetNameRecord(table().rows().Stock(index));
      closes.push_back(record.ToPrice(
          terminal_.simulator().Quote({market_code::kShfe, record.code.view()}).prev_close));
    }
    return std::ranges::is_sorted(closes, std::greater());
  };
  ASSERT_FALSE(closes_fall());
  Send(table().handle(), SortByColumn{ColumnId::kPrevClose});
  EXPECT_TRUE(WaitUntil(closes_fall));
}

}  // namespace
}  // namespace vexa
