// Transfers between the bank and the account: the broker's own page, or else buttons that open its
// deposit and withdrawal pages in the browser.
#pragma once

#include "tradewindow/trade_desk.h"

namespace vexa {

class TXPButton;
class WebView;

// With the user id in place of the first "%s". Empty unless it is an http or https address.
QString BankAddressFor(GbkView stored, GbkView user_id);

class BankTransferPage : public QWidget, private SessionWatcher {
 public:
  explicit BankTransferPage(TradeSession& session);

  void Load();

 private:
  QString AddressOf(BankPage page) const;
  // The next session may be another account's, which the bank must not take for the last one.
  void RenewBrowser();
  TXPButton* MakeOpener(const char* name, QStringView caption, BankPage page);

  void OnLockChanged(bool locked) override;
  void OnSessionClosed(const QString& failure) override;

  TradeSession& session_;
  WebView* browser_ = nullptr;
  TXPButton* deposit_;
  TXPButton* withdraw_;
};

}  // namespace vexa
