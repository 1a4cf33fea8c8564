// How long a request that keeps being refused waits each time: 1, 2, 4 ... and at most 60 s. But
// one that the market has refused while it was at rest is tried again with the first trade.
#pragma once

#include <algorithm>

#include "platform/os/clock.h"

namespace vexa {

class RetryPause {
 public:
  // `traded` is the contract's volume of the day, if that counts.
  void Begin(double traded = 0) {
    is_market_at_rest_ = !has_begun_ || traded == traded_;
    traded_ = traded;
    has_begun_ = true;
    is_ended_ = false;
    ++refusals_;
    since_ = TickCount();
  }
  // The exchange has begun to take orders.
  void End() {
    is_ended_ = true;
    refusals_ = 0;
  }
  bool EndsWithTrade(double traded) const {
    return has_begun_ && is_market_at_rest_ && traded > traded_;
  }
  bool has_begun() const { return has_begun_; }
  bool IsOver() const { return !has_begun_ || is_ended_ || TickCount() - since_ >= Length(); }

 private:
  uint32_t Length() const {
    constexpr int kMostDoublings = 6;
    constexpr uint32_t kLongest = 60'000;
    return std::min(1000u << std::min(refusals_ - 1, kMostDoublings), kLongest);
  }

  bool has_begun_ = false;
  bool is_ended_ = false;
  bool is_market_at_rest_ = false;
  double traded_ = 0;
  int refusals_ = 0;
  uint32_t since_ = 0;
};

}  // namespace vexa
