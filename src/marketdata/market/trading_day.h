// Which trading day a market's quotes belong to. Days are named as its clock names them.
#pragma once

#include "marketdata/market/market_data.h"

namespace vexa {

// The one that had opened last at that time.
DateTimeFields TradingDayAt(const TMarketData& market, const DateTimeFields& time);

// The one before the present.
DateTimeFields LastTradingDay(const TMarketData& market);

// The one that ended last.
DateTimeFields LastEndedDay(const TMarketData& market);

// A day market's clock has a new date from midnight on, but the day before counts until the open.
// So it does in the night after a holiday, which has no session.
inline bool AwaitsNextDay(const TMarketData& market) {
  return !market.clock().SameDate(market.trading_day());
}

// The one that its quotes and minutes belong to. Before the open, a server may have begun the next
// day already.
DateTimeFields DayOfQuotes(const TMarketData& market);

// How many of that day's trading minutes have begun.
int MinutesOfQuotes(const TMarketData& market, const StockTypeInfo& type);

// Whether no break lies between two times of its quotes.
bool AreOfOneSession(const StockTypeInfo& type, PackedTickTime a, PackedTickTime b);

// Whether the type trades no more on the day that the exchange books under that date, YYYYMMDD.
bool HasEndedFor(const TMarketData& market, size_t type, int32_t trading_date);

}  // namespace vexa
