/*
 * Compares packed dates and steps them by unpacking into DateTimeFields and packing again.
 */
#include "core/time/packed_time.h"

#include "core/compare.h"
#include "core/time/date_time_fields.h"

namespace vexa {
namespace {

constexpr int kMonthsPerQuarter = 3;

// Months 1 to 3 give 1 and month 5 gives (5 + 2) / 3 = 2; month 0 gives 0.
int QuarterOf(PackedDateTime time) {
  return (time.month() + kMonthsPerQuarter - 1) / kMonthsPerQuarter;
}

}  // namespace

PackedDateTime TickTimeToPackedDateTime(PackedTickTime time) {
  // The target's hour has only five bits, so 33 would be cut to 1; it becomes 9 here, and the day
  // stays as it is.
  const int hour = time.hour() > kHoursPerDay ? time.hour() - kHoursPerDay : time.hour();
  return {0, time.month(), time.day(), hour, time.minute()};
}

int ComparePackedDate(PackedDateTime a, PackedDateTime b) {
  return CompareUnsigned(a.Date().value(), b.Date().value());
}

Weekday PackedDayOfWeek(PackedDateTime time) {
  return DayOfWeek(time.year(), time.month(), time.day());
}

PackedDateTime PackedDateNextDay(PackedDateTime time) {
  DateTimeFields fields = DateTimeFields::FromPacked(time);
  fields.NextDay();
  return fields.ToPacked();
}

PackedDateTime PackedWeekEnd(PackedDateTime time) {
  // Counted from the first weekday, so the loop ends even for an empty time, which NextDay leaves
  // unchanged.
  for (int day = PackedDayOfWeek(time); day < kSaturday; ++day) time = PackedDateNextDay(time);
  return time;
}

bool SamePackedWeek(PackedDateTime a, PackedDateTime b) {
  // Comparing week ends also works across New Year: 31 December 2024 and 1 January 2025 both give
  // 4 January.
  return PackedWeekEnd(a).Date() == PackedWeekEnd(b).Date();
}

bool SamePackedMonth(PackedDateTime a, PackedDateTime b) {
  return a.year() == b.year() && a.month() == b.month();
}

bool SamePackedQuarter(PackedDateTime a, PackedDateTime b) {
  return a.year() == b.year() && QuarterOf(a) == QuarterOf(b);
}

void PrintTo(PackedDateTime time, std::ostream* out) {
  PrintTo(DateTimeFields::FromPacked(time), out);
}

void PrintTo(PackedTickTime time, std::ostream* out) {
  PrintTo(DateTimeFields::FromTickTime(time), out);
}

}  // namespace vexa
