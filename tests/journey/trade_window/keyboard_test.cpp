// The keyboard is the user's: only what he does himself, or his own pause, puts it on order keys.
#include "dialogs/search/smart_keyboard.h"
#include "journey/trade_window/trade_window_journey.h"
#include "orderentry/dialogs/stop_order_dialog.h"
#include "support/shell/menu_user.h"
#include "support/tradewindow/list_user.h"
#include "tradewindow/lists/rows/order_rows.h"
#include "tradewindow/pages/work_page.h"
#include "ui/window/menu_bar.h"

namespace vexa {
namespace {

using testing::IsEmpty;
using testing::SizeIs;

// A key typed in a view opens the search, and one typed on the order keys can raise a prompt. The
// tests therefore check search(), null while none is open, together with the collected prompt
// texts.
class KeyboardJourney : public TradeWindowJourney {
 protected:
  QWidget* search() { return terminal_.frame().findChild<TSmartKB*>(); }
  void ClickView() {
    Click(terminal_.active_view());
    DrainEvents();
  }
};

// Entries are typed in two halves with a pause between them, then a view and a list are tried. A
// half that strayed to the order keys would show as a prompt, a wrong number at the broker or a
// changed pending volume.
TEST_F(KeyboardJourney, APauseInTypingOrdersAndCancelsNothing) {
  PresetTradeSetting("Script", "SimpleUI", "0");
  // Without matching the order stays pending, so its 10 lots can later prove that no key has
  // cancelled it.
  AtBroker([](SimBroker& broker) { broker.desk().SetMatching(false); });
  StartTrading();
  FakeClock clock(UtcNow(), TickCount());
  // Both steps are needed: the clock says how long he has been idle, and the passing second lets
  // the program notice it.
  const auto pause = [&] {
    clock.Advance(std::chrono::seconds(4));
    terminal_.PassSeconds(1);
  };

  ClickOn("ComboBox1");
  TypeText("rb26");
  pause();
  TypeText("05");
  PressKey(Qt::Key_Return);
  ASSERT_TRUE(TradeAndWait(terminal_, "rb2605", 3200));
  // 1, a pause and 0 must make 10 lots, as 31 and 00 must make 3100 below. If the pause took the
  // focus away, the second half would be missing.
  TypeText("1");
  pause();
  TypeText("0");
  PressKey(Qt::Key_Return);
  TypeText("31");
  pause();
  TypeText("00");
  PressKey(Qt::Key_Return);
  terminal_.prompts().WillAnswer(Answer::kYes);
  TypeText("1");
  ASSERT_THAT(InsertsAtBroker(terminal_), SizeIs(1));
  EXPECT_EQ(InsertsAtBroker(terminal_)[0].volume, 10);
  EXPECT_EQ(InsertsAtBroker(terminal_)[0].price, 3100);
  const TradeBook& book = AccountOf(terminal_).book();
  ASSERT_TRUE(WaitUntil([&] { return book.PendingVolume({GbkView("rb2605")}) == 10; }));
  // Empties the record, so that the checks below count just what comes after this order.
  terminal_.prompts().TakeTexts();

  auto& orders = Shown<TradeListView>(terminal_, "XPListView1");
  Click(*orders.viewport(), orders.CellRect(0, OrderRows::kPrice).Center());
  pause();
  TypeText("0");
  PressKey(Qt::Key_Escape);
  ClickView();
  // The last key of this search is 1, which placed the order above, so it would raise a prompt if
  // the pause had moved the keyboard.
  TypeText("6");
  pause();
  TypeText("01");
  EXPECT_NE(search(), nullptr);
  EXPECT_EQ(book.PendingVolume({GbkView("rb2605")}), 10);
  EXPECT_THAT(terminal_.prompts().TakeTexts(), IsEmpty());

  PressKey(Qt::Key_Escape);
  ClickView();
  pause();
  TypeText("600519");
  EXPECT_NE(search(), nullptr) << "who works in a view has left the order keys";
  EXPECT_EQ(book.PendingVolume({GbkView("rb2605")}), 10);
  EXPECT_THAT(terminal_.prompts().TakeTexts(), IsEmpty());

  PressKey(Qt::Key_Escape);
  ClickCell(orders, 0);
  pause();
  EXPECT_EQ(FocusName(), "OwnerDrawPanel1") << "from a list it returns to them";
  for (const Qt::Key key : {Qt::Key_Up, Qt::Key_Return}) PressKey(key);
  EXPECT_THAT(terminal_.prompts().TakeTexts(), IsEmpty()) << "an arrow is meant for the list";
}

TEST_F(KeyboardJourney, WhatIsTypedAfterAClickIsForWhatWasClicked) {
  PresetTradeSetting("Script", "SimpleUI", "0");
  StartTrading();
  TMFrame& frame = terminal_.frame();
  // An equals sign in XPEdit1 jumps to the order keys. A failed ASSERT leaves this lambda but not
  // the test.
  const auto go_to_order_keys = [&] {
    ClickOn("XPEdit1");
    PressKey(Qt::Key_Equal);
    ASSERT_EQ(FocusName(), "XPButton39");
  };
  const std::pair<const char*, std::function<void()>> clicks[] = {
      {"menu", [&] { ChooseFromMainMenu(frame, {"板块", "主力合约"}); }},
      {"tool", [&] { ClickOn("Cycle11"); }},
      {"tool over its chart", [&] { ClickOn("Cycle10"); }},
      {"status", [&] { ClickOn("Panel6"); }}};
  for (const auto& [bar, click] : clicks) {
    SCOPED_TRACE(bar);
    go_to_order_keys();
    click();
    TypeText("1");
    EXPECT_NE(search(), nullptr);
    EXPECT_THAT(terminal_.prompts().TakeTexts(), IsEmpty());
    PressKey(Qt::Key_Escape);
  }

  // Who moves the window goes on with his order.
  go_to_order_keys();
  Click(frame.menu_bar());
  EXPECT_EQ(FocusName(), "XPButton39");

  auto& positions = Shown<TradeListView>(terminal_, "XPListView3");
  // The list's parent is clicked above the list: with a width of 800 and the list at 24, the point
  // is (600, 12).
  QWidget& bar = *positions.parentWidget();
  for (const auto& [part, at] : {std::pair(&Shown(terminal_, "PanelTradeStatus"), Spot()),
                                 {&bar, QPoint(bar.width() * 3 / 4, positions.y() / 2)}}) {
    ChooseTradePage(terminal_, TradePage::kTrade);
    ClickView();
    // Noted before the key, because F4 must turn the trade page and leave the view's stock as it
    // was.
    const STKPTR stock = terminal_.active_view().attr().stock;
    Click(*part, at);
    PressKey(Qt::Key_F4);
    DrainEvents();
    EXPECT_EQ(page(), TradePage::kPositions);
    EXPECT_EQ(terminal_.active_view().attr().stock, stock);
  }
}

// The broker matches nothing, so the order of a stop that fires stays on its way.
class StopJourney : public KeyboardJourney {
 protected:
  // The price of 3200 lies above the stop at 3190 that FireStop sets, so the stop does not fire
  // before its time.
  void SetUp() override {
    PresetTradeSetting("Script", "SimpleUI", "0");
    PresetTradeSetting("Script", "TimeOut", "600");
    HoldRebar(2);
    AtBroker([](SimBroker& broker) { broker.desk().SetMatching(false); });
    StartTrading();
    ASSERT_TRUE(TradeAndWait(terminal_, "rb2605", 3200));
  }

