// Decides which instruments the real-time server streams: those that something needs live just now.
#pragma once

#include <set>

#include "marketdata/market/stk_ptr.h"

namespace vexa {

struct FrameHooks;
class FramePage;
class Mailbox;

// What a subscription source adds to.
class WantedStocks {
 public:
  explicit WantedStocks(std::set<STKMS>& keys) : keys_(keys) {}

  // Passes over what does not exist, and what the login has not granted.
  void AddSubscription(STKPTR stock);

 private:
  std::set<STKMS>& keys_;
};

class SubscriptionPlanner {
 public:
  SubscriptionPlanner(FrameHooks& hooks, Mailbox& mailbox, FramePage& page);

  // Gathers the whole set anew. The server gets the differences, or without `incremental` all of
  // it.
  void RefreshSubscriptions(bool incremental);

 private:
  FrameHooks& hooks_;
  FramePage& page_;
};

}  // namespace vexa
