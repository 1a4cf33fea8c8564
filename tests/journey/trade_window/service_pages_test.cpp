#include <atomic>

#include <QFileDialog>
#include <QPlainTextEdit>

#include "journey/trade_window/trade_window_journey.h"
#include "platform/gui/print_job.h"
#include "platform/gui/web_view.h"
#include "support/gui/desktop_browser.h"
#include "support/tradesession/trade_rig.h"
#include "tradewindow/fill_sound.h"
#include "tradewindow/pages/bank_page.h"
#include "tradewindow/pages/work_page.h"
#include "ui/controls/lists/xp_tree_view.h"
#include "ui/controls/tabs/xp_tab_control.h"
#include "ui/window/tool_tip.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class TradePagesJourney : public TradeWindowJourney {
 protected:
  // The text that comes back.
  QString Query(int tab, const QString& date = {}) {
    auto& tabs = Shown<TXPTabControl>(terminal_, "XPTabControl2");
    Click(tabs, tabs.TabRect(tab).Center());
    DrainEvents();
    if (date.isEmpty()) {
      Click(Shown(terminal_, "XPButton27"));
    } else {
      ClickOn("XPEdit3");
      TypeText(date);
      PressKey(Qt::Key_Return);
    }
    EXPECT_TRUE(WaitUntil([&] { return !TextOf("Label22").startsWith("正在查询"); }));
    return Shown<QPlainTextEdit>(terminal_, "XPMemo3").toPlainText();
  }
  void Export(const char* name) {
    ModalScript script;
    script.OnDialog<QFileDialog>([name](QFileDialog& dialog) {
      ShowActive(dialog);
      TypeText(QDir::current().filePath(name));
      PressKey(Qt::Key_Return);
    });
    ClickOn("XPButton_Export");
    ShowActive(terminal_.frame());
  }
  void RunTask(GbkView code, TaskPriceKind kind) {
    const OrderScript task{
        .instrument_id = code, .volume = 1, .description = "试", .price_kind = kind};
    EXPECT_TRUE(AccountOf(terminal_).tasks().StartByHand({&task, 1}));
    DrainEvents();
    terminal_.PassSeconds(1);
  }
  // What the user is told.
  QStringList ChangePassword(const QString& current, const QString& fresh, const QString& again) {
    ClickOn("XPEdit8");
    for (const QString& text : {current, fresh, again}) {
      TypeText(text);
      PressKey(Qt::Key_Tab);
    }
    PressKey(Qt::Key_Return);
    EXPECT_TRUE(WaitUntil([&] { return !terminal_.prompts().shown().empty(); }));
    return terminal_.prompts().TakeTexts();
  }
};

TEST_F(TradePagesJourney, FunctionKeysChoosePagesOnlyWhileTheWindowHasTheKeyboard) {
  StartTrading();
  const ViewType view = terminal_.active_view().type();
  for (const TradeFunction& function : kTradeFunctions) {
    if (function.key == Qt::Key_unknown || function.page == TradePage::kSettings) continue;
    PressKey(function.key);
    EXPECT_EQ(page(), function.page);
    EXPECT_EQ(Shown<TXPTreeView>(terminal_, "XPTreeView1").currentItem()->text(0),
              function.caption);
  }
  TypeText("0");
  DrainEvents();
  EXPECT_EQ(QApplication::activeWindow(), &terminal_.frame()) << "no search opens";
  EXPECT_EQ(terminal_.active_view().type(), view);

  terminal_.page().setFocus();
  PressKey(Qt::Key_F5);
  EXPECT_TRUE(WaitUntil([&] { return terminal_.active_view().type() != view; }));
  EXPECT_EQ(page(), TradePage::kHelp);
}

