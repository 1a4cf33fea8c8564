/*
 * Answers whether a market trades on a date, and moves dates between an evening and the trading
 * day it is booked under. Load fills three tables from files: holidays, extra workdays and the end
 * of Friday's night session. Lookups go by the market's folder in upper case, the day tables
 * adding the year. Whether a market has an entry for Friday decides how its nights cross a
 * weekend.
 */
#include "marketdata/calendar/trading_calendar.h"

#include "core/text.h"
#include "marketdata/market/market_table.h"
#include "platform/os/files/profile_files.h"
#include "platform/os/format.h"

namespace vexa {

void CXDayInfo::Load(const Profile& file, GbkView section) {
  for (int month = 1; month <= kMonthsPerYear; ++month) {
    // The keys are the months as "01" to "12", each with a list of days. Days are added to those
    // already held, so two sections whose names differ only in case end up in one table.
    for (const Gbk& day : SplitQuoted(file.GetString(section, FormatGbk("%02d", month)))) {
      days_.emplace(month, day.view().ToInt());
    }
  }
}

CWorkdayMgr& CWorkdayMgr::GetInstance() {
  static CWorkdayMgr calendar;
  return calendar;
}

void CWorkdayMgr::Load(const Path& holidays, const Path& extra_workdays,
                       const Path& friday_nights) {
  holidays_ = LoadDayFile(holidays);
  extra_workdays_ = LoadDayFile(extra_workdays);
  LoadFridayEx(friday_nights);
}

CWorkdayMgr::DayTables CWorkdayMgr::LoadDayFile(const Path& path) {
  const auto file = LoadProfile(path);
  DayTables tables;
  for (GbkView section : file->Sections()) tables[ToUpper(section)].Load(*file, section);
  return tables;
}

void CWorkdayMgr::LoadFridayEx(const Path& path) {
  const auto file = LoadProfile(path);
  friday_minutes_.clear();
  for (GbkView section : file->Sections()) {
    const int hhmm = file->GetInt(section, "Value", -1);
    // A section counts only with a nonzero Flag and a Value that is not negative; otherwise the
    // market is treated as having no Friday night.
    if (file->GetInt(section, "Flag", 0) == 0 || hhmm < 0) continue;
    // A Value of 230 means 02:30, which is 150 minutes, and is stored as 1440 + 150 = 1590.
    friday_minutes_[ToUpper(section)] = kMinutesPerDay + HhmmToMinutes(static_cast<uint16_t>(hhmm));
  }
}

bool CWorkdayMgr::FindDay(uint8_t market_index, const DateTimeFields& date,
                          const DayTables& tables) {
  const TMarketData* market = FindMarketByIndex(market_index);
  if (!market) return false;
  // The section name joins folder and year, as in "SHFE-2024". A year that the file does not list
  // has no such days.
  const auto table = tables.find(FormatGbk("%s-%04d", ToUpper(market->folder()), date.year));
  return table != tables.end() && table->second.Contains(date);
}

bool CWorkdayMgr::IsHoliday(uint8_t market_index, const DateTimeFields& date) const {
  return FindDay(market_index, date, holidays_);
}

bool CWorkdayMgr::IsExtraWorkday(uint8_t market_index, const DateTimeFields& date) const {
  return FindDay(market_index, date, extra_workdays_);
}

bool CWorkdayMgr::IsTradingDay(uint8_t market_index, const DateTimeFields& date) const {
  // A holiday outranks an extra workday: a Saturday in both files is no trading day.
  if (IsHoliday(market_index, date)) return false;
  return !date.IsWeekend() || IsExtraWorkday(market_index, date);
}

int CWorkdayMgr::GetFridayExMinute(uint8_t market_index) const {
  const TMarketData* market = FindMarketByIndex(market_index);
  if (!market) return 0;
  const auto found = friday_minutes_.find(ToUpper(market->folder()));
  return found == friday_minutes_.end() ? kNoFridayNight : found->second;
}

// With a Friday night, Friday, Saturday and Sunday lead forward to Monday by 3, 2 and 1 days, and
// Monday, Sunday and Saturday lead back to Friday likewise. Without one, each date moves by a
// single day, weekends included. The index must be that of a loaded market, which both callers
// check first.
int CWorkdayMgr::DaysAcrossNight(uint8_t market_index, const DateTimeFields& date, Weekday far_day,
                                 Weekday near_day) const {
  if (!GetMarket(market_index)->HasNightSession()) return 0;
  if (GetFridayExMinute(market_index) == kNoFridayNight) return 1;
  if (date.DayOfWeek() == far_day) return 3;
  return date.DayOfWeek() == near_day ? 2 : 1;
}

DateTimeFields CWorkdayMgr::NightToTradingDate(uint8_t market_index, DateTimeFields date) const {
  // For an index past the loaded markets the date comes back untouched, with its time.
  if (market_index >= MarketCount()) return date;
  date.ClearTime();
  for (int days = DaysAcrossNight(market_index, date, kFriday, kSaturday); days > 0; --days) {
    date.NextDay();
  }
  return date;
}

DateTimeFields CWorkdayMgr::TradingToNightDate(uint8_t market_index, DateTimeFields date) const {
  if (market_index >= MarketCount()) return date;
  date.ClearTime();
  // The number of days is fixed by the starting date and not worked out again on the way: a Monday
  // goes back 3 days to Friday.
  for (int days = DaysAcrossNight(market_index, date, kMonday, kSunday); days > 0; --days) {
    date.PrevDay();
  }
  return date;
}

}  // namespace vexa
