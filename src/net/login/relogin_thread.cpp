#include "net/login/relogin_thread.h"

#include "net/info/info_client.h"
#include "net/login/login_events.h"
#include "net/realtime/realtime_client.h"

namespace vexa {

// The clients are made before the thread starts, so that an abort cannot miss them.
ReLoginThread::ReLoginThread(Gbk user_name) : user_name_(std::move(user_name)) {
  links_.information.Create();
  links_.real_time.Create();
}

ReLoginThread::~ReLoginThread() { Abort(); }

void ReLoginThread::Abort() {
  links_.Abort();
  Stop();
  mailbox_.Close();
  links_.Reset();
}

void ReLoginThread::Run() {
  PostTask(mailbox_.handle(), [this, connected = Reconnect()] { HandOver(connected); });
}

bool ReLoginThread::Reconnect() {
  return links_.information->ConnectAndLogin() == ConnectResult::kOk &&
         links_.information->QueryMarketStates(false) && links_.ConnectRealTime(user_name_);
}

// The frame hears at once: it disregards a lost link for as long as it waits for this thread.
// Its handler may destroy the thread.
void ReLoginThread::HandOver(bool connected) {
  if (connected) {
    links_.PublishInformation();
    links_.PublishRealTime();
    return Send(FrameHandle(), Msg::kLoginConnected);
  }
  links_.Reset();
  Send(FrameHandle(), ConnectFailed{});
}

}  // namespace vexa
