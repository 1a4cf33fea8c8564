// The trade window's order entry between the views, the lists and the order panels.
#include <gmock/gmock.h>

#include <QApplication>
#include <QMessageBox>

#include "orderentry/order_panel_mgr.h"
#include "platform/gui/free_place.h"
#include "platform/os/clock.h"
#include "platform/os/format.h"
#include "shell/trading/frame_order_panels.h"
#include "sim/broker/broker.h"
#include "support/gui/modal_script.h"
#include "support/platform/waiting.h"
#include "support/shell/trade_user.h"
#include "support/sim/stored_quotes.h"
#include "support/ui/controls.h"
#include "support/ui/user.h"
#include "tradesession/book/trade_texts.h"
#include "tradewindow/lists/table/list_view.h"
#include "ui/controls/tabs/xp_tab_control.h"
#include "views/panes/view_switching.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

// Logs a trader in and enters orders through tabs, panels, floating windows, the bar and single
// keys, then checks what has reached the broker. Prices are counted from rebar's mark price, which
// is read at login, so the expected texts do not depend on its value. LogIn therefore comes before
// anything that quotes or names a price, and preset settings and held positions come before LogIn.
// Several tests also cover when a click or key must not count, such as one on a window that has
// only just appeared.
class TradeEntryJourney : public testing::Test {
 protected:
  void LogIn() {
    ASSERT_TRUE(terminal_.Start());
    ASSERT_TRUE(LogInThroughWindow(terminal_));
    // Read on the broker's side and kept as the zero point for prices. Before the login it is 0.
    rebar_ = terminal_.simulator().WithBroker(
        [](SimBroker& broker) { return broker.Contract("rb2605").MarkPrice(); });
  }
  // Rebar is bid there, and asked one above.
  void QuoteRebar(int move = 0) { ASSERT_TRUE(TradeAndWait(terminal_, "rb2605", rebar_ + move)); }
  QString RebarText(int move) const { return QString::number(rebar_ + move); }

  OrderPanelMgr& manager() { return terminal_.frame().order_panels().manager(); }
  // Found anew at each call among the controls that are shown, so it also works after another
  // login.
  TXPTabControl& tabs() { return Shown<TXPTabControl>(terminal_, "XPTabControl6"); }
  QString TextOf(const char* edit) { return Shown<QLineEdit>(terminal_, edit).text(); }
  void ClickOn(const char* control) {
    Click(Shown(terminal_, control));
    DrainEvents();
  }

  // The chosen one is starred.
  QString TabTexts() {
    QStringList texts;
    for (int i = 0; i < tabs().TabCount(); ++i) {
      // With tab 1 chosen the result reads like "三键下单 传统下单* 多头下单 ︾". The last entry is the tab
      // that opens the menu and counts as a tab too.
      texts.append(tabs().TabText(i) + (i == tabs().TabIndex() ? "*" : ""));
    }
    return texts.join(' ');
  }
  void ClickTab(int index) {
    Click(tabs(), tabs().TabRect(index).Center());
    DrainEvents();
  }
  void ChooseInTabMenu(const QString& caption) {
    ModalScript script;
    // Has to be scripted before the click that opens the menu.
    script.OnMenu({caption});
    // The last tab holds the menu, wherever earlier choices have moved it.
    ClickTab(tabs().TabCount() - 1);
    ShowActive(terminal_.frame());
  }
  void TypeCode(QWidget& box, const QString& code) {
    Click(box, QPoint(kFieldHeight, box.height() / 2));
    // Selects the old code, so that the typed one replaces it and is not added to it.
    PressKey(Qt::Key_A, Qt::ControlModifier);
    TypeText(code);
    DrainEvents();
  }
  void DoubleClickTopRow(const char* list_name) {
    QTest::qWait(TimeToSee::kLength.count());  // Its rows may only just have come.
    auto& list = Shown<TradeListView>(terminal_, list_name);
    // Half a row height below the upper edge lies in the middle of the first row.
    DoubleClick(*list.viewport(), QPoint(kFieldHeight, TradeListView::kRowHeight / 2));
    DrainEvents();
  }

