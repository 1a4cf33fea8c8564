// A market starts a new day, or gets a new name table, under whatever is open.
#include <gmock/gmock.h>

#include "dialogs/blocks/stock_picker.h"
#include "marketdata/block/block_group.h"
#include "marketdata/market/lookups.h"
#include "net/info/info_client.h"
#include "net/link/clients.h"
#include "quote/table/quote_table.h"
#include "shell/alarms/frame_alarms.h"
#include "support/gui/modal_script.h"
#include "support/platform/waiting.h"
#include "support/shell/terminal.h"
#include "support/sim/stored_quotes.h"
#include "support/ui/user.h"
#include "views/panes/going_back.h"
#include "views/user_blocks.h"

namespace vexa {
namespace {

using namespace sim_stock;
using testing::ElementsAre;

class MarketReload : public testing::Test {
 protected:
  // The table shows the user's block of copper and gold.
  void SetUp() override {
    ASSERT_TRUE(terminal_.Start());
    const BlockId earlier = Blocks().AddUserBlock("旧的"_gbk)->id;
    BLOCK& block = *Blocks().AddUserBlock("金属"_gbk);
    for (const SimStock& stock : {kCopper, kGold}) block.Append(StoredStock(stock));
    metals_ = block.id;
    Blocks().RemoveUserBlock(earlier);  // A reload closes the gap, which changes the later id.
    ASSERT_TRUE(Blocks().SaveUserBlocks());
    ASSERT_TRUE(table().ShowBlock(metals_));
    ASSERT_TRUE(RowsAreLive());
  }

  TReport& table() { return dynamic_cast<TReport&>(terminal_.active_view()); }

  bool RowsAreLive() {
    simulator_.PushPrice(kGold, simulator_.Quote(kGold).last + 2);
    return WaitUntil(
        [&] { return StoreHasQuote(simulator_, kCopper) && StoreHasQuote(simulator_, kGold); });
  }

  void ListAContractBefore(const SimStock& stock) {
    const STKPTR before = StoredStock(stock);
    rebuilt_ = false;
    terminal_.frame().hooks().after_blocks_rebuilt.Add([this](uint8_t) { rebuilt_ = true; });
    simulator_.AddInstrument(stock, "010199", "新合约"_gbk);
    NormalClient->RequestCodeUpdate(before.market);
    EXPECT_TRUE(WaitUntil([&] { return rebuilt_; }));
    EXPECT_NE(StoredStock(stock), before);
  }

  Terminal terminal_;
  TestSimulator& simulator_ = terminal_.simulator();
  BlockId metals_ = BlockId::kNone;
  bool rebuilt_ = false;
};

TEST_F(MarketReload, AnOpenTableKeepsItsInstrumentsAndTheirQuotes) {
  simulator_.RollDay();
  EXPECT_TRUE(RowsAreLive());

  table().LocateStock(StoredStock(kGold));
  ListAContractBefore(kCopper);
  EXPECT_EQ(table().selected_stock(), StoredStock(kGold));
  EXPECT_THAT(*table().CurrentStockList().items,
              ElementsAre(StoredStock(kCopper), StoredStock(kGold)));
  EXPECT_TRUE(RowsAreLive());
}

TEST_F(MarketReload, GoingBackNeverShowsAnotherContract) {
  for (const ViewType type : {ViewType::kTrend, ViewType::kKLine}) {
    VIEW_ATTR_15 chart = DefaultViewAttr(type);
    chart.stock = StoredStock(kCopper);
    terminal_.page().ReplaceView(terminal_.active_view(), chart);
    DrainEvents();
  }
  ListAContractBefore(kCopper);
  GoBack(terminal_.active_view());
  EXPECT_EQ(terminal_.active_view().attr().stock, StoredStock(kCopper));
}

TEST_F(MarketReload, AnAlarmFollowsItsContractAndIsSaved) {
  TAlarm& engine = terminal_.frame().alarms().desk().engine();
  for (const SimStock& stock : {kCopper, kSugar}) {
    ASSERT_TRUE(engine.AddAlarm(AlarmData::On(StoredStock(stock))));
    DrainEvents();
    EXPECT_EQ(TAlarm().alarms().size(), engine.alarms().size());
    ListAContractBefore(stock);
    EXPECT_EQ(engine.alarms().back().stock, StoredStock(stock));
  }
}

TEST_F(MarketReload, AnOpenPickerGivesTheInstrumentThatItShows) {
  ModalScript script;
  script.OnDialog([&](QDialog& picker) {
    ListAContractBefore(kCopper);
    picker.accept();
  });
  const auto picked = TSelStockDlg::Pick(terminal_.frame(), {.block = metals_});
  EXPECT_EQ(picked.value().stock, StoredStock(kCopper));
}

class AddToBlockKey : public MarketReload,
                      public testing::WithParamInterface<Qt::KeyboardModifier> {};

TEST_P(AddToBlockKey, AddsTheContractThatItWasPressedOn) {
  ASSERT_TRUE(table().ShowBlock(Blocks().FindBlockOfStock(StoredStock(kCopper))));
  table().LocateStock(StoredStock(kCopper));
  ModalScript script;
  script.OnDialog([&](QDialog& picker) {
    ListAContractBefore(kCopper);
    picker.accept();
  });
  PressKey(Qt::Key_Z, GetParam());
  DrainEvents();
  const BLOCK& own = *UserBlocks().front();
  ASSERT_EQ(own.items.size(), 1U);
  EXPECT_EQ(own.items[0].ToStkPtr(), StoredStock(kCopper));
}

INSTANTIATE_TEST_SUITE_P(CtrlAndAlt, AddToBlockKey,
                         testing::Values(Qt::ControlModifier, Qt::AltModifier));

}  // namespace
}  // namespace vexa
