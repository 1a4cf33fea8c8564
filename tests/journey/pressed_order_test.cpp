// What a press orders when something changes under it: a fill, a broker who takes his time, a field
// that is being left, a pointer that the program has moved.
#include <gmock/gmock.h>

#include <future>

#include <QApplication>
#include <QScreen>

#include "orderentry/order_panel_mgr.h"
#include "shell/trading/frame_order_panels.h"
#include "sim/broker/broker.h"
#include "support/orderentry/panel_user.h"
#include "support/shell/trade_user.h"
#include "support/tradesession/trade_rig.h"
#include "support/tradewindow/list_user.h"
#include "tradewindow/lists/trade_lists.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

class PressedOrderJourney : public testing::Test {
 protected:
  PressedOrderJourney() { PresetTradeSetting("Config", "ExpressOrder", "1"); }

  void LogIn() {
    terminal_.simulator().WithBroker([](SimBroker& broker) {
      for (const auto& [code, lots] : {std::pair("cu2604", 2), {"rb2605", 25}}) {
        const double price = broker.Contract(code).MarkPrice();
        TradeWithDeepBook(broker, code, price);
        broker.Hold(kTraderAccount, {.code = code, .volume = lots, .open_price = price});
      }
    });
    ASSERT_TRUE(terminal_.Start());
    ASSERT_TRUE(LogInThroughWindow(terminal_));
    ChoosePosition("cu2604");
    ASSERT_TRUE(terminal_.WaitForStream(sim_stock::kCopper));
  }

  TradeListView& positions() { return Shown<TradeListView>(terminal_, "XPListView3"); }
  void ChoosePosition(const char* code) {
    ClickCell(positions(), ListedRows(positions(), {"合约"}).indexOf(code));
  }
  TOrderPanel& panel() { return *terminal_.frame().order_panels().manager().GetActivePanel(); }

  // Without their prices.
  QStringList Sent() {
    DrainEvents();
    QStringList orders = DescribeOrders(InsertsAtBroker(terminal_));
    for (QString& order : orders) order = order.section(' ', 0, 3);
    return orders;
  }
  bool HoldsCopper(int lots) {
    return WaitForPosition(terminal_, "cu2604", PositionDirection::kLong, lots);
  }
  // The broker answers only after so long.
  [[nodiscard]] std::future<void> ClickForLateAnswer(QWidget& button,
                                                     std::chrono::milliseconds wait) {
    terminal_.simulator().WithBroker([](SimBroker& broker) {
      broker.faults().Add<gateway::InsertOrder>({.mishap = BrokerMishap::kAnswerLate});
    });
    Click(button);
    return std::async(std::launch::async, [this, wait] {
      std::this_thread::sleep_for(wait);
      terminal_.simulator().WithBroker([](SimBroker& broker) { broker.links().ReleaseAnswers(); });
    });
  }

  Terminal terminal_;
};

TEST_F(PressedOrderJourney, ACloseThatAFillOvertakesUnderTheHeldButtonOpensNothing) {
  LogIn();
  TypeOver(panel(), "XPEditVol", "2");
  auto& sell = Find<QWidget>(panel(), "XPButton6");
  PressMouse(sell);
  ASSERT_TRUE(AccountOf(terminal_).orders().SendOrder({.instrument_id = GbkView("cu2604"),
                                                       .direction = TradeDirection::kSell,
                                                       .offset = OffsetFlag::kClose,
                                                       .price = OrderPrice::Market(),
                                                       .volume = 2}));
  ASSERT_TRUE(HoldsCopper(0));
  ReleaseMouse(sell);
  EXPECT_THAT(Sent(), ElementsAre("cu2604 卖出 平仓 2"));
  std::this_thread::sleep_for(std::chrono::milliseconds(1100));
  Click(sell);
  EXPECT_THAT(Sent(), ElementsAre("cu2604 卖出 平仓 2", "cu2604 卖出 开仓 2"));
}

