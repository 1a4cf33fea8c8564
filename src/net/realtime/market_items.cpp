// The items that tell a market's date, time and status.
#include "core/process_values.h"
#include "marketdata/calendar/display_zone.h"
#include "marketdata/market/market_table.h"
#include "marketdata/market/quote_notice.h"
#include "marketdata/market/trading_day.h"
#include "net/clock/market_time.h"
#include "net/realtime/item_handlers.h"
#include "net/wire/server_time.h"
#include "platform/os/messages.h"

namespace vexa {
namespace {

void FollowWithSystemNow(const TMarketData& market) {
  const DateTimeFields local = NormalizeNightTime(market.clock(), GetFridayExMinute(market));
  const PackedDateTime utc =
      CReferMgr::GetInstance().ExchangeToUtc(market.index(), local.ToPacked());
  SetSystemNow(utc);
  Post(FrameHandle(), MarketTimeChanged{utc.MinuteOfDay()});
}

// The date of a closed market may move on at midnight, hours before its server begins the next day.
// So only a market that opens is taken to run without being said to.
void SetMarketTime(TMarketData& market, const DateTimeFields& time) {
  const bool new_date = time.day != market.clock().day;
  if (!new_date && time.ToHms() == market.clock().ToHms()) return;
  const bool opens = TradingDayAt(market, time) != market.trading_day();
  if (new_date || opens) {
    market.SetNewDayPending(true);
    market.SetNeedNameDownload(true);  // So that new contracts are there when it opens.
    ChangeMarketStatus(market, opens ? MarketStatus::kRunning : market.status());
  }
  MoveMarketClock(market, time);
  FollowWithSystemNow(market);
}

}  // namespace

void OnMarketTimeItem(ByteView body) {
  const auto item = body.Read<RtMarketTimeItem>();
  if (!item) return;
  TMarketData* market = FindMarketByCode(item->market_code);
  const std::optional<DateTimeFields> time = ReadServerTime(item->date, item->time);
  if (market && time) SetMarketTime(*market, *time);
}

// Only a running market has a time, and then it must be a real one.
void OnMarketStatusItem(ByteView body) {
  const auto item = body.Read<RtMarketStatusItem>();
  if (!item) return;
  TMarketData* market = FindMarketByCode(item->market_code);
  const MarketStatus status{item->status};
  const std::optional<DateTimeFields> time = ReadServerTime(item->date, item->time);
  const bool running = status == MarketStatus::kRunning;
  if (!market || (running && !time)) return;

  if (status != market->status()) ChangeMarketStatus(*market, status);
  if (running) SetMarketTime(*market, *time);
}

}  // namespace vexa
