// A date and time field by field, with the calendar steps and the night-session folds.
#pragma once

#include <compare>
#include <cstdint>
#include <iosfwd>

#include "core/time/packed_time.h"
#include "platform/os/clock.h"

namespace vexa {

// Stored as it is in the tick and trend files. All zero means "no date". Hours 24 to 47 are night
// hours, dated on the evening before; they compare as plain numbers.
struct DateTimeFields {
  constexpr DateTimeFields() = default;
  constexpr DateTimeFields(int year, int month, int day, int hour = 0, int minute = 0,
                           int second = 0)
      : second(second), minute(minute), hour(hour), day(day), month(month), year(year) {}

  [[nodiscard]] static constexpr DateTimeFields FromPacked(PackedDateTime time) {
    return {time.year(), time.month(), time.day(), time.hour(), time.minute()};
  }
  // In year 0.
  [[nodiscard]] static constexpr DateTimeFields FromTickTime(PackedTickTime time) {
    return {0, time.month(), time.day(), time.hour(), time.minute(), time.second()};
  }
  // From the decimal numbers YYYYMMDD and HHMMSS.
  [[nodiscard]] static DateTimeFields FromYmdHms(uint32_t date, uint32_t time = 0);
  [[nodiscard]] static DateTimeFields FromCalendarTime(const CalendarTime& time);

  constexpr PackedDateTime ToPacked() const { return {year, month, day, hour, minute}; }
  constexpr PackedTickTime ToTickTime() const { return {month, day, hour, minute, second}; }
  uint32_t ToYmd() const;
  uint32_t ToHms() const;
  constexpr int MinuteOfDay() const { return hour * kMinutesPerHour + minute; }

  void Clear() { *this = {}; }
  void ClearTime() { hour = minute = second = 0; }
  void SetDate(int new_year, int new_month, int new_day) { *this = {new_year, new_month, new_day}; }

  bool operator==(const DateTimeFields&) const = default;
  std::strong_ordering operator<=>(const DateTimeFields& other) const;
  bool IsLater(const DateTimeFields& other) const { return *this > other; }
  bool IsEarlier(const DateTimeFields& other) const { return *this < other; }
  bool IsLaterOrEqual(const DateTimeFields& other) const { return *this >= other; }
  bool SameDate(const DateTimeFields& other) const {
    return day == other.day && month == other.month && year == other.year;
  }

  bool IsLeapYear() const { return vexa::IsLeapYear(year); }
  Weekday DayOfWeek() const { return vexa::DayOfWeek(year, month, day); }
  bool IsWeekend() const { return DayOfWeek() == kSaturday || DayOfWeek() == kSunday; }
  // A night hour is not valid until it is normalised. The second is not looked at.
  bool IsValid() const;

  // The steps do nothing unless the month is 1 to 12 and the day 1 to 31.
  void NextDay();
  void PrevDay();
  // Lowers the day to the new month's last.
  void PrevMonth();
  // 23 becomes 24 of the same date, and 47 becomes 24 of the next.
  void NextHour();
  void PrevHour();
  void PrevMinute();

  int32_t second = 0;
  int32_t minute = 0;
  int32_t hour = 0;
  int32_t day = 0;
  int32_t month = 0;
  int32_t year = 0;
};
static_assert(sizeof(DateTimeFields) == 24);

// Minutes below count on past 1440. What follows `friday_night_minute` in Friday's session happens
// on Monday morning; it is 0 or less for a market that has no such break.
inline constexpr int kNoFridayNight = -1;

// Night hours to calendar time.
[[nodiscard]] DateTimeFields NormalizeNightTime(DateTimeFields time, int friday_night_minute);
// Calendar time before a night market's close to the night hours of its evening.
[[nodiscard]] DateTimeFields ToNightTime(DateTimeFields time, int friday_night_minute,
                                         bool night_market, int close_minute);

void PrintTo(const DateTimeFields& time, std::ostream* out);

}  // namespace vexa
