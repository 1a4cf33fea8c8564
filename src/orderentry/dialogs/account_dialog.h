// A dialog that works on the account which is logged in. The session's end cancels it. A lock puts
// it aside: it hides, and keeps what has been typed for the time after the unlock.
#pragma once

#include "orderentry/popups/popup_dialog.h"
#include "tradesession/session/trade_session.h"

namespace vexa {

class AccountDialog : public TPopupDlg, protected TradeObserver {
  Q_OBJECT

 public:
  AccountDialog(QWidget* owner, TradeSession& session, const char* name, QStringView title);
  ~AccountDialog() override;

  // Null once the dialog is over, which it may be after any box.
  TradeAccount* account() const { return session_ ? session_->AccountForOrders() : nullptr; }

  void done(int result) override;

  bool put_aside() const { return put_aside_; }
  // After the unlock, before it is run again. False when there is nothing left that it could
  // change, which the user is told.
  bool TakeUp();

 protected:
  // Nothing may rest for it while it lies aside.
  virtual void PutAside() {}
  virtual bool MayGoOn() { return true; }
  // "查看帮助" behind a text, which opens the distributor's address of that key, with the anchor of
  // the moment. Without an address nothing shows.
  QWidget* MakeHelpLink(const char* name, GbkView key, QStringView invitation = {});
  virtual QString HelpAnchor() const { return {}; }

 private:
  void LeaveSession();

  void OnSessionClosing() override { reject(); }
  void OnLockChanged(bool locked) override;

  TradeSession* session_;
  bool put_aside_ = false;
  // Where it lay then.
  QPoint place_;
};

}  // namespace vexa
