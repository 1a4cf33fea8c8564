/*
 * Plays a user of AlarmDesk: the editor for one alarm, the TAlartfm list of settings and the
 * TAlarmWin list of fired alarms. Editors are modal, so what a test does in them is queued with
 * script_ before the call that opens them, and answers to prompts are queued in the same way.
 * Trade puts a quote into the store, hands it to the engine and drains the events, after which the
 * windows can be read. Times come from a fake clock that the tests move by hand.
 */
#include <gmock/gmock.h>

#include <QLabel>
#include <QScopedValueRollback>
#include <QToolBar>

#include "core/process_values.h"
#include "core/settings/frame_options.h"
#include "dialogs/alarms/alarm_desk.h"
#include "dialogs/alarms/alarm_list_window.h"
#include "dialogs/alarms/fired_alarms_window.h"
#include "support/gui/modal_script.h"
#include "support/marketdata/test_store.h"
#include "support/platform/scripted_prompts.h"
#include "support/platform/waiting.h"
#include "support/ui/user.h"
#include "support/views/test_page.h"
#include "ui/grid/string_grid.h"
#include "ui/window/time_to_see.h"

namespace vexa {
namespace {

// Gives the first visible top-level window of the type, or null if there is none. Hidden windows
// are passed over, so null also shows that a window has been closed.
template <typename Window>
Window* Shown() {
  for (QWidget* window : QApplication::topLevelWidgets()) {
    if (window->isVisible() && qobject_cast<Window*>(window)) return qobject_cast<Window*>(window);
  }
  return nullptr;
}

class AlarmWindows : public testing::Test {
 protected:
  AlarmWindows() {
    ShowActive(page_.window());
    page_.Show({});
  }

  // Plays the editor: sets the upper limit and the sound, and presses OK.
  void WillSet(const QString& upper, const QString& sound = {}) {
    // Captured by value: the script runs when the editor opens, after this method has returned.
    script_.OnDialog([=](QDialog& dialog) {
      dialog.findChild<TXPCheckBox*>("CheckBox1")->setChecked(true);
      dialog.findChild<TXPEdit*>("Edit_Up")->setText(upper);
      dialog.findChild<TXPEdit*>("XPEdit1")->setText(sound);
      dialog.grab().save(ArtifactPath("alarm_editor.png"));
      dialog.accept();
    });
  }

  void Add(GbkView code, const QString& upper, const QString& sound = {}) {
    WillSet(upper, sound);
    desk_.AddAlarmFor(page_.window(), TestStore::Stock(code));
  }

  // Here the price is in whole steps, so 1025 for 600000 is shown as 10.25. It goes into the store
  // as well as to the engine, since a reopened list of fired alarms shows the store's price.
  void Trade(GbkView code, int32_t last) {
    TestStore::Quote(code).last = last;
    desk_.engine().CheckQuote(TestStore::Stock(code), TestStore::Quote(code));
    DrainEvents();
  }

  static void Use(TAlartfm& window, const QString& tool) {
    for (QAction* action : window.findChild<QToolBar*>()->actions()) {
      if (action->text() == tool) action->trigger();
    }
  }

  const std::vector<AlarmData>& alarms() { return desk_.engine().alarms(); }

  static std::vector<TestMarket> MarketsWithComex() {
    std::vector<TestMarket> markets = SampleMarkets();
    markets.push_back(MakeMarket(3000, "COMEX", MarketKind::kForeignFutures,
                                 {MakeStockType(StockKind::kForeignFuture, "METAL")},
                                 {{"GC04", "美黄金04", "", 0, 1}}));
    return markets;
  }

