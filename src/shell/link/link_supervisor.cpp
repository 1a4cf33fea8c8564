#include "shell/link/link_supervisor.h"

#include "core/compare.h"
#include "net/info/info_client.h"
#include "net/link/clients.h"
#include "net/link/link_events.h"
#include "net/link/server_list.h"
#include "net/login/login_events.h"
#include "net/login/relogin_thread.h"
#include "net/realtime/realtime_client.h"
#include "platform/os/clock.h"
#include "platform/os/unasked.h"
#include "shell/frame/frame_hooks.h"
#include "shell/link/login_flow.h"
#include "shell/quotes/market_reloader.h"

namespace vexa {
namespace {

constexpr uint32_t kRetrySeconds = 7;
constexpr uint32_t kHeartbeatSeconds = 57;
constexpr uint32_t kRealTimeIdleMilliseconds = 10'000;

// By LinkState.
constexpr const char* kStateTexts[] = {"未联机", "已联机，网络正常", "已联机，行情堵塞"};

}  // namespace

LinkSupervisor::LinkSupervisor(FrameHooks& hooks, Mailbox& mailbox, LoginFlow& login,
                               MarketReloader& reloader)
    : login_(login), reloader_(reloader) {
  mailbox.On<LinkLost>([this](const LinkLost&) { OnLinkLost(); });
  mailbox.On<SessionEnded>([this](const SessionEnded& notice) { OnSessionEnded(notice); });
  mailbox.On<ConnectFailed>([this](const ConnectFailed&) { TryNextServer(); });
  mailbox.On(Msg::kLoginConnected, [this] { OnReconnected(); });
  hooks.each_second.Add(SecondStage::kLinks, [this](uint32_t second) { OnSecond(second); });
  hooks.closing.Add(CloseStage::kLinks, [this] { Disconnect(); });
}

LinkSupervisor::~LinkSupervisor() = default;

QString LinkSupervisor::StateText() const { return kStateTexts[static_cast<int>(state_)]; }

void LinkSupervisor::Disconnect() {
  attempt_.reset();
  gave_up_ = false;
  NormalClient.Reset();
  RealDataClient.Reset();
  // Links that came up within the last second have not shown in the state yet, but were in use.
  state_ = LinkState::kOffline;
  Q_EMIT StateChanged();
}

void LinkSupervisor::ConnectOrDisconnect() {
  if (login_.running()) return;
  if (GetDataClientMask() == kBothClientBits) {
    if (Confirm("断开与服务器的连接？  ")) Disconnect();
    return;
  }
  Disconnect();
  if (login_.LogInAgain()) reloader_.ResumeAfterReconnect();
}

void LinkSupervisor::OnSecond(uint32_t second) {
  if (sleep_.TakeSleep()) RenewLinks();
  if (gave_up_ && second % kRetrySeconds == 0) {
    InfoServerList.SelectFirst();
    TrySelectedServer();
  }
  SendHeartbeats(second);
  CloseSilentLinks();
  if (NormalClient && RealDataClient && RealDataClient->IsAlive()) {
    SetState(RealDataClient->SlowNetwork() ? LinkState::kCongested : LinkState::kNormal);
  }
}

// They may have died in the machine's sleep, and would pass for live until a heartbeat is missed.
void LinkSupervisor::RenewLinks() {
  if (login_.running() || (!attempt_ && GetDataClientMask() == 0)) return;
  Disconnect();
  TrySelectedServer();
}

void LinkSupervisor::SendHeartbeats(uint32_t second) {
  const bool both_due = second % kHeartbeatSeconds == 0;
  if (RealDataClient && (both_due || TicksElapsed(RealDataClient->LastSendTick(), TickCount(),
                                                  kRealTimeIdleMilliseconds))) {
    RealDataClient->SendHeartbeat();
  }
  if (NormalClient && both_due) NormalClient->SendHeartbeat();
}

// A proxy may hold a link open whose far end is long gone, and stops would be blind.
void LinkSupervisor::CloseSilentLinks() {
  if (NormalClient && NormalClient->HasFallenSilent()) NormalClient->OnClose();
  if (RealDataClient && RealDataClient->HasFallenSilent()) RealDataClient->OnClose();
}

void LinkSupervisor::SetState(LinkState state) {
  if (std::exchange(state_, state) != state) Q_EMIT StateChanged();
}

// Both links usually report, and the second report finds no client.
void LinkSupervisor::OnLinkLost() {
  if (attempt_ || login_.running() || GetDataClientMask() == 0) return;
  Disconnect();
  TryNextServer();
}

void LinkSupervisor::OnSessionEnded(const SessionEnded& notice) {
  if (!login_.running()) Disconnect();
  ShowUnasked(notice.text.empty() ? "由于其他同名用户登录，您已被行情服务器断开。  "
                                  : notice.text.ToQString(),
              "提示", PromptIcon::kWarning);
}

void LinkSupervisor::TryNextServer() {
  attempt_.reset();
  gave_up_ = !InfoServerList.SelectNext();
  if (!gave_up_) TrySelectedServer();
}

void LinkSupervisor::TrySelectedServer() {
  attempt_ = std::make_unique<ReLoginThread>(login_.user_name());
  gave_up_ = !attempt_->Start();
  if (gave_up_) attempt_.reset();
}

void LinkSupervisor::OnReconnected() {
  attempt_.reset();
  reloader_.ResumeAfterReconnect();
}

}  // namespace vexa
