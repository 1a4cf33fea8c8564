// The packed dates and times of files and frames. Zero stands for "no date" in all of them.
//
// Night hours count on from 24: 25:30 on 12 May is 01:30 on 13 May.
#pragma once

#include <compare>
#include <cstdint>
#include <iosfwd>

#include "core/time/bit_field.h"
#include "core/time/gregorian.h"

namespace vexa {

// The time of a bar or a message. It has no second, and holds night hours only up to 31.
class PackedDateTime {
 public:
  constexpr PackedDateTime() = default;
  constexpr explicit PackedDateTime(uint32_t value) : value_(value) {}
  // Each field is cut to its width.
  constexpr PackedDateTime(int year, int month, int day, int hour = 0, int minute = 0)
      : value_(kYear.Put(year) | kMonth.Put(month) | kDay.Put(day) | kHour.Put(hour) |
               kMinute.Put(minute)) {}

  constexpr uint32_t value() const { return value_; }
  constexpr bool empty() const { return value_ == 0; }
  constexpr int year() const { return kYear.Get(value_); }
  constexpr int month() const { return kMonth.Get(value_); }
  constexpr int day() const { return kDay.Get(value_); }
  constexpr int hour() const { return kHour.Get(value_); }
  constexpr int minute() const { return kMinute.Get(value_); }

  constexpr int MinuteOfDay() const { return hour() * kMinutesPerHour + minute(); }
  constexpr PackedDateTime WithTime(int hour, int minute) const {
    return {year(), month(), day(), hour, minute};
  }
  // The same day at 00:00.
  constexpr PackedDateTime Date() const { return WithTime(0, 0); }

  constexpr auto operator<=>(const PackedDateTime&) const = default;

 private:
  static constexpr BitField kMinute{0, 6}, kHour{6, 5}, kDay{11, 5}, kMonth{16, 4}, kYear{20, 12};

  uint32_t value_ = 0;
};

// The time of a tick or a quote. It has no year, and holds all the night hours.
class PackedTickTime {
 public:
  constexpr PackedTickTime() = default;
  constexpr explicit PackedTickTime(uint32_t value) : value_(value) {}
  // Each field is cut to its width.
  constexpr PackedTickTime(int month, int day, int hour, int minute, int second)
      : value_(kMonth.Put(month) | kDay.Put(day) | kHour.Put(hour) | kMinute.Put(minute) |
               kSecond.Put(second)) {}

  constexpr uint32_t value() const { return value_; }
  constexpr bool empty() const { return value_ == 0; }
  constexpr int month() const { return kMonth.Get(value_); }
  constexpr int day() const { return kDay.Get(value_); }
  constexpr int hour() const { return kHour.Get(value_); }
  constexpr int minute() const { return kMinute.Get(value_); }
  constexpr int second() const { return kSecond.Get(value_); }

  constexpr int MinuteOfDay() const { return hour() * kMinutesPerHour + minute(); }

  constexpr auto operator<=>(const PackedTickTime&) const = default;

 private:
  static constexpr BitField kSecond{0, 6}, kMinute{6, 6}, kHour{12, 6}, kDay{18, 5}, kMonth{23, 4};

  uint32_t value_ = 0;
};

#pragma pack(push, 1)
// The time in a request to the information server.
struct PackedMsDateTime {
  static constexpr PackedMsDateTime FromInt(PackedDateTime time) { return {0, 0, time}; }
  constexpr void SetDateTime(PackedDateTime time) { *this = FromInt(time); }
  constexpr void InitZero() { *this = {}; }

  bool operator==(const PackedMsDateTime&) const = default;

  uint16_t millisecond : 10 = 0;
  uint16_t second : 6 = 0;
  PackedDateTime date_time;
};
#pragma pack(pop)

static_assert(sizeof(PackedDateTime) == 4 && sizeof(PackedTickTime) == 4);
static_assert(sizeof(PackedMsDateTime) == 6);

// In year 0. Hours from 25 on lose 24; hour 24 stays.
PackedDateTime TickTimeToPackedDateTime(PackedTickTime time);

// -1, 0 or 1, by the dates alone.
int ComparePackedDate(PackedDateTime a, PackedDateTime b);

Weekday PackedDayOfWeek(PackedDateTime time);
// These two keep the hour and the minute. A week ends on Saturday.
[[nodiscard]] PackedDateTime PackedDateNextDay(PackedDateTime time);
[[nodiscard]] PackedDateTime PackedWeekEnd(PackedDateTime time);

bool SamePackedWeek(PackedDateTime a, PackedDateTime b);
bool SamePackedMonth(PackedDateTime a, PackedDateTime b);
bool SamePackedQuarter(PackedDateTime a, PackedDateTime b);

void PrintTo(PackedDateTime time, std::ostream* out);
void PrintTo(PackedTickTime time, std::ostream* out);

}  // namespace vexa
