/*
 * Drives trading from the login form through the pages after it to the lock and the end of the
 * session, against a simulated broker. A test first prepares broker or settings, then clicks and
 * types, and waits for the session's stage or the page to change before it reads the screen. The
 * broker's state is reached through AtBroker. Prompts are shared by all steps of a test: an answer
 * is scripted before the action that asks, a question without one is declined, and TakeTexts
 * empties the record for the next check.
 */
#include "core/process_values.h"
#include "journey/trade_window/trade_window_journey.h"
#include "orderentry/popups/popup_dialog.h"
#include "platform/os/sleep_watch.h"
#include "shell/frame/frame_timer.h"
#include "support/gui/desktop_browser.h"
#include "tradewindow/frame/account_strip.h"
#include "ui/controls/edits/xp_memo.h"
#include "ui/controls/lists/xp_list_view.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

class TradeLoginJourney : public TradeWindowJourney {
 protected:
  // The notice pages show their text in the same control, so the stage is awaited first; otherwise
  // the text of the page before could be read. A timeout is recorded and the text is returned all
  // the same.
  QString NoticeAt(TradeStage stage) {
    EXPECT_TRUE(WaitUntil([&] { return session().stage() == stage; })) << CodeOf(stage);
    return Shown<QTextEdit>(terminal_, "XPRichEdit1").toPlainText();
  }
  QString StripText() {
    return static_cast<AccountStrip&>(Shown(terminal_, "PanelTradeStatus")).Text();
  }
  // Uses Find rather than Shown because the accounts are also read while the window is hidden. The
  // search starts at Panel11, so a box of the same name elsewhere is not taken.
  QStringList OfferedAccounts() {
    const auto& box = Find<QComboBox>(Find<QWidget>(dock(), "Panel11"), "XPComboBox1");
    QStringList accounts;
    for (int i = 0; i < box.count(); ++i) accounts.append(box.itemText(i));
    return accounts;
  }
  // The answer must be scripted before the click. Only the end of the text is compared, since a
  // warning about resting stops can stand before the question.
  void CloseSession() {
    terminal_.prompts().WillAnswer(Answer::kYes);
    ClickOn("XPButtonCmdClose");
    EXPECT_TRUE(terminal_.prompts().TakeTexts().join("").endsWith("关闭交易系统？  "));
  }
};

