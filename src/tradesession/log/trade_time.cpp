/*
 * Gives the log China's present time, counts back over calendar days, and joins a date with a time
 * sent as text.
 */
#include "tradesession/log/trade_time.h"

#include <algorithm>

#include "platform/os/ascii.h"

namespace vexa {

CTime32 TradeTimeNow() { return CTime32::FromSystemTime(ChinaNow()); }

DateTimeFields DaysBefore(int32_t day, int days) {
  DateTimeFields date = DateTimeFields::FromYmdHms(day);
  for (int i = 0; i < days; ++i) date.PrevDay();
  return date;
}

CTime32 ParseTradeTime(int32_t date, GbkView time) {
  constexpr std::string_view kForm = "00:00:00";
  const auto fits = [](char byte, char form) {
    return form == ':' ? byte == ':' : IsAsciiDigit(byte);
  };
  // Checking the form first ensures that the three parts exist. A shorter or empty text gives an
  // empty time, and what follows the eighth byte is ignored.
  if (!std::ranges::equal(time.bytes().substr(0, kForm.size()), kForm, fits)) return {};
  const std::vector<GbkView> parts = time.Left(kForm.size()).Split(':');
  const DateTimeFields day = DateTimeFields::FromYmdHms(date);
  return CTime32::FromDateTime(day.year, day.month, day.day, parts[0].ToInt(), parts[1].ToInt(),
                               parts[2].ToInt());
}

}  // namespace vexa
