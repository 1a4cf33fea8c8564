#include "platform/os/clock.h"

#include <atomic>
#include <ctime>

namespace vexa {
namespace {

using namespace std::chrono;

struct {
  std::atomic<bool> active;
  std::atomic<microseconds> steady;
  std::atomic<microseconds> wall;
  std::atomic<minutes> zone;
} fake;

}  // namespace

CalendarTime ToCalendar(UtcTime time, minutes zone) {
  const UtcTime shifted = time + zone;
  const sys_days midnight = floor<days>(shifted);
  const year_month_day date(midnight);
  const hh_mm_ss clock(shifted - midnight);
  return {.year = static_cast<int>(date.year()),
          .month = static_cast<int>(static_cast<unsigned>(date.month())),
          .day = static_cast<int>(static_cast<unsigned>(date.day())),
          .hour = static_cast<int>(clock.hours().count()),
          .minute = static_cast<int>(clock.minutes().count()),
          .second = static_cast<int>(clock.seconds().count()),
          .millisecond = static_cast<int>(clock.subseconds().count())};
}

UtcTime FromCalendar(const CalendarTime& time, minutes zone) {
  const sys_days first_of_month = year(time.year) / time.month / 1;
  return first_of_month + days(time.day - 1) + hours(time.hour) + minutes(time.minute) +
         seconds(time.second) + milliseconds(time.millisecond) - zone;
}

UtcTime UtcNow() {
  if (fake.active) return UtcTime(floor<milliseconds>(fake.wall.load()));
  return floor<milliseconds>(system_clock::now());
}

CalendarTime ChinaNow() { return ToCalendar(UtcNow(), kChinaZone); }

minutes HostZone() {
  if (fake.active) return fake.zone;
  const time_t now = std::time(nullptr);
  tm local{};
  localtime_r(&now, &local);
  return floor<minutes>(seconds(local.tm_gmtoff));
}

uint32_t TickCount() {
  return static_cast<uint32_t>(floor<milliseconds>(microseconds(MicrosecondCount())).count());
}

int64_t MicrosecondCount() {
  if (fake.active) return fake.steady.load().count();
  return floor<microseconds>(steady_clock::now().time_since_epoch()).count();
}

FakeClock::FakeClock(UtcTime now, uint32_t tick_count) {
  fake.steady = milliseconds(tick_count);
  SetNow(now);
  SetHostZone(kChinaZone);
  fake.active = true;
}

FakeClock::~FakeClock() { fake.active = false; }

void FakeClock::Advance(microseconds time) {
  fake.steady = fake.steady.load() + time;
  fake.wall = fake.wall.load() + time;
}

void FakeClock::SetNow(UtcTime now) { fake.wall = now.time_since_epoch(); }

void FakeClock::SetHostZone(minutes zone) { fake.zone = zone; }

}  // namespace vexa
