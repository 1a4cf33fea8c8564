// The calendar rules that all date types share.
#pragma once

namespace vexa {

inline constexpr int kSecondsPerMinute = 60;
inline constexpr int kMinutesPerHour = 60;
inline constexpr int kHoursPerDay = 24;
inline constexpr int kMinutesPerDay = kHoursPerDay * kMinutesPerHour;
inline constexpr int kDaysPerWeek = 7;
inline constexpr int kMonthsPerYear = 12;

enum Weekday { kSunday, kMonday, kTuesday, kWednesday, kThursday, kFriday, kSaturday };

constexpr bool IsLeapYear(int year) {
  return year % 400 == 0 || (year % 4 == 0 && year % 100 != 0);
}

// 0 for a month that is not 1 to 12.
constexpr int DaysInMonth(int year, int month) {
  constexpr int kLengths[] = {31, 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31};
  if (month < 1 || month > kMonthsPerYear) return 0;
  return kLengths[month - 1] + (month == 2 && IsLeapYear(year) ? 1 : 0);
}

// Gauss's congruence, on years that begin in March. Wide, as the fields may come from a bad file.
constexpr Weekday DayOfWeek(long long year, long long month, long long day) {
  if (month < 3) {
    month += kMonthsPerYear;
    --year;
  }
  const long long century = year / 100;
  const long long rest = year % 100;
  const long long days =
      day + (13 * (month - 2) - 1) / 5 + rest + rest / 4 + century / 4 - 2 * century;
  return static_cast<Weekday>((days % kDaysPerWeek + kDaysPerWeek) % kDaysPerWeek);
}

}  // namespace vexa
