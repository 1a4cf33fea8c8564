// The hand is faster than the eye: a press that comes right after a change was aimed at what the
// screen showed before it.
#pragma once

#include <optional>

#include "platform/os/clock.h"

namespace vexa {

class TimeToSee {
 public:
  void Begin() { since_ = TickCount(); }
  bool IsRunning() const {
    constexpr uint32_t kTimeToSee = 200;
    return since_ && TickCount() - *since_ < kTimeToSee;
  }

 private:
  std::optional<uint32_t> since_;
};

}  // namespace vexa