  // Prices count from rebar's at the start.
  QStringList Sent() {
    QStringList sent;
    for (const OrderRequest& order : InsertsAtBroker(terminal_)) {
      // With %+g the distance from rebar_ carries its sign, and no distance prints as +0. Three
      // lots bought three above the start read "rb2605 买入开仓 投机 +3 x3".
      sent.append(Format("%s %s%s %s %+g x%i", order.instrument_id,
                         TradeDirectionName(order.direction), OffsetFlagName(order.offset),
                         HedgeFlagName(order.hedge), order.price - rebar_, order.volume));
    }
    return sent;
  }

  Terminal terminal_;
  double rebar_ = 0;
};

TEST_F(TradeEntryJourney, ChangedTabsReturnAtTheNextLogin) {
  LogIn();
  EXPECT_EQ(TabTexts(), "飒翼下单* 三键下单 传统下单 快鼠下单 ︾");
  // Choosing a kind that has a tab takes the tab away, and choosing one without a tab adds it.
  // Here 飒翼下单 goes, 多头下单 comes and 快鼠下单 goes, which leaves three tabs and the menu.
  ChooseInTabMenu("飒翼下单");
  ChooseInTabMenu("多头下单");
  ChooseInTabMenu("快鼠下单");
  ClickTab(1);
  EXPECT_EQ(TabTexts(), "三键下单 传统下单* 多头下单 ︾");
  EXPECT_TRUE(manager().GetActivePanel()->isAncestorOf(QApplication::focusWidget()));

  // Only the session ends and the terminal runs on, so the tabs have to be brought back by the
  // login itself.
  SessionOf(terminal_).Close();
  ASSERT_TRUE(LogInThroughWindow(terminal_));
  EXPECT_EQ(TabTexts(), "三键下单 传统下单* 多头下单 ︾");
  EXPECT_THAT(manager().panels(), SizeIs(4));
  // Four panels exist for three tabs, and just the one of the chosen tab may be visible.
  for (const TOrderPanel* panel : manager().panels()) {
    EXPECT_EQ(panel->isVisible(), panel->GetKind() == PanelKind::kClassic);
  }
}

TEST_F(TradeEntryJourney, PanelsComeToTheFrontForAnOptionAndOutOfTheWindowOnRequest) {
  LogIn();
  const auto contracts = AccountOf(terminal_).contracts().all();
  // Takes the first option among the contracts. The account has to offer at least one, since the
  // result is dereferenced at once.
  const STKPTR option = std::ranges::find(contracts, true, &CContractInfo::is_option)->stock;
  Q_EMIT terminal_.page().InstrumentChosen(option);
  DrainEvents();
  // The option's panel takes the first place and leaves the other tabs as they were. Rebar, which
  // is no option, brings the former one back below.
  EXPECT_EQ(TabTexts(), "多头下单* 三键下单 传统下单 快鼠下单 ︾");
  ShowFoundStock(terminal_.page(), StoredStock(sim_stock::kRebar));
  DrainEvents();
  EXPECT_EQ(TabTexts(), "飒翼下单* 三键下单 传统下单 快鼠下单 ︾");

  ClickTab(3);
  EXPECT_EQ(manager().GetActivePanel()->GetKind(), PanelKind::kMouse);
  // This panel becomes the active one although the chosen tab stays at 0, so the tab index alone
  // does not tell which panel is active.
  EXPECT_EQ(tabs().TabIndex(), 0);

  const QWidget& strip = tabs();
  ClickOn("XPButtonCallPanel");
  TOrderPanel& popped = *manager().GetActivePanel();
  EXPECT_TRUE(popped.IsFloating() && popped.GetKind() == PanelKind::kVexa);
  for (const Qt::Key key : {Qt::Key_F3, Qt::Key_F4}) PressKey(key);
  DrainEvents();
  EXPECT_EQ(terminal_.active_view().attr().stock, StoredStock(sim_stock::kRebar));
  ASSERT_TRUE(popped.GetContract());
  EXPECT_EQ(popped.GetContract()->instrument_id, GbkView("rb2605"));
  const ViewType chart = terminal_.active_view().type();
  PressKey(Qt::Key_F5);
  DrainEvents();
  // F5 has switched the view in the frame, yet the panel keeps the focus, so the trader can go on
  // typing there.
  EXPECT_NE(terminal_.active_view().type(), chart);
  EXPECT_TRUE(popped.isActiveWindow());
  EXPECT_FALSE(strip.isVisible());

  // A code that is typed over the lists goes to the panel that is open.
  Click(Find<QWidget>(popped, "XPEditVol"));
  // Begins at the present time and is then moved on by a second, so that the click on the lists is
  // not taken for one that came too soon.
  FakeClock clock(UtcNow(), TickCount());
  clock.Advance(std::chrono::seconds(1));
  ShowActive(terminal_.frame());
  Click(*Shown<TradeListView>(terminal_, "XPListView1").viewport());
  // The first letter is typed over the lists and has to open the way to the panel. Only when the
  // panel is active does the rest follow, and the full cu2604 shows that the c was not lost.
  TypeText("c");
  ASSERT_TRUE(WaitUntil([&] { return popped.isActiveWindow(); }));
  TypeText("u2604");
  EXPECT_EQ(popped.GetContract()->instrument_id, GbkView("cu2604"));
  popped.close();
  // The strip was hidden while the panel floated and must come back once it is closed.
  EXPECT_TRUE(strip.isVisible());
}

