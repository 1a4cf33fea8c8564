/*
 * Converts between the points of a chart and minutes of the exchange's clock, leaving out the
 * pauses between sessions. Minutes count from a midnight, which in a market with a night session
 * is that of the eve. The origin relates that midnight to UTC, which lets JoinedWith and PointOf
 * bring axes of different time zones together. The conversions rely on sessions that are in order,
 * not empty and free of overlap, as SoundSessions and MergedSessions leave them.
 */
#include "trend/model/trend_axis.h"

#include <algorithm>

#include <QDate>

#include "calc/data_center.h"
#include "calc/sessions/former_hours_center.h"
#include "marketdata/calendar/display_zone.h"
#include "marketdata/calendar/trading_calendar.h"
#include "marketdata/market/lookups.h"
#include "marketdata/market/market_data.h"
#include "marketdata/market/market_table.h"

namespace vexa {
namespace {

constexpr int kNoonHour = 12;

// A date that is far off, or none, counts as a week away.
int DaysApart(const DateTimeFields& from, const DateTimeFields& to) {
  const qint64 days =
      QDate(from.year, from.month, from.day).daysTo(QDate(to.year, to.month, to.day));
  return static_cast<int>(std::clamp<qint64>(days, -kDaysPerWeek, kDaysPerWeek));
}

int MinutesEastOfGreenwich(uint8_t market, const DateTimeFields& date) {
  // Noon keeps clear of the night hours in which clocks are usually changed.
  const DateTimeFields noon(date.year, date.month, date.day, kNoonHour);
  const auto utc =
      DateTimeFields::FromPacked(CReferMgr::GetInstance().ExchangeToUtc(market, noon.ToPacked()));
  // The day term matters where noon falls on another date in UTC. At 13 hours east it is 23:00 the
  // day before, so 1440 + 720 - 1380 = 780.
  return DaysApart(utc, noon) * kMinutesPerDay + noon.MinuteOfDay() - utc.MinuteOfDay();
}

// Former hours without a night count from the trading date's midnight, not from that of its eve.
std::vector<TrendSession> SoundSessions(const TMarketData& market, const StockTypeInfo& hours) {
  // With a market open from 1260 to 2340, hours that begin at 540 are before its open, and 540 +
  // 1440 = 1980 is before its close, so they are moved by a day. Hours that begin at 1260 stay.
  const bool lacks_eve = market.HasNightSession() && hours.opens[0] < market.info().open &&
                         hours.opens[0] + kMinutesPerDay < market.info().close;
  const int shift = lacks_eve ? kMinutesPerDay : 0;
  const int latest = hours.opens[0] + shift + kMinutesPerDay;
  std::vector<TrendSession> sessions;
  for (int i = 0; i < std::min<int>(hours.session_count, kMaxSessions); ++i) {
    // Each session is cut to begin no earlier than the last one ended, and to end within a day of
    // the first open. What is empty after that is dropped.
    const int earliest = sessions.empty() ? hours.opens[0] + shift : sessions.back().close;
    const TrendSession session{std::max(hours.opens[i] + shift, earliest),
                               std::min(hours.closes[i] + shift, latest)};
    if (session.open < session.close) sessions.push_back(session);
  }
  return sessions;
}

std::vector<TrendSession> MergedSessions(std::vector<TrendSession> sessions) {
  std::ranges::sort(sessions, {}, &TrendSession::open);
  std::vector<TrendSession> merged;
  for (const TrendSession& session : sessions) {
    // Sessions that touch are joined as well: 540 to 690 and 690 to 720 become 540 to 720. Sorting
    // first makes a look at the last merged one enough.
    if (merged.empty() || session.open > merged.back().close) merged.push_back(session);
    merged.back().close = std::max(merged.back().close, session.close);
  }
  return merged;
}

TrendAxis AxisWithHours(STKPTR stock, const DateTimeFields& date, const StockTypeInfo* hours) {
  const TMarketData* market = FindMarketByIndex(stock.market);
  // An unknown market or missing hours give an axis without sessions, which still has one point.
  return market && hours ? TrendAxis(*market, date, *hours) : TrendAxis();
}

}  // namespace

// The origin is where minute 0 lies, counted from midnight UTC of the trading date: 480 minutes
// east and with a night session, it is -1440 - 480 = -1920. It takes the eve for the calendar day
// before, while the start date is the one that the market gives.
TrendAxis::TrendAxis(const TMarketData& market, const DateTimeFields& trading_date,
                     const StockTypeInfo& hours)
    : market_(market.index()),
      trading_date_(trading_date),
      start_date_(market.FromTradingDate(trading_date)),
      origin_((market.HasNightSession() ? -kMinutesPerDay : 0) -
              MinutesEastOfGreenwich(market_, trading_date)),
      sessions_(SoundSessions(market, hours)) {}

TrendAxis TrendAxis::Present(STKPTR stock, const DateTimeFields& trading_date) {
  return AxisWithHours(stock, trading_date, GetStockType(stock));
}

TrendAxis TrendAxis::Former(STKPTR stock, const DateTimeFields& trading_date) {
  return AxisWithHours(stock, trading_date,
                       DataCenter::Get<HisInfoDataCenter>().GetSessionInfo(stock, trading_date));
}

std::optional<TrendAxis> TrendAxis::JoinedWith(const TrendAxis& other) const {
  TrendAxis joined = *this;
  // Turns the other's minutes into this axis's. With origins of -540 here and -480 there, the
  // shift is 60, and the other's 570 becomes 630.
  const int shift = other.origin_ - origin_;
  for (const auto [open, close] : other.sessions_) {
    joined.sessions_.push_back({open + shift, close + shift});
  }
  std::vector<TrendSession>& sessions = joined.sessions_ = MergedSessions(joined.sessions_);
  if (sessions.empty()) return joined;
  // Sessions that together span more than a day cannot share an axis.
  if (sessions.back().close - sessions.front().open > kMinutesPerDay) return std::nullopt;
  // TimeOf divides minutes into hours and cannot take negative ones. Moving the sessions up a day
  // and the origin back a day leaves the instant alone: -60 with origin -480 and 1380 with origin
  // -1920 both mean -540.
  while (sessions.front().open < 0) {
    for (auto& [open, close] : sessions) {
      open += kMinutesPerDay;
      close += kMinutesPerDay;
    }
    joined.origin_ -= kMinutesPerDay;
    joined.start_date_.PrevDay();
  }
  return joined;
}

int TrendAxis::PointOf(const TrendAxis& part, int point) const {
  return PointAt(part.MinuteAt(point) + part.origin_ - origin_);
}

int TrendAxis::point_count() const {
  // The extra one is the very first point. Two sessions of 120 minutes make 241 points, as the two
  // ends of a pause share one.
  int count = 1;
  for (const auto [open, close] : sessions_) count += close - open;
  return count;
}

int TrendAxis::MinuteAt(int point) const {
  for (const auto [open, close] : sessions_) {
    // The shared point of a pause counts as the earlier close: with 570 to 690 and 780 to 900,
    // point 120 is minute 690 and point 121 is 781. Points past the end give the last close.
    if (point <= close - open) return open + point;
    point -= close - open;
  }
  return sessions_.empty() ? 0 : sessions_.back().close;
}

int TrendAxis::PointAt(int minute) const {
  int point = 0;
  // A session that is over adds its full length and one still to come adds nothing, so a minute in
  // a pause lands on the point of the close before it.
  for (const auto [open, close] : sessions_) point += std::clamp(minute, open, close) - open;
  return point;
}

DateTimeFields TrendAxis::TimeOf(int minute) const {
  DateTimeFields time = start_date_;
  // Only whole days beyond the second move the date here. Hours from 24 to 47 are left to
  // NormalizeNightTime, so minute 1980 is passed on as 33:00.
  for (; minute >= 2 * kMinutesPerDay; minute -= kMinutesPerDay) time.NextDay();
  time.hour = minute / kMinutesPerHour;
  time.minute = minute % kMinutesPerHour;
  return NormalizeNightTime(time, CWorkdayMgr::GetInstance().GetFridayExMinute(market_));
}

DateTimeFields TrendAxis::ShownTimeOf(int minute) const {
  return CReferMgr::GetInstance().ExchangeToDisplayFields(market_, TimeOf(minute));
}

}  // namespace vexa