TEST_F(TradeLoginJourney, LeadsPastMistakesThroughEveryPageToTheTradePage) {
  AtBroker([](SimBroker& broker) {
    broker.AddStatement(kTraderAccount, 20260310);
    broker.Account(kTraderAccount).statement_to_confirm = true;
    broker.Account(kTraderAccount).passwords[PasswordKind::kTrading] = kTraderPassword;
    broker.notices() = {"http://broker.example/n <b>夜盘暂停</b>"};
  });
  Start();
  // A wrong code is caught in the window itself: the broker must not have received any request.
  TypeTradeLogin(terminal_, kTraderAccount, kTraderPassword, "12345");
  EXPECT_EQ(TextOf("Label10"), "请填入正确的验证码。");
  EXPECT_THAT(AtBroker([](SimBroker& broker) { return broker.requests(); }), IsEmpty());

  TypeTradeLogin(terminal_, kTraderAccount, "wrong");
  ASSERT_TRUE(WaitUntil([&] { return session().stage() == TradeStage::kLoggedOut; }));
  EXPECT_TRUE(TextOf("Label10").contains("密码")) << TextOf("Label10").toStdString();
  EXPECT_EQ(FocusName(), "XPEdit5");

  TypeTradeLogin(terminal_);
  EXPECT_TRUE(NoticeAt(TradeStage::kInvestorText).contains("模拟客户"));
  // The last argument marks the event as a repeat of a held key. An Enter still held down from the
  // login must not accept the page that follows.
  QKeyEvent held(QEvent::KeyPress, Qt::Key_Return, {}, "\r", true);
  QApplication::sendEvent(QApplication::focusWidget(), &held);
  ASSERT_EQ(session().stage(), TradeStage::kInvestorText);
  PressKey(Qt::Key_Return);
  EXPECT_TRUE(NoticeAt(TradeStage::kBrokerNote).startsWith("交易风险提示"));
  EXPECT_EQ(Shown<QPushButton>(terminal_, "XPButton18").text(), "不认可");
  ClickOn("XPButton19");

  // The tags have to show as typed. If the notice were rendered as markup, the plain text would no
  // longer contain them.
  EXPECT_TRUE(NoticeAt(TradeStage::kNotices).contains("<b>夜盘暂停</b>"));
  const auto& notice = Shown<QTextEdit>(terminal_, "XPRichEdit1");
  DesktopBrowser browser;
  // The click lands at the end of the word broker, inside the address. What opens must stop at the
  // blank, without the text that follows.
  Click(*notice.viewport(), notice.cursorRect(notice.document()->find("broker")).center());
  EXPECT_THAT(browser.opened, ElementsAre("http://broker.example/n"));
  PressKey(Qt::Key_Return);

  EXPECT_TRUE(NoticeAt(TradeStage::kStatement).contains("20260310"));
  PressKey(Qt::Key_Return);
  ASSERT_TRUE(WaitUntil([&] { return page() == TradePage::kTrade; }));
  DrainEvents();
  EXPECT_EQ(StripText(), "模拟客户，您好！可用资金 10000000.00（美 1000000.00）");
  // Passing the statement page must have confirmed the statement at the broker, not merely closed
  // the page.
  EXPECT_FALSE(
      AtBroker([](SimBroker& b) { return b.Account(kTraderAccount).statement_to_confirm; }));
  EXPECT_THAT(terminal_.prompts().TakeTexts(), IsEmpty());
}

TEST_F(TradeLoginJourney, NeitherASecondClickNorASecondEnterPassesAPageThatHasOnlyJustCome) {
  AtBroker([](SimBroker& broker) {
    broker.AddStatement(kTraderAccount, 20260310);
    broker.Account(kTraderAccount).statement_to_confirm = true;
    broker.notices() = {"夜盘暂停"};
  });
  Start();
  FakeClock clock(UtcNow(), TickCount());
  reader_.reset();
  TypeTradeLogin(terminal_);
  const std::function<void()> ways[] = {[this] { ClickOn("XPButton19"); },
                                        [] { PressKey(Qt::Key_Return); }};
  using enum TradeStage;
  for (const TradeStage stage : {kInvestorText, kBrokerNote, kNotices, kStatement}) {
    NoticeAt(stage);
    DrainEvents();
    // Presses come 0, 300 and 600 ms after the page. The last is still refused because a refused
    // press starts the wait anew and only 300 ms have gone by since. After 400 quiet ms, 1000 in
    // all, one press passes.
    for (const int passed : {0, 300, 300}) {  // The last is one too many in a quick series.
      clock.Advance(std::chrono::milliseconds(passed));
      for (const auto& press : ways) press();
      ASSERT_EQ(session().stage(), stage);
    }
    EXPECT_TRUE(terminal_.frame().findChild<QWidget*>("PressNote")->isVisible());
    clock.Advance(std::chrono::milliseconds(400));
    // The parity of the stage's number picks the click or the Enter. It is a single press, as a
    // second could fall on the next page.
    ways[CodeOf(stage) % 2]();
    EXPECT_NE(session().stage(), stage);
  }
}

