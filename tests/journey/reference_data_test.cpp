/*
 * Checks that reference data from the server reaches the features built on it: the underlying of
 * an option series, and the blocks offered in menus and dialogs. Each test runs its own terminal.
 * One sends a changed name table to the running frame and looks the underlying up again. The block
 * tests restart the terminal before they open a block, and ServeABlock puts the files for one of
 * them on the simulator ahead of that restart.
 */
#include <gmock/gmock.h>

#include "calc/data_center.h"
#include "calc/options/options_data_center.h"
#include "marketdata/block/block_group.h"
#include "marketdata/block/server_blocks.h"
#include "marketdata/market/lookups.h"
#include "net/info/info_events.h"
#include "quote/table/quote_table.h"
#include "support/marketdata/served_names.h"
#include "support/quote/table_page.h"
#include "support/shell/menu_user.h"
#include "support/shell/terminal.h"
#include "support/sim/stored_quotes.h"
#include "support/ui/user.h"
#include "ui/controls/lists/xp_list_box.h"

namespace vexa {
namespace {

TEST(ReferenceData, OptionsFollowAnUnderlyingThatMovesInAnotherMarket) {
  Terminal terminal;
  ASSERT_TRUE(terminal.Start());
  // Looks the record up on each call and returns a copy of its code, so no pointer is kept while
  // the name table is replaced. A missing record gives an empty code, which fails the comparison.
  const auto underlying_code = [] {
    const IDS* fund =
        DataCenter::Get<OptionsDataCenter>().FindSeriesUnderlyingRecord("50ETF", "2603");
    return fund ? Gbk(fund->code.view()) : Gbk();
  };
  ASSERT_EQ(underlying_code(), "510050");

  TMarketData& exchange = *FindMarketByCode(market_code::kShse);
  ServedTables tables = TablesOf(exchange);
  // Without the first name, every later record moves down by one: what was at index 5 is now at 4.
  // An index remembered from before would point to the wrong instrument.
  tables.names.erase(tables.names.begin());
  Send(terminal.frame().mailbox().handle(), MarketTablesArrived{exchange.index(), tables});
  EXPECT_EQ(underlying_code(), "510050");
}

// One block of one type, which the market menu names.
void ServeABlock(TestSimulator& simulator, const SimStock& item) {
  const auto serve = [&](const char* name, size_t head_size, const auto&... records) {
    // The file begins with head_size filler bytes, and the records follow in the order of the
    // arguments.
    Bytes file(head_size);
    (AppendRecord(file, records), ...);
    simulator.ServeFile("Block\\" + Gbk(name), std::move(file));
  };
  // The numbers link the files: type 7 leads to Block7.idx, its entry 7001 to 7001.dat, and the
  // menu node names the same block as Special_7001.
  serve("BlockType.idx", 4, ServerBlockType{7, "行业"_gbk.view()});
  serve("Block7.idx", 5, uint32_t{1}, ServerBlockEntry{7001, "有色"_gbk.view()});
  serve("7001.dat", 5, uint16_t{1}, ServerBlockItem{item.market_code, item.code.view()});
  std::string menu = ReadText("..\\cfg\\UserMarket.xml").bytes();
  // Seven is the length of the tag, so the new node becomes the first child of Nodes.
  menu.insert(menu.find("<Nodes>") + 7,
              "<Node Category=\"BlockRef\"><MenuName>有色</MenuName>"
              "<Block Identity=\"Special_7001\"/></Node>");
  simulator.ServeFile("UserMarket.xml", Bytes(menu.begin(), menu.end()));
}

TEST(ReferenceData, TheServersBlocksAreInTheMenuAfterTheNextLogin) {
  Terminal terminal;
  ASSERT_TRUE(terminal.Start());
  ServeABlock(terminal.simulator(), sim_stock::kGold);
  ASSERT_TRUE(terminal.Restart());
  ChooseFromMainMenu(terminal.frame(), {"板块", "有色"});
  const auto& table = dynamic_cast<TReport&>(terminal.active_view());
  EXPECT_THAT(*table.CurrentStockList().items, testing::ElementsAre(StoredStock(sim_stock::kGold)));
}

TEST(ReferenceData, AGroupOfTheServersBlocksOffersThemToOpen) {
  Terminal terminal;
  ASSERT_TRUE(terminal.Start());
  ASSERT_TRUE(terminal.Restart());
  ModalScript script;
  // Both answers are scripted before the key press: first the group is picked in the dialog, then
  // the block in the menu that follows.
  script.OnDialog([](QDialog& dialog) {
    auto& list = *dialog.findChild<TXPListBox*>();
    list.setCurrentItem(list.findItems("行业板块", Qt::MatchExactly).value(0));
    dialog.accept();
  });
  script.OnMenu({"银行"});
  PressKey(Qt::Key_M, Qt::ControlModifier);
  const BLOCK* shown = Blocks().FindBlockById(terminal.active_view().attr().current_block);
  ASSERT_TRUE(shown);
  EXPECT_EQ(shown->name.ToQString(), "银行");
  EXPECT_EQ(shown->items.size(), 4U);
  const auto& table = dynamic_cast<TReport&>(terminal.active_view());
  // A column number of -1 means that the table does not show the column.
  EXPECT_NE(GridColumnOf(table, ColumnId::kAmount), -1);
  EXPECT_EQ(GridColumnOf(table, ColumnId::kOpenInterest), -1) << "a share has none";
}

}  // namespace
}  // namespace vexa
