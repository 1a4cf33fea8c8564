// A market's date and time as either server sends them.
#pragma once

#include <optional>

#include "core/time/date_time_fields.h"

namespace vexa {

// Nothing for a moment that cannot be. Night hours, 24 to 47, can.
std::optional<DateTimeFields> ReadServerTime(uint32_t yyyymmdd, uint32_t hhmmss);

}  // namespace vexa
