// Hot keys, the keyboard search and the wheel, as they reach the real frame.
#include <QAbstractButton>
#include <QApplication>
#include <QLineEdit>

#include "core/keys/hot_keys.h"
#include "dialogs/search/smart_keyboard.h"
#include "marketdata/block/block_group.h"
#include "quote/grid/table_grid.h"
#include "quote/table/quote_table.h"
#include "quote/tabs/report_tabs.h"
#include "shell/commands/command_executor.h"
#include "shell/commands/view_navigator.h"
#include "shell/frame/view_pulses.h"
#include "shell/menus/frame_menus.h"
#include "shell/pages/page_commands.h"
#include "support/platform/waiting.h"
#include "support/shell/menu_user.h"
#include "support/shell/terminal.h"
#include "support/sim/stored_quotes.h"
#include "support/ui/controls.h"
#include "support/ui/user.h"
#include "ui/window/menu_bar.h"
#include "views/pages/page_list.h"

namespace vexa {
namespace {

using testing::Contains;
using testing::IsSupersetOf;

// Drives a whole terminal with key presses, typed text and wheel turns, then reads the outcome
// from the frame, its menus, the active view and the current page. SetUp starts the terminal, and
// a failed ASSERT there keeps the test body from running.
class HotKeyJourney : public testing::Test {
 protected:
  void SetUp() override { ASSERT_TRUE(terminal_.Start()); }

  TMFrame& frame() { return terminal_.frame(); }
  // Casting to a reference throws std::bad_cast when the active view is no report, so call it only
  // while a table is active.
  TReport& table() { return dynamic_cast<TReport&>(terminal_.active_view()); }
  QString ShownBlock() { return table().current_block()->name.ToQString(); }
  // Tests that the child exists, not that it is visible; a hidden one would still count as
  // searching.
  bool Searching() { return frame().findChild<TSmartKB*>(); }

  // Drains the queue after the key, so that whatever the key posted has run before the next
  // expectation.
  static void Press(Qt::Key key, Qt::KeyboardModifiers modifiers = {}) {
    PressKey(key, modifiers);
    DrainEvents();
  }
  static void Search(const QString& text) {
    TypeText(text);
    Press(Qt::Key_Return);
  }

