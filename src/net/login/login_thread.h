// Logging in blocks for seconds, so it runs on these threads.
#pragma once

#include <atomic>
#include <mutex>

#include "core/threads.h"
#include "net/link/clients.h"
#include "net/login/login_events.h"
#include "platform/os/messages.h"

namespace vexa {

// What the shell does in a login. Both steps run on the login thread, and report to `window`.
class LoginSteps {
 public:
  virtual ~LoginSteps() = default;

  // Logs in to the information server. It posts its own failure.
  virtual ConnectResult ConnectInfoServer(Handle window, bool reconnect) = 0;
  // Loads the markets unless they are loaded, and connects the rest.
  virtual bool StartDataClients(Handle window, bool reconnect) = 0;
  // From the UI thread, for steps that work with clients of their own.
  virtual void AbortOwnClients() {}
};

// One attempt of the login window. It ends in Msg::kLoginDone or in a failure.
class LoginThread : public MyThread {
 public:
  LoginThread(LoginSteps& steps, Handle window, bool reconnect);
  ~LoginThread() override;

  // Returns when the thread has ended, with both clients gone. UI thread only.
  void Abort();

 private:
  void Run() override;

  LoginSteps& steps_;
  const Handle window_;
  const bool reconnect_;
  std::atomic<bool> aborted_ = false;
  std::timed_mutex busy_;  // Held while Run() works.
};

}  // namespace vexa
