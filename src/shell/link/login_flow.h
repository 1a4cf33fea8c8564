// Logging in to the market data, at the start and from the system menu. It holds the markets, which
// the first login loads.
#pragma once

#include <memory>

#include "net/login/data_links.h"
#include "net/login/login_thread.h"
#include "platform/os/gbk.h"

class QWidget;

namespace vexa {

struct FrameHooks;
class TDataIO;

enum DataClientBit { kInformationClientBit = 1, kRealTimeClientBit = 2, kBothClientBits = 3 };

// Which of the two clients exist.
int GetDataClientMask();

class LoginFlow : public LoginSteps {
 public:
  LoginFlow(QWidget& window, FrameHooks& hooks);
  ~LoginFlow() override;

  // Runs the login window. False when the user has cancelled, or there is no data to browse.
  [[nodiscard]] bool RunLoginDialog(bool reconnect);
  // In the running frame. True when both links are up again.
  [[nodiscard]] bool LogInAgain();
  // While the login window is open, the links and their troubles are its business.
  bool running() const { return running_; }
  // The user has chosen to browse offline, but the markets could not be loaded.
  bool nothing_to_browse() const { return nothing_to_browse_; }
  // As the real-time login sends it.
  const Gbk& user_name() const { return user_name_; }

  ConnectResult ConnectInfoServer(Handle window, bool reconnect) override;
  bool StartDataClients(Handle window, bool reconnect) override;
  void AbortOwnClients() override { links_.Abort(); }

 private:
  bool LoadMarkets(Handle window, TNormalClnt* server);
  bool BrowseOffline();
  // False, after saying so, when the real-time login has failed.
  bool StartRealTime();

  QWidget& window_;
  std::unique_ptr<TDataIO> markets_;
  Gbk user_name_;
  bool running_ = false;
  bool nothing_to_browse_ = false;
  // The timer and the views are running during a reconnect. They get the clients when these are
  // ready.
  DataLinks links_;
};

}  // namespace vexa
