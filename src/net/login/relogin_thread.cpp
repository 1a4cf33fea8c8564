#include "net/login/relogin_thread.h"

#include "net/info/info_client.h"
#include "net/login/login_events.h"
#include "net/realtime/realtime_client.h"

namespace vexa {

// The clients are made before the thread starts, so that an abort cannot miss them.
ReLoginThread::ReLoginThread(Gbk user_name) : user_name_(std::move(user_name)) {
  info_client_.Create();
  real_client_.Create();
}

ReLoginThread::~ReLoginThread() { Abort(); }

void ReLoginThread::Abort() {
  info_client_.Abort();
  real_client_.Abort();
  Stop();
  mailbox_.Close();
  info_client_.Reset();
  real_client_.Reset();
}

void ReLoginThread::Run() {
  PostTask(mailbox_.handle(), [this, connected = Reconnect()] { HandOver(connected); });
}

bool ReLoginThread::Reconnect() {
  return info_client_->ConnectAndLogin() == ConnectResult::kOk &&
         info_client_->QueryMarketStates(false) && real_client_->ConnectAndLogin(user_name_);
}

// The frame hears at once: it disregards a lost link for as long as it waits for this thread.
// Its handler may destroy the thread.
void ReLoginThread::HandOver(bool connected) {
  if (connected && real_client_->IsOpen()) {
    NormalClient.TakeFrom(info_client_);
    RealDataClient.TakeFrom(real_client_);
    std::ignore = NormalClient->ArmAsyncSelect();  // A failure follows as a lost link.
    return Send(FrameHandle(), Msg::kLoginConnected);
  }
  info_client_.Reset();
  real_client_.Reset();
  Send(FrameHandle(), ConnectFailed{});
}

}  // namespace vexa
