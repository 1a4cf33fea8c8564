// One bar of a K-line series, in memory and in the history files.
#pragma once

#include <cstdint>

#include "core/time/packed_time.h"

namespace vexa {

#pragma pack(push, 1)

// Prices are in units of the instrument's divisor.
struct KLineBar {
  // The end of the bar's period; a date alone for a day and longer.
  PackedDateTime time{};
  int32_t close = 0;
  int32_t open = 0;
  int32_t high = 0;
  int32_t low = 0;
  double volume = 0;
  uint32_t open_interest = 0;
  float amount = 0;
  int32_t settlement = 0;
  float side_volume = 0;
  float opposite_volume = 0;
};
static_assert(sizeof(KLineBar) == 48);

#pragma pack(pop)

}  // namespace vexa
