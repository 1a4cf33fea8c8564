// Stops, condition orders and the trade settings, from their dialogs to the broker.
#include <QMessageBox>

#include "journey/trade_window/trade_window_journey.h"
#include "orderentry/dialogs/condition_order_dialog.h"
#include "platform/gui/message_box.h"
#include "support/orderentry/stop_user.h"
#include "support/tradewindow/list_user.h"
#include "support/tradewindow/settings_user.h"
#include "ui/controls/edits/date_time_picker.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

// The market moves during these tests, but rebar_ keeps the mark price read at the start, and
// triggers, stops and trades are all given as distances from it.
class TradeDialogsJourney : public TradeWindowJourney {
 protected:
  void SetUp() override {
    StartTrading();
    rebar_ = AtBroker([](SimBroker& broker) { return broker.Contract("rb2605").MarkPrice(); });
  }

  // The dialog that `open` leads to is worked by `play`, which must close it.
  template <typename Dialog>
  void InDialog(const std::function<void()>& open, const std::function<void(Dialog&)>& play) {
    // The script has to be in place before `open` runs, because the dialog may be worked while
    // that call is still going on.
    ModalScript script;
    script.OnDialog<Dialog>([&](Dialog& dialog) {
      ShowActive(dialog);
      play(dialog);
      // A dialog that stays open has often said why, so the failure prints the prompts that were
      // raised.
      EXPECT_FALSE(dialog.isVisible()) << terminal_.prompts().TakeTexts().join("").toStdString();
    });
    open();
    ASSERT_TRUE(WaitUntil([&] { return script.finished(); }));
    // Gives the keyboard back to the main window, so that the typing that follows does not go
    // astray.
    ShowActive(terminal_.frame());
  }
  // `play` gets only the page of the tab. A control elsewhere in the dialog is reached through
  // page.window(). The button that accepts the dialog is clicked here, so `play` must leave the
  // dialog open.
  void InSettings(const QString& tab, const std::function<void(QWidget&)>& play) {
    InDialog<TOptionDlg>([&] { ChooseTradePage(terminal_, TradePage::kSettings); },
                         [&](TOptionDlg& dialog) {
                           play(OpenSettingsTab(dialog, tab));
                           ClickControl(dialog, "XPButton1");
                         });
  }
  // Return accepts the dialog, so `play` must not close it itself. A dialog that has to be
  // rejected goes through InDialog directly.
  void AddCondition(const std::function<void(QWidget&)>& play) {
    InDialog<TSetConditionOrderDlg>([&] { Click(Find<QWidget>(Panel(), "XPButton5")); },
                                    [&](TSetConditionOrderDlg& dialog) {
                                      play(dialog);
                                      PressKey(Qt::Key_Return);
                                    });
    EXPECT_EQ(page(), TradePage::kConditions);
  }
  // Aims 6 pixels from the left edge at half the height, where the mark of a box or radio button
  // stands, and not at the middle of the control.
  static void Tick(QWidget& dialog, const char* button) {
    Click(Find<QWidget>(dialog, button), QPoint(6, Find<QWidget>(dialog, button).height() / 2));
  }

  // The frame can own several panels, so the one sought is visible and lies inside the trade
  // window. Such a panel must exist at the call, since the search result is dereferenced directly.
  TOrderPanel& Panel() {
    const auto panels = terminal_.frame().findChildren<TOrderPanel*>();
    return **std::ranges::find_if(panels, [&](auto* panel) {
      return panel->isVisible() && TradeWindowOf(terminal_).isAncestorOf(panel);
    });
  }
  // The box is found by type and then addressed by its own name, so this does not depend on which
  // kind of panel is showing. The trade afterwards gives the contract a last price.
  void ChooseRebar(const QString& typed = "rb2605") {
    TypeOver(Panel(), qPrintable(Panel().findChild<QComboBox*>()->objectName()), typed);
    TradeAt(0);
  }
  // The limit is a price, not a number of ticks: rebar_ + 1 is filled at once here, while rebar_ -
  // 9 rests until the market or the broker's desk fills it.
  void Buy(int volume, double limit) {
    ASSERT_TRUE(AccountOf(terminal_).orders().SendOrder(
        {.instrument_id = GbkView("rb2605"), .price = OrderPrice::Limit(limit), .volume = volume}));
  }
  // Waits for the whole long position to reach this volume, so Holds(0) asks whether it has been
  // closed.
  [[nodiscard]] bool Holds(int volume) {
    return WaitForPosition(terminal_, "rb2605", PositionDirection::kLong, volume);
  }
  // Prices count from rebar's at the start.
  void TradeAt(int ticks) { ASSERT_TRUE(TradeAndWait(terminal_, "rb2605", rebar_ + ticks)); }
  QString Price(int ticks) const { return QString::number(rebar_ + ticks); }
  TradeListView& Positions() { return Shown<TradeListView>(terminal_, "XPListView3"); }

