#include "shell/quote_board/quote_board.h"

#include <gmock/gmock.h>

#include "dialogs/blocks/block_list_dialog.h"
#include "journey/watch_view.h"
#include "marketdata/block/block_group.h"
#include "net/info/info_events.h"
#include "shell/menus/frame_menus.h"
#include "shell/quote_board/board_cell.h"
#include "support/gui/input.h"
#include "support/gui/modal_script.h"
#include "support/marketdata/served_names.h"
#include "support/ui/user.h"

namespace vexa {
namespace {

using namespace sim_stock;

// Notes what a widget is asked to paint.
class PaintSpy : public QObject {
 public:
  explicit PaintSpy(QWidget& widget) { widget.installEventFilter(this); }
  bool eventFilter(QObject*, QEvent* event) override {
    if (event->type() == QEvent::Paint) painted += static_cast<QPaintEvent*>(event)->region();
    return false;
  }

  QRegion painted;
};

class Board : public testing::Test {
 protected:
  // The page shows sugar alone, and the user has a block of copper, gold and rebar.
  void SetUp() override {
    terminal_.view_kinds().Register<WatchView>(WatchView::kType);
    ASSERT_TRUE(terminal_.Start());
    WatchView::Show(terminal_, kSugar);
    BLOCK& block = *Blocks().AddUserBlock("金属"_gbk);
    for (const SimStock& stock : {kCopper, kGold, kRebar}) block.Append(StoredStock(stock));
    ASSERT_TRUE(Blocks().SaveUserBlocks());
    block_ = block.id;
    terminal_.frame().menus().Item(MenuId::kQuoteBoard).Click();
    DrainEvents();
  }

  QuoteBoard& board() { return terminal_.frame().quote_board(); }
  QPoint Cell(int col, int row) { return board().CellRect(col, row).Center(); }
  void Choose(const QString& item) {
    ModalScript script;
    script.OnMenu({item});
    Click(board(), Cell(0, 0), Qt::RightButton);
  }

  Terminal terminal_;
  TestSimulator& simulator_ = terminal_.simulator();
  BlockId block_ = BlockId::kNone;
};

TEST_F(Board, ShowsTheChosenBlockLiveAndPassesItsInstrumentsOn) {
  {
    ModalScript script;
    script.OnMenu({"选择商品"});
    script.OnDialog<TEdtBlk>([](TEdtBlk& dialog) {
      auto& list = *dialog.findChild<TXPListBox*>();
      EXPECT_TRUE(dialog.findChild<QWidget*>("Button3")->isVisible()) << "no new block from here";
      list.setCurrentItem(list.findItems("金属", Qt::MatchExactly).value(0));
      dialog.accept();
    });
    Click(board(), Cell(0, 0), Qt::RightButton);
  }
  ASSERT_TRUE(WaitUntil([&] { return StoreHasQuote(simulator_, kRebar); }));
  DrainEvents();
  const PaintSpy spy(board());
  simulator_.PushPrice(kRebar, simulator_.Quote(kRebar).last + 1);
  ASSERT_TRUE(WaitUntil([&] { return spy.painted.contains(Cell(0, 1)); }));

  std::vector<STKPTR> chosen;
  QObject::connect(&terminal_.page(), &TMultiViewMain::InstrumentChosen, &spy,
                   [&](STKPTR stock) { chosen.push_back(stock); });
  Click(board(), Cell(1, 1));
  Click(board(), Cell(1, 0));
  EXPECT_THAT(chosen, testing::ElementsAre(StoredStock(kGold)));

  DoubleClick(board(), Cell(0, 1));
  const VIEW_ATTR_15& chart = terminal_.active_view().attr();
  EXPECT_EQ(chart.type, ViewType::kTrend);
  EXPECT_EQ(chart.stock, StoredStock(kRebar));
  EXPECT_EQ(chart.stock_list.current, 2);
}

TEST_F(Board, StreamsOnlyWhatHasRoomAndKeepsItsShapeOverARestart) {
  board().SetBlock(Blocks().FindBlockIdByIdentity("SYSBLK_SHFE"));
  Choose("3列");
  EXPECT_EQ(std::ssize(board().ShownItems()), 3 * (board().height() / board().DefaultRowHeight()));

  board().SetBlock(block_);
  QWidget& splitter = *terminal_.frame().findChild<QWidget*>("Splitter1");
  const int cell = board().DefaultColWidth();
  const int edge = terminal_.page().width() - 5;
  DragMouse(terminal_.page(), {edge, 100}, {edge + cell, 100});
  EXPECT_EQ(board().ColCount(), 2);
  DrainEvents();
  DragMouse(splitter, {1, 10}, {1 + cell * 3 / 2, 10});
  EXPECT_EQ(board().ColCount(), 1);
  EXPECT_EQ(board().width(), cell);
  EXPECT_TRUE(terminal_.WaitForStream(kRebar));

  ASSERT_TRUE(terminal_.Restart());
  EXPECT_EQ(board().ColCount(), 1);
  EXPECT_EQ(board().ShownItems().size(), 3U);
}

TEST_F(Board, WhileHiddenItStillFollowsAReloadAndForgetsADeletedBlock) {
  board().SetBlock(block_);
  ASSERT_TRUE(terminal_.WaitForStream(kGold));
  Choose("关闭");
  EXPECT_TRUE(terminal_.WaitForStream(kGold, false));

  const Handle frame = terminal_.frame().mailbox().handle();
  BLOCK& later = *Blocks().AddUserBlock("糖"_gbk);
  later.Append(StoredStock(kSugar));
  board().SetBlock(later.id);
  Blocks().RemoveUserBlock(block_);  // The later block gets another id in the reload.
  ASSERT_TRUE(Blocks().SaveUserBlocks());
  const uint8_t market = StoredStock(kSugar).market;
  ServedTables tables = TablesOf(*GetMarket(market));
  tables.names.pop_back();
  Send(frame, MarketTablesArrived{market, tables});
  board().Show(true);
  ASSERT_EQ(board().ShownItems().size(), 1U);

  board().Show(false);
  Send(frame, BlockDeleted{Blocks().FindBlockByName("糖"_gbk)->id});
  board().Show(true);
  EXPECT_TRUE(board().ShownItems().empty());
}

TEST(BoardCell, SetsTheLastTwoDigitsApart) {
  for (const auto& [price, decimals, head, tail] : {std::tuple(6543.21, 2, "6543.", "21"),
                                                    {6543.2, 1, "654", "3.2"},
                                                    {3456.0, 0, "34", "56"},
                                                    {7.0, 0, "", "7"}}) {
    EXPECT_EQ(SplitPrice::Of(price, decimals).head, head);
    EXPECT_EQ(SplitPrice::Of(price, decimals).tail, tail);
  }
}

}  // namespace
}  // namespace vexa
