// The digest of the user's password. The server asks for nothing more, so it is as secret as the
// password itself. Any thread may call.
#pragma once

#include "platform/os/gbk.h"

namespace vexa {

// The one that is held, or else the stored one.
Gbk PasswordDigest();
// Keeps one in memory for the logins of this run. An empty one lets the stored one count again.
void HoldPasswordDigest(GbkView digest);

}  // namespace vexa