TEST_F(TradePagesJourney, AStatementIsQueriedPrintedAndExported) {
  AtBroker([](SimBroker& broker) { broker.AddStatement(kTraderAccount, 20260309, 1234.5); });
  HoldRebar(1);
  StartTrading();
  PressKey(Qt::Key_F6);
  EXPECT_TRUE(Query(0).contains("可用资金"));
  EXPECT_TRUE(Query(2).contains("rb2605"));
  EXPECT_EQ(Query(1, "20260306"), "");
  EXPECT_EQ(TextOf("Label22"), "该结算单未生成");
  PressKey(Qt::Key_A, Qt::ControlModifier);
  PressKey(Qt::Key_Delete);
  EXPECT_TRUE(Query(1, "20260309").contains("1234.50"));

  {
    ModalScript script;
    script.OnPrintDialog(Path("statement.pdf").Resolve());
    ClickOn("XPButton36");
    PrintJob::AwaitAll();
    EXPECT_THAT(ReadText("statement.pdf").bytes(), HasSubstr("/Count 1"));
  }
  ShowActive(terminal_.frame());
  WriteText("march.txt", "earlier");
  Export("march");
  EXPECT_THAT(terminal_.prompts().TakeTexts(), ElementsAre("march.txt 已存在。要替换它吗？"));
  EXPECT_EQ(ReadText("march.txt"), Gbk("earlier"));
  Export("march.3");
  EXPECT_THAT(ReadText("march.3.txt").bytes(), HasSubstr(Gbk("当日结存").bytes()));
  const FileFault full_disk(1, FileFault::Lasting::kFromThenOn);
  Export("april.txt");
  EXPECT_THAT(terminal_.prompts().TakeTexts(), ElementsAre("写文件失败！"));
}

TEST_F(TradePagesJourney, TheLongestNewPasswordUnlocksAndWorksAtTheNextLogin) {
  const QString fresh(40, u'7');
  StartTrading();
  ChooseTradePage(terminal_, TradePage::kPassword);
  EXPECT_THAT(ChangePassword("", "", ""), ElementsAre("请输入当前密码。  "));
  EXPECT_THAT(ChangePassword(kTraderPassword, "a", "b"),
              ElementsAre("两次输入的新密码不一致，请重新输入。  "));
  EXPECT_THAT(ChangePassword("", fresh, fresh),
              ElementsAre("修改交易密码成功，下次登录请使用新密码。  "));

  ClickOn("XPButtonCmdLock");
  TypeText(fresh);
  PressKey(Qt::Key_Return);
  EXPECT_FALSE(session().locked());
  session().Close();
  EXPECT_TRUE(LogInThroughWindow(terminal_, TradeStage::kTrading, kTraderAccount, fresh));
}

TEST_F(TradePagesJourney, TheBankPageShowsTheBrokersPageOrElseItsButtons) {
  const WithoutWebEngine no_engine;
  DesktopBrowser browser;
  StartTrading();
  ChooseTradePage(terminal_, TradePage::kBank);
  const QUrl& address = Shown<WebView>(terminal_, "CppWebBrowser1").address();
  EXPECT_TRUE(address.toString().endsWith("/bank/transfer?user=8801"));

  session().Close();
  EXPECT_TRUE(Find<WebView>(dock(), "CppWebBrowser1").address().isEmpty());
  AtBroker([](SimBroker& broker) { broker.banks().front().url = GbkView("file:///etc/passwd"); });
  ASSERT_TRUE(LogInThroughWindow(terminal_));
  ChooseTradePage(terminal_, TradePage::kBank);
  ClickOn("XPButtonBank2");
  EXPECT_TRUE(browser.opened.value(0).endsWith("/bank/withdraw?user=8801"));

  ChooseTradePage(terminal_, TradePage::kHelp);
  ASSERT_TRUE(
      WriteProfileString("..\\cfg\\Trading.ini", "Option", "BankSecuWeb", "https://b.example"));
  ChooseTradePage(terminal_, TradePage::kBank);
  EXPECT_EQ(browser.opened.value(1), "https://b.example");
  EXPECT_EQ(page(), TradePage::kHelp);

  EXPECT_EQ(BankAddressFor("http://b.example/%n?u=%s&v=%s", "a&b"),
            "http://b.example/%n?u=a%26b&v=%s");
}

