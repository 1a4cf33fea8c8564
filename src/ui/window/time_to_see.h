// The hand is faster than the eye: a press that comes right after a change was aimed at what the
// screen showed before it.
#pragma once

#include <chrono>
#include <optional>

#include "platform/os/clock.h"

namespace vexa {

class TimeToSee {
 public:
  // To notice a change that nobody expects, and to hold the finger back.
  static constexpr std::chrono::milliseconds kLength{300};

  void Begin() { since_ = TickCount(); }
  bool IsRunning(std::chrono::milliseconds length = kLength) const {
    return since_ && TickCount() - *since_ < length.count();
  }

 private:
  std::optional<uint32_t> since_;
};

}  // namespace vexa
