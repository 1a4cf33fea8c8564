// The dialog 交易参数设置. The arrangement of the lists, the products' defaults and the short-cuts
// are stored as they are changed; all else waits for OK.
#pragma once

#include "orderentry/dialogs/account_dialog.h"
#include "tradewindow/settings/pending_layouts.h"
#include "tradewindow/settings/setting_controls.h"

class QStackedWidget;

namespace vexa {

class ListColumnTab;
class OrderKeysPage;
class TradeInterfaceTab;
class TradeSettingsTab;
class TXPTabControl;

class TOptionDlg : public AccountDialog {
  Q_OBJECT

 public:
  // The session takes orders by hand.
  TOptionDlg(QWidget* owner, TradeSession& session, TradeListMgr& columns);

 private:
  void AddTab(const char* caption, TradeSettingsTab* tab, const char* help_anchor = "");
  TradeSettingsTab& TabAt(int index) const;
  TradeSettingsTab& current_tab() const;
  void ShowChosenTab();
  bool SaveSettings(TradeAccount& account) const;

  QString HelpAnchor() const override;
  bool Commit() override;

  SettingControls controls_;
  PendingLayouts layouts_;
  QStringList help_anchors_;

  TXPTabControl* tabs_;
  QStackedWidget* pages_;
  TradeInterfaceTab* interface_;
  ListColumnTab* columns_;
  OrderKeysPage* order_keys_;
  TXPButton* reset_;
};

}  // namespace vexa
