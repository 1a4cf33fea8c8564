// A dialog that works on the account which is logged in. A lock or the session's end cancels it.
#pragma once

#include "orderentry/popups/popup_dialog.h"
#include "tradesession/trade_session.h"

namespace vexa {

class AccountDialog : public TPopupDlg, protected TradeObserver {
  Q_OBJECT

 public:
  AccountDialog(QWidget* owner, TradeSession& session, const char* name, QStringView title);
  ~AccountDialog() override;

  // Null once the dialog is over, which it may be after any box.
  TradeAccount* account() const { return session_ ? session_->AccountForOrders() : nullptr; }

  void done(int result) override;

 protected:
  // "查看帮助" behind a text, which opens the distributor's address of that key, with the anchor of
  // the moment. Without an address nothing shows.
  QWidget* MakeHelpLink(const char* name, GbkView key, QStringView invitation = {});
  virtual QString HelpAnchor() const { return {}; }

 private:
  void LeaveSession();

  void OnSessionClosing() override { reject(); }
  void OnLockChanged(bool locked) override;

  TradeSession* session_;
};

}  // namespace vexa
