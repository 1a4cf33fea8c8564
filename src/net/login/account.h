// Whom the logins are made for. Any thread may call.
#pragma once

#include "platform/os/gbk.h"

namespace vexa {

// Each is the one that is held, or else the stored one.
Gbk AccountName();
// The server asks for nothing more, so it is as secret as the password itself.
Gbk PasswordDigest();

// These keep one in memory for the logins of this run. An empty one lets the stored one count.
void HoldAccountName(GbkView name);
void HoldPasswordDigest(GbkView digest);

}  // namespace vexa