TEST_F(TradePagesJourney, TheUserMayLeaveTheTaskPageUntilThereIsANewTaskOrFailure) {
  PresetTradeSetting("Script", "TimeOut", "600");
  HoldRebar(1);
  StartTrading();
  ASSERT_TRUE(TradeAndWait(terminal_, "rb2605", 3200));
  PressKey(Qt::Key_F4);
  RunTask("rb2605", TaskPriceKind::kQueue);
  ASSERT_TRUE(TasksComeUp());
  const auto leave = [this] {
    PressKey(Qt::Key_F4);
    terminal_.PassSeconds(1);
    EXPECT_EQ(page(), TradePage::kPositions);
  };
  leave();
  RunTask("none", TaskPriceKind::kOpposite);
  EXPECT_EQ(page(), TradePage::kTasks) << "a failure";
  leave();
  RunTask("cu2604", TaskPriceKind::kQueue);
  EXPECT_TRUE(TasksComeUp()) << "another task";
  leave();

  for (const bool floating : {false, true}) {
    if (floating) ClickOn("XPButtonCmdFloat");
    ChooseTradePage(terminal_, TradePage::kTasks);
    ClickOn("XPButton19");
    EXPECT_EQ(page(), TradePage::kTasks) << "the question was declined";
    ChooseTradePage(terminal_, TradePage::kPositions);
  }
  ClickOn("XPButtonCmdFloat");
  ChooseTradePage(terminal_, TradePage::kTasks);
  terminal_.prompts().WillAnswer(Answer::kYes);
  ClickOn("XPButton19");
  EXPECT_EQ(page(), TradePage::kPositions);

  RunTask("none", TaskPriceKind::kOpposite);
  ClickOn("XPButtonCmdLock");
  TypeText(kTraderPassword);
  PressKey(Qt::Key_Return);
  EXPECT_TRUE(
      Shown<QPlainTextEdit>(terminal_, "XPRichEdit1").toPlainText().contains("1 个任务失败"));
  ClickOn("XPButton19");
  EXPECT_EQ(page(), TradePage::kTrade);

  RunTask("rb2605", TaskPriceKind::kOpposite);
  ASSERT_TRUE(WaitForPosition(terminal_, "rb2605", PositionDirection::kLong, 2));
  EXPECT_TRUE(WaitUntil([&] { return page() == TradePage::kTrade; }));
}

TEST_F(TradePagesJourney, AFailureThatTheUserHasSeenKeepsNoLaterTaskOnTopOfTheLists) {
  PresetTradeSetting("Script", "TimeOut", "600");
  HoldRebar(1);
  StartTrading();
  ASSERT_TRUE(TradeAndWait(terminal_, "rb2605", 3200));
  RunTask("none", TaskPriceKind::kOpposite);
  ASSERT_EQ(page(), TradePage::kTasks);
  ChooseTradePage(terminal_, TradePage::kTrade);

  RunTask("rb2605", TaskPriceKind::kQueue);
  ASSERT_TRUE(TasksComeUp());
  MoveMouse(*Shown<QPlainTextEdit>(terminal_, "XPRichEdit1").viewport());
  AtBroker([](SimBroker& broker) {
    broker.desk().Fill(*broker.Account(kTraderAccount).working.begin());
  });
  ASSERT_TRUE(WaitForPosition(terminal_, "rb2605", PositionDirection::kLong, 2));
  terminal_.PassSeconds(2);
  EXPECT_EQ(page(), TradePage::kTasks) << "a click would hit the buttons of the lists";
  MoveMouse(*TradeWindowOf(terminal_).work_page().entry());
  EXPECT_TRUE(WaitUntil([&] { return page() == TradePage::kTrade; }));

  ChooseTradePage(terminal_, TradePage::kTasks);
  RunTask("rb2605", TaskPriceKind::kOpposite);
  ASSERT_TRUE(WaitForPosition(terminal_, "rb2605", PositionDirection::kLong, 3));
  DrainEvents();
  EXPECT_EQ(page(), TradePage::kTasks) << "he looks at it again";
  MoveMouse(*Shown<QPlainTextEdit>(terminal_, "XPRichEdit1").viewport());
  Shown(terminal_, "XPButton19").setFocus(Qt::TabFocusReason);
  PressKey(Qt::Key_Space);
  EXPECT_EQ(page(), TradePage::kTrade) << "there is nothing left to read";
}

TEST_F(TradePagesJourney, WhoeverTurnsToAnotherListAfterAQuickCloseKeepsIt) {
  PresetTradeSetting("Script", "TimeOut", "600");
  HoldRebar(1);
  StartTrading();
  ASSERT_TRUE(TradeAndWait(terminal_, "rb2605", 3200));
  FakeClock clock(UtcNow(), TickCount());
  for (const auto& [code, shown] :
       {std::pair(GbkView("rb2605"), TradePage::kOrders), {GbkView("cu2604"), TradePage::kTasks}}) {
    RunTask(code, TaskPriceKind::kQueue);
    if (shown == TradePage::kOrders) PressKey(Qt::Key_F2);
    clock.Advance(std::chrono::seconds(3));
    terminal_.PassSeconds(1);
    EXPECT_EQ(page(), shown);
  }
}

