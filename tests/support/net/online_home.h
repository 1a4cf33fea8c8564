// A home whose markets come from the simulator, by the same login as the terminal's.
//
//   OnlineHome home;
//   ASSERT_TRUE(home.LogIn());
//   home.simulator().PushPrice(sim_stock::kCopper, 70120);
#pragma once

#include <optional>

#include "marketdata/loading/market_loader.h"
#include "net/info/info_client.h"
#include "net/login/login_thread.h"
#include "support/core/core_home.h"
#include "support/net/link_scope.h"
#include "support/sim/test_simulator.h"

namespace vexa {

// It stands in for the main frame and the login window. The simulator is the only server listed.
class OnlineHome : public CoreHome, public LoginSteps {
 public:
  static constexpr GbkView kUserName = "tester";

  explicit OnlineHome(Content content = Content::kEmpty, const SimOptions& options = {});
  ~OnlineHome() override;

  // A first login on a LoginThread: downloads, loads the markets, and connects both links.
  [[nodiscard]] testing::AssertionResult LogIn();
  // Drops the links and the markets, as the end of the program does. The files stay.
  void LogOut();

  TestSimulator& simulator() { return simulator_; }
  Mailbox& frame() { return links_.frame(); }
  Mailbox& login_window() { return login_window_; }
  // What the login window was last told.
  const std::optional<ConnectFailed>& failure() const { return failure_; }

  ConnectResult ConnectInfoServer(Handle window, bool reconnect) override;
  bool StartDataClients(Handle window, bool reconnect) override;

 private:
  TestSimulator simulator_;
  LinkScope links_;
  Mailbox login_window_;
  std::optional<TDataIO> markets_;
  std::optional<ConnectFailed> failure_;
  bool done_ = false;
};

}  // namespace vexa
