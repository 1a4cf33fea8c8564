/*
 * Converts dates and times between separate fields and decimal numbers, steps them, and moves them
 * between calendar time and night hours. A step that runs out carries into the next larger one:
 * PrevMinute into PrevHour, that into PrevDay, and that into PrevMonth. NormalizeNightTime and
 * ToNightTime need the same Friday limit to undo each other.
 */
#include "core/time/date_time_fields.h"

#include <fmt/printf.h>

#include <algorithm>
#include <ostream>
#include <tuple>

namespace vexa {
namespace {

constexpr int kLongestMonth = 31;
constexpr int kLastNightHour = 2 * kHoursPerDay - 1;
constexpr int kWeekendDays = 2;
constexpr uint32_t kTwoDigits = 100;

struct DecimalFields {
  int high, middle, low;
};

// 20240512 gives 2024, 5 and 12; the high part is not limited to two digits.
DecimalFields SplitDecimal(uint32_t number) {
  return {static_cast<int>(number / kTwoDigits / kTwoDigits),
          static_cast<int>(number / kTwoDigits % kTwoDigits),
          static_cast<int>(number % kTwoDigits)};
}

uint32_t JoinDecimal(uint32_t high, uint32_t middle, uint32_t low) {
  return (high * kTwoDigits + middle) * kTwoDigits + low;
}

// Day 31 passes in every month, which PrevDay relies on when it hands over to PrevMonth.
bool HasDate(const DateTimeFields& time) {
  return time.month >= 1 && time.month <= kMonthsPerYear && time.day >= 1 &&
         time.day <= kLongestMonth;
}

}  // namespace

DateTimeFields DateTimeFields::FromYmdHms(uint32_t date, uint32_t time) {
  const auto [year, month, day] = SplitDecimal(date);
  const auto [hour, minute, second] = SplitDecimal(time);
  return {year, month, day, hour, minute, second};
}

DateTimeFields DateTimeFields::FromCalendarTime(const CalendarTime& time) {
  return {time.year, time.month, time.day, time.hour, time.minute, time.second};
}

uint32_t DateTimeFields::ToYmd() const { return JoinDecimal(year, month, day); }

uint32_t DateTimeFields::ToHms() const { return JoinDecimal(hour, minute, second); }

// The fields are declared from the second up, so a defaulted ordering would let the second decide
// first.
std::strong_ordering DateTimeFields::operator<=>(const DateTimeFields& other) const {
  return std::tie(year, month, day, hour, minute, second) <=>
         std::tie(other.year, other.month, other.day, other.hour, other.minute, other.second);
}

bool DateTimeFields::IsValid() const {
  // DaysInMonth gives 0 for a bad month, so no day passes then.
  return day >= 1 && day <= DaysInMonth(year, month) && hour >= 0 && hour < kHoursPerDay &&
         minute >= 0 && minute < kMinutesPerHour;
}

void DateTimeFields::NextDay() {
  if (!HasDate(*this) || ++day <= DaysInMonth(year, month)) return;
  day = 1;
  if (++month <= kMonthsPerYear) return;
  month = 1;
  ++year;
}

void DateTimeFields::PrevDay() {
  if (!HasDate(*this) || --day > 0) return;
  // Day 0 would fail PrevMonth's check, so the day becomes 31 first and is then cut to the month's
  // last: 1 March 2024 becomes 29 February.
  day = kLongestMonth;
  PrevMonth();
}

void DateTimeFields::PrevMonth() {
  if (!HasDate(*this)) return;
  if (--month == 0) {
    month = kMonthsPerYear;
    --year;
  }
  day = std::min(day, DaysInMonth(year, month));
}

void DateTimeFields::NextHour() {
  if (!HasDate(*this) || hour++ != kLastNightHour) return;
  hour = kHoursPerDay;
  NextDay();
}

void DateTimeFields::PrevHour() {
  if (!HasDate(*this) || hour-- != 0) return;
  hour = kHoursPerDay - 1;
  PrevDay();
}

void DateTimeFields::PrevMinute() {
  if (!HasDate(*this) || hour < 0 || hour > kLastNightHour || minute-- != 0) return;
  minute = kMinutesPerHour - 1;
  PrevHour();
}

DateTimeFields NormalizeNightTime(DateTimeFields time, int friday_night_minute) {
  if (time.hour < kHoursPerDay) return time;
  // With a limit of 1560, Friday 26:30 is minute 1590 and moves three days to Monday 02:30, while
  // Friday 25:30 moves one day to Saturday 01:30.
  const bool after_weekend = friday_night_minute > 0 && time.DayOfWeek() == kFriday &&
                             time.MinuteOfDay() > friday_night_minute;
  for (int days = after_weekend ? 1 + kWeekendDays : 1; days > 0; --days) time.NextDay();
  time.hour -= kHoursPerDay;
  return time;
}

DateTimeFields ToNightTime(DateTimeFields time, int friday_night_minute, bool night_market,
                           int close_minute) {
  if (!night_market || time.hour >= kHoursPerDay) return time;
  const int night_minute = time.MinuteOfDay() + kMinutesPerDay;
  if (night_minute >= close_minute) return time;
  // The way back: with the same limit of 1560, Monday 02:30 counts as minute 1590 and becomes
  // Friday 26:30.
  const bool after_weekend =
      friday_night_minute > 0 && time.DayOfWeek() == kMonday && night_minute > friday_night_minute;
  for (int days = after_weekend ? 1 + kWeekendDays : 1; days > 0; --days) time.PrevDay();
  time.hour += kHoursPerDay;
  return time;
}

void PrintTo(const DateTimeFields& time, std::ostream* out) {
  *out << fmt::sprintf("%04d-%02d-%02d %02d:%02d:%02d", time.year, time.month, time.day, time.hour,
                       time.minute, time.second);
}

}  // namespace vexa