// The account used twice moves to the front and is not listed again: 8801, 8802, 8801 over a
// stored old give 8801, 8802, old.
TEST_F(TradeLoginJourney, RemembersAccountsTheLatestFirstUntilTheyAreCleared) {
  Start();
  ASSERT_TRUE(WriteProfileString(UserFolder() / "Consign.ini", "VXTG", "Account", "old"));
  ASSERT_TRUE(WriteProfileString(UserFolder() / "Consign.ini", "VXTG", "server", "7"));
  TradeWindowOf(terminal_).PrepareTradeWindow();
  for (const char* account : {"8801", "8802", "8801"}) {
    ASSERT_TRUE(LogInThroughWindow(terminal_, TradeStage::kBrokerNote, account));
    // The broker's note is refused here, so the account is remembered although the login is never
    // completed.
    ClickOn("XPButton18");
    EXPECT_FALSE(dock().shown());
  }
  EXPECT_THAT(OfferedAccounts(), ElementsAre("8801", "8802", "old"));

  PressKey(Qt::Key_F12);
  // Turns the remembering off: 8803 logs in completely, yet the list keeps its three entries.
  Click(Shown(terminal_, "XPCheckBox1"), QPoint(5, 8));
  ASSERT_TRUE(LogInThroughWindow(terminal_, TradeStage::kTrading, "8803"));
  CloseSession();
  EXPECT_THAT(OfferedAccounts(), SizeIs(3));

  PressKey(Qt::Key_F12);
  for (const Answer answer : {Answer::kCancel, Answer::kYes}) {
    terminal_.prompts().WillAnswer(answer);
    ClickOn("Label1");
    // The window is prepared again before the count, as it was after the profile was written
    // above, so the check covers what is stored and not just what the box shows.
    TradeWindowOf(terminal_).PrepareTradeWindow();
    EXPECT_THAT(OfferedAccounts(), SizeIs(answer == Answer::kYes ? 0 : 3));
  }
}

TEST_F(TradeLoginJourney, TheKeypadTypesThePasswordAndArrowsWalkTheFields) {
  Start();
  PressKey(Qt::Key_F12);
  EXPECT_EQ(FocusName(), "XPComboBox1");
  ClickOn("ImageSoftKey");
  QString digits;
  for (QPushButton* key : Shown(terminal_, "PanelSoftKey").findChildren<QPushButton*>()) {
    Click(*key);
    if (key->text().size() == 1) digits += key->text();
  }
  // One more key comes after the digits and takes the last one back. If the keys stood as
  // 4071835926, the field would hold 407183592.
  EXPECT_EQ(Shown<QLineEdit>(terminal_, "XPEdit5").text(), digits.chopped(1));
  // Sorting has to wait until the field is compared, because the field holds the digits in the
  // order of the keys.
  std::ranges::sort(digits);
  EXPECT_EQ(digits, "0123456789");

  // Each step starts from the field where the one before it ended. The arrows stop at the first
  // and the last field instead of going round, and Enter with empty fields brings the message
  // checked below.
  const std::pair<Qt::Key, const char*> walk[] = {
      {Qt::Key_Up, "XPComboBox1"},    {Qt::Key_Tab, "XPEdit5"},    {Qt::Key_Tab, "XPEditSK1"},
      {Qt::Key_Up, "XPEdit5"},        {Qt::Key_Down, "XPEditSK1"}, {Qt::Key_Down, "XPEditSK1"},
      {Qt::Key_Up, "XPEdit5"},        {Qt::Key_Up, "XPComboBox1"}, {Qt::Key_Up, "XPComboBox1"},
      {Qt::Key_Return, "XPComboBox1"}};
  for (const auto& [key, field] : walk) {
    PressKey(key);
    EXPECT_EQ(FocusName(), field);
  }
  EXPECT_EQ(TextOf("Label10"), "登录失败。请填写用户号及交易密码。");
  EXPECT_FALSE(Find<QWidget>(dock(), "PanelSoftKey").isVisible());

  ClickOn("Label27");
  EXPECT_EQ(terminal_.frame().findChildren<Dialog*>().value(0)->windowTitle(), "免责公告");
}

