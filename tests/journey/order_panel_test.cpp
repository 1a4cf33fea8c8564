// The order panels and the ladder in the real frame, by keys and mouse.
#include <gmock/gmock.h>

#include "net/info/info_client.h"
#include "net/link/clients.h"
#include "orderentry/rules/contract_lists.h"
#include "platform/os/format.h"
#include "quote/option_board/option_board.h"
#include "quote/table/quote_table.h"
#include "shell/trading/frame_order_panels.h"
#include "sim/broker/broker.h"
#include "support/orderentry/panel_user.h"
#include "support/shell/menu_user.h"
#include "support/shell/trade_user.h"
#include "support/sim/stored_quotes.h"
#include "support/tradesession/trade_rig.h"
#include "support/tradewindow/list_user.h"
#include "ui/controls/tabs/xp_tab_control.h"
#include "ui/grid/draw_grid.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using testing::SizeIs;

// The tests act through the controls and then ask the broker what arrived, so an order that was
// never sent cannot pass for one. A position is waited for, as fills come back on their own time.
class OrderPanelJourney : public testing::Test {
 protected:
  static constexpr char kRebarCode[] = "rb2605";

  // The table stands on 螺纹, which is bid at bid_ and asked one above.
  void SetUp() override {
    ASSERT_TRUE(terminal_.Start());
    ASSERT_TRUE(LogInThroughWindow(terminal_));
    bid_ = terminal_.simulator().WithBroker(
        [](SimBroker& broker) { return broker.Contract(kRebarCode).MarkPrice(); });
    table().LocateStock(StoredStock(sim_stock::kRebar));
    // Locating only moves the table's row. This call passes the contract on to the panel.
    table().OnRowChosen();
    ASSERT_TRUE(terminal_.WaitForStream(sim_stock::kRebar));
    // Comes after the stream is up, so the terminal is sure to hear of this trade and the panel's
    // prices match bid_.
    ASSERT_TRUE(TradeAndWait(terminal_, kRebarCode, bid_));
  }

  TReport& table() { return dynamic_cast<TReport&>(terminal_.active_view()); }
  // Fetched on each call, because changing the tab or choosing an option makes another panel the
  // active one.
  TOrderPanel& panel() { return *terminal_.frame().order_panels().manager().GetActivePanel(); }
  QString PanelCode() { return ControlText(panel(), "XPComboBox1"); }

  void ChooseOptionOnBoard() {
    table().LocateStock(StoredStock(sim_stock::kCopper));
    ChooseFromMainMenu(terminal_.frame(), {"系统", "变换画面", "期权报价"});
    const auto board = [&] { return qobject_cast<TReportTStl*>(&terminal_.active_view()); };
    ASSERT_TRUE(WaitUntil([&] { return board() && board()->initialised(); }));
    // Opening the board leaves the panel's contract alone; only choosing a row changes it.
    EXPECT_EQ(PanelCode(), kRebarCode) << "the board has only opened";
    board()->ChooseRow({1, BoardSide::kPut});
    // An option brings in a panel of another kind. Later calls to panel() would reach the old one
    // without this wait.
    ASSERT_TRUE(WaitUntil([&] { return panel().GetKind() == PanelKind::kLong; }));
  }
  void ClickPanelTab(int index) {
    auto& tabs = Shown<TXPTabControl>(terminal_, "XPTabControl6");
    Click(tabs, tabs.TabRect(index).Center());
    DrainEvents();
  }
  // With the Enter that passes it on.
  void TypeContract(const QString& code) {
    TypeOver(panel(), "XPComboBox1", code);
    PressKey(Qt::Key_Return);
  }
  void ClickAndConfirm(const char* button) {
    // The answer is laid ready first, since the prompt comes up during the click.
    terminal_.prompts().WillAnswer(Answer::kOk);
    ClickControl(panel(), button);
  }
  bool Holds(PositionDirection side, int volume) {
    return WaitForPosition(terminal_, kRebarCode, side, volume);
  }
  // Leaves a lot on each side.
  void BuyAndLock() {
    ClickPanelTab(1);
    ClickAndConfirm("XPButtonBuy");
    EXPECT_TRUE(Holds(PositionDirection::kLong, 1));
    // On this tab a sale against a long position opens a short one instead of closing.
    ClickAndConfirm("XPButtonSell");
    EXPECT_TRUE(Holds(PositionDirection::kShort, 1));
  }