TEST_F(TradeEntryJourney, WithKeyboardOrdersOneBuysAndADoubleClickLeavesOnlyTheClose) {
  PresetTradeSetting("Script", "SimpleUI", "0");
  LogIn();
  TypeCode(Shown(terminal_, "ComboBox1"), "rb2605");
  PressKey(Qt::Key_Return);
  EXPECT_EQ(terminal_.active_view().attr().stock, StoredStock(sim_stock::kRebar));
  // The bid is now 2 above the start and the ask 3 above, which is why the label is expected to
  // show 3.
  QuoteRebar(2);
  EXPECT_TRUE(WaitUntil([&] {
    return Shown<QLabel>(terminal_, "Label36").text() == RebarText(3) &&
           Shown<QLabel>(terminal_, "Label9").text().contains("可卖开") &&
           !TextOf("XPEdit6").isEmpty();
  }));

  // The answer has to be ready before the keys, because the question comes up while they are
  // handled.
  terminal_.prompts().WillAnswer(Answer::kYes);
  // 3 is the volume, = moves on and 1 buys. The price is the ask, 3 above the start.
  TypeText("3=1");
  ASSERT_THAT(terminal_.prompts().TakeTexts(),
              ElementsAre(Format("rb2605 买入 开仓 3手 价格: %.4f，投机，确认吗？  ", rebar_ + 3)));
  ASSERT_TRUE(WaitForPosition(terminal_, "rb2605", PositionDirection::kLong, 3));

  // Puts another contract into the entry, so that rb2605 in the next order can only come from the
  // double-clicked position.
  TypeCode(Shown(terminal_, "ComboBox1"), "cu2604");
  ChooseTradePage(terminal_, TradePage::kPositions);
  DoubleClickTopRow("XPListView3");
  // Keys that come right after the page has changed may not count yet, so the test gives it the
  // time to be seen.
  QTest::qWait(TimeToSee::kLength.count());
  terminal_.prompts().WillAnswer(Answer::kYes);
  // After the price and the =, the keys 1, 4 and 3 follow. The first two would open a position and
  // must do nothing here, and 3 closes. The list below therefore has just one order more.
  TypeText(RebarText(9) + "=143");
  EXPECT_THAT(Sent(), ElementsAre("rb2605 买入开仓 投机 +3 x3", "rb2605 卖出平仓 投机 +9 x3"));
  EXPECT_EQ(TradeWindowOf(terminal_).page(), TradePage::kTrade);

  const TradeBook& book = AccountOf(terminal_).book();
  // A sale 9 above the start finds no buyer, so the three lots stay pending until the 0 withdraws
  // them.
  ASSERT_TRUE(WaitUntil([&] { return book.PendingVolume({GbkView("rb2605")}) == 3; }));
  TypeText("0");
  EXPECT_TRUE(WaitUntil([&] { return book.PendingVolume({GbkView("rb2605")}) == 0; }));
}

