#include "shell/link/login_flow.h"

#include <QScopedValueRollback>

#include "calc/calc_center.h"
#include "calc/data_center.h"
#include "core/process_values.h"
#include "core/settings/configure_mgr.h"
#include "marketdata/loading/market_loader.h"
#include "net/info/info_client.h"
#include "net/login/account.h"
#include "net/login/login_events.h"
#include "net/realtime/realtime_client.h"
#include "platform/os/prompt.h"
#include "shell/frame/frame_hooks.h"
#include "shell/login/login_window.h"
#include "shell/login/public_servers.h"
#include "shell/quotes/market_reloader.h"
#include "views/modal_scope.h"

namespace vexa {
namespace {

constexpr size_t kLongestUserName = 15;

Gbk RealTimeUserName() { return AccountName().view().Left(kLongestUserName); }

void CheckVersion(TNormalClnt& client, Handle window) {
  using Stage = LoginVersionStep::Stage;
  Post(window, LoginVersionStep{Stage::kChecking});
  const VersionCheck check = client.CheckClientVersion();
  if (check == VersionCheck::kUpdaterStarted)
    Post(window, LoginVersionStep{Stage::kUpdaterStarted});
  if (check == VersionCheck::kUpdaterFailed) Post(window, LoginVersionStep{Stage::kUpdaterFailed});
}

// A reconnect keeps the markets that it has, and gets the files once it is up.
ConnectResult CatchUp(TNormalClnt& client, Handle window, bool reconnect) {
  if (reconnect)
    return client.QueryMarketStates(false) ? ConnectResult::kOk : ConnectResult::kFailed;
  if (ConfigureMgr::GetInstance().GetInt(ConfigFile::kSetting, "Parameter", "EnableUpdate", 1) >
      0) {
    CheckVersion(client, window);
  }
  Post(window, LoginDownloadStep{LoginDownloadStep::kStarting});
  return client.DownloadConfigFiles(window);
}

}  // namespace

int GetDataClientMask() {
  return (NormalClient ? kInformationClientBit : 0) | (RealDataClient ? kRealTimeClientBit : 0);
}

LoginFlow::LoginFlow(QWidget& window, FrameHooks& hooks) : window_(window) {
  LoadPublicServers();
  hooks.creation.Add(CreationStage::kRealTimeLogin, [this] {
    if (NormalClient && StartRealTime()) ResetAllQuotes();
  });
}

LoginFlow::~LoginFlow() {
  NormalClient.Reset();
  RealDataClient.Reset();
  CalcCenter::ReleaseInstance();
  DataCenter::ReleaseInstance();
}

bool LoginFlow::RunLoginDialog(bool reconnect) {
  const ModalScope modal;
  const QScopedValueRollback running(running_, true);
  const LoginResult result = TClientRight::Run(reconnect ? &window_ : nullptr, *this, reconnect);
  user_name_ = RealTimeUserName();
  if (result == LoginResult::kOnline) {
    links_.PublishInformation();
    return true;
  }
  links_.Reset();
  return result == LoginResult::kOffline && BrowseOffline();
}

bool LoginFlow::LogInAgain() {
  UpdateSystemNow();
  return RunLoginDialog(true) && StartRealTime();
}

ConnectResult LoginFlow::ConnectInfoServer(Handle window, bool reconnect) {
  TNormalClnt* client = nullptr;
  try {
    client = &links_.information.Create();
  } catch (const std::bad_alloc&) {
    Post(window, ConnectFailed{ConnectResult::kNoSocket, "系统初始化失败"});
    return ConnectResult::kNoSocket;
  }

  ConnectResult result = client->ConnectAndLogin(window);
  if (result == ConnectResult::kOk) {
    Post(window, Msg::kLoginConnected);
    result = CatchUp(*client, window, reconnect);
  }
  if (result != ConnectResult::kOk) {
    Post(window, ConnectFailed{result, client->error_text()});
    links_.Reset();
  }
  return result;
}

bool LoginFlow::StartDataClients(Handle window, bool reconnect) {
  if (!reconnect && !LoadMarkets(window, links_.information.get())) {
    links_.Reset();
    return false;
  }
  links_.ConnectRealTime(RealTimeUserName());  // A failure is told once the window has closed.
  return true;
}

// Whatever an earlier attempt has left is loaded again, as it may be incomplete.
bool LoginFlow::LoadMarkets(Handle window, TNormalClnt* server) {
  markets_.reset();
  markets_ = std::make_unique<TDataIO>(window, server);
  if (markets_->load_failed()) return false;
  DataCenter::GetInstance().LoadAll(window);
  return !server || server->IsOpen();
}

bool LoginFlow::BrowseOffline() {
  ShowWarning("脱机浏览时不会显示即时数据。  ");
  nothing_to_browse_ = !LoadMarkets(Handle::kNone, nullptr);
  if (nothing_to_browse_) ShowError("初始化数据失败。  ", "提示");
  return !nothing_to_browse_;
}

bool LoginFlow::StartRealTime() {
  if (links_.real_time) {
    links_.PublishRealTime();
    return true;
  }
  ShowError("连接服务器失败，无法取得即时数据。  ", "网络错误");
  return false;
}

}  // namespace vexa
