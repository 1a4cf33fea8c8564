// File times from dates that came from outside.
#pragma once

#include <algorithm>

#include "platform/os/clock.h"
#include "platform/os/files/file.h"

namespace vexa {

// A year that no file can have gives the nearest that one can.
inline FileTime ToFileTime(CalendarTime utc) {
  constexpr int kFirstYear = 1970;
  constexpr int kLastYear = 2200;  // A FileTime ends soon after.
  utc.year = std::clamp(utc.year, kFirstYear, kLastYear);
  return FromCalendar(utc);
}

}  // namespace vexa
