/*
 * Checks the parameter dialog and the formula manager by pressing their buttons from a script.
 * Dialogs are modal, so a test queues its handlers first and then opens the dialog; the handlers
 * run in the order in which the dialogs appear. Prompts are collected as texts, and the outcome is
 * read back through SettingsOf and Formula.ini.
 */
#include "core/process_values.h"
#include "indicator/dialogs/formula_dialogs.h"
#include "indicator_fixture.h"
#include "platform/os/files/file.h"
#include "platform/os/messages.h"
#include "support/gui/modal_script.h"
#include "support/platform/scripted_prompts.h"
#include "support/platform/waiting.h"
#include "support/ui/controls.h"
#include "ui/controls/lists/xp_tree_view.h"
#include "ui/dialogs/color_dialog.h"

namespace vexa {
namespace {

class FormulaDialogs : public IndicatorFixture {
 protected:
  // Types into a field, unless there is none, and presses the buttons.
  void WillEdit(const char* field, const char* text, std::vector<const char*> buttons) {
    // Captured by value, because the handler runs after WillEdit has returned.
    script_.OnDialog([=](QDialog& dialog) {
      if (field) Find<TXPEdit>(dialog, field).setText(text);
      for (const char* button : buttons) Press(dialog, button);
    });
  }
  bool EditDayParameters() { return ZqCalc_PopupParamDlg(nullptr, macd_.number, ChartCycle::kDay); }
  ParameterValues In(ChartCycle period) const { return SettingsOf(macd_).ParametersIn(period); }

  const Formula& macd_ = FormulaNamed("MACD");
  ScriptedPrompts prompts_;
  ModalScript script_;
};

TEST_F(FormulaDialogs, ParametersAreTrueOnlyForASavedChange) {
  WillEdit("LONG", "30", {"CancelButton"});
  EXPECT_FALSE(EditDayParameters());
  WillEdit(nullptr, "", {"OkButton"});
  EXPECT_FALSE(EditDayParameters());
  // Neither a cancelled edit nor an OK without a change may create the file.
  EXPECT_FALSE(PathExists(UserFolder() + "Formula.ini"));

  WillEdit("LONG", "5000", {"OkButton"});
  EXPECT_TRUE(EditDayParameters());
  // 5000 is cut to the limit of 1000, and only the day changes.
  EXPECT_EQ(In(ChartCycle::kDay), (ParameterValues{12, 1000, 9}));
  EXPECT_EQ(In(ChartCycle::kWeek), (ParameterValues{12, 26, 9}));

  WillEdit(nullptr, "", {"RestoreButton", "OkButton"});
  // Restoring counts as a change here, because the day had a saved value of its own.
  EXPECT_TRUE(EditDayParameters());
  EXPECT_EQ(SettingsOf(macd_), FormulaSettings::InitialFor(macd_));

  EXPECT_FALSE(ZqCalc_PopupParamDlg(nullptr, FormulaNamed("K").number, ChartCycle::kDay));
  EXPECT_EQ(prompts_.TakeTexts(), QStringList{"指标 K线 没有参数。  "});
}

TEST_F(FormulaDialogs, AFailedSaveIsReportedAndChangesNothing) {
  const FileFault fault(1, FileFault::Lasting::kFromThenOn);
  // The failed save leaves the dialog open, so the script needs Cancel to get out.
  WillEdit("LONG", "30", {"OkButton", "CancelButton"});
  EXPECT_FALSE(EditDayParameters());
  EXPECT_EQ(prompts_.TakeTexts(), QStringList{"无法保存指标 MACD 的设置。  "});
  EXPECT_EQ(In(ChartCycle::kDay), (ParameterValues{12, 26, 9}));
}

TEST_F(FormulaDialogs, TheManagerEditsResetsAndAnnouncesEachChange) {
  Mailbox frame;
  SetFrameHandle(frame.handle());
  QStringList announced;
  frame.On<FormulaEdited>([&](const FormulaEdited& edit) { announced << edit.name.ToQString(); });
  // Gives the day its own values, to show that the manager's edits leave them alone.
  SetDayParameters("MACD", {6, 13, 5});

  script_.OnDialog([&](QDialog& manager) {
    auto& tree = Find<TXPTreeView>(manager, "Formulas");
    const auto select = [&](const char* start) {
      tree.setCurrentItem(tree.findItems(start, Qt::MatchStartsWith | Qt::MatchRecursive).at(0));
    };
    // A group heading and a formula without parameters cannot be edited.
    for (const char* fixed : {"趋向", "OX"}) {
      select(fixed);
      EXPECT_FALSE(Find<TXPButton>(manager, "EditButton").isEnabled());
    }
    select("MACD");
    // The first press opens the dialog that sets M to 7 and the DEA colour, the second one the
    // dialog that is closed with OK unchanged.
    for (int i = 0; i < 2; ++i) Press(manager, "EditButton");
    // The manager edits the defaults: the week follows them, while the day keeps its own values.
    EXPECT_EQ(In(ChartCycle::kWeek), (ParameterValues{12, 26, 7}));
    EXPECT_EQ(In(ChartCycle::kDay), (ParameterValues{6, 13, 5}));
    EXPECT_EQ(SettingsOf(macd_).colors, (std::vector<std::optional<Color>>{{}, Color::kTeal, {}}));
    Press(manager, "ResetButton");
    Press(manager, "CloseButton");
  });
  WillEdit("M", "7", {"DEAColor", "OkButton"});
  // Opened by the DEAColor button, so this has to be queued between the two parameter dialogs.
  script_.OnDialog<TColorDialog>([](TColorDialog& dialog) {
    dialog.SetColor(Color::kTeal);
    dialog.accept();
  });
  WillEdit(nullptr, "", {"OkButton"});
  ZqCalc_PopupManageDlg(nullptr);

  // Lets the announcements arrive before they are counted.
  DrainEvents();
  // The mailbox is local, so its handle must not stay registered after the test.
  SetFrameHandle(Handle::kNone);
  // One for the first edit and one for the reset; the OK without a change announces nothing.
  EXPECT_EQ(announced, (QStringList{"MACD", "MACD"}));
  // Initialising again shows that the reset also reached the file.
  ZqCalc_Init();
  EXPECT_EQ(SettingsOf(macd_), FormulaSettings::InitialFor(macd_));
}

}  // namespace
}  // namespace vexa
