// Changing the machine's clock and zone, through the system's own tool. Both calls block while the
// system asks for an administrator's consent, and are false unless the change was made.
#pragma once

#include <QString>

#include "platform/os/clock.h"

namespace vexa {

[[nodiscard]] bool SetSystemClock(UtcTime now);
// `zone` is a name of the time zone database, such as "Europe/Paris".
[[nodiscard]] bool SetSystemZone(const QString& zone);

}  // namespace vexa
