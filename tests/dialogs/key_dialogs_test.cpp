/*
 * Drives the shortcut key dialog and the period cycle dialog through their controls and checks the
 * process-wide key and period tables behind them. Answers to queries are queued before the button
 * that raises them is pressed. Where a save is expected, the tables are reloaded first, so the
 * values compared come from the stored files; where a refusal is expected, the tables are read as
 * they stand.
 */
#include <gmock/gmock.h>

#include "core/keys/hot_keys.h"
#include "dialogs/keys/cycle_order_dialog.h"
#include "dialogs/keys/hot_key_dialog.h"
#include "platform/os/files/file.h"
#include "support/core/core_home.h"
#include "support/platform/scripted_prompts.h"
#include "support/ui/controls.h"
#include "support/ui/user.h"
#include "ui/controls/tabs/xp_tab_control.h"
#include "ui/grid/string_grid.h"

namespace vexa {
namespace {

class KeyDialogs : public testing::Test {
 protected:
  KeyDialogs() { Reload(); }
  // The tables outlive the fixture, so they are loaded again while a second, default home is in
  // place. Without this the keys saved by one test would still be there for the next.
  ~KeyDialogs() override {
    const CoreHome untouched;
    Reload();
  }

  static void Reload() {
    LoadHotKeys();
    LoadCycleOrder();
  }
  static QString KeyOf(Command command) { return FormatHotKeyText(HotKeyOf(command)); }
  // A command's position in HotKeyTable() is also its grid row, and column 1 holds the key text.
  // The command must be in the table, as the search result is not checked.
  static void SetKey(QDialog& dialog, Command command, const QString& text) {
    const auto row = std::ranges::find(HotKeyTable(), command, &HotKeyEntry::command);
    Find<TStringGrid>(dialog, "XPStringGrid1").SetCell(1, row - HotKeyTable().begin(), text);
  }

  CoreHome home_{TempHome::Content::kShipped};
  ScriptedPrompts prompts_;
};

TEST_F(KeyDialogs, AFaultyKeyIsQueriedAndTheRestIsSaved) {
  TSetHotkeyDlg dialog(nullptr);
  ShowActive(dialog);
  // Goes to whatever has the focus when the dialog opens, which proves to be the key cell of
  // kTickChart. Lower case alone raises no query: the text is stored as CTRL+T.
  TypeText("ctrl+t");
  SetKey(dialog, Command::kFullScreen, "ctrl + g");
  SetKey(dialog, Command::kExit, "");
  dialog.grab().save(ArtifactPath("hot_keys.png"));
  auto& tabs = Find<TXPTabControl>(dialog, "XPTabControl1");
  Click(tabs, tabs.TabRect(1).Center());
  dialog.grab().save(ArtifactPath("hot_keys_help_tab.png"));

  prompts_.WillAnswer(Answer::kYes);
  Press(dialog, "XPButton1");
  EXPECT_EQ(
      prompts_.TakeTexts(),
      QStringList(
          "“全屏”的快捷键“ctrl + g”格式不正确。点击“是”将其设置为“CTRL+G”，点击“否”手工修改。"));
  EXPECT_EQ(dialog.result(), QDialog::Accepted);
  Reload();
  EXPECT_EQ(KeyOf(Command::kTickChart), "CTRL+T");
  EXPECT_EQ(KeyOf(Command::kFullScreen), "CTRL+G");
  EXPECT_EQ(KeyOf(Command::kExit), "");
}

TEST_F(KeyDialogs, ARefusedOrUnsavedOkChangesNoKey) {
  TSetHotkeyDlg dialog(nullptr);
  ShowActive(dialog);
  SetKey(dialog, Command::kTickChart, "F11");
  SetKey(dialog, Command::kFullScreen, "ESC");
  prompts_.WillAnswer(Answer::kNo);
  Press(dialog, "XPButton1");
  EXPECT_EQ(KeyOf(Command::kTickChart), "0+ENTER");

  const FileFault full_disk(1, FileFault::Lasting::kFromThenOn);
  // The faulty ESC is queried again and accepted this time, so the press gets as far as the save,
  // which fails. Both presses have left texts by now, hence back() for the newest.
  prompts_.WillAnswer(Answer::kYes);
  Press(dialog, "XPButton1");
  EXPECT_EQ(prompts_.TakeTexts().back(), "保存快捷键失败。  ");
  EXPECT_EQ(KeyOf(Command::kTickChart), "0+ENTER");
  EXPECT_TRUE(dialog.isVisible());
}

TEST_F(KeyDialogs, TheCycleNeedsTwoPeriodsAndMovesThemAsABlock) {
  const CycleOrder before = ChartPeriodOrder();
  TCycleOrder dialog(nullptr);
  ShowActive(dialog);
  dialog.grab().save(ArtifactPath("cycle_order.png"));
  auto& list = Find<TXPCheckListBox>(dialog, "XPCheckListBox1");
  for (int row = 0; row < list.count(); ++row) list.SetChecked(row, row == 1);
  Press(dialog, "XPButton3");
  EXPECT_EQ(prompts_.TakeTexts(), QStringList("请至少勾选 2 种周期，以实现周期的循环。  "));
  EXPECT_EQ(ChartPeriodOrder(), before);

  // Rows 1 and 2 are ticked and selected as a block. The first press lifts them above row 0,
  // giving 1, 2, 0; the second finds the block at the top and must not change the order.
  list.SetChecked(2, true);
  list.clearSelection();
  list.item(1)->setSelected(true);
  list.item(2)->setSelected(true);
  Press(dialog, "XPButton1");
  Press(dialog, "XPButton1");
  Press(dialog, "XPButton3");
  Reload();
  EXPECT_THAT(
      std::span(ChartPeriodOrder()).first(3),
      testing::ElementsAre(ChartPeriod{before[1].cycle, true}, ChartPeriod{before[2].cycle, true},
                           ChartPeriod{before[0].cycle, false}));
}

}  // namespace
}  // namespace vexa
