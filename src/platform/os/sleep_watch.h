// Notices that the machine has been asleep. Its steady clocks have stood still then, so nothing
// that goes by them knows how old a connection or a price is.
#pragma once

#include <chrono>

namespace vexa {

class SleepWatch {
 public:
  SleepWatch();

  // Since this watch began.
  bool HasSlept() const;
  // The same, and it begins anew.
  bool TakeSleep();

 private:
  std::chrono::milliseconds asleep_;
};

// For tests. Every watch in the process notices it.
void PretendSleep();

}  // namespace vexa
