// Decides which instruments the real-time server streams: those that something needs live just now.
#pragma once

#include <set>

#include "marketdata/market/stk_ptr.h"
#include "platform/os/messages.h"

namespace vexa {

struct FrameHooks;
class FramePage;

// What a subscription source adds to.
class WantedStocks {
 public:
  explicit WantedStocks(std::set<STKMS>& keys) : keys_(keys) {}

  // What does not exist, or the login has not granted, is left out when the set is sent.
  void AddSubscription(STKPTR stock);

 private:
  std::set<STKMS>& keys_;
};

class SubscriptionPlanner {
 public:
  SubscriptionPlanner(FrameHooks& hooks, Mailbox& mailbox, FramePage& page);

  // Once all that is under way has been done, the whole set is gathered anew: once, however many
  // ask for it. The server gets the differences, or if any asked without `incremental` all of it.
  void RefreshSubscriptions(bool incremental);

 private:
  void SendSubscriptions();

  FrameHooks& hooks_;
  FramePage& page_;
  Handle handle_;
  bool due_ = false;
  bool incremental_ = true;
};

}  // namespace vexa