TEST_F(TradeLoginJourney, StoredStopsAreReviewedAfterARestartAndOnlyTheChosenOneGoes) {
  const PositionKey rebar{GbkView("rb2605")};
  HoldRebar(3);
  StartTrading();
  SetPositionStops(AccountOf(terminal_), rebar,
                   {{.volume = 1, .stop_price = 200}, {.volume = 2, .stop_price = 100}});
  ASSERT_TRUE(AccountOf(terminal_).conditions().Add({.instrument_id = rebar.instrument_id,
                                                     .confirmations = 1,
                                                     .price_mode = TaskPriceKind::kQueue,
                                                     .volume = 4,
                                                     .price_adjustment = 2,
                                                     .trigger_price = 9000}));
  Restart();
  ASSERT_TRUE(LogInThroughWindow(terminal_, TradeStage::kReview));
  auto& list = Shown<TXPListView>(terminal_, "XPListView5");
  // Two stops and one condition take four rows, since another row lies between them: the stops are
  // at 0 and 1, the condition at 3.
  ASSERT_EQ(list.RowCount(), 4);
  EXPECT_EQ(list.topLevelItem(0)->text(3), "止损: 200.0000  浮动止损: ---       止盈: ---       ");
  EXPECT_EQ(list.topLevelItem(3)->text(3), "当 最新价>=9000 时以 挂单价 调整2价位 买开仓");

  // Neither click may delete: the first is on the description of a stop, the second on the row
  // between stops and condition.
  for (const auto& [row, column] : {std::pair(0, 3), {2, 4}}) {
    Click(*list.viewport(), list.CellRect(row, column).Center());
  }
  // The second click falls on the stop that has moved up.
  DoubleClick(*list.viewport(), list.CellRect(0, 4).Center());
  EXPECT_EQ(list.RowCount(), 3);
  // Reading and deleting happen before the trading login counts as complete; XPButton50 then ends
  // the review.
  EXPECT_FALSE(session().IsTradeLoggedIn());
  ClickOn("XPButton50");
  EXPECT_EQ(page(), TradePage::kTrade);
  const auto& stops = AccountOf(terminal_).book().FindPosition(rebar)->stops.entries;
  ASSERT_THAT(stops, SizeIs(1));
  EXPECT_EQ(stops[0].stop_price, 100);

  CloseSession();
  ASSERT_TRUE(LogInThroughWindow(terminal_, TradeStage::kReview));
  ModalScript script;
  script.OnMenu({"删除"});
  // One stop is left now, so the condition has moved up to row 2. Deleting a single entry asks
  // nothing, while deleting all asks first.
  Click(*list.viewport(), list.CellRect(2, 1).Center(), Qt::RightButton);
  EXPECT_THAT(AccountOf(terminal_).conditions().all(), IsEmpty());
  EXPECT_THAT(terminal_.prompts().TakeTexts(), IsEmpty());
  script.OnMenu({"全部删除"});
  Click(*list.viewport(), list.CellRect(0, 1).Center(), Qt::RightButton);
  ClickOn("XPButton51");
  EXPECT_EQ(list.RowCount(), 1) << "both questions were declined";
  terminal_.prompts().WillAnswer(Answer::kYes);
  ClickOn("XPButton51");
  EXPECT_EQ(list.RowCount(), 0);
}

