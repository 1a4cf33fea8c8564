// The time axis of one trading day: its sessions end to end, with a point for each minute.
//
// Point 0 is the auction, and every other stands for its minute's end, so a session's close and the
// next one's open share a point. Minutes count from the midnight before the day begins, in its
// market's zone, and on past 24:00: on a night contract Monday 09:00 is 33:00.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "core/time/date_time_fields.h"
#include "marketdata/market/stk_ptr.h"

namespace vexa {

class TMarketData;
struct StockTypeInfo;

struct TrendSession {
  bool operator==(const TrendSession&) const = default;

  int open = 0;
  int close = 0;
};

class TrendAxis {
 public:
  // Only the auction's point.
  TrendAxis() = default;
  // Sessions that are empty, out of order or beyond 24 hours are cut or left out.
  TrendAxis(const TMarketData& market, const DateTimeFields& trading_date,
            const StockTypeInfo& hours);
  // With the instrument's present hours, and with those that were in force on that date.
  static TrendAxis Present(STKPTR stock, const DateTimeFields& trading_date);
  static TrendAxis Former(STKPTR stock, const DateTimeFields& trading_date);

  // This axis with the sessions of another of the same trading date. Nothing when they span more
  // than 24 hours together.
  std::optional<TrendAxis> JoinedWith(const TrendAxis& other) const;
  // Where a point of one of the joined axes lies on this one.
  int PointOf(const TrendAxis& part, int point) const;

  const DateTimeFields& trading_date() const { return trading_date_; }
  std::span<const TrendSession> sessions() const { return sessions_; }
  int point_count() const;
  int MinuteAt(int point) const;
  // The last point that is not later, or else the first.
  int PointAt(int minute) const;

  // The calendar time in the market's zone. It ascends with the points.
  DateTimeFields TimeOf(int minute) const;
  // The same in the zone that the user has chosen.
  DateTimeFields ShownTimeOf(int minute) const;

 private:
  uint8_t market_ = kNoMarket;
  DateTimeFields trading_date_;
  // The calendar date of minute 0.
  DateTimeFields start_date_;
  // How long after the trading date's midnight at Greenwich minute 0 is. A night counts as on the
  // eve of its trading date here, even over a weekend.
  int origin_ = 0;
  std::vector<TrendSession> sessions_;
};

}  // namespace vexa
