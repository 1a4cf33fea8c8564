// Where the files of a trading account lie.
#pragma once

#include "platform/os/files/path.h"

namespace vexa {

// The name that the functions below take for an account. One customer number can be at two brokers,
// or in the live and in the test books of one. Its first login has the plain folder, which notes
// whose it is, and each other has a folder of its own.
Gbk AccountFolderName(GbkView account, GbkView broker, GbkView site);

// Inside the user folder, whatever the account holds. It must not be empty.
Path AccountFolder(GbkView account);
Path StopOrderFolder(GbkView account);
Path TradeLogFolder(GbkView account);
// The file that the session and the gateway both write; `day` is YYYYMMDD.
Path TradeLogPath(GbkView account, int32_t day);

// Makes the three folders. A new account starts with copies of the user folder's trading files.
[[nodiscard]] bool TradeStartSession(GbkView account);

}  // namespace vexa