TEST_F(TradeLoginJourney, WhileLockedAStopFiresAndTheLinkDropsUntilThePasswordIsGiven) {
  HoldRebar(2);
  StartTrading();
  ASSERT_TRUE(TradeAndWait(terminal_, "rb2605", 3200));
  SetPositionStops(AccountOf(terminal_), {GbkView("rb2605")}, {{.volume = 2, .stop_price = 3190}});
  ClickOn("XPButtonCmdLock");
  EXPECT_EQ(StripText(), "模拟客户，您好！");
  ASSERT_TRUE(TradeAndWait(terminal_, "rb2605", 3185));
  ASSERT_TRUE(WaitForPosition(terminal_, "rb2605", PositionDirection::kLong, 0));
  AtBroker([](SimBroker& broker) {
    // The broker is made unreachable before the link is dropped, so that no quick reconnection can
    // hide the loss.
    broker.links().SetReachable(false);
    broker.links().Drop();
  });
  ASSERT_TRUE(WaitUntil([&] { return StripText().startsWith("交易服务器已断开"); }));

  PressKey(Qt::Key_F2);
  for (const char* password : {"", "wrong"}) {
    TypeText(password);
    PressKey(Qt::Key_Return);
    EXPECT_EQ(page(), TradePage::kLogin);
  }
  EXPECT_EQ(TextOf("Label10"), "交易密码错误。");
  ClickOn("XPButton6");
  EXPECT_EQ(terminal_.prompts().shown().back().default_button, 1) << "the password ends with Enter";
  EXPECT_THAT(terminal_.prompts().TakeTexts(), ElementsAre("关闭交易系统？  "));
  ASSERT_TRUE(session().IsTradeLoggedIn()) << "the question was declined";
  // The broker is still unreachable, so the lock has to open without asking it.
  TypeText(kTraderPassword);
  PressKey(Qt::Key_Return);
  EXPECT_EQ(page(), TradePage::kTrade);
  EXPECT_TRUE(dock().Contains(QApplication::focusWidget()));
  // The single insert is the closing order of the stop. The keys and passwords typed at the lock
  // must not have added another.
  EXPECT_THAT(InsertsAtBroker(terminal_), SizeIs(1));
}

TEST_F(TradeLoginJourney, TheStripCallsTheMarketLinkLostOnlyUntilItBringsQuotesAgain) {
  HoldRebar(2);
  StartTrading();
  ASSERT_TRUE(TradeAndWait(terminal_, "rb2605", 3200));
  SetPositionStops(AccountOf(terminal_), {GbkView("rb2605")}, {{.volume = 2, .stop_price = 3190}});
  // With the timer stopped, seconds pass only where the test lets them, so the warning must go
  // when quotes arrive and not at the next tick.
  terminal_.frame().timer().Stop();
  terminal_.simulator().Drop(Port::kRealtime);
  const auto warns = [&] { return StripText().startsWith("行情已断开"); };
  ASSERT_TRUE(WaitUntil(warns));
  terminal_.PassSeconds(7);  // The next attempt begins, and no second passes after it.
  EXPECT_TRUE(WaitUntil([&] { return !warns(); }, std::chrono::seconds(20)));
}

TEST_F(TradeLoginJourney, AHiddenWindowShowsItselfForAFailedTaskAndALostSession) {
  HoldRebar(2);
  StartTrading();
  // The fault makes the broker refuse the insert, so the closing task fails and has to bring the
  // hidden window back on the task page.
  AtBroker([](SimBroker& broker) { broker.faults().Add<gateway::InsertOrder>({}); });
  dock().SetShown(false);
  const OrderScript closing{.instrument_id = GbkView("rb2605"),
                            .direction = TradeDirection::kSell,
                            .offset = OffsetFlag::kClose,
                            .volume = 2,
                            .price_kind = TaskPriceKind::kMarket};
  ASSERT_TRUE(AccountOf(terminal_).tasks().StartByHand({&closing, 1}));
  EXPECT_TRUE(WaitUntil([&] { return dock().shown(); }));
  EXPECT_EQ(page(), TradePage::kTasks);

  dock().SetShown(false);
  // With its pushes forgotten the broker cannot resume the data stream, which ends the session and
  // shows the window a second time.
  AtBroker([](SimBroker& broker) { broker.ForgetPushes(); });
  ASSERT_TRUE(WaitUntil([&] { return dock().shown(); }));
  EXPECT_EQ(TextOf("Label10"), "无法续传交易数据，请重新登录");
}

