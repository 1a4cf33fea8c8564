#include "net/login/login_thread.h"

namespace vexa {

LoginThread::LoginThread(LoginSteps& steps, Handle window, bool reconnect)
    : steps_(steps), window_(window), reconnect_(reconnect) {}

LoginThread::~LoginThread() { Stop(); }

void LoginThread::Run() {
  const std::scoped_lock busy(busy_);
  if (aborted_ || steps_.ConnectInfoServer(window_, reconnect_) != ConnectResult::kOk) return;
  if (steps_.StartDataClients(window_, reconnect_)) {
    Post(window_, Msg::kLoginDone);
  } else {
    Post(window_, ConnectFailed{ConnectResult::kFailed});
  }
}

void LoginThread::Abort() {
  constexpr std::chrono::milliseconds kRepeat{20};
  aborted_ = true;
  // Again and again, as the thread may be just about to make its client.
  do {
    steps_.AbortOwnClients();
    NormalClient.Abort();
    RealDataClient.Abort();
  } while (!std::unique_lock(busy_, kRepeat));
  Stop();
  NormalClient.Reset();
  RealDataClient.Reset();
}

}  // namespace vexa