TEST_F(TradeEntryJourney, TheWheelStepsTheFocusedPriceOnlyOverItsField) {
  PresetTradeSetting("Script", "SimpleUI", "0");
  LogIn();
  TypeCode(Shown(terminal_, "ComboBox1"), "rb2605");
  PressKey(Qt::Key_Return);
  // The first Return takes the code and this one moves on, so that the typed number lands in the
  // price field.
  PressKey(Qt::Key_Return);
  TypeText(RebarText(4));
  ASSERT_TRUE(Shown(terminal_, "XPEdit2").hasFocus());

  const QWidget& view = terminal_.active_view();
  const QPointF spot = view.mapTo(&terminal_.frame(), view.rect().center());
  QWheelEvent notch(spot, terminal_.frame().mapToGlobal(spot), {}, {0, 120}, {}, {},
                    Qt::NoScrollPhase, false);
  // Sent to the window and not to a widget, so that the place of the pointer decides who gets it.
  // Over the view, the price must stay at 4 although its field has the focus.
  QApplication::sendEvent(terminal_.frame().windowHandle(), &notch);
  EXPECT_EQ(TextOf("XPEdit2"), RebarText(4));
  // One notch up over the field itself adds one step, from 4 to 5.
  TurnWheelOver(Shown(terminal_, "XPEdit2"), 120);
  EXPECT_EQ(TextOf("XPEdit2"), RebarText(5));
}

TEST_F(TradeEntryJourney, TheBarOrdersWhileTheWindowFloatsAndIsUnlocked) {
  PresetTradeSetting("Config", "ExpressOrder", "1");
  PresetTradeSetting("Script", "SyncContract", "0");
  LogIn();
  // Exists from the login on but must stay hidden until the trade window floats.
  const QWidget& bar = Find<QWidget>(terminal_.frame(), "PanelQuickDeal");
  EXPECT_FALSE(bar.isVisible());
  ClickOn("XPButtonCmdFloat");
  TypeCode(Shown(terminal_, "XPComboBox8"), "rb2605");
  PressKey(Qt::Key_Return);
  EXPECT_FALSE(TradeDockOf(terminal_).shown());
  EXPECT_EQ(manager().GetActivePanel()->GetContract()->instrument_id, GbkView("rb2605"));
  QuoteRebar();

  TypeText("1");
  // Raises the typed volume of 1 to 2, the volume that the order below has to carry.
  TurnWheelOver(Shown(terminal_, "XPEdit12"), 120);
  EXPECT_EQ(TextOf("XPEdit12"), "2");
  // The Returns walk through the entry, 4 chooses to sell and open, and the last Return sends it.
  // Rebar is bid at the start price, hence +0.
  for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Return, Qt::Key_4, Qt::Key_Return}) {
    PressKey(key);
  }
  EXPECT_THAT(Sent(), ElementsAre("rb2605 卖出开仓 投机 +0 x2"));
  // The order itself brings the floating window back up.
  EXPECT_TRUE(TradeDockOf(terminal_).shown());

  ClickOn("XPButtonCmdLock");
  ClickOn("XPButton42");
  // Still the one order from before: a locked bar takes the click but sends nothing.
  EXPECT_THAT(Sent(), SizeIs(1));
  SessionOf(terminal_).Close();
  EXPECT_FALSE(bar.isVisible());
}

