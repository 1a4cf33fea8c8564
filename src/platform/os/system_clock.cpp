/*
 * Sets the machine's clock and zone by running timedatectl and waiting for it.
 */
#include "platform/os/system_clock.h"

#include "platform/os/format.h"
#include "platform/os/process.h"

namespace vexa {
namespace {

constexpr std::chrono::minutes kTimeToConsent{2};

bool RunTimeTool(const QStringList& arguments) {
  // An empty optional equals no number, so a tool that did not start, crashed or took over two
  // minutes gives false too.
  return RunProgram("timedatectl", arguments, kTimeToConsent) == 0;
}

}  // namespace

bool SetSystemClock(UtcTime now) {
  const CalendarTime t = ToCalendar(now);
  return RunTimeTool({"set-time", Format("%04d-%02d-%02d %02d:%02d:%02d.%03d UTC", t.year, t.month,
                                         t.day, t.hour, t.minute, t.second, t.millisecond)});
}

bool SetSystemZone(const QString& zone) { return RunTimeTool({"set-timezone", zone}); }

}  // namespace vexa
