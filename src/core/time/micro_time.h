// Microsecond timestamps and durations.
#pragma once

#include <chrono>

#include "platform/os/gbk.h"

namespace vexa {

using MicroTime = std::chrono::microseconds;

// With `high_resolution`, since some moment such as the machine's start; without, whole
// milliseconds since 1970.
MicroTime GetMicroTime(bool high_resolution);

// Such as "1d 01:01:01.500"; the days and the fraction only where they are not zero.
Gbk FormatDuration(MicroTime duration);

}  // namespace vexa