  double rebar_ = 0;
};

TEST_F(TradeDialogsJourney, AnAutomaticStopIsSplitUnderAFillAndEachRowClosesItsLotsOnce) {
  InSettings("自动止损止盈", [](QWidget& page) {
    ClickListRow(page, "XPListBox2", " rb      买");
    TypeOver(page, "XPEdit20", "31");
  });
  // The stop distance of 31 has to outlast the logout, because the orders are sent in the next
  // session.
  session().Close();
  ASSERT_TRUE(LogInThroughWindow(terminal_));
  ChooseRebar();
  Buy(3, rebar_ + 1);
  ASSERT_TRUE(Holds(3));
  // Read before the order is sent, this is the number the resting order will get, and Fill needs
  // it below.
  const int resting = AtBroker([](SimBroker& broker) { return broker.next_order_number(); });
  Buy(1, rebar_ - 9);

  InDialog<TSetStopOrderDlg>(
      [&] { ClickCell(Positions(), 0, "止损/数量"); },
      [&](auto& dialog) {
        // Lowering row 0 from 3 lots to 2 leaves one lot for row 1, which then takes a stop of its
        // own.
        TypeInStopCell(dialog, 0, StopColumn::kVolume, "2");
        TypeInStopCell(dialog, 0, StopColumn::kStopLoss, Price(-20));
        TypeInStopCell(dialog, 1, StopColumn::kStopLoss, Price(-30));
        ClickStopCell(dialog, 0, StopColumn::kCreated);
        // The fill comes while the dialog is open. Its lot was bought at -9, so the automatic stop
        // lies 31 lower, at -40, and appears as a third row beside the two typed ones.
        AtBroker([=](SimBroker& broker) { broker.desk().Fill(resting, 1); });
        ASSERT_TRUE(Holds(4));
        DrainEvents();
        EXPECT_THAT(terminal_.prompts().TakeTexts(),
                    ElementsAre("开仓成交，已自动添加止损止盈设置。  "));
        EXPECT_THAT(ShownStopRows(dialog),
                    ElementsAre("2|" + Price(-20) + "|||当日", "1|" + Price(-30) + "|||当日",
                                "1|" + Price(-40) + "|||当日"));
        PressKey(Qt::Key_Return);
      });

  // The stops must come back from storage, since the terminal that took them is gone.
  Restart();
  ASSERT_TRUE(LogInThroughWindow(terminal_));
  // Nothing happens at -19. The stop at -20 closes 2 of 4 lots, -25 must not close them again, -30
  // closes one more, and -45 lies beyond the last stop at -40.
  for (const auto& [ticks, left] : {std::pair(-19, 4), {-20, 2}, {-25, 2}, {-30, 1}, {-45, 0}}) {
    TradeAt(ticks);
    ASSERT_TRUE(Holds(left)) << ticks;
  }
  std::vector<int> volumes;
  for (const OrderRequest& order : InsertsAtBroker(terminal_)) volumes.push_back(order.volume);
  // The buys of 3 and 1, then one closing order for each row of stops.
  EXPECT_THAT(volumes, ElementsAre(3, 1, 2, 1, 1));
}

TEST_F(TradeDialogsJourney, AChangedLocalConditionFiresAndItsStopAppearsOnThePosition) {
  ChooseRebar();
  AddCondition([&](QWidget& dialog) {
    TypeOver(dialog, "XPEdit2", "1");
    TypeOver(dialog, "XPPriceEdit2", Price(5));
    ClickControl(dialog, "XPButton3");
    ClickControl(dialog, "XPPriceEdit1");
    ClickListRow(dialog, "XPListBox1", "市价");
    TypeOver(dialog, "XPEdit3", "2");
    TypeOver(dialog, "XPPriceEdit3", Price(-15));
  });
  ClickCell(Shown<TradeListView>(terminal_, "XPListViewConditionOrder"), 0, "状态");
  InDialog<TSetConditionOrderDlg>([&] { ClickOn("Button6"); },
                                  [&](auto& dialog) {
                                    // Passes the old trigger of 5 while the order is being
                                    // changed, which must not fire it.
                                    TradeAt(6);
                                    TypeOver(dialog, "XPPriceEdit2", Price(10));
                                    PressKey(Qt::Key_Return);
                                  });
  // A price of 9 is beyond the old trigger but short of the new one at 10, so an order still using
  // the old price would show itself here.
  TradeAt(9);
  EXPECT_THAT(InsertsAtBroker(terminal_), IsEmpty());
  TradeAt(10);
  ASSERT_TRUE(Holds(2));
  // The page is chosen only after the window has left the tasks page, so that a late page change
  // cannot undo the choice.
  ASSERT_TRUE(WaitUntil([&] { return page() != TradePage::kTasks; }));
  ChooseTradePage(terminal_, TradePage::kPositions);
  EXPECT_THAT(ListedRows(Positions(), {"止损/数量"}), ElementsAre(Price(-15) + "/2"));
}