TEST_F(TradeEntryJourney, TheWindowThatAnOrderBringsUpOrdersNothingAtTheNextClick) {
  PresetTradeSetting("Config", "ExpressOrder", "1");
  LogIn();
  ClickOn("XPButtonCmdFloat");
  TypeCode(Shown(terminal_, "XPComboBox8"), "rb2605");
  PressKey(Qt::Key_Return);
  QuoteRebar();
  ASSERT_FALSE(TradeDockOf(terminal_).shown());
  // Lets the test decide how long something has been in sight. The second that passes here makes
  // the first click on the bar count.
  FakeClock clock(UtcNow(), TickCount());
  clock.Advance(std::chrono::seconds(1));
  ClickOn("XPButton42");
  ASSERT_TRUE(TradeDockOf(terminal_).shown());
  EXPECT_THAT(Sent(), SizeIs(1));
  // The window comes up without taking the focus, so keys still go to the view.
  EXPECT_TRUE(terminal_.page().isAncestorOf(QApplication::focusWidget()));
  auto& buy = Find<QWidget>(*manager().GetActivePanel(), "XPButton2");
  Click(buy);
  DoubleClick(buy);
  EXPECT_THAT(Sent(), SizeIs(1)) << "it was meant for what lay there";
  // The bar is held back as well while the window is new, and the two presses add nothing to the
  // one order.
  for (int press = 0; press < 2; ++press) ClickOn("XPButton42");
  EXPECT_THAT(Sent(), SizeIs(1)) << "it may have been to choose another contract";
  clock.Advance(std::chrono::seconds(1));
  // The first F12 hides the window and the second shows it. A window called up this way takes
  // orders at once, with no second to wait.
  for (const bool shown : {false, true}) {
    PressKey(Qt::Key_F12);
    ASSERT_EQ(TradeDockOf(terminal_).shown(), shown);
  }
  Click(buy);
  EXPECT_THAT(Sent(), SizeIs(2)) << "he has called it";
  // The window is in sight already, so this order does not bring it up. The click on the panel
  // counts too, which makes 2 + 2 = 4.
  ClickOn("XPButton42");
  Click(buy);
  EXPECT_THAT(Sent(), SizeIs(4)) << "it was there before";
  // A click beside the window hides it, so the next order brings it up anew. That order counts and
  // the click on the panel does not: 4 + 1 = 5.
  Click(Shown(terminal_, "XPComboBox8"));
  ASSERT_FALSE(TradeDockOf(terminal_).shown());
  ClickOn("XPButton42");
  Click(buy);
  EXPECT_THAT(Sent(), SizeIs(5)) << "it was not";
}

TEST_F(TradeEntryJourney, AQuestionOpensClearOfAllThatTakesOrders) {
  LogIn();
  ClickOn("XPButtonCmdFloat");
  ClickOn("XPButtonCallPanel");
  QMessageBox question;
  question.setModal(true);
  question.resize(320, 100);
  const TOrderPanel& popped = *manager().GetActivePanel();
  ASSERT_TRUE(popped.IsFloating());
  // The popped panel and controls outside it, all places where a click could send an order.
  const QWidget* aims[] = {&popped, &Shown(terminal_, "XPButton42"),
                           &Shown(terminal_, "XPButton60"), &Shown(terminal_, "XPButton1")};
  for (const QWidget* aim : aims) {
    // Both rectangles have to be in screen coordinates, since the question is a window of its own.
    // It is asked for right at the corner of the control, the place where it would cover it.
    const QRect place(aim->mapToGlobal(QPoint()), aim->size());
    EXPECT_FALSE(QRect(FreePlaceNear(place.topLeft(), question), question.size()).intersects(place))
        << qPrintable(aim->objectName());
  }
}

TEST_F(TradeEntryJourney, TheListsThatMoveWhenAPanelPopsOutTakeNoClickAtOnce) {
  LogIn();
  const auto is_folded = [this] { return AccountOf(terminal_).settings().hide_trade_panel; };
  ClickOn("XPButtonCallPanel");
  ASSERT_TRUE(is_folded());
  // The list has just moved under the pointer, so the click must not unfold the panel again.
  ClickOn("XPButton48");
  EXPECT_TRUE(is_folded());
  // Hides the window and shows it again. After that the user has called it himself, and the same
  // click counts at once.
  for (int press = 0; press < 2; ++press) PressKey(Qt::Key_F12);
  ClickOn("XPButton48");
  EXPECT_FALSE(is_folded()) << "he has called it";
}

TEST_F(TradeEntryJourney, ADoubleClickedHedgeIsClosedAsOneThoughTheViewFollows) {
  PresetTradeSetting("Config", "ExpressOrder", "1");
  PresetTradeSetting("Script", "FloatUI", "1");
  terminal_.simulator().WithBroker([](SimBroker& broker) {
    broker.Hold(kTraderAccount, {"rb2605", PositionDirection::kLong, HedgeFlag::kHedge, 5, 3000});
    // Without matching, the orders stay open and the held five lots remain.
    broker.desk().SetMatching(false);
  });
  LogIn();
  QuoteRebar();
  DoubleClickTopRow("XPListView3");
  EXPECT_EQ(terminal_.active_view().attr().stock, StoredStock(sim_stock::kRebar));
  // The double click also makes the view follow to rebar, and that change must not set the panel
  // back from hedge to speculation.
  EXPECT_EQ(manager().GetActivePanel()->GetHedge(), HedgeFlag::kHedge);
  // Closes the whole position of 5 at the bid, which stands at the start price.
  ClickOn("XPButton47");
  EXPECT_THAT(Sent(), ElementsAre("rb2605 卖出平仓 保值 +0 x5"));
}

