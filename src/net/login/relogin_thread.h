// Rebuilds both links after one was lost, away from the UI thread.
#pragma once

#include "core/threads.h"
#include "net/login/data_links.h"
#include "platform/os/gbk.h"
#include "platform/os/messages.h"

namespace vexa {

// One attempt on the selected server. Either the new clients become NormalClient and RealDataClient
// and the main frame gets Msg::kLoginConnected, or those are untouched and it gets ConnectFailed.
// Made and destroyed on the UI thread.
class ReLoginThread : public MyThread {
 public:
  explicit ReLoginThread(Gbk user_name);
  ~ReLoginThread() override;

  // Returns when the thread has ended. Nothing is reported afterwards.
  void Abort();

 private:
  void Run() override;
  bool Reconnect();
  void HandOver(bool connected);

  const Gbk user_name_;
  DataLinks links_;
  Mailbox mailbox_;
};

}  // namespace vexa
