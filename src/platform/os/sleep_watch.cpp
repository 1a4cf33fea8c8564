#include "platform/os/sleep_watch.h"

#include <atomic>
#include <ctime>

namespace vexa {
namespace {

using namespace std::chrono;

// Less may have passed between the readings of the two clocks, and does no harm.
constexpr seconds kShortestSleep{3};

std::atomic<int> pretended_sleeps = 0;

nanoseconds ReadClock(clockid_t clock) {
  timespec time{};
  clock_gettime(clock, &time);
  return seconds(time.tv_sec) + nanoseconds(time.tv_nsec);
}

// Since the machine was started.
milliseconds TimeAsleep() {
  const nanoseconds awake = ReadClock(CLOCK_MONOTONIC);
  const nanoseconds asleep = ReadClock(CLOCK_BOOTTIME) - awake;
  return floor<milliseconds>(asleep) + 2 * kShortestSleep * pretended_sleeps.load();
}

}  // namespace

SleepWatch::SleepWatch() : asleep_(TimeAsleep()) {}

bool SleepWatch::HasSlept() const { return TimeAsleep() - asleep_ >= kShortestSleep; }

bool SleepWatch::TakeSleep() {
  const bool has_slept = HasSlept();
  *this = {};
  return has_slept;
}

void PretendSleep() { ++pretended_sleeps; }

}  // namespace vexa
