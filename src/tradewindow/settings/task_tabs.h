// The tabs 快捷操作 and 止损止盈: how the orders that the terminal places by itself are priced, and
// what becomes of those that are not filled.
#pragma once

#include "tradewindow/settings/setting_controls.h"
#include "tradewindow/settings/trade_settings_tab.h"

namespace vexa {

class QuickActionTab : public TradeSettingsTab {
 public:
  QuickActionTab(const AccountDialog& dialog, const SettingControls& controls);

  void Enter() override { setFocus(); }
};

class StopRulesTab : public TradeSettingsTab {
 public:
  StopRulesTab(const AccountDialog& dialog, const SettingControls& controls);

  void Enter() override { OfferAdjustments(); }

 private:
  void OfferAdjustments();

  const SettingControls& controls_;
  QWidget* adjustments_;
};

}  // namespace vexa