TEST_F(PressedOrderJourney, ACloseWithoutAnAnswerIsNotRepeatedAndHoldsUpNoOther) {
  LogIn();
  TypeOver(panel(), "XPEditVol", "2");
  auto& sell = Find<QWidget>(panel(), "XPButton6");
  const auto answer = ClickForLateAnswer(sell, std::chrono::milliseconds(1500));
  Click(sell);
  LookAtLists();
  ChoosePosition("rb2605");
  Click(Shown(terminal_, "XPButton22"));
  const auto at_broker = [this] { return terminal_.simulator().WithBroker(InsertsAt).size(); };
  EXPECT_TRUE(WaitUntil([&] { return at_broker() == 2; }));
  EXPECT_TRUE(AccountOf(terminal_).orders().AwaitsAnswer("cu2604"));
  EXPECT_THAT(Sent(), ElementsAre("cu2604 卖出 平仓 2", "rb2605 卖出 平仓 25"));
}

TEST_F(PressedOrderJourney, AQuickCloseIsForTheContractThatWasTypedAfterARowWasSelected) {
  LogIn();
  TypeOver(panel(), "XPComboBox1", "rb2605");
  std::this_thread::sleep_for(TimeToSee::kLength);
  Click(Shown(terminal_, "XPButton22"));
  EXPECT_TRUE(WaitForPosition(terminal_, "rb2605", PositionDirection::kLong, 0));
  EXPECT_TRUE(HoldsCopper(2));
}

TEST_F(PressedOrderJourney, RowsStaySelectedTogetherUntilAContractIsTypedAlone) {
  LogIn();
  const auto expect_both = [this](const char* last) {
    EXPECT_TRUE(WaitUntil([&] { return ControlText(panel(), "XPComboBox1") == last; }));
    DrainEvents();
    EXPECT_THAT(positions().SelectedRows(), ElementsAre(0, 1));
  };
  ClickRows(positions(), {0, 1});
  expect_both("rb2605");
  ClickRows(positions(), {1});
  PressKey(Qt::Key_Up, Qt::ShiftModifier);
  expect_both("cu2604");
  TypeOver(panel(), "XPComboBox1", "rb2605");
  EXPECT_THAT(positions().SelectedRows(), ElementsAre(1));
}

TEST_F(PressedOrderJourney, AContractThatOnlyShowsOnceItsBoxIsLeftIsNotOrderedByThatClick) {
  LogIn();
  ASSERT_TRUE(AccountOf(terminal_).SetContractShortcuts({{GbkView("rb"), GbkView("rb2605")}}));
  TypeOver(panel(), "XPComboBox1", "rb");
  auto& buy = Find<QWidget>(panel(), "XPButton2");
  Click(buy);
  EXPECT_EQ(ControlText(panel(), "XPComboBox1"), "rb2605");
  EXPECT_THAT(Sent(), IsEmpty());
  std::this_thread::sleep_for(TimeToSee::kLength);
  Click(buy);
  EXPECT_THAT(Sent(), ElementsAre("rb2605 买入 开仓 1"));
}

TEST_F(PressedOrderJourney, AfterARowThatCannotBeTradedNoPanelOrdersTheLastContract) {
  LogIn();
  ASSERT_TRUE(panel().HasTradableContract());
  Q_EMIT TradeWindowOf(terminal_).lists().requests().ChooseContract("wr9999", std::nullopt);
  EXPECT_FALSE(panel().HasTradableContract());
  ClickControl(panel(), "XPButton6");
  EXPECT_THAT(Sent(), IsEmpty());
}

TEST_F(PressedOrderJourney, TheThirdClickOnAnOrderDoesNotPressTheButtonThatItPrepares) {
  PresetTradeSetting("Script", "SimpleUI", "0");
  LogIn();
  Click(Shown(terminal_, "XPButton32"));
  ASSERT_TRUE(HoldsCopper(3));
  ChooseTradePage(terminal_, TradePage::kOrders);
  QTest::qWait(TimeToSee::kLength.count());
  DoubleClickRow(Shown<TradeListView>(terminal_, "XPListView1"), 0);
  auto& close = Shown(terminal_, "XPButton35");
  ASSERT_TRUE(close.rect().contains(close.mapFromGlobal(QCursor::pos())));
  Click(close);
  EXPECT_THAT(Sent(), SizeIs(1));
  std::this_thread::sleep_for(std::chrono::milliseconds(QApplication::doubleClickInterval()));
  Click(close);
  EXPECT_THAT(Sent(), ElementsAre("cu2604 买入 开仓 1", "cu2604 卖出 平仓 3"));
}

}  // namespace
}  // namespace vexa
