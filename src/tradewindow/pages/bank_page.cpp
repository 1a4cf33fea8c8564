/*
 * Offers bank transfers either in an embedded browser or through buttons that open separate pages.
 * Load chooses between them by the addresses stored for the account that takes orders, and must
 * run again when that account changes. Browser and buttons share one grid cell, so visibility
 * decides what the user sees. Closing the session replaces the browser.
 */
#include "tradewindow/pages/bank_page.h"

#include "platform/gui/desktop.h"
#include "platform/gui/web_view.h"
#include "ui/layout/dialog.h"
#include "views/open_url.h"

namespace vexa {

QString BankAddressFor(GbkView stored, GbkView user_id) {
  const QString mark = "%s";
  QString address = stored.ToQString();
  if (const qsizetype at = address.indexOf(mark); at >= 0) {
    // Encoding keeps characters of the id from being read as part of the address: "id=%s" with the
    // user "a&b" becomes "id=a%26b". An address without the mark is used as stored.
    address.replace(at, mark.size(), QUrl::toPercentEncoding(user_id.ToQString()));
  }
  return !address.isEmpty() && ToWebUrl(address) ? address : QString();
}

BankTransferPage::BankTransferPage(TradeSession& session)
    : SessionWatcher(session),
      session_(session),
      deposit_(MakeOpener("XPButtonBank1", u"第三方入金", BankPage::kDeposit)),
      withdraw_(MakeOpener("XPButtonBank2", u"第三方出金", BankPage::kWithdraw)) {
  setObjectName("PanelBank");
  auto* cells = new QGridLayout(this);
  cells->setContentsMargins({});
  cells->addLayout(Row({deposit_, withdraw_}), 0, 0, Qt::AlignCenter);
  RenewBrowser();
}

void BankTransferPage::RenewBrowser() {
  delete browser_;
  browser_ = Make<WebView>("CppWebBrowser1");
  browser_->KeepLoginsApart();
  // The cast relies on the constructor having installed the grid before its first call here.
  static_cast<QGridLayout*>(layout())->addWidget(browser_, 0, 0);
  // A widget added later lies on top, so the new browser is moved beneath the buttons of the same
  // cell.
  browser_->lower();
}

TXPButton* BankTransferPage::MakeOpener(const char* name, QStringView caption, BankPage page) {
  constexpr QSize kOpenerSize(120, 32);
  TXPButton* button = MakeButton(name, caption, this, [this, page] {
    // Looked up at the click, not when the button is made, so it follows the current account.
    if (const QString address = AddressOf(page); !address.isEmpty()) OpenUrl(address);
  });
  button->setFixedSize(kOpenerSize);
  return button;
}

QString BankTransferPage::AddressOf(BankPage page) const {
  const TradeAccount* account = session_.AccountForOrders();
  if (!account) return {};
  return BankAddressFor(StoredBankAddress(account->folder(), page), account->user_id());
}

void BankTransferPage::Load() {
  const QString both = AddressOf(BankPage::kDepositWithdraw);
  browser_->setVisible(!both.isEmpty());
  // A combined page hides both buttons. Without one, each button shows only if its own address is
  // usable, so a broker with just a deposit page gets one button.
  deposit_->setVisible(both.isEmpty() && !AddressOf(BankPage::kDeposit).isEmpty());
  withdraw_->setVisible(both.isEmpty() && !AddressOf(BankPage::kWithdraw).isEmpty());
  if (!both.isEmpty()) browser_->Navigate(both);
}

// Whoever comes by must not answer what the page asks the user.
void BankTransferPage::OnLockChanged(bool locked) { browser_->ForbidBoxes(locked); }

void BankTransferPage::OnSessionClosed(const QString&) { RenewBrowser(); }

}  // namespace vexa
