/*
 * Stores the day of the user's wish as a number and compares it with today's date in China.
 */
#include "net/realtime/slow_network_notice.h"

#include "core/settings/int_setting.h"
#include "core/time/date_time_fields.h"
#include "platform/os/clock.h"

namespace vexa {
namespace {

// As YYYYMMDD.
constexpr IntSetting kLastSilentDay{ConfigFile::kSetting, "Parameter", "Networkblocked", 0};

int Today() { return static_cast<int>(DateTimeFields::FromCalendarTime(ChinaNow()).ToYmd()); }

}  // namespace

// The default 0 is below any real date, so nothing is silenced at first.
bool IsSlowNetworkNoticeSilenced() { return Today() <= kLastSilentDay.Get(); }

void SilenceSlowNetworkNotice() { kLastSilentDay.SetOrTell(Today()); }

}  // namespace vexa
