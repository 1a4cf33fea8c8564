// Whether a contract's price in the store is the market's of this moment, for all that orders by
// it.
#pragma once

#include <optional>

#include "marketdata/market/stk_ptr.h"
#include "platform/os/sleep_watch.h"

namespace vexa {

class QuoteLink {
 public:
  // From the main frame. A session that never hears of the link takes every quote for live.
  void Set(bool up);
  // There is a new link, whose quotes are on their way.
  void Renew();

  bool up() const { return has_been_set_ && !IsDown(); }
  bool IsDown() const { return down_since_.has_value(); }
  // For longer than a reconnect takes, or since before the machine slept.
  bool IsLost() const;
  int break_count() const { return break_count_; }
  bool IsLive(STKPTR stock) const;

 private:
  bool has_been_set_ = false;
  std::optional<uint32_t> down_since_;
  int break_count_ = 0;
  // Since the link was last seen to be up. One that outlives a sleep is about to be made anew.
  SleepWatch sleep_;
};

}  // namespace vexa
