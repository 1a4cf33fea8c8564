#include "tradewindow/settings/shortcut_tab.h"

#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr int kLongestShortcut = 6;
constexpr int kLongestShortcutCode = 20;
constexpr int kShortcutFieldWidth = 56;
constexpr int kShortcutCodeWidth = 140;

}  // namespace

ContractShortcutTab::ContractShortcutTab(const AccountDialog& dialog)
    : TradeSettingsTab(dialog, "Panel19"),
      shortcuts_(account()->contract_shortcuts()),
      shortcut_(Sized(MakeCodeEdit("XPEdit17", kLongestShortcut), kShortcutFieldWidth)),
      code_(Sized(MakeCodeEdit("XPEdit18", kLongestShortcutCode), kShortcutCodeWidth)) {
  TXPButton* remove = MakeButton("XPButton35", u"删除", this, &ContractShortcutTab::DeleteChosen);
  SetContent(this,
             Column({Row({u"快捷键:", shortcut_, u"代表:", code_, store_, remove}), Grow(list_)}));
  connect(shortcut_, &TXPEdit::OnChange, this, &ContractShortcutTab::OnShortcutChanged);
  connect(list_, &TXPListBox::OnClick, this, &ContractShortcutTab::EditChosen);
}

std::optional<size_t> ContractShortcutTab::FindTyped() const {
  const Gbk typed = TypedShortcut();
  for (size_t row = 0; row < shortcuts_.size(); ++row) {
    if (EqualsIgnoringCase(shortcuts_[row].shortcut, typed)) return row;
  }
  return std::nullopt;
}

void ContractShortcutTab::OnShortcutChanged() {
  // In the file, a comma ends the short-cut. The user types on behind what is left.
  if (shortcut_->text().contains(u',')) {
    shortcut_->setText(shortcut_->text().remove(u','));
    shortcut_->end(false);
  }
  store_->setText(FindTyped() ? "修改" : "添加");
}

void ContractShortcutTab::ShowRows() {
  QStringList texts;
  for (const auto& [shortcut, code] : shortcuts_) texts.append(Format("%s = %s", shortcut, code));
  ShowSettingsRows(*list_, texts);
}

void ContractShortcutTab::EditChosen() {
  const int row = ChosenSettingsRow(*list_);
  if (row < 0) return;
  shortcut_->setText(shortcuts_.at(row).shortcut.ToQString());
  code_->setText(shortcuts_.at(row).code.ToQString());
}

void ContractShortcutTab::ClearFields() {
  shortcut_->clear();
  code_->clear();
}

void ContractShortcutTab::AddOrChange() {
  if (TypedShortcut().empty()) return ShowInformation("请输入快捷键。  ", "确认");
  if (TypedCode().empty()) return ShowInformation("请输入被代表的字符串。  ", "确认");
  TakeFields();
  ReportSave(Save());
}

bool ContractShortcutTab::StoreTyped() {
  if (TypedShortcut().empty() || TypedCode().empty()) return true;
  const std::optional<size_t> known = FindTyped();
  if (known && shortcuts_[*known].code == TypedCode()) return true;
  TakeFields();
  return Save();
}

void ContractShortcutTab::TakeFields() {
  if (const std::optional<size_t> known = FindTyped()) {
    shortcuts_[*known].code = TypedCode();
  } else {
    shortcuts_.push_back({TypedShortcut().view(), TypedCode().view()});
    ClearFields();
  }
}

void ContractShortcutTab::DeleteChosen() {
  const int row = ChosenSettingsRow(*list_);
  if (row < 0 || !Agrees("删除选中的快捷键?  ", PromptIcon::kQuestion)) return;
  if (EqualsIgnoringCase(shortcuts_.at(row).shortcut, TypedShortcut())) ClearFields();
  shortcuts_.erase(shortcuts_.begin() + row);
  list_->clearSelection();
  ReportSave(Save());
}

bool ContractShortcutTab::Save() {
  ShowRows();
  return !account() || account()->SetContractShortcuts(shortcuts_);
}

}  // namespace vexa
