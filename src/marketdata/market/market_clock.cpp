// A market's clock, and its view of the trading calendar.
#include <algorithm>

#include "core/process_values.h"
#include "marketdata/calendar/display_zone.h"
#include "marketdata/calendar/trading_calendar.h"
#include "marketdata/market/trading_day.h"
#include "platform/os/clock.h"

namespace vexa {
namespace {

constexpr uint32_t kTicksPerSecond = 1000;

void SetMinute(DateTimeFields& time, int minute) {
  time.hour = minute / kMinutesPerHour;
  time.minute = minute % kMinutesPerHour;
}

// A night market's clock stays on the evening's date until the next open.
DateTimeFields CountOnFromEvening(const TMarketData& market, DateTimeFields time) {
  const int minute = time.MinuteOfDay();
  const int night_minute = minute + kMinutesPerDay;
  // With an open at 21:00 (1260) and a close at 39:15 (2355), 01:30 becomes 25:30 of the day
  // before, and 16:00 becomes 40:00, past the close. From 21:00 on, the time is within hours and
  // stays as it is.
  if (!market.IsInMarketHours(minute) &&
      (market.IsInMarketHours(night_minute) || night_minute >= market.info().close)) {
    time.hour += kHoursPerDay;
    time.PrevDay();
  }
  return time;
}

// Over the weekend the clock stands at the end of Friday's night session; Monday's day session
// then goes on under Friday's date.
DateTimeFields FoldWeekendIntoFriday(const TMarketData& market, DateTimeFields time) {
  const int friday_end = GetFridayExMinute(market);
  if (friday_end < 0) return time;
  // Must come before the loop, since IsWeekendNight goes by the weekday. If Friday's night ends at
  // 26:30 (1590), Saturday 10:00 arrives as Friday 34:00 and is set back to 26:30. Monday 10:00
  // arrives as Sunday 34:00, is past the window, and keeps its hour as Friday 34:00.
  if (market.IsWeekendNight(time)) SetMinute(time, friday_end);
  while (time.IsWeekend()) time.PrevDay();
  return time;
}

// The earliest session that opens after midnight, or the close if there is none. Opens of 1260,
// 1980 and 2250 give 1980, which is 09:00 of the next morning.
int MorningOpenOf(const TMarketData& market) {
  int earliest = market.info().close;
  for (const StockTypeInfo& type : market.types()) {
    for (const int open : type.opens) {
      if (open >= kMinutesPerDay) earliest = std::min(earliest, open);
    }
  }
  return earliest;
}

// The exchanges hold no night session on a holiday's evening: the day that it names opens the next
// morning.
bool IsBeforeOpen(const TMarketData& market, const DateTimeFields& time) {
  const int minute = time.MinuteOfDay();
  if (minute < market.info().open) return true;
  // With a morning open of 1980, 22:00 (1320) on a holiday's evening still counts as before the
  // open, although the night session's usual hour has passed.
  return market.HasNightSession() && minute < MorningOpenOf(market) &&
         GetFridayExMinute(market) >= 0 &&
         CWorkdayMgr::GetInstance().IsHoliday(market.index(), time);
}

// The last trading day up to that trading date, as the market's clock names it.
DateTimeFields TradingDayUpTo(const TMarketData& market, DateTimeFields date) {
  // Gives up after kLongestClosure steps and then returns a date that was not found to be a
  // trading day. ComputeTradingDay checks the date again for that reason.
  for (int days_back = 0; days_back < kLongestClosure; ++days_back) {
    if (market.IsTradingDay(date)) break;
    date.PrevDay();
  }
  return market.FromTradingDate(date);
}

int SecondOfDay(const DateTimeFields& time) {
  return time.MinuteOfDay() * kSecondsPerMinute + time.second;
}

// Carries once at most, so `seconds` must be below 60. 10:59:50 and 20 seconds make 11:00:10.
DateTimeFields AddSeconds(DateTimeFields time, int seconds) {
  time.second += seconds;
  if (time.second < kSecondsPerMinute) return time;
  time.second -= kSecondsPerMinute;
  if (++time.minute < kMinutesPerHour) return time;
  time.minute -= kMinutesPerHour;
  time.NextHour();
  return time;
}

}  // namespace

void TMarketData::InitClock() {
  const DateTimeFields now =
      CReferMgr::GetInstance().UtcToExchangeFields(index_, DateTimeFields::FromPacked(SystemNow()));
  // The order matters: Monday morning must first become Sunday's late hours before the weekend can
  // be folded into Friday.
  SetClock(HasNightSession() ? FoldWeekendIntoFriday(*this, CountOnFromEvening(*this, now)) : now);
}

void TMarketData::SetServerTime(const DateTimeFields& time) {
  server_time_ = time;
  // Taken together with the server's time, as AdvanceClock measures from this moment.
  server_tick_count_ = TickCount();
  SetClock(time);
}

void TMarketData::AdvanceClock(uint32_t hhmmss) {
  if (!IsRunning()) return;
  const auto seconds_since = [this] {
    return static_cast<int>((TickCount() - server_tick_count_) / kTicksPerSecond);
  };
  // The server sends its time every minute, so whole minutes are left to it.
  const DateTimeFields time = hhmmss != 0
                                  ? DateTimeFields::FromYmdHms(server_time_.ToYmd(), hhmmss)
                                  : AddSeconds(server_time_, seconds_since() % kSecondsPerMinute);
  // 75 seconds after the server's time only 15 are added. That is behind what the clock has
  // already reached, so it waits for the server's next minute.
  if (!clock_.IsEarlier(time)) return;
  // One that last traded yesterday would carry the whole market along.
  const int limit = SecondOfDay(server_time_) + seconds_since() + kSecondsPerMinute;
  // If the server said 10:00:00 half a minute ago, the limit is 10:01:30, and a quote stamped
  // 10:02:00 leaves the clock alone.
  if (SecondOfDay(time) <= limit) SetClock(time);
}

void TMarketData::SetClock(const DateTimeFields& time) {
  clock_ = time;
  // Set before the types are updated, since their elapsed minutes are worked out from it.
  clock_minute_ = time.MinuteOfDay();
  UpdateElapsedMinutes();
}

void TMarketData::UpdateElapsedMinutes() {
  for (StockTypeInfo& type : info_.UsedTypes()) {
    type.elapsed_minutes = type.MinuteToIndex(clock_minute_);
  }
}

DateTimeFields TradingDayAt(const TMarketData& market, const DateTimeFields& time) {
  DateTimeFields day = time;
  if (IsBeforeOpen(market, time)) day.PrevDay();
  // The calendar is asked in trading dates, so the day is converted first, and TradingDayUpTo
  // converts the result back. Friday 22:00 is looked up as Monday and comes back as Friday.
  return TradingDayUpTo(market, market.ToTradingDate(day));
}

DateTimeFields LastTradingDay(const TMarketData& market) {
  DateTimeFields date = market.GetTradingDayDate();
  // Steps back in trading dates, not in the clock's: from Friday's evening, booked as Monday, it
  // passes over the weekend to the trading date Friday.
  date.PrevDay();
  return TradingDayUpTo(market, date);
}

DateTimeFields LastEndedDay(const TMarketData& market) {
  const bool ended = AwaitsNextDay(market) || market.clock_minute() >= market.info().close;
  return ended ? market.trading_day() : LastTradingDay(market);
}

DateTimeFields DayOfQuotes(const TMarketData& market) {
  // A market that runs while it awaits its next day already has that day's quotes, and the clock's
  // date names it.
  if (!AwaitsNextDay(market) || !market.IsRunning()) return market.trading_day();
  DateTimeFields next_day = market.clock();
  next_day.ClearTime();
  return next_day;
}

int MinutesOfQuotes(const TMarketData& market, const StockTypeInfo& type) {
  const bool is_over = AwaitsNextDay(market) && !market.IsRunning();
  // elapsed_minutes is an index that starts at 0, so the minute under way adds one.
  return is_over ? type.total_minutes : type.elapsed_minutes + 1;
}

bool AreOfOneSession(const StockTypeInfo& type, PackedTickTime a, PackedTickTime b) {
  return a.month() == b.month() && a.day() == b.day() &&
         type.SessionAt(a.MinuteOfDay()) == type.SessionAt(b.MinuteOfDay());
}

bool HasEndedFor(const TMarketData& market, size_t type, int32_t trading_date) {
  const auto date = static_cast<int32_t>(market.GetTradingDate().ToYmd());
  // The index is one past the type's last minute, and the comparison below is strict, so a type
  // has not yet ended at that very minute.
  const int last_minute = market.IndexToMinute(market.TotalTypeMinutes(type), type);
  return date > trading_date || (date == trading_date && market.clock_minute() > last_minute);
}

bool TMarketData::ComputeTradingDay() {
  // Needs the clock to be set. The day is stored even when the result is false.
  trading_day_ = TradingDayAt(*this, clock_);
  return IsTradingDay(GetTradingDayDate());
}

bool TMarketData::IsOpenNow() const {
  return IsInMarketHours(clock_minute_) && !AwaitsNextDay(*this);
}

bool TMarketData::IsAnyTypeTrading() const {
  const auto is_trading = [this](const auto& type) { return type.IsTradingAt(clock_minute_); };
  return std::ranges::any_of(types(), is_trading) && !AwaitsNextDay(*this);
}

bool TMarketData::IsWeekendNight(const DateTimeFields& time) const {
  const int friday_end = HasNightSession() ? GetFridayExMinute(*this) : -1;
  if (friday_end < 0) return false;
  // Expects hours counted on past 24. With an end at 26:30 (1590), Friday 25:00 is still in
  // session, and Sunday 34:00, which is Monday 10:00, is outside the window.
  switch (time.DayOfWeek()) {
    case kFriday:
      return time.MinuteOfDay() >= friday_end;
    case kSaturday:
      return true;
    case kSunday:
      return time.MinuteOfDay() < friday_end;
    default:
      return false;
  }
}

bool TMarketData::IsTradingDay(const DateTimeFields& trading_date) const {
  return CWorkdayMgr::GetInstance().IsTradingDay(index_, trading_date);
}

DateTimeFields TMarketData::ToTradingDate(const DateTimeFields& time) const {
  return CWorkdayMgr::GetInstance().NightToTradingDate(index_, time);
}

DateTimeFields TMarketData::FromTradingDate(const DateTimeFields& trading_date) const {
  return CWorkdayMgr::GetInstance().TradingToNightDate(index_, trading_date);
}

int GetFridayExMinute(const TMarketData& market) {
  return CWorkdayMgr::GetInstance().GetFridayExMinute(market.index());
}

}  // namespace vexa
