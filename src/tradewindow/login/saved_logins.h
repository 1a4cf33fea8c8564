// What the login page remembers between runs. It never holds a password.
#pragma once

#include <QStringList>

namespace vexa {

struct SavedLogins {
  static SavedLogins Load();
  // Of a login that has started. The account goes to the front, if accounts are saved at all.
  [[nodiscard]] static bool Remember(int server, int security, bool save_account,
                                     const QString& account);
  [[nodiscard]] static bool ForgetAccounts();

  int server = 0;
  bool save_account = true;
  // The latest first.
  QStringList accounts;
};

}  // namespace vexa
