// Every clock that the terminal reads. Tests set them through FakeClock.
#pragma once

#include <chrono>
#include <cstdint>

namespace vexa {

using UtcTime = std::chrono::sys_time<std::chrono::milliseconds>;

inline constexpr std::chrono::hours kChinaZone{8};

// A reading of a wall clock.
struct CalendarTime {
  int year = 1970;
  int month = 1;
  int day = 1;
  int hour = 0;
  int minute = 0;
  int second = 0;
  int millisecond = 0;

  bool operator==(const CalendarTime&) const = default;
};

// `zone` is the offset east of UTC.
CalendarTime ToCalendar(UtcTime time, std::chrono::minutes zone = {});
UtcTime FromCalendar(const CalendarTime& time, std::chrono::minutes zone = {});

UtcTime UtcNow();
// The wall clock in Beijing: "local time" to the markets, whatever the host's zone is.
CalendarTime ChinaNow();
std::chrono::minutes HostZone();

// Milliseconds since some moment, steadily rising. Wraps after 49 days: compare differences.
uint32_t TickCount();
int64_t MicrosecondCount();

// While one lives, all the clocks above stand still until it is moved, for every thread.
class FakeClock {
 public:
  explicit FakeClock(UtcTime now, uint32_t tick_count = 1'000'000);
  FakeClock(const FakeClock&) = delete;
  FakeClock& operator=(const FakeClock&) = delete;
  ~FakeClock();

  void Advance(std::chrono::microseconds time);
  // Leaves the steady clocks where they are.
  void SetNow(UtcTime now);
  // China's until set.
  void SetHostZone(std::chrono::minutes zone);
};

}  // namespace vexa