TEST_F(TradeLoginJourney, AnIdleUserIsLockedOutAndTheLockPageThenHides) {
  PresetTradeSetting("Script", "AutoLockSystem", "1");
  StartTrading();
  FakeClock clock(UtcNow(), TickCount());
  // Moves the clock by the whole span but passes a single second, in which the program compares
  // the time with the user's last input.
  const auto idle_for = [&](int seconds) {
    clock.Advance(std::chrono::seconds(seconds));
    terminal_.PassSeconds(1);
  };
  // The limit is one minute from the last input. The Shift key after 50 seconds starts it again,
  // so 50 more do not lock and the next 10 do.
  idle_for(50);
  PressKey(Qt::Key_Shift);
  idle_for(50);
  EXPECT_FALSE(session().locked());
  idle_for(10);
  EXPECT_TRUE(session().locked());
  // Each sign has to restart the 60 seconds after which the lock page hides. 50 before it and 50
  // after it make 100, yet the window must still be there.
  const std::pair<const char*, std::function<void()>> signs_of_him[] = {
      {"the rest of the password would go elsewhere", [] { PressKey(Qt::Key_1); }},
      {"the machine has just woken up", PretendSleep},
      {"the pointer is there",
       [&] {
         QCursor::setPos(TradeWindowOf(terminal_).mapToGlobal(QPoint(50, 50)));
         terminal_.PassSeconds(60);
         QCursor::setPos(terminal_.page().mapToGlobal(QPoint()));
       }},
  };
  for (const auto& [what, happen] : signs_of_him) {
    terminal_.PassSeconds(50);
    happen();
    terminal_.PassSeconds(50);
    EXPECT_TRUE(dock().shown()) << what;
  }
  // The 60 seconds are now full, but the clock has stood still, so the pointer seems to have moved
  // just now. One second on the clock lets the page hide.
  terminal_.PassSeconds(10);
  EXPECT_TRUE(dock().shown()) << "the pointer may be on its way there";
  idle_for(1);
  EXPECT_FALSE(dock().shown());
  ClickOn("XPButtonCmdMinimize");
  EXPECT_TRUE(dock().shown()) << "the strip keeps its buttons";
}

TEST_F(TradeLoginJourney, WhyTheSessionHasEndedStaysUntilTheUserHasDealtWithIt) {
  StartTrading();
  dock().SetShown(false);
  terminal_.simulator().RollDay();
  ASSERT_TRUE(WaitUntil([&] { return dock().shown(); }));
  EXPECT_EQ(TextOf("Label10"), "交易日已切换，请重新登录");
  // Twice the time after which an idle login page hides. The reason for the end stays until
  // XPButton6 is clicked; opened again, the page hides after 60 seconds.
  terminal_.PassSeconds(120);
  EXPECT_TRUE(dock().shown()) << "no stop is watched any longer";
  ClickOn("XPButton6");
  EXPECT_FALSE(dock().shown());
  dock().SetShown(true);
  const FakeClock later(UtcNow(), TickCount() + 1000);
  terminal_.PassSeconds(60);
  EXPECT_FALSE(dock().shown());
}

// With matching off the stop has fired but its order is still unfilled, so leaving would abandon 2
// lots and the question names them. Once they are closed, the plain question is left.
TEST_F(TradeLoginJourney, TheQuestionAtTheExitNamesLotsWhoseStopHasNotClosedThemYet) {
  const QString leave = "退出金融投资分析系统？  ";
  HoldRebar(2);
  AtBroker([](SimBroker& broker) { broker.desk().SetMatching(false); });
  StartTrading();
  ASSERT_TRUE(TradeAndWait(terminal_, "rb2605", 3200));
  SetPositionStops(AccountOf(terminal_), {GbkView("rb2605")}, {{.volume = 2, .stop_price = 3190}});
  ASSERT_TRUE(TradeAndWait(terminal_, "rb2605", 3185));
  EXPECT_FALSE(terminal_.frame().close());
  AtBroker([](SimBroker& broker) { broker.desk().SetMatching(true); });
  ASSERT_TRUE(WaitForPosition(terminal_, "rb2605", PositionDirection::kLong, 0));
  EXPECT_FALSE(terminal_.frame().close());
  EXPECT_THAT(terminal_.prompts().TakeTexts(),
              ElementsAre("以下持仓的止损止盈已触发，但尚未全部平仓，退出后不再跟踪：\r\n\r\n"
                          "rb2605 买持仓2手\r\n\r\n" +
                              leave,
                          leave));
}

