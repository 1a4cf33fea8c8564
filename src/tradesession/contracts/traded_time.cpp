/*
 * Works out which trading day a moment belongs to for a contract, and from that the nearest date
 * on which a given time of day falls in trading. Last and Next put the clock time on a date and
 * hand it to Search, which steps by days until TradingDayAround gives something other than 0.
 * Times come and go in China's time, while sessions and calendars are asked in the exchange's.
 * Only the handle and the broker's day are kept, so the market is looked up at each question.
 */
#include "tradesession/contracts/traded_time.h"

#include "marketdata/calendar/display_zone.h"
#include "marketdata/calendar/trading_calendar.h"
#include "marketdata/market/lookups.h"
#include "marketdata/market/trading_day.h"

namespace vexa {
namespace {

constexpr int kLongestSearch = 31;

DateTimeFields ToExchangeTime(uint8_t market, const DateTimeFields& china_time) {
  const ZoneShift to_utc{.from = kChinaZone.count(), .to = kUtc};
  return CReferMgr::GetInstance().UtcToExchangeFields(market, to_utc.ConvertFields(china_time));
}

// When its night ends, in minutes counted on past 24:00. 0 for a type that has none.
int EndOfNight(const TMarketData& market, const StockTypeInfo& type) {
  // Sessions count from midnight of the evening's date, so one that opens before 1440 is of the
  // night, and the last such sets the end. Sessions of 1260 to 1590 and 1980 to 2055 give 1590,
  // which is 02:30.
  int end = 0;
  for (int i = 0; market.HasNightSession() && i < type.session_count; ++i) {
    if (type.opens[i] < kMinutesPerDay) end = type.closes[i];
  }
  return end;
}

// When the night opens to which that time belongs. Nothing in the day, which begins with the end of
// one night and ends with the market's close.
std::optional<DateTimeFields> OpeningOfNight(const TMarketData& market, const StockTypeInfo& type,
                                             const DateTimeFields& time) {
  // The clock time is taken as past midnight. With a night that ends at 1590 and a close at 2340,
  // 01:00 is 1500, in the night that opened the date before; 10:00 is 2040, in the day; 16:00 is
  // 2400, already in the night that opens on the same date.
  const int minute = time.MinuteOfDay() + kMinutesPerDay;
  const int end = EndOfNight(market, type);
  if (end == 0 || (end <= minute && minute < market.info().close)) return std::nullopt;
  const int open = market.info().open;
  DateTimeFields opening(time.year, time.month, time.day, open / kMinutesPerHour,
                         open % kMinutesPerHour);
  if (minute < end) opening.PrevDay();
  return opening;
}

DateTimeFields AtTimeOf(DateTimeFields date, CTime32 time) {
  const DateTimeFields clock = time.ToFields();
  return {date.year, date.month, date.day, clock.hour, clock.minute, clock.second};
}

}  // namespace

TradedTimes::TradedTimes(const CContractInfo* contract, int32_t trading_day)
    : stock_(STKPTR::FromNameRecord(contract ? FindQuotedInstrument(*contract) : nullptr)),
      broker_day_(trading_day) {}

std::optional<TradedTime> TradedTimes::Last(CTime32 time, CTime32 until) const {
  DateTimeFields at = AtTimeOf(until.ToFields(), time);
  // A time equal to the limit stays; only a later one goes back a day.
  if (at > until.ToFields()) at.PrevDay();
  return Search(at, &DateTimeFields::PrevDay);
}

std::optional<TradedTime> TradedTimes::Next(CTime32 time, CTime32 from) const {
  DateTimeFields at = AtTimeOf(from.ToFields(), time);
  if (at < from.ToFields()) at.NextDay();
  return Search(at, &DateTimeFields::NextDay);
}

bool TradedTimes::IsTrading(CTime32 at) const {
  // A new name table may have come since.
  const StockTypeInfo* type = FindMarketByIndex(stock_.market) ? GetStockType(stock_) : nullptr;
  if (!type) return false;
  // Where there are nights, the day counts on past 24:00.
  const int minute = ToExchangeTime(stock_.market, at.ToFields()).MinuteOfDay();
  const bool is_open = type->IsTradingAt(static_cast<uint16_t>(minute)) ||
                       type->IsTradingAt(static_cast<uint16_t>(minute + kMinutesPerDay));
  // The session table knows no holidays, so the calendar must agree.
  return is_open && TradingDayAround(at.ToFields()) != 0;
}

std::optional<TradedTime> TradedTimes::Search(DateTimeFields at, Step step) const {
  for (int day = 0; day < kLongestSearch; ++day, (at.*step)()) {
    if (const int32_t trading_day = TradingDayAround(at)) {
      return TradedTime{
          CTime32::FromDateTime(at.year, at.month, at.day, at.hour, at.minute, at.second),
          trading_day};
    }
  }
  return std::nullopt;
}

int32_t TradedTimes::TradingDayAround(const DateTimeFields& at) const {
  const DateTimeFields time = ToExchangeTime(stock_.market, at);
  const TMarketData* market = FindMarketByIndex(stock_.market);
  const auto night = market ? OpeningOfNight(*market, *GetStockType(stock_), time) : std::nullopt;
  if (night) {
    // A night is judged by the date on which it opens; the broker's day has no say in it.
    const bool trades =
        !market->IsWeekendNight(*night) && TradingDayAt(*market, *night).SameDate(*night);
    return trades ? static_cast<int32_t>(market->ToTradingDate(*night).ToYmd()) : 0;
  }
  const auto day = static_cast<int32_t>(time.ToYmd());
  const uint8_t calendar = market ? market->index() : FindMarketIndexByCode(market_code::kShfe);
  // The broker's day goes before the calendar, and is compared with the exchange's date, not
  // China's.
  const bool trades = day == broker_day_ || CWorkdayMgr::GetInstance().IsTradingDay(calendar, time);
  return trades ? day : 0;
}

}  // namespace vexa