  // The last so many that have reached the broker.
  QStringList LastOrders(int count) {
    const QStringList all = DescribeOrders(InsertsAtBroker(terminal_));
    return all.mid(all.size() - count);
  }
  // ticks counts from the bid with a tick of 1, so 0 is the bid and 1 the ask. With bid_ at 3500,
  // "买入 开仓 2" and 1 give "rb2605 买入 开仓 2 @3501".
  QString RebarOrder(const char* terms, int ticks) const {
    return Format("%s %s @%g", kRebarCode, terms, bid_ + ticks);
  }

  Terminal terminal_;
  double bid_ = 0;
};

TEST_F(OrderPanelJourney, ARowIsClickedAndBoughtAndItsPositionDoubleClickedAndClosed) {
  auto& grid = *table().findChild<TDrawGrid*>();
  const QPoint row = grid.RowRect(grid.Row()).Center();
  // Another row comes first, so that the click on rebar is a real change and the panel has to take
  // it over.
  Click(grid, grid.RowRect(grid.Row() - 1).Center());
  EXPECT_NE(PanelCode(), kRebarCode);
  Click(grid, row);
  ASSERT_EQ(PanelCode(), kRebarCode);
  EXPECT_EQ(ButtonBand(panel(), "XPButton2").toDouble(), bid_ + 1);

  // The wheel is the panel's here, not the table's.
  auto& volume = Find<QWidget>(panel(), "XPEditVol");
  // Tab leads from the contract to the volume box, which then has the keyboard when the wheel
  // turns.
  Click(Find<QWidget>(panel(), "XPComboBox1"), QPoint(8, 8));
  PressKey(Qt::Key_Tab);
  const QPointF spot = volume.mapTo(&terminal_.frame(), volume.rect().center());
  // An angle of 120 is one notch, which raises the volume from 1 to 2. The event goes to the
  // window and not to the box, so the usual routing decides who gets it.
  QWheelEvent notch(spot, terminal_.frame().mapToGlobal(spot), {}, {0, 120}, {}, {},
                    Qt::NoScrollPhase, false);
  QApplication::sendEvent(terminal_.frame().windowHandle(), &notch);
  // The panel has just changed. This lets the time pass that it gives the user to see a change
  // before an order button is used; the same pause recurs below.
  QTest::qWait(TimeToSee::kLength.count());
  ClickAndConfirm("XPButton2");
  ASSERT_TRUE(Holds(PositionDirection::kLong, 2));

  // Takes the panel off rebar, so the double click on the position has to bring the contract back
  // by itself.
  Click(grid, grid.RowRect(grid.Row() - 1).Center());
  QTest::qWait(TimeToSee::kLength.count());
  DoubleClickRow(Shown<TradeListView>(terminal_, "XPListView3"), 0);
  QTest::qWait(TimeToSee::kLength.count());
  ClickAndConfirm("XPButton6");
  ASSERT_TRUE(Holds(PositionDirection::kLong, 0));
  // A purchase is priced at the ask and a sale at the bid, hence 1 and 0 ticks.
  EXPECT_THAT(LastOrders(2),
              ElementsAre(RebarOrder("买入 开仓 2", 1), RebarOrder("卖出 平仓 2", 0)));
}

TEST_F(OrderPanelJourney, TheThirdKeyClosesTheSideThatIsHeldOrChosen) {
  ClickPanelTab(1);
  EXPECT_EQ(ButtonBand(panel(), "XPButtonClose"), "无持仓");
  ClickAndConfirm("XPButtonBuy");
  ASSERT_TRUE(Holds(PositionDirection::kLong, 1));
  EXPECT_EQ(ControlText(panel(), "XPButtonSell"), "锁仓");
  ClickAndConfirm("XPButtonSell");
  ASSERT_TRUE(Holds(PositionDirection::kShort, 1));
  // With a lot on either side the key cannot tell which to close, so it explains and sends
  // nothing. No answer is laid ready for it.
  ClickControl(panel(), "XPButtonClose");
  EXPECT_EQ(terminal_.prompts().TakeTexts().last(), "该合约锁仓中，需双击选择一条持仓记录");

  QTest::qWait(TimeToSee::kLength.count());
  // Row 1 is the short position. Choosing it makes the close a purchase, which is why it goes out
  // at the ask.
  DoubleClickRow(Shown<TradeListView>(terminal_, "XPListView3"), 1);
  ClickAndConfirm("XPButtonClose");
  ASSERT_TRUE(Holds(PositionDirection::kShort, 0));
  // In milliseconds. The same key is used again, and without the pause the click would still count
  // with the one before.
  constexpr int kUntilTheSeriesIsOver = 1500;
  QTest::qWait(kUntilTheSeriesIsOver);
  // Only the long side is left now, so no row has to be chosen.
  ClickAndConfirm("XPButtonClose");
  ASSERT_TRUE(Holds(PositionDirection::kLong, 0));
  EXPECT_THAT(LastOrders(2),
              ElementsAre(RebarOrder("买入 平仓 1", 1), RebarOrder("卖出 平仓 1", 0)));
}