TEST_F(TradeDialogsJourney, AConditionThatIsMetAlreadyIsRefusedAlsoForAContractThatNoViewShows) {
  ChooseRebar();
  const auto contracts = AccountOf(terminal_).contracts().all();
  // A valid contract with a last price of 0 has had no quote yet, so the dialog must obtain one
  // before it can judge the condition.
  const auto unseen = std::ranges::find_if(contracts, [](const CContractInfo& contract) {
    return contract.stock.IsValid() && QuotePrices::Of(contract).last == 0;
  });
  ASSERT_NE(unseen, contracts.end());
  InDialog<TSetConditionOrderDlg>(
      [&] { Click(Find<QWidget>(Panel(), "XPButton5")); },
      [&](TSetConditionOrderDlg& dialog) {
        ClickControl(dialog, "XPButton3");
        TypeOver(dialog, "XPComboBox4", unseen->instrument_id.ToQString());
        TypeOver(dialog, "XPPriceEdit2", "1");
        PressKey(Qt::Key_Return);
        // The refusal depends on a quote that is still on its way, so it does not come at once
        // with the key.
        ASSERT_TRUE(WaitUntil([&] { return !terminal_.prompts().shown().empty(); }));
        EXPECT_THAT(terminal_.prompts().TakeTexts(), ElementsAre("条件价格必须大于最新价。  "));
        PressKey(Qt::Key_Delete);
        Click(Find<QWidget>(dialog, "XPUpDownP2"), QPoint(8, 4));
        EXPECT_EQ(ControlText(dialog, "XPPriceEdit2").toDouble(), QuotePrices::Of(*unseen).ask);
        // The order was refused, so the dialog is still open, and InDialog expects it closed.
        dialog.reject();
      });
  EXPECT_THAT(AccountOf(terminal_).conditions().all(), IsEmpty());
}

TEST_F(TradeDialogsJourney, AHalfTypedStopOutlastsALockDuringWhichTheStoredOneHolds) {
  ChooseRebar();
  Buy(2, rebar_ + 1);
  ASSERT_TRUE(Holds(2));
  // Only one of the two lots gets a stop, so a stop that fires during the lock leaves a lot to
  // look at.
  SetPositionStops(AccountOf(terminal_), {GbkView("rb2605")},
                   {{.volume = 1, .stop_price = rebar_ - 20}});
  const auto unlock = [this] {
    // The lock takes down the open dialog, and the password can be typed only once no modal window
    // holds the keyboard.
    ASSERT_TRUE(WaitUntil([&] { return !QApplication::activeModalWidget(); }));
    ShowActive(terminal_.frame());
    ClickOn("XPEdit5");
    TypeText(kTraderPassword);
    PressKey(Qt::Key_Return);
  };
  constexpr QPoint kPlace(40, 30);
  ModalScript script;
  script.OnDialog<TSetStopOrderDlg>([&](auto& dialog) {
    ShowActive(dialog);
    dialog.windowHandle()->setFramePosition(kPlace);  // As a window manager does for the user.
    DrainEvents();
    // The last digit is left out: with rebar_ at 3000 the price would be 2970 and 297 is typed.
    // The digit follows after the unlock.
    TypeInStopCell(dialog, 0, StopColumn::kStopLoss, Price(-30).chopped(1));
    session().Lock();
    EXPECT_FALSE(dialog.isVisible());
  });
  ClickCell(Positions(), 0, "止损/数量");
  // Set before the unlock, because the unlock brings the dialog back, with its place and its
  // half-typed price.
  script.OnDialog<TSetStopOrderDlg>([&](auto& dialog) {
    ShowActive(dialog);
    EXPECT_EQ(dialog.pos(), kPlace);
    // A second Return must not accept the dialog with the unfinished price.
    PressKey(Qt::Key_Return);  // Meant for the password.
    PressKey(Qt::Key_End);
    TypeText(Price(-30).last(1));
    EXPECT_EQ(ControlText(dialog, "XPPriceEdit1"), Price(-30));
    session().Lock();
  });
  unlock();
  ASSERT_TRUE(WaitUntil([&] { return script.finished() && session().locked(); }));

  // The terminal is locked and the typed -30 was never accepted, so the stored stop at -20 closes
  // its one lot.
  TradeAt(-21);
  ASSERT_TRUE(Holds(1));
  script.OnDialog<TSetStopOrderDlg>([&](auto& dialog) {
    DrainEvents();
    EXPECT_THAT(terminal_.prompts().TakeTexts(),
                ElementsAre("锁定期间止损止盈已有变化，刚才的修改没有保存，请重新设置。  "));
    // The row for the lot that is left has no stop: the typed -30 was dropped when the position
    // changed.
    EXPECT_THAT(ShownStopRows(dialog), ElementsAre("1||||当日"));
  });
  unlock();
  ASSERT_TRUE(WaitUntil([&] { return script.finished(); }));
}

