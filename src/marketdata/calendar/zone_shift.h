// Moving a time from one zone to another. Zones are whole hours east of UTC.
#pragma once

#include "core/time/date_time_fields.h"
#include "platform/os/gbk.h"

namespace vexa {

class Profile;

inline constexpr int kUtc = 0;
// On either side of a shift, it leaves the time as it is.
inline constexpr int kNoZone = -24;

// One summer's daylight saving. Only a bias of one hour has an effect.
struct CDaylightInfo {
  static CDaylightInfo Read(const Profile& file, GbkView section);
  bool AppliesOn(const DateTimeFields& date) const;

  // YYYYMMDD; the end is the first day without it.
  uint32_t begin = 0;
  uint32_t end = 0;
  int bias_minutes = 0;
};

// Back takes summer time to standard time, and forward the other way.
enum class DaylightDirection { kBack = -1, kForward = 1 };

struct ZoneShift {
  bool IsCopy() const;

  // The rule is tested on the date that the time comes with.
  DateTimeFields ConvertFields(const DateTimeFields& time) const;
  PackedDateTime ConvertPacked(PackedDateTime time) const;
  // Wraps around the clock. The rule is tested on `date`.
  int ConvertHour(int hour, const DateTimeFields& date) const;

  int from = kNoZone;
  int to = kNoZone;
  DaylightDirection direction = DaylightDirection::kBack;
  CDaylightInfo rule = {};
};

}  // namespace vexa
