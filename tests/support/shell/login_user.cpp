/*
 * Writes the server list for the login window and plays the user there. Controls are found by
 * object name and used unchecked, so the window must have them.
 */
#include "support/shell/login_user.h"

#include <QLabel>

#include "support/platform/temp_home.h"
#include "support/sim/pack_list.h"
#include "support/ui/user.h"

namespace vexa {

// Each host ends in a bar, the last one too: a and b give "a|b|".
void WritePublicServers(const std::vector<Gbk>& hosts) {
  Gbk list;
  for (const Gbk& host : hosts) list += host + "|";
  WriteBytes("..\\cfg\\publiccrtds.xml", PackList(ByteView(list).ToBytes()));
}

void TypeLogin(QWidget& login_window, const QString& account, const QString& password) {
  ShowActive(login_window);
  login_window.findChild<QWidget*>("Edit1")->setFocus();
  // Only the first field is given the focus here. The Return after the account has to move it to
  // the password.
  for (const QString& text : {account, password}) {
    PressKey(Qt::Key_A, Qt::ControlModifier);
    PressKey(Qt::Key_Backspace);
    TypeText(text);
    PressKey(Qt::Key_Return);
  }
}

QString LoginStatus(const QWidget& login_window) {
  QString status = login_window.findChild<QLabel*>("Label6")->text();
  while (status.endsWith(u'.')) status.chop(1);
  return status;
}

void ClickLoginButton(QWidget& login_window, LoginButton button) {
  Click(*login_window.findChild<QWidget*>(QString("XPButton%1").arg(static_cast<int>(button))));
}

}  // namespace vexa
