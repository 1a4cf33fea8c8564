// The tab 交易界面: how the order entry and the trade window behave. The arrangement of the lists
// is stored as soon as it is chosen.
#pragma once

#include <thread>

#include "tradewindow/settings/setting_controls.h"
#include "tradewindow/settings/trade_settings_tab.h"

namespace vexa {

class TradeInterfaceTab : public TradeSettingsTab {
 public:
  TradeInterfaceTab(const AccountDialog& dialog, const SettingControls& controls);

  void Enter() override { setFocus(); }
  Gbk DealSound() const;

 private:
  QBoxLayout* MakeSoundLine(TXPCheckBox* box);
  QBoxLayout* MakeArrangementLine();
  TXPComboBox* MakePaneChoice(const char* name, int TradeSettings::*pane,
                              int TradeSettings::*other);
  void Store(TradeSettingField field, int value);
  void BrowseForSound();
  void TrySound();

  TXPEdit* sound_ = MakeEdit("XPEdit1", TradeSettings::kLongestDealSound);
  std::jthread trial_;
};

}  // namespace vexa
