// The user at the login window, and the list of servers that it tries.
#pragma once

#include <vector>

#include <QString>

#include "platform/os/gbk.h"

class QWidget;

namespace vexa {

// Writes the packed list of the home. LoadPublicServers reads it.
void WritePublicServers(const std::vector<Gbk>& hosts);

// Replaces both fields by keyboard, and presses Enter after each.
void TypeLogin(QWidget& login_window, const QString& account, const QString& password);
// Without its moving dots.
QString LoginStatus(const QWidget& login_window);

enum class LoginButton { kLogIn = 1, kOffline, kNetwork, kMinimize, kQuit };
void ClickLoginButton(QWidget& login_window, LoginButton button);

}  // namespace vexa
