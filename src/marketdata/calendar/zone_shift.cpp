/*
 * Converts times between whole-hour zones by adding the zone difference, plus or minus the
 * daylight hour when the rule covers the date. The three conversions share AddHours, which carries
 * an hour that leaves the day over to the next or previous date. IsCopy comes first in each path,
 * so that kNoZone never enters the arithmetic.
 */
#include "marketdata/calendar/zone_shift.h"

#include "platform/os/files/profile.h"

namespace vexa {
namespace {

// A damaged file may hold any number; what is a day or more from UTC counts as no zone.
bool IsZone(int hours) { return -kHoursPerDay < hours && hours < kHoursPerDay; }

int HoursToAdd(const ZoneShift& shift, const DateTimeFields& date) {
  // From 8 to 0 with kBack, a date inside the rule gives -9 and any other date -8.
  const int daylight = shift.rule.AppliesOn(date) ? static_cast<int>(shift.direction) : 0;
  return shift.to - shift.from + daylight;
}

DateTimeFields AddHours(DateTimeFields time, int hours) {
  const int64_t hour = int64_t{time.hour} + hours;
  if (hour >= kHoursPerDay) time.NextDay();
  if (hour < 0) time.PrevDay();
  // 5 o'clock moved by -8 gives -3, which becomes 21 on the previous day.
  time.hour = static_cast<int>((hour % kHoursPerDay + kHoursPerDay) % kHoursPerDay);
  return time;
}

}  // namespace

CDaylightInfo CDaylightInfo::Read(const Profile& file, GbkView section) {
  return {.begin = static_cast<uint32_t>(file.GetInt(section, "begin", 0)),
          .end = static_cast<uint32_t>(file.GetInt(section, "end", 0)),
          .bias_minutes = file.GetInt(section, "bias", 0)};
}

bool CDaylightInfo::AppliesOn(const DateTimeFields& date) const {
  // The default dates of 0 admit no date.
  return bias_minutes == kMinutesPerHour && begin <= date.ToYmd() && date.ToYmd() < end;
}

bool ZoneShift::IsCopy() const { return !IsZone(from) || !IsZone(to); }

DateTimeFields ZoneShift::ConvertFields(const DateTimeFields& time) const {
  return IsCopy() ? time : AddHours(time, HoursToAdd(*this, time));
}

PackedDateTime ZoneShift::ConvertPacked(PackedDateTime time) const {
  if (IsCopy()) return time;
  const auto fields = DateTimeFields::FromPacked(time);
  // Daylight saving moves calendar times only, not night hours.
  return AddHours(fields, fields.IsValid() ? HoursToAdd(*this, fields) : to - from).ToPacked();
}

int ZoneShift::ConvertHour(int hour, const DateTimeFields& date) const {
  return ConvertFields({date.year, date.month, date.day, hour}).hour;
}

}  // namespace vexa
