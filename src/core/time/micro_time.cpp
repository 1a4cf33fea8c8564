/*
 * Reads one of two clocks, whose values must not be mixed as they count from different moments,
 * and writes durations as text.
 */
#include "core/time/micro_time.h"

#include "platform/os/clock.h"
#include "platform/os/format.h"

namespace vexa {

MicroTime GetMicroTime(bool high_resolution) {
  return high_resolution ? MicroTime(MicrosecondCount()) : UtcNow().time_since_epoch();
}

Gbk FormatDuration(MicroTime duration) {
  using namespace std::chrono;
  // Rounding down keeps the rest between 0 and 24 hours, so minus one second reads "-1d 23:59:59".
  const days whole_days = floor<days>(duration);
  const hh_mm_ss time(duration - whole_days);
  Gbk text = whole_days == days::zero() ? Gbk() : FormatGbk("%dd ", whole_days.count());
  text += FormatGbk("%02d:%02d:%02d", time.hours().count(), time.minutes().count(),
                    time.seconds().count());
  if (time.subseconds() != MicroTime::zero()) {
    text += FormatGbk(".%03d", floor<milliseconds>(time.subseconds()).count());
  }
  return text;
}

}  // namespace vexa
