// The account and password of the login window, as Server.ini remembers them.
#pragma once

#include "platform/os/gbk.h"

namespace vexa {

// Stands for the password of which only the digest is known.
inline constexpr GbkView kKnownPassword = "******";

// What the window's fields show.
struct Credentials {
  Gbk account;  // Without the prefix that the broker puts in front.
  Gbk password;
  bool save = true;
};

// The account as the user types it.
Gbk WithoutAccountPrefix(GbkView account);

// Also turns a password that an earlier version has stored into its digest.
Credentials LoadCredentials();
// For the logins to come. Unless they are to be saved, the password's digest stays in memory.
// False when the file could not be written: they then serve for this run only.
[[nodiscard]] bool StoreCredentials(const Credentials& credentials);

}  // namespace vexa