TEST_F(TradePagesJourney, NoTaskTakesTheListsFromUnderThePointer) {
  PresetTradeSetting("Script", "TimeOut", "600");
  HoldRebar(1);
  StartTrading();
  ASSERT_TRUE(TradeAndWait(terminal_, "rb2605", 3200));
  FakeClock clock(UtcNow(), TickCount());
  MoveMouse(Shown(terminal_, "XPButton23"));
  RunTask("rb2605", TaskPriceKind::kQueue);
  clock.Advance(std::chrono::seconds(60));
  terminal_.PassSeconds(1);
  EXPECT_EQ(page(), TradePage::kTrade);
  MoveMouse(Shown(terminal_, "XPButton22"));
  RunTask("none", TaskPriceKind::kOpposite);
  EXPECT_EQ(page(), TradePage::kTrade);
  const auto note = [this] {
    const auto* shown = terminal_.frame().findChild<EToolTip*>("PressNote");
    return shown ? shown->lines().join(u' ') : QString();
  };
  EXPECT_EQ(note(), "有任务没有完成，稍停即显示原因");

  // The hand may already be on its way back.
  MoveMouse(*TradeWindowOf(terminal_).work_page().entry());
  terminal_.PassSeconds(1);
  EXPECT_EQ(page(), TradePage::kTasks);
  clock.Advance(std::chrono::seconds(2));
  Click(*Shown<QPlainTextEdit>(terminal_, "XPRichEdit1").viewport());
  EXPECT_EQ(note(), "任务页刚刚自动弹出，点击未执行。按 F1 回到交易页");
  PressKey(Qt::Key_F1);
  EXPECT_EQ(page(), TradePage::kTrade);
}

TEST_F(TradePagesJourney, ATaskThatIsTriedAgainDoesNotBringBackItsPage) {
  HoldRebar(1);
  StartTrading();
  ASSERT_TRUE(TradeAndWait(terminal_, "rb2605", 3200));
  AtBroker([](SimBroker& broker) {
    broker.faults().Add<gateway::InsertOrder>(
        {.mishap = BrokerMishap::kRefuseAfterNumber, .times = 99});
  });
  OrderTaskRunner& tasks = AccountOf(terminal_).tasks();
  const OrderScript condition{.instrument_id = GbkView("rb2605"),
                              .volume = 1,
                              .cause = FiredCondition{.by_itself = true},
                              .time_out = OrderScript::kNotWatched};
  EXPECT_TRUE(tasks.StartByHand({&condition, 1}));
  EXPECT_TRUE(WaitUntil([&] { return tasks.task_count() > 0 && page() == TradePage::kTasks; }));
  PressKey(Qt::Key_F4);
  for (const qsizetype lines = tasks.log().size(); tasks.log().size() < lines + 5;) {
    terminal_.PassSeconds(1);
    DrainEvents();
    EXPECT_EQ(page(), TradePage::kPositions);
  }
}

TEST_F(TradePagesJourney, AStopReturnsTheKeyboardToTheListAndOnlyAPausePutsItOnTheOrderKeys) {
  PresetTradeSetting("Script", "SimpleUI", "0");
  HoldRebar(1);
  StartTrading();
  ASSERT_TRUE(TradeAndWait(terminal_, "rb2605", 3200));
  SetPositionStops(AccountOf(terminal_), {GbkView("rb2605")}, {{.volume = 1, .stop_price = 3190}});
  const OrderArea& entry = *TradeWindowOf(terminal_).work_page().entry();
  FakeClock clock(UtcNow(), TickCount());
  ClickOn("XPListView1");
  ASSERT_TRUE(TradeAndWait(terminal_, "rb2605", 3185));
  ASSERT_TRUE(WaitUntil([&] { return AccountOf(terminal_).tasks().task_count() == 0; }));
  EXPECT_TRUE(dock().Contains(QApplication::focusWidget()));
  EXPECT_FALSE(entry.isAncestorOf(QApplication::focusWidget()));

  clock.Advance(std::chrono::seconds(3));
  terminal_.PassSeconds(1);
  EXPECT_TRUE(entry.HasFocusOnButtons());
}

TEST(FillSound, TheShippedSoundPlaysForAFillOnlyIfTheAccountWantsIt) {
  TradeRig rig(TempHome::Content::kShipped);
  ASSERT_TRUE(rig.LogIn());
  std::atomic<int> played = 0;
  const FillSound sound(rig.session(), [&](const Path& file, std::stop_token) {
    EXPECT_TRUE(DecodeWave(ReadWholeFile(file).value_or(Bytes())));
    ++played;
  });
  rig.Trade("rb2605", 3200);
  for (const bool wanted : {false, true}) {
    ASSERT_TRUE(rig.account().ChangeSetting(&TradeSettings::play_deal_sound, wanted));
    rig.Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 1);
  }
  EXPECT_TRUE(WaitUntil([&] { return played > 0; }));
  EXPECT_EQ(played, 1);
}

}  // namespace
}  // namespace vexa
