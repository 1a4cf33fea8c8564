/*
 * Gives one test a main frame mailbox and, when the test ends, drops the clients, requests and
 * login data it left and puts the I/O limit back.
 */
#include "support/net/link_scope.h"

#include "net/info/request_queue.h"
#include "net/link/clients.h"
#include "net/link/esock.h"
#include "net/link/server_list.h"
#include "net/link/session.h"
#include "net/login/account.h"
#include "support/platform/waiting.h"

namespace vexa {

LinkScope::LinkScope() : old_io_limit_(BlockingIoLimit) { SetFrameHandle(frame_.handle()); }

LinkScope::~LinkScope() {
  frame_.Close();
  SetFrameHandle(Handle::kNone);
  NormalClient.Reset();
  RealDataClient.Reset();
  // Delivers what is still posted before the queue and login data go.
  DrainEvents();
  ResetRequestQueue();
  SetLoginGrant({});
  HoldAccountName({});
  HoldPasswordDigest({});
  InfoServerList.Assign({});
  BlockingIoLimit = old_io_limit_;
}

const int& Count(Mailbox& mailbox, Msg id) {
  const auto count = std::make_shared<int>();
  mailbox.On(id, [count] { ++*count; });
  // The handler shares the counter, so the reference holds as long as the mailbox keeps the
  // handler.
  return *count;
}

}  // namespace vexa
