// How long a request that keeps being refused waits each time: 1, 2, 4 ... and at most 60 s.
#pragma once

#include <algorithm>

#include "platform/os/clock.h"

namespace vexa {

class RetryPause {
 public:
  void Begin() {
    ++refusals_;
    since_ = TickCount();
  }
  bool has_begun() const { return refusals_ > 0; }
  bool IsOver() const { return !has_begun() || TickCount() - since_ >= Length(); }

 private:
  uint32_t Length() const {
    constexpr int kMostDoublings = 6;
    constexpr uint32_t kLongest = 60'000;
    return std::min(1000u << std::min(refusals_ - 1, kMostDoublings), kLongest);
  }

  int refusals_ = 0;
  uint32_t since_ = 0;
};

}  // namespace vexa
