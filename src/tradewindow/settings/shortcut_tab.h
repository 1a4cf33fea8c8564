// The tab 快捷键: short texts that stand for contract codes. A change is stored at once.
#pragma once

#include "tradewindow/settings/settings_list.h"
#include "tradewindow/settings/trade_settings_tab.h"

namespace vexa {

class ContractShortcutTab : public TradeSettingsTab {
 public:
  explicit ContractShortcutTab(const AccountDialog& dialog);

  void Enter() override { ShowRows(); }
  // Only with both fields filled.
  bool StoreTyped() override;

 private:
  Gbk TypedShortcut() const { return Gbk(shortcut_->text().simplified()); }
  Gbk TypedCode() const { return Gbk(code_->text().simplified()); }
  // The row of the short-cut in the field, whatever its case.
  std::optional<size_t> FindTyped() const;
  void OnShortcutChanged();
  void ShowRows();
  void EditChosen();
  void ClearFields();
  void AddOrChange();
  void DeleteChosen();
  void TakeFields();
  [[nodiscard]] bool Save();

  std::vector<ShortContractName> shortcuts_;
  TXPEdit* shortcut_;
  TXPEdit* code_;
  TXPButton* store_ = MakeButton("XPButton34", u"添加", this, &ContractShortcutTab::AddOrChange);
  TXPListBox* list_ = MakeSettingsList("XPListBox1", kSettingsListColumns);
};

}  // namespace vexa