TEST_F(TradeLoginJourney, WhoClosesTradingIsToldThatItsStopsRest) {
  HoldRebar(2);
  StartTrading();
  // A stop at 100 is far below the price and stays armed, so both questions must begin with the
  // same warning.
  SetPositionStops(AccountOf(terminal_), {GbkView("rb2605")}, {{.volume = 2, .stop_price = 100}});
  EXPECT_FALSE(terminal_.frame().close());
  terminal_.prompts().WillAnswer(Answer::kNo);
  ClickOn("XPButtonCmdClose");
  const QString rest = "关闭后，止损止盈和本地条件单不会触发。\r\n\r\n";
  EXPECT_THAT(terminal_.prompts().TakeTexts(),
              ElementsAre(rest + "退出金融投资分析系统？  ", rest + "关闭交易系统？  "));
}

TEST_F(TradeLoginJourney, TheQuestionAtTheExitNamesOrdersWithoutAnAnswer) {
  HoldRebar(2);
  StartTrading();
  AtBroker([](SimBroker& broker) {
    broker.faults().Add<gateway::InsertOrder>({.mishap = BrokerMishap::kAnswerLate});
  });
  // The opening leg waits for the answer to the closing one, which comes late. So the question
  // calls the first order possibly entered and the second one not sent.
  ASSERT_TRUE(AccountOf(terminal_).orders().SendOrderLegs(
      {.instrument_id = GbkView("rb2605"),
       .direction = TradeDirection::kSell,
       .price = OrderPrice::Limit(3200)},
      {{OffsetFlag::kClose, 2}, {OffsetFlag::kOpen, 1}}));
  EXPECT_FALSE(terminal_.frame().close());
  EXPECT_THAT(terminal_.prompts().TakeTexts(),
              ElementsAre("委托（rb2605 卖平2手）还没有得到应答，可能已经报入。  \r\n"
                          "委托（rb2605 卖开1手）还没有发出，交易结束后不再发出。  \r\n\r\n"
                          "退出金融投资分析系统？  "));
}

TEST_F(TradeLoginJourney, NoTradingDialogOutlastsTheSession) {
  StartTrading();
  ClickOn("XPButtonCmdClose");
  ASSERT_TRUE(session().IsTradeLoggedIn()) << "the question was declined";
  terminal_.prompts().TakeTexts();

  // The dialog has no parent whose closing could take it along, so the end of the session itself
  // must close it.
  TPopupDlg first(nullptr, "First", u"");
  bool waited = false;
  // Records the moment of rejection: the dialog has to go while the session is still logged in,
  // not after it.
  QObject::connect(&first, &QDialog::rejected, [&] { waited = session().IsTradeLoggedIn(); });
  first.show();
  ShowActive(terminal_.frame());
  DrainEvents();
  CloseSession();
  ASSERT_TRUE(WaitUntil([&] { return !dock().shown(); }));
  EXPECT_TRUE(waited);
  EXPECT_EQ(session().stage(), TradeStage::kLoggedOut);

  ShowActive(terminal_.frame());
  ASSERT_TRUE(LogInThroughWindow(terminal_));
  TPopupDlg second(nullptr, "Second", u"");
  second.show();
  DrainEvents();
  // This end comes without a question to the user. The dialog must go all the same, and the reason
  // given must appear on the login page.
  session().Close("柜台已关闭");
  ASSERT_TRUE(WaitUntil([&] { return !second.isVisible(); }));
  EXPECT_EQ(TextOf("Label10"), "柜台已关闭");
  EXPECT_THAT(terminal_.prompts().TakeTexts(), IsEmpty());
}

}  // namespace
}  // namespace vexa
