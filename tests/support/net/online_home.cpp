/*
 * Plays the main frame and the login window around a simulator, so that a test can go through a
 * whole login. LogIn clears what an earlier login left, hands this object to a LoginThread as its
 * steps, and runs events until the login window's mailbox has set done_ or failure_.
 * ConnectInfoServer makes the info link and StartDataClients the markets and the real-time client,
 * which LogIn then connects itself.
 */
#include "support/net/online_home.h"

#include "core/settings/configure_mgr.h"
#include "net/link/server_list.h"
#include "net/realtime/realtime_client.h"
#include "support/platform/waiting.h"

namespace vexa {

OnlineHome::OnlineHome(Content content, const SimOptions& options)
    : CoreHome(content), simulator_(options) {
  InfoServerList.Assign({simulator_.host()});
  const SaveOptions quickly{.flush = false};
  ConfigureMgr& config = ConfigureMgr::GetInstance();
  config.SetString(ConfigFile::kServer, "Server", "UserName", kUserName, quickly);
  config.SetString(ConfigFile::kServer, "Server", "Md5Pwd", "a digest", quickly);
  login_window_.On<ConnectFailed>([this](const ConnectFailed& failure) { failure_ = failure; });
  login_window_.On(Msg::kLoginDone, [this] { done_ = true; });
}

OnlineHome::~OnlineHome() { LogOut(); }

testing::AssertionResult OnlineHome::LogIn() {
  LogOut();
  failure_.reset();
  done_ = false;
  LoginThread thread(*this, login_window_.handle(), false);
  if (!thread.Start() || !WaitUntil([this] { return done_ || failure_; })) {
    thread.Abort();
    return testing::AssertionFailure() << "the login did not end";
  }
  if (failure_) {
    return testing::AssertionFailure()
           << "the login ended in " << static_cast<int>(failure_->result) << ": "
           << testing::PrintToString(failure_->reason);
  }
  // The chain stops at the first step that fails. The last one waits until the simulator counts a
  // real-time client, so prices pushed after LogIn have a receiver.
  const bool streaming = RealDataClient->ConnectAndLogin(kUserName) &&
                         RealDataClient->ArmAsyncSelect() &&
                         WaitUntil([this] { return simulator_.ClientCount(Port::kRealtime) > 0; });
  return testing::AssertionResult(streaming) << "the real-time link";
}

void OnlineHome::LogOut() {
  NormalClient.Reset();
  RealDataClient.Reset();
  // Runs while the markets still exist. They go last.
  DrainEvents();
  markets_.reset();
}

ConnectResult OnlineHome::ConnectInfoServer(Handle window, bool reconnect) {
  TNormalClnt& client = NormalClient.Create();
  ConnectResult result = client.ConnectAndLogin(window);
  // A reconnect ignores whether the query worked. A first login ends with the result of the
  // download.
  if (result == ConnectResult::kOk && reconnect) {
    std::ignore = client.QueryMarketStates(false);
  } else if (result == ConnectResult::kOk) {
    client.CheckClientVersion();
    result = client.DownloadConfigFiles(window);
  }
  if (result == ConnectResult::kOk) return result;
  // Reads the error text before the reset drops its client.
  Post(window, ConnectFailed{result, client.error_text()});
  NormalClient.Reset();
  return result;
}

bool OnlineHome::StartDataClients(Handle window, bool reconnect) {
  // A reconnect skips the load and keeps the markets it has.
  if (!reconnect && markets_.emplace(window, NormalClient.get()).load_failed()) return false;
  RealDataClient.Create();
  return NormalClient->ArmAsyncSelect();
}

}  // namespace vexa