  // The stop guards a long position and fires when the price falls through it, as 3185 does with
  // 3190. Its order finds no match, which leaves one task running. A failed ASSERT ends this
  // helper, not the calling test.
  void FireStop() {
    SetPositionStops(AccountOf(terminal_), {GbkView("rb2605")},
                     {{.volume = 2, .stop_price = 3190}});
    ASSERT_TRUE(TradeAndWait(terminal_, "rb2605", 3185));
    ASSERT_EQ(AccountOf(terminal_).tasks().task_count(), 1);
    DrainEvents();
  }
  QLineEdit& Field(const char* name) { return Shown<QLineEdit>(terminal_, name); }
};

// Both fields are interrupted halfway: rb26 and 05 are parted by the stop, 1 and 5 by the
// dismissal of the tasks. If the focus moved either time, rb2605 or 15 would be incomplete.
TEST_F(StopJourney, WhatIsTypedInTheOrderEntryGoesOnWhileTheTaskPageShows) {
  ClickOn("ComboBox1");
  TypeText("rb26");
  FireStop();
  EXPECT_TRUE(TasksComeUp());
  TypeText("05");
  PressKey(Qt::Key_Return);
  TypeText("1");
  AccountOf(terminal_).tasks().Dismiss();
  ASSERT_EQ(page(), TradePage::kTrade);
  TypeText("5");
  PressKey(Qt::Key_Return);
  EXPECT_EQ(Shown<QComboBox>(terminal_, "ComboBox1").currentText(), "rb2605");
  EXPECT_EQ(Field("XPEdit1").text(), "15");
  EXPECT_THAT(terminal_.prompts().TakeTexts(), SizeIs(1)) << "of the order that stays";
}

TEST_F(StopJourney, NoKeyGivesTheTasksUpUnlessTheUserAnswersYes) {
  // On a slow machine he would seem to pause, after which the keyboard is on the order keys.
  TradeSettings settings = AccountOf(terminal_).settings();
  settings.focus_input_order = 600;
  ASSERT_TRUE(AccountOf(terminal_).ApplySettings(settings));
  auto& positions = Shown<TradeListView>(terminal_, "XPListView3");
  ClickCell(positions, 0);
  MoveMouse(terminal_.page());
  FireStop();
  ASSERT_TRUE(TasksComeUp());
  for (const Qt::Key key : {Qt::Key_Return, Qt::Key_1, Qt::Key_Space}) PressKey(key);
  EXPECT_THAT(terminal_.prompts().shown(), IsEmpty());

  // No answer is scripted yet, so this question is declined and the second click gets the yes.
  ClickOn("XPButton19");
  ASSERT_THAT(terminal_.prompts().shown(), SizeIs(1));
  EXPECT_EQ(terminal_.prompts().shown()[0].default_button, 1);
  terminal_.prompts().WillAnswer(Answer::kYes);
  ClickOn("XPButton19");
  EXPECT_EQ(page(), TradePage::kTrade);
  EXPECT_TRUE(positions.hasFocus());
}

// A fired stop holds its page back until the price editor is left. A failed task waits just until
// the user has paused for three seconds, and then comes up although the editor is open.
TEST_F(StopJourney, TheTaskPageWaitsForAnOpenPriceEditorAndAFailureOnlyForAPause) {
  ASSERT_TRUE(AccountOf(terminal_).orders().SendOrder(
      {.instrument_id = GbkView("rb2605"), .price = OrderPrice::Limit(3100), .volume = 5}));
  auto& orders = Shown<TradeListView>(terminal_, "XPListView1");
  const auto edit_price = [&] {
    ASSERT_TRUE(WaitUntil([&] { return orders.rows().rowCount() > 0; }));
    LookAtLists();
    ClickCell(orders, orders.rows().rowCount() - 1, "委托价格");
    TypeText("31");
  };
  edit_price();
  FireStop();
  TypeText("50");
  terminal_.PassSeconds(1);
  EXPECT_EQ(Field("XPEditPrice").text(), "3150");
  // Beside the fields, a click leaves the editor, too.
  Click(Shown(terminal_, "Panel12"), QPoint(1, 1));
  DrainEvents();
  EXPECT_THAT(terminal_.prompts().TakeTexts(), SizeIs(1));
  EXPECT_TRUE(TasksComeUp());

  AccountOf(terminal_).tasks().Dismiss();
  edit_price();
  // The clock is held from here, so one passing second is no pause yet; the page changes after the
  // three seconds added below.
  FakeClock clock(UtcNow(), TickCount());
  const OrderScript task{.instrument_id = GbkView("none"), .volume = 1};
  ASSERT_TRUE(AccountOf(terminal_).tasks().StartByHand({&task, 1}));
  terminal_.PassSeconds(1);
  EXPECT_EQ(page(), TradePage::kTrade);
  clock.Advance(std::chrono::seconds(3));
  terminal_.PassSeconds(1);
  EXPECT_EQ(page(), TradePage::kTasks);
  terminal_.PassSeconds(1);
  TypeText("1");
  PressKey(Qt::Key_F2);
  EXPECT_EQ(page(), TradePage::kOrders);
  TypeText("5");
  EXPECT_THAT(terminal_.prompts().TakeTexts(), SizeIs(1)) << "of the order that stays";
  // These are the limit order of 5 lots and the closing order of the stop. A third would mean that
  // typed keys had become an order.
  EXPECT_THAT(InsertsAtBroker(terminal_), SizeIs(2));
}

// If the entry came up in place of the query page, order buttons would appear under a pointer
// already on its way. So a fired stop waits for F2, and a failure shows its page without the entry
// until XPButton19 is clicked.
TEST_F(StopJourney, AClickMeantForAPageWithoutListsLandsOnNoOrderButton) {
  PressKey(Qt::Key_F6);
  ASSERT_EQ(page(), TradePage::kQuery);
  FireStop();
  EXPECT_EQ(page(), TradePage::kQuery);
  PressKey(Qt::Key_F2);
  EXPECT_TRUE(TasksComeUp());
  EXPECT_TRUE(TradeWindowOf(terminal_).work_page().ShowsEntry());

  AccountOf(terminal_).tasks().Dismiss();
  PressKey(Qt::Key_F6);
  FakeClock clock(UtcNow(), TickCount());
  const OrderScript task{.instrument_id = GbkView("none"), .volume = 1};
  ASSERT_TRUE(AccountOf(terminal_).tasks().StartByHand({&task, 1}));
  clock.Advance(std::chrono::seconds(3));
  terminal_.PassSeconds(1);
  EXPECT_EQ(page(), TradePage::kTasks) << "a failure must be seen";
  EXPECT_FALSE(TradeWindowOf(terminal_).work_page().ShowsEntry());
  ClickOn("XPButton19");
  EXPECT_TRUE(TradeWindowOf(terminal_).work_page().ShowsEntry());
}

// What closes the field comes from the broker, in the middle of 3150.
TEST_F(StopJourney, TheRestOfAPriceWhoseFieldIsGoneOrdersAndCancelsNothing) {
  // The broker's next number is read before sending, since this order will get it and fill() needs
  // it. That holds as long as no other order is sent in between.
  const auto send = [this](OffsetFlag offset, TradeDirection direction, double price, int volume) {
    const int number = AtBroker([](SimBroker& broker) { return broker.next_order_number(); });
    EXPECT_TRUE(AccountOf(terminal_).orders().SendOrder({.instrument_id = GbkView("rb2605"),
                                                         .direction = direction,
                                                         .offset = offset,
                                                         .price = OrderPrice::Limit(price),
                                                         .volume = volume}));
    EXPECT_FALSE(InsertsAtBroker(terminal_).empty());
    return number;
  };
  const auto fill = [this](int number, int volume) {
    AtBroker([=](SimBroker& broker) { broker.desk().Fill(number, volume); });
  };
  const TradeBook& book = AccountOf(terminal_).book();
  // Counts both directions: 9, 5 and 2 lots make 16. Filling the close leaves 14, and filling the
  // buy leaves the 9 that no key may touch.
  const auto pending = [&] { return book.PendingVolume({GbkView("rb2605")}); };
  send(OffsetFlag::kOpen, TradeDirection::kBuy, 3090, 9);
  const int buy = send(OffsetFlag::kOpen, TradeDirection::kBuy, 3100, 5);
  const int close = send(OffsetFlag::kClose, TradeDirection::kSell, 3210, 2);
  ASSERT_TRUE(WaitUntil([&] { return pending() == 16; }));
  LookAtLists();
  FakeClock clock(UtcNow(), TickCount());

  // The script must be in place before the click that opens the dialog, as its steps run while the
  // dialog is open.
  ModalScript script;
  script.OnDialog<TSetStopOrderDlg>([&](TSetStopOrderDlg& dialog) {
    ShowActive(dialog);
    TypeText("31");
    fill(close, 2);
    EXPECT_TRUE(WaitUntil([&] { return !dialog.sheet().HasPosition(); }));
    TypeText("50");
    PressKey(Qt::Key_Return);
    PressKey(Qt::Key_Escape);
  });
  ClickCell(Shown<TradeListView>(terminal_, "XPListView3"), 0, "止损/数量");
  ShowActive(terminal_.frame());
  EXPECT_THAT(terminal_.prompts().TakeTexts(),
              testing::ElementsAre("该持仓已全部平仓，不再需要止损止盈设置。  "));

  auto& orders = Shown<TradeListView>(terminal_, "XPListView1");
  Click(*orders.viewport(),
        orders.CellRect(static_cast<OrderRows&>(orders.rows()).RowOf(buy), OrderRows::kPrice)
            .Center());
  TypeText("31");
  // The pause is over before the fill closes the editor, so nothing but the vanished field keeps
  // the keyboard from the order keys. The 50 must not land there.
  clock.Advance(std::chrono::seconds(4));
  fill(buy, 5);
  ASSERT_TRUE(WaitUntil([&] { return pending() == 9; }));
  DrainEvents();
  terminal_.PassSeconds(1);
  TypeText("50");
  DrainEvents();
  EXPECT_THAT(terminal_.prompts().TakeTexts(), IsEmpty());
  EXPECT_THAT(InsertsAtBroker(terminal_), SizeIs(3));
  EXPECT_EQ(pending(), 9);

  ClickOn("ComboBox1");
  TypeText("=1");
  EXPECT_THAT(terminal_.prompts().TakeTexts(), SizeIs(1)) << "he has gone there himself";
}

// The search stays open through two changes he did not cause: a login that ends on the review
// page, and the hiding of the idle login page. The stop stored before the restart is what makes
// the login halt at the review.
TEST_F(KeyboardJourney, ALoginAndItsIdlePageLeaveAnOpenSearchAlone) {
  HoldRebar(2);
  StartTrading();
  SetPositionStops(AccountOf(terminal_), {GbkView("rb2605")}, {{.volume = 2, .stop_price = 100}});
  Restart();
  PressKey(Qt::Key_F12);
  ClickView();
  TypeText("c");
  ASSERT_TRUE(LogInToTrade(terminal_, TradeStage::kReview));
  DrainEvents();
  ASSERT_EQ(page(), TradePage::kReview);
  TypeText("u");
  PressKey(Qt::Key_Return);
  DrainEvents();
  EXPECT_EQ(session().stage(), TradeStage::kReview) << "the stops were armed unread";

  session().Close();
  dock().SetShown(true);
  ClickView();
  TypeText("c");
  // The clock is put 1000 ticks past the last key, because the page hides after the user's silence
  // as well as the 60 seconds below.
  const FakeClock later(UtcNow(), TickCount() + 1000);
  terminal_.PassSeconds(60);
  EXPECT_FALSE(dock().shown());
  ASSERT_NE(search(), nullptr);
  EXPECT_TRUE(search()->isAncestorOf(QApplication::focusWidget()));
}

}  // namespace
}  // namespace vexa
