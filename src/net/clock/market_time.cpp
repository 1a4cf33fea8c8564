#include "net/clock/market_time.h"

#include "marketdata/market/market_data.h"
#include "marketdata/market/quote_notice.h"
#include "platform/os/messages.h"

namespace vexa {

void ChangeMarketStatus(TMarketData& market, MarketStatus status) {
  Post(FrameHandle(), MarketStatusChanged{market.index(), market.status(), status});
  market.set_status(status);
}

// A day market has had the day's date since midnight, and only now opens under it. A server brings
// its name table up to date between two days.
void MoveMarketClock(TMarketData& market, const DateTimeFields& time) {
  const DateTimeFields day_before = market.trading_day();
  market.SetServerTime(time);
  if (!market.ComputeTradingDay() || market.trading_day() == day_before) return;
  market.SetNeedNameDownload(true);
  if (market.NewDayPending()) return;
  market.SetNewDayPending(true);
  ChangeMarketStatus(market, market.status());
}

}  // namespace vexa
