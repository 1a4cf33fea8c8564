// The tabs that give each product one number: its default open volume, close volume or hedge flag.
// 修改 and OK store what was typed, and 全部复位 stores at once.
#pragma once

#include <map>

#include "tradesession/sheets/product_sheet.h"
#include "tradewindow/settings/settings_list.h"
#include "tradewindow/settings/trade_settings_tab.h"

namespace vexa {

class ProductNumberTab : public TradeSettingsTab {
 public:
  void Enter() override;
  bool CanResetAll() const override { return true; }
  void ResetAll() override;
  bool StoreTyped() override;

 protected:
  // What is typed on a product is its number.
  bool eventFilter(QObject* list, QEvent* event) override;

  using Field = int ProductDefaults::*;

  ProductNumberTab(const AccountDialog& dialog, Field field, const char* name);
  void LayOut(const char16_t* label, QWidget* editor);

  virtual QString TextOf(int value) const = 0;
  virtual void Edit(const Gbk& product, int value) = 0;
  // Nothing if the editor holds no number.
  virtual std::optional<int> TakeEdited() = 0;

 private:
  int ValueOf(const Gbk& product) const;
  void ShowRows();
  void Offer(const Gbk& product);
  void KeepTyped();
  void EditChosen();
  void Apply();

  Field field_;
  // As the question of 全部复位 calls the number.
  const char* name_;
  std::vector<Gbk> codes_;
  // Whose number the editor holds, and what it showed at first. It may not be able to show the
  // stored number.
  Gbk edited_;
  std::optional<int> offered_;
  // By product, and not stored yet. What was typed before one was chosen is for the first that is.
  std::map<Gbk, int> typed_;
  QWidget* editor_ = nullptr;
  TXPListBox* list_ = MakeSettingsList("XPListBox1", kSettingsListColumns);
};

class DefaultVolumeTab : public ProductNumberTab {
 public:
  DefaultVolumeTab(const AccountDialog& dialog, OffsetFlag offset);

 private:
  QString TextOf(int value) const override { return QString::number(value); }
  void Edit(const Gbk&, int value) override { volume_->SetValue(value); }
  std::optional<int> TakeEdited() override;

  SpinEdit* volume_;
};

class DefaultHedgeTab : public ProductNumberTab {
 public:
  explicit DefaultHedgeTab(const AccountDialog& dialog);

 private:
  QString TextOf(int value) const override;
  void Edit(const Gbk& product, int value) override;
  std::optional<int> TakeEdited() override;

  TXPComboBox* hedge_ = MakeComboBox("XPComboBox9");
};

}  // namespace vexa