TEST_F(TradeEntryJourney, AClickOnAHedgeLetsThePanelAndTheBarCloseItToo) {
  PresetTradeSetting("Config", "ExpressOrder", "1");
  PresetTradeSetting("Script", "FloatUI", "1");
  terminal_.simulator().WithBroker([](SimBroker& broker) {
    broker.Hold(kTraderAccount, {"rb2605", PositionDirection::kLong, HedgeFlag::kHedge, 5, 3000});
    broker.desk().SetMatching(false);
  });
  LogIn();
  QuoteRebar();
  // A single click, unlike the double click of the helper, so that the volume stays at 1.
  const auto click_row = [&] {
    auto& list = Shown<TradeListView>(terminal_, "XPListView3");
    Click(*list.viewport(), QPoint(kFieldHeight, TradeListView::kRowHeight / 2));
    DrainEvents();
  };
  click_row();
  Click(Find<QWidget>(*manager().GetActivePanel(), "XPButton6"));
  DrainEvents();
  // Chosen again before the bar is used, so that the bar too closes one lot as a hedge.
  click_row();
  ClickOn("XPButton47");
  EXPECT_THAT(Sent(), ElementsAre("rb2605 卖出平仓 保值 +0 x1", "rb2605 卖出平仓 保值 +0 x1"));
}

TEST_F(TradeEntryJourney, TheBarOpensNoHedgeOnceThePanelHasClosedIt) {
  PresetTradeSetting("Config", "ExpressOrder", "1");
  PresetTradeSetting("Script", "FloatUI", "1");
  // Matching stays on here, so that the order from the panel really closes the position.
  terminal_.simulator().WithBroker([](SimBroker& broker) {
    broker.Hold(kTraderAccount, {"rb2605", PositionDirection::kLong, HedgeFlag::kHedge, 5, 3000});
  });
  LogIn();
  QuoteRebar();
  DoubleClickTopRow("XPListView3");
  Click(Find<QWidget>(*manager().GetActivePanel(), "XPButton6"));
  DrainEvents();
  // Opens a position at the ask, one above the start. With the hedge gone, this has to be
  // speculation again and not carry over 保值 from the order before.
  ClickOn("XPButton42");
  EXPECT_THAT(Sent(), ElementsAre("rb2605 卖出平仓 保值 +0 x5", "rb2605 买入开仓 投机 +1 x1"));
}

TEST_F(TradeEntryJourney, AChartsPriceGoesToTheEntryAndTheActivePanel) {
  PresetTradeSetting("Script", "FloatUI", "1");
  LogIn();
  // One signal has to fill both price fields, that of the entry and that of the active panel.
  Q_EMIT terminal_.page().PriceChosen(StoredStock(sim_stock::kRebar), rebar_ - 7);
  EXPECT_EQ(TextOf("XPPriceEdit2"), RebarText(-7));
  EXPECT_EQ(TextOf("XPEditPrice"), RebarText(-7));
  Q_EMIT terminal_.page().OrderButtonPressed();
  // No question may come up at this press.
  EXPECT_THAT(terminal_.prompts().TakeTexts(), IsEmpty());

  // The ticket outlasts a change of style.
  ASSERT_TRUE(AccountOf(terminal_).ChangeSetting(&TradeSettings::keyboard_order, true));
  // Another set of controls shows now, so the contract must have been handed over to it.
  EXPECT_EQ(Shown<QComboBox>(terminal_, "ComboBox1").currentText(), "rb2605");
  EXPECT_EQ(TextOf("XPEdit2"), "对手价");

  // The kinds lie on the frame, but a click on them is not one beside the floating window.
  ClickOn("XPEdit2");
  ClickOn("XPListBox2");
  ASSERT_TRUE(TradeDockOf(terminal_).shown());
  EXPECT_EQ(TextOf("XPPriceEdit2"), "最新价");
}

}  // namespace
}  // namespace vexa
