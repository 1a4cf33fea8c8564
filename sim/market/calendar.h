// A market's days and hours, and how its clock reads at a given moment.
#pragma once

#include <chrono>
#include <set>

#include "sim/market/exchanges.h"

namespace vexa {

using SimTime = std::chrono::sys_seconds;
using SimDate = std::chrono::sys_days;

// Before a future's first session of a trading day.
inline constexpr std::chrono::minutes kOpeningAuction{5};

SimTime BeijingTime(SimDate date, std::chrono::seconds time_of_day);
SimDate BeijingDate(SimTime time);
std::chrono::minutes MinutesOf(uint16_t hhmm);
uint32_t Yyyymmdd(SimDate date);

// A market's clock. Where the day begins in the evening, the hours count on from 24 and the date
// stays the evening's: Monday morning at nine is Friday, 33:00.
struct SimClock {
  uint32_t Hhmmss() const;
  bool operator==(const SimClock&) const = default;

  SimDate date;
  std::chrono::seconds time{};
};

// A market's trading days are named by the date on which they begin.
class SimCalendar {
 public:
  // Reads the holidays that the terminal in the working folder reads, so that both agree.
  explicit SimCalendar(const SimExchange& exchange);

  SimClock ClockAt(SimTime time) const;
  // The moment at which the clock reads so.
  SimTime TimeOf(SimClock clock) const;

  // The date under which the day that begins on `day` is settled.
  SimDate TradingDate(SimDate day) const;
  bool OpensOn(SimDate day) const;
  SimDate DayBefore(SimDate day) const;
  SimDate DayAfter(SimDate day) const;
  // When the clock of that day opens it. A holiday's evening has no night session: the day that it
  // names begins the next morning.
  std::chrono::minutes OpeningOf(SimDate day) const;
  // The last trading day that has begun by then.
  SimDate LatestDay(SimClock clock) const;
  // Between a trading day's open and its close, breaks included.
  bool IsRunning(SimClock clock) const;
  // The servers still call it running for some minutes after its close.
  bool IsServedAsRunning(SimClock clock) const;

 private:
  bool HasOpened(SimClock clock) const;
  bool BeginsInTheEvening() const;
  bool RestsOverTheWeekend() const { return exchange_.weekend_rest != 0; }
  SimClock AcrossTheWeekend(SimClock clock) const;

  const SimExchange& exchange_;
  std::set<SimDate> holidays_;
};

bool IsInSession(const SimGroup& group, std::chrono::seconds time);
std::chrono::minutes TradingMinutes(const SimGroup& group);

}  // namespace vexa