TEST_F(OrderPanelJourney, ADoubleClickOnLotsThatAnOrderHoldsClosesNoOthersAndOpensNone) {
  BuyAndLock();
  TradeAccount& account = AccountOf(terminal_);
  // A sale 50 above the bid is not filled. It rests and so holds the only long lot for as long as
  // the test runs.
  ASSERT_TRUE(account.orders().SendOrder({.instrument_id = GbkView(kRebarCode),
                                          .direction = TradeDirection::kSell,
                                          .offset = OffsetFlag::kClose,
                                          .price = OrderPrice::Limit(bid_ + 50),
                                          .volume = 1}));
  // The panel reckons with what the book knows, so the resting order must have been entered there
  // before the clicks.
  ASSERT_TRUE(WaitUntil(
      [&] { return account.book().PendingVolume({.instrument_id = GbkView(kRebarCode)}) == 1; }));
  // The purchase, the lock and the resting close: three orders in all, and the list must be the
  // same at the end.
  const QStringList before = LastOrders(3);
  // The short row is chosen first and the long one last. The close that follows must not fall back
  // on the short lot chosen before.
  for (const int row : {1, 0}) {
    DoubleClickRow(Shown<TradeListView>(terminal_, "XPListView3"), row);
    QTest::qWait(TimeToSee::kLength.count());
  }
  ClickControl(panel(), "XPButtonClose");
  // The first tab closes with another button, so the same rule is tried there as well.
  ClickPanelTab(0);
  DoubleClickRow(Shown<TradeListView>(terminal_, "XPListView3"), 0);
  QTest::qWait(TimeToSee::kLength.count());
  ClickControl(panel(), "XPButton6");
  EXPECT_EQ(LastOrders(3), before);
}

TEST_F(OrderPanelJourney, ADoubleClickClosesOnePositionAndNotTheNext) {
  BuyAndLock();

  auto& positions = Shown<TradeListView>(terminal_, "XPListView3");
  ClickCell(positions, 0);
  QWidget& quick_close = Shown(terminal_, "XPButton22");
  Click(quick_close);
  // The list has closed up, so what was the second position is now where the first one stood. The
  // second press must not take that one too.
  ASSERT_TRUE(WaitUntil([&] { return positions.rows().rowCount() == 1; }));
  PressAgain(quick_close);
  constexpr int kTimeToSeeThatItHasGone = 350;
  // An order wrongly sent by the second press gets the time to arrive before the count.
  QTest::qWait(kTimeToSeeThatItHasGone);
  ClickAndConfirm("XPButtonSell");
  // One lot from the lock and one from this sale make 2. Had the second press closed the short
  // lot, there would be 1.
  EXPECT_TRUE(Holds(PositionDirection::kShort, 2));
}

TEST_F(OrderPanelJourney, TheQuickButtonsAreForTheContractOfAPinnedPanel) {
  constexpr char kCopperCode[] = "cu2604";
  terminal_.simulator().WithBroker([&](SimBroker& broker) {
    // Gives copper a market on both sides, without which its orders below might not be filled.
    TradeWithDeepBook(broker, kCopperCode, broker.Contract(kCopperCode).MarkPrice());
  });
  const auto choose = [&](const SimStock& stock) {
    table().LocateStock(StoredStock(stock));
    table().OnRowChosen();
    QTest::qWait(TimeToSee::kLength.count());
  };
  // Rebar comes second, so the panel stands on it when it is pinned.
  for (const SimStock& stock : {sim_stock::kCopper, sim_stock::kRebar}) {
    choose(stock);
    ClickAndConfirm("XPButton2");
  }
  ASSERT_TRUE(Holds(PositionDirection::kLong, 1));
  ASSERT_TRUE(WaitForPosition(terminal_, kCopperCode, PositionDirection::kLong, 1));

  ClickControl(panel(), "XPButtonLock");
  choose(sim_stock::kCopper);
  // The table has gone to copper and the pinned panel has not. The quick button has to go by the
  // panel.
  ASSERT_EQ(PanelCode(), kRebarCode);
  Click(Shown(terminal_, "XPButton22"));
  EXPECT_TRUE(Holds(PositionDirection::kLong, 0));

  ClickPanelTab(1);
  // The panel on this tab is not pinned and has followed the table, so the same button now means
  // copper.
  ASSERT_EQ(PanelCode(), kCopperCode);
  constexpr int kUntilTheSeriesIsOver = 1500;
  QTest::qWait(kUntilTheSeriesIsOver);
  Click(Shown(terminal_, "XPButton22"));
  EXPECT_TRUE(WaitForPosition(terminal_, kCopperCode, PositionDirection::kLong, 0));
}

