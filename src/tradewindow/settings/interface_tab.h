// The tab 交易界面: how the order entry and the trade window behave. The arrangement of the lists
// is stored as soon as it is chosen.
#pragma once

#include "tradewindow/settings/setting_controls.h"
#include "tradewindow/settings/trade_settings_tab.h"
#include "ui/dialogs/sound_field.h"

namespace vexa {

class TradeInterfaceTab : public TradeSettingsTab {
 public:
  TradeInterfaceTab(const AccountDialog& dialog, const SettingControls& controls);

  void Enter() override { setFocus(); }
  Gbk DealSound() const;

 private:
  QBoxLayout* MakeSoundLine(TXPCheckBox* box);
  QBoxLayout* MakeArrangementLine();
  TXPComboBox* MakePaneChoice(const char* name, int TradeSettings::* pane,
                              int TradeSettings::* other);
  void Store(TradeSettingField field, int value);

  SoundField* sound_ = new SoundField("XPEdit1", TradeSettings::kLongestDealSound,
                                      {"选择提示声音", "指定的声音文件不存在。  "});
};

}  // namespace vexa