TEST_F(TradeDialogsJourney, ALockDeclinesTheQuestionThatIsOpen) {
  ChooseRebar();
  // The lock has to meet a real message box, so the scripted answers are set aside and put back
  // after the click.
  const PromptPresenter scripted = SetPromptPresenter(ShowMessageBox);
  ModalScript script;
  script.OnDialog<QMessageBox>([&](auto& question) {
    session().Lock();
    EXPECT_FALSE(question.isVisible());
  });
  Click(Find<QWidget>(Panel(), "XPButton2"));
  SetPromptPresenter(scripted);
  // No wait is needed, since the click returns only after the question has closed.
  EXPECT_TRUE(script.finished());
  EXPECT_THAT(InsertsAtBroker(terminal_), IsEmpty());
}

TEST_F(TradeDialogsJourney, ALockReleasesTheConditionThatIsBeingChanged) {
  ChooseRebar();
  AddCondition([&](QWidget& dialog) {
    TypeOver(dialog, "XPEdit2", "1");
    TypeOver(dialog, "XPPriceEdit2", Price(5));
  });
  ClickCell(Shown<TradeListView>(terminal_, "XPListViewConditionOrder"), 0, "状态");
  ModalScript script;
  script.OnDialog<TSetConditionOrderDlg>([&](auto& dialog) {
    ShowActive(dialog);
    // A price of 6 is beyond the trigger of 5, but the order is held back while its dialog is
    // open.
    TradeAt(6);
    EXPECT_THAT(InsertsAtBroker(terminal_), IsEmpty());
    session().Lock();
  });
  ClickOn("Button6");
  // The lock has ended the change, so the next trade beyond the trigger fires the order with its
  // old terms.
  TradeAt(7);
  EXPECT_TRUE(WaitUntil([&] { return InsertsAtBroker(terminal_).size() == 1; }));
  ASSERT_TRUE(session().Unlock(Gbk(kTraderPassword)));
  DrainEvents();
  EXPECT_THAT(terminal_.prompts().TakeTexts(),
              ElementsAre("锁定期间，正在修改的条件单已触发或过期，修改没有保存。  "));
  // The dialog must not return for an order that has already fired.
  EXPECT_EQ(QApplication::activeModalWidget(), nullptr);
}

TEST_F(TradeDialogsJourney, ATimeOrderFiresOnTheSetClock) {
  ChooseRebar();
  FakeClock clock(FromCalendar({2026, 3, 11, 10, 29, 50}, kChinaZone), TickCount());
  AddCondition([](QWidget& dialog) {
    Tick(dialog, "XPRadioButton8");
    EXPECT_EQ(ControlText(dialog, "DateTimePicker1"), "10:29:50");
    // Ticking the radio button does not put the keyboard in the time field; Tab does.
    PressKey(Qt::Key_Tab);
    EXPECT_EQ(FocusName(), "DateTimePicker1");
    TypeText("10:29:55");
    EXPECT_EQ(ControlText(dialog, "DateTimePicker1"), "10:29:55");
  });
  const auto pass = [&](int seconds) {
    for (int second = 0; second < seconds; ++second) {
      // The clock and the terminal's timers move together, one second at a time, so that no second
      // is skipped.
      clock.Advance(std::chrono::seconds(1));
      terminal_.PassSeconds(1);
    }
  };
  // Four seconds lead to 10:29:54, one short of the set time, and the fifth reaches it.
  pass(4);
  EXPECT_TRUE(AccountOf(terminal_).conditions().HasArmed());
  pass(1);
  EXPECT_TRUE(Holds(1));
}