TEST_F(OrderPanelJourney, TheLadderReversesAPositionMovesWhatIsLeftOfAnOrderAndCancelsIt) {
  TypeOver(panel(), "XPEditVol", "6");
  ClickAndConfirm("XPButton2");
  ASSERT_TRUE(Holds(PositionDirection::kLong, 6));
  ClickPanelTab(3);
  ASSERT_EQ(panel().GetKind(), PanelKind::kMouse);
  LadderGrid& ladder = LadderOf(panel());
  // Gives the spot in a column for a price so many ticks from the bid.
  const auto at = [&](LadderColumn column, int ticks) {
    return LadderSpot(ladder, column, bid_ + ticks);
  };
  const auto shows = [&](int ticks, const char* lots) {
    return WaitUntil([&] { return LadderText(ladder, kLadderBuyOrders, bid_ + ticks) == lots; });
  };

  TypeOver(panel(), "XPEditVol", "10");
  terminal_.prompts().WillAnswer(Answer::kOk);
  DoubleClick(ladder, at(kLadderAsks, 0));
  // 10 sold against 6 held: the first 6 close the long position and the remaining 4 open a short
  // one. Each part is an order of its own.
  ASSERT_TRUE(Holds(PositionDirection::kShort, 4));
  EXPECT_THAT(LastOrders(2),
              ElementsAre(RebarOrder("卖出 平仓 6", 0), RebarOrder("卖出 开仓 4", 0)));

  TypeOver(panel(), "XPEditVol", "4");
  terminal_.prompts().WillAnswer(Answer::kOk);
  // Five below the bid nothing trades, so this order rests and shows up in the ladder.
  DoubleClick(ladder, at(kLadderBids, -5));
  ASSERT_TRUE(shows(-5, "4"));
  PressMouse(ladder, at(kLadderBuyOrders, -5));
  // Set while the order is already in the hand: its cancel first fills 1 of the 4 lots. Only the 3
  // that are left may be placed anew, or a lot too many would be bought.
  terminal_.simulator().WithBroker([](SimBroker& broker) {
    broker.faults().Add<gateway::CancelOrder>({.mishap = BrokerMishap::kFillFirst, .lots = 1});
  });
  MoveMouse(ladder, at(kLadderBuyOrders, -3));
  ReleaseMouse(ladder, at(kLadderBuyOrders, -3));
  ASSERT_TRUE(shows(-3, "3"));

  PressMouse(ladder, at(kLadderBuyOrders, -3));
  // Letting go 40 pixels outside the ladder cancels the order instead of moving it.
  ReleaseMouse(ladder, QPoint(ladder.width() + 40, 300));
  EXPECT_TRUE(shows(-3, ""));
  // One purchase, two for the reversal, one at -5 and one at -3. The final cancel must not add a
  // sixth.
  EXPECT_THAT(InsertsAtBroker(terminal_), SizeIs(5));
}

TEST_F(OrderPanelJourney, TheViewsFollowATypedContractAndLeaveThePanelTheKeyboard) {
  TypeContract("SR605");
  EXPECT_EQ(table().attr().stock, StoredStock(sim_stock::kSugar));
  EXPECT_EQ(PanelCode(), "SR605");
  // The view that follows the contract must not draw the keyboard to itself, or the next key typed
  // would miss the panel.
  EXPECT_TRUE(panel().isAncestorOf(QApplication::focusWidget()));

  // The same is repeated with a chart as the active view, whose change of contract takes another
  // path than the table's row.
  table().OpenChart();
  ASSERT_TRUE(WaitUntil([&] {
    return IsChart(terminal_.active_view().type()) && terminal_.active_view().initialised();
  }));
  TypeContract("IF2603");
  DrainEvents();
  EXPECT_EQ(terminal_.active_view().attr().stock, StoredStock(sim_stock::kIndexFuture));
  EXPECT_TRUE(panel().isAncestorOf(QApplication::focusWidget()));
}

