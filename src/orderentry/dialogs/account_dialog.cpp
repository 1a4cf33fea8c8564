/*
 * Ties a pop-up dialog to a trade session, which it observes from construction until it finishes
 * or is destroyed. A lock hides the dialog and records its position, and TakeUp moves it back
 * there before it is run again. After it has left the session, account() gives null.
 */
#include "orderentry/dialogs/account_dialog.h"

#include "core/settings/configure_mgr.h"
#include "ui/controls/buttons/link_button.h"
#include "views/open_url.h"

namespace vexa {

AccountDialog::AccountDialog(QWidget* owner, TradeSession& session, const char* name,
                             QStringView title)
    : TPopupDlg(owner, name, title), session_(&session) {
  session.AddObserver(*this);
}

AccountDialog::~AccountDialog() { LeaveSession(); }

void AccountDialog::done(int result) {
  put_aside_ = false;
  LeaveSession();
  TPopupDlg::done(result);
}

QWidget* AccountDialog::MakeHelpLink(const char* name, GbkView key, QStringView invitation) {
  const QString page =
      ConfigureMgr::GetInstance().GetString(ConfigFile::kUserSetting, "Trade", key).ToQString();
  auto* link = new LinkButton(name, "查看帮助");
  // The page was read when the link was made, but the anchor is asked for at each click.
  connect(link, &QAbstractButton::clicked, this, [this, page] { OpenUrl(page + HelpAnchor()); });
  QBoxLayout* line = Row({MakeLabel(invitation), link});
  line->setSpacing(0);
  QWidget* help = Panel(line);
  if (page.isEmpty()) help->hide();
  return help;
}

// Both done() and the destructor come here. The exchange leaves null behind, so a second call does
// nothing.
void AccountDialog::LeaveSession() {
  if (session_) std::exchange(session_, nullptr)->RemoveObserver(*this);
}

void AccountDialog::OnLockChanged(bool locked) {
  // Unlocking does nothing here, and a dialog that is not showing is not marked as put aside.
  if (!locked || !isVisible()) return;
  put_aside_ = true;
  place_ = pos();
  PutAside();
  // Hiding, unlike done(), leaves the session observed.
  hide();
}

bool AccountDialog::TakeUp() {
  put_aside_ = false;
  move(place_);
  // MayGoOn is asked only while there is an account.
  return account() && MayGoOn();
}

}  // namespace vexa