TEST_F(TradeDialogsJourney, AServerOrderSurvivesALogoutAndFiresAtTheBroker) {
  ChooseRebar();
  AddCondition([&](QWidget& dialog) {
    Tick(dialog, "XPRadioButton7");
    TypeOver(dialog, "XPPriceEdit6", Price(8));
  });
  // The order must have come back into the account's list before the session closes.
  ASSERT_TRUE(WaitUntil([&] { return AccountOf(terminal_).conditions().all().size() == 1; }));
  session().Close();
  // Goes to the broker directly, as TradeAt would wait for a terminal that is logged out. The
  // trigger is reached with no session open, so only the broker can fire the order.
  AtBroker([&](SimBroker& broker) { broker.TradeAt("rb2605", rebar_ + 8); });
  ASSERT_TRUE(LogInThroughWindow(terminal_));
  EXPECT_TRUE(Holds(1));
  EXPECT_EQ(AccountOf(terminal_).conditions().all().front().state, ConditionState::kFired);
}

TEST_F(TradeDialogsJourney, AListFollowsItsColumnsAlsoAfterARestartUntilTheDefaultsAreRestored) {
  // Each column becomes its caption and width, such as "合约 120", so one comparison covers order,
  // choice and width.
  const auto columns = [&] {
    QStringList texts;
    for (const ShownColumn& column : Positions().rows().columns()) {
      texts << QString("%1 %2").arg(column.caption).arg(column.width);
    }
    return texts;
  };
  const QStringList usual = columns();
  InSettings("表格设置", [](QWidget& page) {
    ClickListRow(page, "XPListBox3", "持仓");
    ClickField(page, "属性", FieldPart::kTick);
    ClickField(page, "方向", FieldPart::kCaption);
    // Moves the column whose caption was clicked last, which puts 方向 ahead of 合约.
    ClickControl(page, "XPButtonListColumnUp");
    ClickField(page, "合约", FieldPart::kWidth);
    TypeText("120");
  });
  const QStringList changed = columns();
  EXPECT_THAT(changed.first(3), ElementsAre("方向 40", "合约 120", "持仓 47"));
  Restart();
  ASSERT_TRUE(LogInThroughWindow(terminal_));
  EXPECT_EQ(columns(), changed);
  InSettings("表格设置", [](QWidget& page) { ClickControl(page, "XPButton6"); });
  EXPECT_EQ(columns(), usual);
}

TEST_F(TradeDialogsJourney, NewSettingsAreLoggedAndShownAndKeyboardOrdersAreWarnedOf) {
  // Starts from another page, so that the move to the trade page under the new setting can be
  // seen.
  ChooseTradePage(terminal_, TradePage::kHelp);
  InSettings("交易界面", [](QWidget& page) {
    Tick(page, "XPRadioButton2");
    Find<QAbstractButton>(*page.window(), "XPCheckBox30").click();
  });
  EXPECT_EQ(page(), TradePage::kTrade);
  // Filtered, because the change of settings may raise other prompts as well.
  EXPECT_THAT(terminal_.prompts().TakeTexts().filter("您已启用“键盘下单”"), SizeIs(1));
  EXPECT_THAT(TradeLogRecords(TradeLogCode::kSettings), SizeIs(2)) << "the login's, and this one";
}

TEST_F(TradeDialogsJourney, APanelTakesANewShortcutAndTheNewDefaultPrice) {
  InSettings("快捷键", [](QWidget& page) {
    TypeOver(page, "XPEdit17", "lw");
    TypeOver(page, "XPEdit18", "rb2605");
    ClickControl(page, "XPButton34");
    // This box is not on the shortcut page, so it is looked up from the window.
    Find<QComboBox>(*page.window(), "XPComboBoxF5").setCurrentText("挂单价");
  });
  EXPECT_EQ(ControlText(Panel(), "XPEditPrice"), "挂单价");
  // The shortcut is typed as if it were a code, and the panel must put the contract in its place.
  ChooseRebar("lw");
  EXPECT_EQ(Panel().findChild<QComboBox*>()->currentText(), "rb2605");
}

}  // namespace
}  // namespace vexa
