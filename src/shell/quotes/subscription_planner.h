// Decides which instruments the real-time server streams: those that something needs live just now.
#pragma once

#include <set>

#include "marketdata/market/stk_ptr.h"

namespace vexa {

class TMFrame;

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
  explicit SubscriptionPlanner(TMFrame& frame);

  // Gathers the whole set anew. The server gets the differences, or without `incremental` all of
  // it.
  void RefreshSubscriptions(bool incremental);

 private:
  TMFrame& frame_;
};

}  // namespace vexa
