/*
 * Derives the broker's dates, times and trade numbers from the simulated world's clock, Shanghai's
 * calendar and a counter.
 */
#include "sim/broker/office.h"

#include "platform/os/clock.h"
#include "platform/os/format.h"

namespace vexa {

BrokerOffice::BrokerOffice(SimWorld& world, int32_t first_order_number)
    : world(world), next_order_number(first_order_number) {}

int32_t BrokerOffice::DueTradingDay() const {
  const SimMarket& shanghai = *world.FindMarket(market_code::kShfe);
  const SimCalendar& calendar = shanghai.calendar();
  // Looking ahead by the auction's length makes the new day begin with the auction. The maximum
  // below keeps the result from falling behind the market's own day.
  const SimDate day = calendar.LatestDay(calendar.ClockAt(world.now() + kOpeningAuction));
  return static_cast<int32_t>(Yyyymmdd(calendar.TradingDate(std::max(day, shanghai.day()))));
}

int32_t BrokerOffice::Date() const {
  return static_cast<int32_t>(Yyyymmdd(BeijingDate(world.now())));
}

Gbk BrokerOffice::Time() const {
  const CalendarTime now = ToCalendar(world.now(), kChinaZone);
  return FormatGbk("%02d:%02d:%02d", now.hour, now.minute, now.second);
}

// Padded with zeros: 42 becomes 0000000042.
Gbk BrokerOffice::NextTradeId() { return FormatGbk("%010d", next_trade_id++); }

}  // namespace vexa