TEST_F(OrderPanelJourney, TheOptionBoardGivesWayToATableForAFuture) {
  ChooseOptionOnBoard();

  TypeContract(kRebarCode);
  DrainEvents();
  // table() throws unless a table is active again, so the call also checks that the board has
  // gone.
  EXPECT_EQ(table().attr().stock, StoredStock(sim_stock::kRebar));
  EXPECT_EQ(panel().GetKind(), PanelKind::kVexa);
  EXPECT_EQ(PanelCode(), kRebarCode);
}

TEST_F(OrderPanelJourney, TheListHasOneEntryForAProductAndLeadsToEveryContract) {
  const ContractTable& contracts = AccountOf(terminal_).contracts();
  const ContractList products = ListTradableProducts(contracts);
  EXPECT_THAT(products.texts.filter("沪铜"), ElementsAre("cu 沪铜", "cu_o 沪铜期权"));

  // The lambda is handed itself so that it can recurse. Each entry is opened one level further
  // until the contracts are reached, and only those are counted.
  const auto count_contracts = [&](const auto& self, const ContractList& list) -> size_t {
    if (list.level == ContractLevel::kContracts) return list.texts.size();
    size_t count = 0;
    for (const QString& entry : list.texts) {
      count += self(self, ListContracts(contracts, list.level, Gbk(entry)));
    }
    return count;
  };
  // A contract that no path reaches, or one that is reached twice, makes the total differ.
  EXPECT_EQ(count_contracts(count_contracts, products), contracts.all().size());
}

TEST_F(OrderPanelJourney, AnOptionTypedIntoTheBarBringsTheOptionBoardBack) {
  ChooseOptionOnBoard();
  const QString option = PanelCode();
  // Rebar drives the board away first. Otherwise it would simply still be there at the end.
  TypeContract(kRebarCode);
  DrainEvents();

  Click(Shown(terminal_, "XPButtonCmdFloat"));
  DrainEvents();
  ShowActive(terminal_.frame());
  TypeOver(terminal_.frame(), "XPComboBox8", option);
  PressKey(Qt::Key_Return);
  DrainEvents();
  EXPECT_EQ(terminal_.active_view().type(), ViewType::kOptionBoard);
  EXPECT_EQ(PanelCode(), option);
  EXPECT_EQ(ControlText(terminal_.frame(), "XPComboBox8"), option);
  // After the Enter the keyboard goes on to this box, so the next thing typed does not land in the
  // contract again.
  EXPECT_EQ(QApplication::focusWidget(), &Shown(terminal_, "XPEdit12"));
}

TEST_F(OrderPanelJourney, AContractThatNoViewShowsIsStreamedAndKeptAcrossANewNameTable) {
  // With this off the views stay where they are, so the stream of SR605 is there for the panel
  // alone.
  ASSERT_TRUE(AccountOf(terminal_).ChangeSetting(&TradeSettings::sync_contract, false));
  TypeContract("SR605");
  EXPECT_TRUE(terminal_.WaitForStream(sim_stock::kSugar));
  // A volume unlike the default, so that a panel filled in afresh would be noticed.
  TypeOver(panel(), "XPEditVol", "7");

  const STKPTR before = StoredStock(sim_stock::kSugar);
  terminal_.simulator().AddInstrument(sim_stock::kSugar, "030199", "新合约"_gbk);
  NormalClient->RequestCodeUpdate(before.market);
  // A changed pointer shows that the panel has found its contract in the new table. Trading
  // earlier would test the old entry.
  ASSERT_TRUE(WaitUntil([&] { return panel().GetContract()->stock != before; }));
  const double price = terminal_.simulator().WithBroker(
      [](SimBroker& broker) { return broker.Contract("SR605").MarkPrice() + 3; });
  // 3 above the mark, so the price on the button below can only come from a quote received after
  // the change.
  ASSERT_TRUE(TradeAndWait(terminal_, "SR605", price));
  EXPECT_EQ(ButtonBand(panel(), "XPButton6").toDouble(), price);
  EXPECT_EQ(ControlText(panel(), "XPEditVol"), "7");
}

}  // namespace
}  // namespace vexa
