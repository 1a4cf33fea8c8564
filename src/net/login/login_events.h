// What a login reports to the login window. Msg::kLoginConnecting, kLoginHandshake, kLoginConnected
// and kLoginDone carry nothing; the market loader declares its own.
#pragma once

#include "net/link/connect_result.h"
#include "platform/os/gbk.h"
#include "platform/os/msg.h"

namespace vexa {

// Also tells the main frame that a re-login has failed.
struct ConnectFailed {
  static constexpr Msg kId = Msg::kLoginFailed;
  ConnectResult result = ConnectResult::kFailed;
  Gbk reason;  // May be empty.
};

struct LoginVersionStep {
  static constexpr Msg kId = Msg::kLoginVersionCheck;
  enum class Stage { kChecking, kUpdaterStarted, kUpdaterFailed };

  Stage stage = Stage::kChecking;
};

struct LoginDownloadStep {
  static constexpr Msg kId = Msg::kLoginDownloadStep;
  static constexpr int kStarting = 0;
  static constexpr int kMarketList = 1;
  static constexpr int kCommonFileList = 2;
  static constexpr int kBrokerFileList = 4;
  static constexpr int kFilesDone = 12;
  static constexpr int kDone = 13;
  // The n-th listed file has this code plus n.
  static constexpr int kListedFiles = 14;

  int code = kStarting;
};

}  // namespace vexa