  Terminal terminal_;
};

TEST_F(HotKeyJourney, AKeyRunsItsCommandOnceAndShowsInTheCaption) {
  EXPECT_THAT(ShownCaptions(frame(), {"系统"}),
              IsSupersetOf({"全屏显示\tCTRL+P", "窗口放大\tF7", "退出系统\tALT+F4"}));
  Press(Qt::Key_P, Qt::ControlModifier);
  EXPECT_TRUE(frame().isFullScreen());

  // Edits the shared table directly. Each command must have an entry, as the iterator is
  // dereferenced at once. The empty text takes the key away, which is why 指标管理 is expected below
  // without a tab and key.
  for (const auto& [command, key] : {std::pair(Command::kFullScreen, u"ALT+Q"),
                                     {Command::kOverlay, u"ALT+O"},
                                     {Command::kIndicatorManager, u""}}) {
    std::ranges::find(HotKeyTable(), command, &HotKeyEntry::command)->key = ParseHotKeyText(key);
  }
  // The captions are read again only after this call, which carries the edited table into the
  // menus.
  frame().menus().UpdateMenuHotkeys();
  EXPECT_THAT(ShownCaptions(frame(), {"系统"}), Contains("*全屏显示\tALT+Q"));
  EXPECT_THAT(ShownCaptions(frame(), {"特色功能"}),
              IsSupersetOf({"商品叠加\tALT+O", "套利分析\tCTRL+A", "指标管理"}));
  // The old key must have lost its command: if it still ran, it would toggle the full screen off.
  Press(Qt::Key_P, Qt::ControlModifier);
  EXPECT_TRUE(frame().isFullScreen());
  Press(Qt::Key_Q, Qt::AltModifier);
  EXPECT_EQ(frame().windowState(), Qt::WindowMaximized);
}

// From row 0, one Down must land on row 1 even though the table was not yet initialised when the
// key came.
TEST_F(HotKeyJourney, AKeyThatComesBeforeTheFirstPaintFindsTheRows) {
  frame().pages().OpenPageAt(0);
  ASSERT_FALSE(table().initialised());
  QKeyEvent down(QEvent::KeyPress, Qt::Key_Down, {});
  // sendEvent delivers at once, past the event queue, so the key overtakes the pending paint.
  // Press would not add anything here, and draining before this line could initialise the table
  // first.
  QApplication::sendEvent(QApplication::focusWidget(), &down);
  DrainEvents();
  EXPECT_EQ(table().selected_index(), 1);
}

TEST_F(HotKeyJourney, TheFullScreenGivesThePlaceBackAndEndsWhenMinimised) {
  const QRect place(40, 30, 700, 500);
  frame().showNormal();
  frame().setGeometry(place);
  // The first press enters the full screen and the second leaves it, so the geometry must be the
  // one set above.
  Press(Qt::Key_P, Qt::ControlModifier);
  Press(Qt::Key_P, Qt::ControlModifier);
  EXPECT_EQ(frame().geometry(), place);

  Press(Qt::Key_P, Qt::ControlModifier);
  // Adds the minimised flag to the full-screen one. The equality below then proves that the
  // full-screen flag was dropped, not just joined by another.
  frame().setWindowState(frame().windowState() | Qt::WindowMinimized);
  DrainEvents();
  EXPECT_EQ(frame().windowState(), Qt::WindowMinimized);
}

TEST_F(HotKeyJourney, TextFieldsYieldOnlyFunctionKeysAndDialogsAndMenusNothing) {
  std::vector<Command> run;
  for (const Command command :
       {Command::kNews, Command::kDrawingTools, Command::kQuotePaging, Command::kCloseBlockTab}) {
    // The recorder notes the command in the order of the strokes. It captures the command by value
    // because the loop variable changes.
    frame().commands().Bind(command, [&run, command] { run.push_back(command); });
  }
  // One stroke of each sort: a plain function key, a Ctrl shortcut that also means copy in a
  // field, printable text whose minus is itself a hot key, and a function key with Alt.
  const auto strike = [] {
    PressKey(Qt::Key_F9);
    PressKey(Qt::Key_C, Qt::ControlModifier);
    TypeText("-6");
    PressKey(Qt::Key_F12, Qt::AltModifier);
  };
  QLineEdit field(&frame());
  field.show();
  field.setFocus();
  strike();
  // F9 and Alt+F12 got through, in that order; Ctrl+C ran no command and the minus and the 6 went
  // into the field.
  EXPECT_EQ(run, (std::vector{Command::kNews, Command::kDrawingTools}));
  EXPECT_EQ(field.text(), "-6");

  run.clear();
  field.hide();
  // The script is set up before the menu and the dialog open, because exec() does not return until
  // the dialog has closed.
  ModalScript script;
  script.InspectMenu([&](QMenu&) { strike(); });
  ClickMenuBar(frame(), "系统");
  script.OnDialog([&](QDialog& dialog) {
    ShowActive(dialog);
    strike();
  });
  QDialog(&frame()).exec();
  EXPECT_TRUE(run.empty());
  // The 6 that was typed must not have opened the keyboard search either.
  EXPECT_FALSE(Searching());
}

TEST_F(HotKeyJourney, TypingFindsCommandsPagesAndInstruments) {
  Search("61");
  EXPECT_EQ(ShownBlock(), "上证A股");
  // The code picks more than the block: it also sorts by change, largest first.
  EXPECT_EQ(table().sort_column(), ColumnId::kChangePercent);
  EXPECT_TRUE(table().descending());

  Search("cu2604");
  EXPECT_EQ(terminal_.active_view().type(), ViewType::kTrend);
  EXPECT_EQ(terminal_.active_view().attr().stock, StoredStock(sim_stock::kCopper));
  Press(Qt::Key_Escape);
  EXPECT_EQ(terminal_.active_view().type(), ViewType::kReport);

  // The number after the dot is an index from zero, so .2 opens the third entry of the page table.
  Search(".2");
  EXPECT_EQ(terminal_.page().path(), PageTable().at(2).path);

  // Neither a space nor a letter with Ctrl may start a search.
  Press(Qt::Key_Space);
  Press(Qt::Key_J, Qt::ControlModifier);
  EXPECT_FALSE(Searching());
}

TEST_F(HotKeyJourney, ASearchEndsTheTabPreviewAndKeepsItsKeysFromTheInputMethod) {
  Press(Qt::Key_Right);
  ASSERT_TRUE(table().tabs().previewing());
  TypeText("c");
  EXPECT_FALSE(table().tabs().previewing());

  // Asks the focused widget what an input method would ask. A false answer keeps the letters as
  // plain keys instead of feeding a composition.
  QInputMethodQueryEvent query(Qt::ImEnabled);
  QCoreApplication::sendEvent(frame().focusWidget(), &query);
  EXPECT_FALSE(query.value(Qt::ImEnabled).toBool());
}

TEST_F(HotKeyJourney, TheUsersBlockIsMadeOnceFilledAndClosed) {
  const STKPTR stock = table().selected_stock();
  const int tabs = table().tabs().count();
  // Walks a copy of the ids, since removing a block may change the list being read.
  for (const BlockId shipped : std::vector(Blocks().GetUserBlockType()->blocks)) {
    Blocks().RemoveUserBlock(shipped);
  }
  EXPECT_FALSE(ShownCaptions(frame(), {"板块"}).contains("自选板块"));
  Press(Qt::Key_F6);
  // The second press must find the block made by the first, so only one tab is added.
  Press(Qt::Key_F6);
  EXPECT_EQ(ShownBlock(), "我的板块");
  EXPECT_EQ(table().tabs().count(), tabs + 1);
  Press(Qt::Key_C, Qt::ControlModifier);
  EXPECT_EQ(table().tabs().count(), tabs);

  // Opening and closing the block may have moved the selection, and Ctrl+Z is to act on this
  // stock.
  table().LocateStock(stock);
  {
    ModalScript script;
    script.OnDialog([](QDialog& dialog) {
      EXPECT_EQ(dialog.windowTitle(), "加入自选板块");
      dialog.accept();
    });
    Press(Qt::Key_Z, Qt::ControlModifier);
  }
  // Only what was saved survives the restart, so the block and its single stock must come from
  // storage.
  ASSERT_TRUE(terminal_.Restart());
  EXPECT_EQ(ShownCaptions(frame(), {"板块", "自选板块"}), QStringList{"我的板块"});
  Press(Qt::Key_F6);
  EXPECT_EQ(table().rows().count(), 1);
  EXPECT_EQ(table().selected_stock(), stock);
}

TEST_F(HotKeyJourney, PanesAreSplitZoomedAndClosedAndPagesCycled) {
  const size_t panes = terminal_.page().views().size();
  ChooseFromMainMenu(frame(), {"系统", "切分窗口", "竖切"});
  ASSERT_EQ(terminal_.page().views().size(), panes + 1);
  Press(Qt::Key_F7);
  EXPECT_TRUE(terminal_.active_view().zoomed());
  EXPECT_THAT(ShownCaptions(frame(), {"系统"}), Contains("窗口还原\tF7"));
  Press(Qt::Key_F7);
  Press(Qt::Key_F4, Qt::ControlModifier);
  EXPECT_EQ(terminal_.page().views().size(), panes);

  // Starts from a known page. A step back then wraps to the last entry, and a step forward wraps
  // to the first again.
  terminal_.page().set_path(kDefaultPagePath);
  Press(Qt::Key_S, Qt::ControlModifier | Qt::ShiftModifier);
  EXPECT_EQ(terminal_.page().path(), PageTable().back().path);
  Press(Qt::Key_S, Qt::ControlModifier);
  EXPECT_EQ(terminal_.page().path(), PageTable().front().path);
}

TEST_F(HotKeyJourney, QuotePagingIsStartedAndStoppedInItsDialog) {
  // The rows build on each other, so their order matters: 7 starts the paging, Button2 stops it
  // and drops the typed 9, an empty field starts it again with the kept 7, and 0 turns it off.
  const struct {
    const char* typed;
    const char* button;
    int seconds;
    bool paging;
  } cases[] = {{"7", "Button1", 7, true},
               {"9", "Button2", 7, false},
               {"", "Button1", 7, true},
               {"0", "Button1", 0, false}};
  for (const auto& answer : cases) {
    ModalScript script;
    script.OnDialog([&](QDialog& dialog) {
      ShowActive(dialog);
      PressKey(Qt::Key_Escape);
      EXPECT_TRUE(dialog.isVisible()) << "Esc must not stop the paging";
      dialog.grab().save(ArtifactPath("quote_paging.png"));
      dialog.findChild<QLineEdit*>()->setText(answer.typed);
      dialog.findChild<QAbstractButton*>(answer.button)->click();
    });
    ShowActive(frame());
    Press(Qt::Key_Minus);
    EXPECT_EQ(frame().pulses().page_seconds(), answer.seconds) << answer.typed;
    EXPECT_EQ(frame().menus().Item(MenuId::kQuotePaging).Checked(), answer.paging) << answer.typed;
  }
}

TEST_F(HotKeyJourney, TheWheelTurnsTheTableUnderThePointerAndNothingFromElsewhere) {
  const int row = table().selected_index();
  // A full notch over each bar must leave the selected row alone.
  for (const char* name : {"ToolBar1", "StatusBar", "ToolPanel"}) {
    TurnWheelOver(Find<QWidget>(frame(), name), -120);
  }
  TurnWheelOver(frame().menu_bar(), -120);
  EXPECT_EQ(table().selected_index(), row);
  // A notch is 120, so the first turn of 60 must not move the row yet, which the check at the top
  // of the second round shows; the two together move it by one.
  for (int half_notch = 0; half_notch < 2; ++half_notch) {
    EXPECT_EQ(table().selected_index(), row);
    TurnWheelOver(table().grid(), -60);
  }
  EXPECT_EQ(table().selected_index(), row + 1);
}

}  // namespace
}  // namespace vexa
