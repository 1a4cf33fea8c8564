#include "tradewindow/settings/trade_settings_tab.h"

#include "core/settings/setting_changes.h"
#include "orderentry/panel_look.h"
#include "tradewindow/settings/settings_list.h"
#include "ui/controls/edits/field_keyboard.h"

namespace vexa {
namespace {

constexpr int kSettingLineSpacing = 10;

}  // namespace

TradeSettingsTab::TradeSettingsTab(const AccountDialog& dialog, const char* name)
    : dialog_(dialog) {
  Named(name, this);
}

bool TradeSettingsTab::AcceptsTyped() const { return HasWholeNumbers(*this); }

// The old row is there again under the box that tells why.
bool TradeSettingsTab::LetsGoOfRow(TXPListBox& list, int edited) const {
  const int chosen = ChosenSettingsRow(list);
  ChooseSettingsRow(list, edited);
  if (!AcceptsTyped()) return false;
  ChooseSettingsRow(list, chosen);
  return true;
}

void TradeSettingsTab::SetLines(LayoutItems lines, const char16_t* note) {
  QBoxLayout* column = Column(lines);
  column->insertWidget(0, MakeLabel(note, kPanelInk));
  column->setSpacing(kSettingLineSpacing);
  SetContent(this, column);
}

bool TradeSettingsTab::Agrees(const QString& question, PromptIcon icon) const {
  const QPointer<const QWidget> alive(this);
  return ShowPrompt({question, "确认", icon, PromptButtons::kYesNo}) == Answer::kYes && alive &&
         account();
}

void TradeSettingsTab::ReportSave(bool saved) {
  if (!saved) ShowError(kSettingsNotSaved);
}

}  // namespace vexa
