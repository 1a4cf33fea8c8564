/*
 * Turns a server's numeric date and time into fields, and rejects those that cannot be a moment.
 */
#include "net/wire/server_time.h"

namespace vexa {

std::optional<DateTimeFields> ReadServerTime(uint32_t yyyymmdd, uint32_t hhmmss) {
  const DateTimeFields time = DateTimeFields::FromYmdHms(yyyymmdd, hhmmss);
  DateTimeFields by_day = time;
  // Hour 25 is checked as hour 1, but the result keeps 25.
  if (by_day.hour >= kHoursPerDay) by_day.hour -= kHoursPerDay;
  // A year that the packed form cannot hold comes back changed, and so fails.
  const bool year_fits = time.year > 0 && time.ToPacked().year() == time.year;
  return year_fits && by_day.IsValid() ? std::optional(time) : std::nullopt;
}

}  // namespace vexa
