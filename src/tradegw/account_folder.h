// Where the files of a trading account lie.
#pragma once

#include "platform/os/files/path.h"

namespace vexa {

// Inside the user folder, whatever the account holds. It must not be empty.
Path AccountFolder(GbkView account);
Path StopOrderFolder(GbkView account);
Path TradeLogFolder(GbkView account);
// The file that the session and the gateway both write; `day` is YYYYMMDD.
Path TradeLogPath(GbkView account, int32_t day);

// Makes the three folders. A new account starts with copies of the user folder's trading files.
[[nodiscard]] bool TradeStartSession(GbkView account);

}  // namespace vexa
