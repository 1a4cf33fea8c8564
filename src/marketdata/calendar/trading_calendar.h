// The trading calendar: on which days a market trades, and under which date it books a night.
//
// The market loader fills it; after that it is only read.
#pragma once

#include <map>
#include <set>

#include "core/time/date_time_fields.h"
#include "platform/os/files/path.h"

namespace vexa {

class Profile;

// In days. Ends the search for a trading day where the calendar has none or the date is nonsense.
inline constexpr int kLongestClosure = 366;

// The days that a file lists for one market and year.
class CXDayInfo {
 public:
  void Load(const Profile& file, GbkView section);
  bool Contains(const DateTimeFields& date) const { return days_.contains({date.month, date.day}); }

 private:
  std::set<std::pair<int, int>> days_;  // Month and day.
};

class CWorkdayMgr {
 public:
  static CWorkdayMgr& GetInstance();

  // A missing file lists nothing.
  void Load(const Path& holidays = "..\\cfg\\holiday.ini",
            const Path& extra_workdays = "..\\cfg\\exwkday.ini",
            const Path& friday_nights = "..\\cfg\\FridayEx.ini");

  bool IsHoliday(uint8_t market_index, const DateTimeFields& date) const;
  bool IsExtraWorkday(uint8_t market_index, const DateTimeFields& date) const;
  bool IsTradingDay(uint8_t market_index, const DateTimeFields& date) const;

  // Where Friday's night session ends, in minutes counted on past 24:00. kNoFridayNight if the
  // market has none, and 0 if there is no such market.
  int GetFridayExMinute(uint8_t market_index) const;

  // Between the date of an evening and the date under which its session is booked; the time is
  // cleared. They step over a weekend but not over a holiday, and leave a day market's date alone.
  DateTimeFields NightToTradingDate(uint8_t market_index, DateTimeFields date) const;
  DateTimeFields TradingToNightDate(uint8_t market_index, DateTimeFields date) const;

 private:
  // Keyed by section name in upper case, like the Friday minutes.
  using DayTables = std::map<Gbk, CXDayInfo>;

  static DayTables LoadDayFile(const Path& path);
  static bool FindDay(uint8_t market_index, const DateTimeFields& date, const DayTables& tables);
  void LoadFridayEx(const Path& path);
  // How far `date` is from the other side of its night; `far_day` and `near_day` are the two from
  // which the way leads across the weekend.
  int DaysAcrossNight(uint8_t market_index, const DateTimeFields& date, Weekday far_day,
                      Weekday near_day) const;

  DayTables holidays_;
  DayTables extra_workdays_;
  std::map<Gbk, int> friday_minutes_;
};

}  // namespace vexa
