/*
 * Translates between UTC moments and one market's clock, and works out from that clock which
 * trading days exist and when they run. ClockAt shifts to local time, counts the hours before an
 * evening opening as part of the previous date and holds the clock still over the weekend; TimeOf
 * goes the other way. DayBefore and DayAfter step until OpensOn agrees.
 */
#include "sim/market/calendar.h"

#include <algorithm>

#include "core/time/date_time_fields.h"
#include "platform/os/clock.h"
#include "platform/os/files/profile_files.h"

namespace vexa {
namespace {

using namespace std::chrono;

constexpr days kDay{1};
constexpr days kWeekend{2};
constexpr minutes kMorningAfter = 33h;
constexpr minutes kClosingWork{5};

// A section is named by folder and year, its keys are months and its values lists of days: under
// SHFE-2026, the entry 5=1,4 gives 1 May and 4 May.
std::set<SimDate> ReadHolidays(const Gbk& folder) {
  std::set<SimDate> holidays;
  const auto file = LoadProfile("..\\cfg\\holiday.ini");
  const Gbk prefix = folder + "-";
  for (const GbkView section : file->Sections()) {
    if (!section.StartsWith(prefix)) continue;
    const year listed_year{section.Mid(prefix.size()).ToInt()};
    for (const auto& [month, list] : file->Entries(section)) {
      for (const GbkView day : list.Split(',')) {
        holidays.insert(listed_year / month.ToInt() / day.ToInt());
      }
    }
  }
  return holidays;
}

// The opening minute counts, the closing one does not.
bool Covers(SimHours hours, seconds time) {
  return MinutesOf(hours.open) <= time && time < MinutesOf(hours.close);
}

}  // namespace

SimTime BeijingTime(SimDate date, seconds time_of_day) { return date + time_of_day - kChinaZone; }

SimDate BeijingDate(SimTime time) { return floor<days>(time + kChinaZone); }

minutes MinutesOf(uint16_t hhmm) { return minutes(HhmmToMinutes(hhmm)); }

uint32_t Yyyymmdd(SimDate date) {
  return DateTimeFields::FromCalendarTime(ToCalendar(date)).ToYmd();
}

uint32_t SimClock::Hhmmss() const {
  const hh_mm_ss fields(time);
  return DateTimeFields(0, 0, 0, fields.hours().count(), fields.minutes().count(),
                        fields.seconds().count())
      .ToHms();
}

SimCalendar::SimCalendar(const SimExchange& exchange)
    : exchange_(exchange), holidays_(ReadHolidays(exchange.folder)) {}

SimClock SimCalendar::ClockAt(SimTime time) const {
  const SimTime local = time + hours(exchange_.zone);
  SimClock clock{floor<days>(local), local - floor<days>(local)};
  // With an opening at 21:00, Tuesday 01:00 reads as Monday, 25:00.
  if (BeginsInTheEvening() && clock.time < MinutesOf(exchange_.day.open)) {
    clock = {clock.date - kDay, clock.time + kDay};
  }
  return RestsOverTheWeekend() ? AcrossTheWeekend(clock) : clock;
}

// With a rest at 26:30, Saturday 10:00 arrives as Friday, 34:00 and is held at 26:30. Monday 09:00
// arrives as Sunday, 33:00 and becomes Friday, 33:00.
SimClock SimCalendar::AcrossTheWeekend(SimClock clock) const {
  const seconds rest = MinutesOf(exchange_.weekend_rest);
  const weekday day(clock.date);
  if (day == Friday) return {clock.date, std::min(clock.time, rest)};
  if (day == Saturday) return {clock.date - kDay, rest};
  if (day == Sunday) return {clock.date - kWeekend, std::max(clock.time, rest)};
  return clock;
}

SimTime SimCalendar::TimeOf(SimClock clock) const {
  // Friday, 33:00 is past the rest, so two days are added and it lands on Monday 09:00. The rest
  // itself is not past it and gives the moment at which the rest begins.
  const bool after_weekend = RestsOverTheWeekend() && weekday(clock.date) == Friday &&
                             clock.time > MinutesOf(exchange_.weekend_rest);
  return clock.date + clock.time + (after_weekend ? kWeekend : days{}) - hours(exchange_.zone);
}

SimDate SimCalendar::TradingDate(SimDate day) const {
  if (!BeginsInTheEvening()) return day;
  return day + kDay + (RestsOverTheWeekend() && weekday(day) == Friday ? kWeekend : days{});
}

bool SimCalendar::OpensOn(SimDate day) const {
  const auto is_weekend = [](weekday day) { return day == Saturday || day == Sunday; };
  // Sunday evening would otherwise count as a second beginning of Monday's trading day. Where the
  // clock does not rest, as at COMEX, Sunday evening does open Monday, and Friday evening is
  // refused below because it settles on a Saturday.
  if (RestsOverTheWeekend() && is_weekend(day)) return false;
  const SimDate date = TradingDate(day);
  return !is_weekend(date) && !holidays_.contains(date);
}

SimDate SimCalendar::DayBefore(SimDate day) const {
  // Steps at least once, so `day` itself is not the answer.
  do day -= kDay;
  while (!OpensOn(day));
  return day;
}

SimDate SimCalendar::DayAfter(SimDate day) const {
  do day += kDay;
  while (!OpensOn(day));
  return day;
}

minutes SimCalendar::OpeningOf(SimDate day) const {
  // A Thursday holiday before an open Friday begins that day at 33:00, not at 21:00.
  const bool lacks_night = RestsOverTheWeekend() && holidays_.contains(day);
  return lacks_night ? kMorningAfter : MinutesOf(exchange_.day.open);
}

SimDate SimCalendar::LatestDay(SimClock clock) const {
  return HasOpened(clock) ? clock.date : DayBefore(clock.date);
}

bool SimCalendar::IsRunning(SimClock clock) const {
  return HasOpened(clock) && clock.time < MinutesOf(exchange_.day.close);
}

bool SimCalendar::IsServedAsRunning(SimClock clock) const {
  return HasOpened(clock) && clock.time < MinutesOf(exchange_.day.close) + kClosingWork;
}

bool SimCalendar::HasOpened(SimClock clock) const {
  return OpensOn(clock.date) && clock.time >= OpeningOf(clock.date);
}

// A close of 3900 falls on the next date, one of 1500 on the same.
bool SimCalendar::BeginsInTheEvening() const { return MinutesOf(exchange_.day.close) >= kDay; }

bool IsInSession(const SimGroup& group, seconds time) {
  return std::ranges::any_of(group.sessions, [=](SimHours hours) { return Covers(hours, time); });
}

// Breaks are left out: 930 to 1130 and 1300 to 1500 make 240 minutes.
minutes TradingMinutes(const SimGroup& group) {
  minutes total{};
  for (const SimHours hours : group.sessions) {
    total += MinutesOf(hours.close) - MinutesOf(hours.open);
  }
  return total;
}

}  // namespace vexa