  TestStore store_{MarketsWithComex(), TempHome::Content::kShipped};
  // The windows show this 2:05 as 10:05.
  FakeClock clock_{FromCalendar({2026, 10, 13, 2, 5})};
  ScriptedPrompts prompts_;
  ModalScript script_;
  TestPage page_;
  // Built after the page and destroyed before it, because it is given the page's window.
  AlarmDesk desk_{page_.window()};
};

TEST_F(AlarmWindows, TheEditorWantsALimitAndASoundThatExists) {
  // Three tries, three prompts: a ticked limit without a figure, then a missing sound twice. The
  // scripted yes leaves the alarm unmade; without it the alarm is added with no sound. Blanks
  // around the figure are ignored.
  Add("010101", "");
  prompts_.WillAnswer(Answer::kYes);
  Add("010101", "1", "gone.wav");
  EXPECT_TRUE(alarms().empty());
  Add("010101", " 12.5 ", "gone.wav");
  EXPECT_EQ(prompts_.TakeTexts().size(), 3);
  ASSERT_EQ(alarms().size(), 1u);
  EXPECT_EQ(alarms()[0].limits[kUpperPrice], 12.5f);
  EXPECT_TRUE(alarms()[0].sound.empty());
}

TEST_F(AlarmWindows, TheEditorNamesAForeignContractsOwnUnitAndPrice) {
  TestStore::Quote("GC04").last = 34710;
  script_.OnDialog([](QDialog& dialog) {
    EXPECT_EQ(dialog.findChild<QLabel*>("PriceUnit")->text(),
              "价格单位：美元/盎司，最新价：3471.0");
    dialog.grab().save(ArtifactPath("foreign_alarm.png"));
    dialog.reject();
  });
  desk_.AddAlarmFor(page_.window(), TestStore::Stock("GC04"));
}

TEST_F(AlarmWindows, TypedLimitsGoIntoTheFieldOfTheirBox) {
  script_.OnDialog([](QDialog& dialog) {
    ShowActive(dialog);
    dialog.findChild<QWidget*>("CheckBox1")->setFocus(Qt::TabFocusReason);
    // In each round Space ticks the box, Tab goes to its field and the next Tab to the following
    // box. After three rounds the focus is on the box for the day's volume.
    for (const char* limit : {"70", "60", "500"}) {
      PressKey(Qt::Key_Space);
      PressKey(Qt::Key_Tab);
      TypeText(limit);
      PressKey(Qt::Key_Tab);
    }
    // Typed on the box itself and not in its field, yet it must arrive there as 900.
    TypeText("900");
    Click(*dialog.findChild<QWidget*>("Edit_Amount"));
    TypeText("1.5");
    // The amount 1.5 is refused with a prompt and the editor stays open. The 2 typed next must
    // replace the refused text; added to it, it would make 1.52.
    dialog.accept();
    EXPECT_TRUE(dialog.isVisible());
    TypeText("2");
    dialog.accept();
  });
  desk_.AddAlarmFor(page_.window(), TestStore::Stock("010101"));
  ASSERT_EQ(alarms().size(), 1u);
  EXPECT_EQ(prompts_.TakeTexts().size(), 1);
  EXPECT_EQ(alarms()[0].limits[kAmountOrInterest], 2);
  EXPECT_EQ(alarms()[0].limits[kDayVolume], 900);
  EXPECT_EQ(alarms()[0].limits[kUpperPrice], 70);
  EXPECT_EQ(alarms()[0].limits[kLowerPrice], 60);
  EXPECT_EQ(alarms()[0].limits[kTickVolume], 500);
}

TEST_F(AlarmWindows, AFiredAlarmPopsUpAndLeadsToItsChart) {
  Add("600000", "10");
  Trade("600000", 1025);
  TAlarmWin* window = Shown<TAlarmWin>();
  ASSERT_NE(window, nullptr);
  const auto* grid = window->findChild<TStringGrid*>();
  // Cells are addressed by column, then row; row 0 is the header.
  EXPECT_EQ(grid->Cell(1, 1) + grid->Cell(2, 1) + grid->Cell(3, 1),
            "2026-10-13 10:05"
            "10.25"
            "超过价格上限");
  window->grab().save(ArtifactPath("fired_alarms.png"));

  // A second alarm must bring the minimized window back without making it active.
  window->showMinimized();
  Add("600000", "11");
  ShowActive(page_.window());
  Trade("600000", 1125);
  EXPECT_FALSE(window->isMinimized());
  EXPECT_FALSE(window->isActiveWindow()) << "it takes the keyboard from nobody";

  page_.window().window()->showMinimized();
  window->findChild<TXPButton*>("XPButton1")->click();
  EXPECT_FALSE(page_.window().window()->isMinimized());
  // Focus may arrive only after some events, hence the wait.
  EXPECT_TRUE(WaitUntil([&] { return page_.active().hasFocus(); }));
  EXPECT_EQ(page_.active().type(), ViewType::kTrend);
  EXPECT_EQ(page_.active().attr().stock, TestStore::Stock("600000"));
  EXPECT_TRUE(page_.active().attr().InTickMode());
  EXPECT_EQ(Shown<TAlarmWin>(), nullptr);
}

TEST_F(AlarmWindows, AFiredAlarmHasAPriceThoughTheMarketHasJustClearedItsQuotes) {
  Add("600000", "10");
  QuoteRecord& quote = TestStore::Quote("600000");
  quote.last = 1025;
  desk_.engine().CheckQuote(TestStore::Stock("600000"), quote);
  // This clears the store's own quote after the alarm has fired but before the window is filled.
  // The price must therefore have been kept at the moment of firing; once there is a new one,
  // reopening the window shows that instead.
  quote = {};
  DrainEvents();
  const auto* grid = Shown<TAlarmWin>()->findChild<TStringGrid*>();
  EXPECT_EQ(grid->Cell(2, 1), "10.25");
  quote.last = 1030;
  desk_.ShowFiredAlarms();
  EXPECT_EQ(grid->Cell(2, 1), "10.30");
}

TEST_F(AlarmWindows, TheSelectionStaysWithItsAlarmWhenAnotherFires) {
  Add("600000", "10");
  Add("600519", "1500");
  Trade("600000", 1025);
  TAlarmWin& window = *Shown<TAlarmWin>();
  auto& grid = *window.findChild<TStringGrid*>();
  Trade("600519", 160000);
  // The newer alarm is put on top, so 600000 moves from row 1 to row 2 and the selection moves
  // with it.
  EXPECT_EQ(grid.Row(), 2);

  // A press that was aimed at what lay there before.
  Click(grid, grid.RowRect(1).Center());
  EXPECT_EQ(grid.Row(), 2);
  // From now on the new row has been in view long enough for a click on it to count.
  clock_.Advance(TimeToSee::kLength);
  Click(grid, grid.RowRect(1).Center());
  EXPECT_EQ(grid.Row(), 1);
  Click(grid, grid.RowRect(2).Center());
  Click(*window.findChild<TXPButton*>("XPButton1"));
  EXPECT_EQ(page_.active().attr().stock, TestStore::Stock("600000"));
}

TEST_F(AlarmWindows, WhatHasFiredStaysInSightOverMidnightUntilTheWindowIsClosed) {
  Add("600000", "10");
  Add("600519", "1500");
  Trade("600000", 1025);
  TAlarmWin& window = *Shown<TAlarmWin>();
  auto* grid = window.findChild<TStringGrid*>();
  const auto times = [grid] {
    QStringList shown;
    for (int row = 1; row < grid->RowCount(); ++row) shown << grid->Cell(1, row);
    return shown;
  };
  clock_.Advance(std::chrono::hours(14));
  // BeginDay arms the alarms again but leaves the rows alone, even when called twice. The next
  // trade then adds a row, dated 14 hours after the first.
  for (int nights = 0; nights < 2; ++nights) desk_.BeginDay();
  EXPECT_EQ(times(), QStringList{"2026-10-13 10:05"});
  Trade("600000", 1030);
  EXPECT_EQ(times(), QStringList({"2026-10-14 00:05", "2026-10-13 10:05"}));
  Click(*window.findChild<TXPButton*>("XPButton1"));
  desk_.ShowFiredAlarms();
  EXPECT_EQ(times().size(), 2) << "he has left it for a chart";

  // At half the window's height the header and one row fill the view, so the row of the 13th is
  // out of sight and closing must keep it. At the normal height both are seen, and closing drops
  // the one of the past day. Both heights are worked out before the loop starts, so the second is
  // still the original.
  for (const int height : {grid->ClientRect().bottom / 2, grid->DefaultRowHeight()}) {
    EXPECT_EQ(times().size(), 2);
    grid->SetDefaultRowHeight(height);
    Click(*window.findChild<TXPButton*>("XPButton3"));
    desk_.ShowFiredAlarms();
  }
  EXPECT_EQ(times(), QStringList{"2026-10-14 00:05"});
}

TEST_F(AlarmWindows, TheWayFromTheFiredAlarmsToTheSettingsOffersToSwitchThemOn) {
  // The option outlives the test, and the test switches it on; the rollback puts the old value
  // back.
  const QScopedValueRollback off(FrameOptions::Current().alarms_on, false);
  desk_.ShowFiredAlarms();
  prompts_.WillAnswer(Answer::kYes);
  Click(*Shown<TAlarmWin>()->findChild<TXPButton*>("XPButton2"));
  EXPECT_TRUE(FrameOptions::Current().alarms_on);
  EXPECT_NE(Shown<TAlartfm>(), nullptr);
}

TEST_F(AlarmWindows, AnAlarmThatPopsUpOverAModalBoxCanBeClosedButLeadsNowhere) {
  Add("600000", "10");
  script_.OnDialog([this](QDialog&) {
    Trade("600000", 1025);
    TAlarmWin* window = Shown<TAlarmWin>();
    ASSERT_NE(window, nullptr);
    // While a modal box is open the way to the chart is barred, but closing must work. The alarm
    // is kept and leads to its chart once the box has gone.
    EXPECT_FALSE(window->findChild<TXPButton*>("XPButton1")->isEnabled());
    Click(*window->findChild<TXPButton*>("XPButton3"));
    EXPECT_FALSE(window->isVisible());
  });
  desk_.AddAlarmFor(page_.window(), TestStore::Stock("010101"));

  desk_.ShowFiredAlarms();
  Click(*Shown<TAlarmWin>()->findChild<TXPButton*>("XPButton1"));
  EXPECT_EQ(page_.active().type(), ViewType::kTrend);
}

TEST_F(AlarmWindows, AnAlarmThatIsNeverActiveLeadsToItsChartOnceTheModalBoxHasGone) {
  Add("600000", "10");
  script_.OnDialog([this](QDialog&) {
    // There it is a tooltip.
    qputenv("SWAYSOCK", "sway");
    Trade("600000", 1025);
    qunsetenv("SWAYSOCK");
  });
  desk_.AddAlarmFor(page_.window(), TestStore::Stock("010101"));
  auto& window = *Shown<TAlarmWin>();
  // A window that does not become active gets no activation to tell it that the box has closed.
  // The pointer entering it has to enable the button instead.
  QEnterEvent pointer({}, {}, {});
  QCoreApplication::sendEvent(&window, &pointer);
  Click(*window.findChild<TXPButton*>("XPButton1"));
  EXPECT_EQ(page_.active().type(), ViewType::kTrend);
}

TEST_F(AlarmWindows, AnEditedAlarmMovesToTheEndArmedAndSubscribed) {
  Add("600000", "10");
  Add("010101", "80000");
  Trade("600000", 1025);
  desk_.ShowSettings();
  TAlartfm& window = *Shown<TAlartfm>();
  window.grab().save(ArtifactPath("alarm_list.png"));
  EXPECT_EQ(window.findChild<TStringGrid*>()->Cell(0, 2), "cu2701");
  // Drops the refreshes caused by the two additions, so that just those of the edit are counted.
  page_.subscription_refreshes = 0;

  // Saves and reads the file back, to see what would be on disk if the program ended at this
  // moment.
  const auto stored = [this] {
    EXPECT_TRUE(desk_.engine().SaveAlarms());
    return DecodeAlarms(ReadBytes(UserFolder() + "ALARM.SET")).value().alarms;
  };
  script_.OnDialog([&](QDialog& dialog) {
    EXPECT_EQ(stored().size(), 2u) << "a kill while it is open loses nothing";
    // Even a cancelled edit moves the alarm to the end, with its old limit and still fired. The
    // selection goes with it, so the next two tools act on the same alarm.
    dialog.reject();
  });
  Use(window, "修改");
  EXPECT_EQ(stored().back().limits[kUpperPrice], 10);
  EXPECT_FALSE(alarms().back().IsArmed());

  WillSet("11");
  Use(window, "修改");
  DrainEvents();
  EXPECT_EQ(window.findChild<TStringGrid*>()->Cell(2, 2), "11.00");
  EXPECT_TRUE(alarms().back().IsArmed());
  EXPECT_GT(page_.subscription_refreshes, 0);

  prompts_.WillAnswer(Answer::kYes);
  Use(window, "删除");
  ASSERT_EQ(alarms().size(), 1u);
  EXPECT_EQ(alarms()[0].stock, TestStore::Stock("010101"));
}

TEST_F(AlarmWindows, AFullListSaysSoBeforeAnythingIsFilledIn) {
  while (!desk_.engine().IsFull()) {
    ASSERT_TRUE(desk_.engine().AddAlarm(AlarmData::On(TestStore::Stock("010101"))));
  }
  // No editor is scripted: the one message must be all that comes up.
  desk_.AddAlarmFor(page_.window(), TestStore::Stock("010101"));
  EXPECT_THAT(prompts_.TakeTexts(), testing::ElementsAre("报警项目个数已达到上限，无法添加。  "));
}

}  // namespace
}  // namespace vexa
