/*
 * Checks the computer's time zone and clock and offers to correct them. StartClockCheck reads the
 * time server from the settings and leaves the work to a detached thread, because waiting for the
 * server and for the user's answer blocks. In the China zone only the clock is checked; elsewhere
 * the zone is offered first, and the clock follows once the switch succeeds.
 */
#include "net/clock/clock_check.h"

#include <cmath>
#include <future>
#include <thread>

#include "core/settings/configure_mgr.h"
#include "platform/os/format.h"
#include "platform/os/unasked.h"

namespace vexa {
namespace {

constexpr double kToleratedSeconds = 60;

// It comes by itself, so an Enter that was meant for something else declines.
bool AskUser(const QString& question) {
  constexpr int kNo = 1;
  // The callback must hold the only reference to the promise, which is why it is moved in. If the
  // box goes away without a yes, the promise dies with it and get() throws; a reference kept here
  // would leave get() waiting forever.
  auto agreed = std::make_shared<std::promise<void>>();
  std::future<void> answer = agreed->get_future();
  ShowUnasked({question, "提示", PromptIcon::kQuestion, PromptButtons::kYesNo, kNo},
              [agreed = std::move(agreed)] { agreed->set_value(); });
  try {
    answer.get();
    return true;
  } catch (const std::future_error&) {
    return false;  // The promise has gone with the box.
  }
}

std::optional<double> MeasureOffset(GbkView time_server, uint16_t port) {
  // Without a configured server the clock is not checked.
  if (time_server.empty()) return std::nullopt;
  const auto response = CSntpClient().GetServerTime(time_server, port);
  return response ? std::optional(response->clock_offset) : std::nullopt;
}

bool ShiftClock(double offset) {
  // The offset is added to the clock as it reads now, so the time the user took to answer does no
  // harm.
  if (CSntpClient::SetClientTime(CNtpTime::Now().AddSeconds(offset))) return true;
  ShowWarning("调整系统时间失败，系统可能无法正常运行。  ");
  return false;
}

// Names the new time, as anyone on the way to the time server can answer for it.
QString ClockQuestion(double offset) {
  const UtcTime now = CNtpTime::Now().AddSeconds(offset).ToSystemTime();
  // Shown in Beijing time, whatever zone the computer is set to.
  const CalendarTime t = ToCalendar(now, kChinaZone);
  return Format(
      "系统时间误差大于1分钟，可能无法正常运行。是否自动调整为北京时间%04d-%02d-%02d %02d:%02d？  ",
      t.year, t.month, t.day, t.hour, t.minute);
}

void OfferClockCorrection(GbkView time_server, uint16_t port) {
  const std::optional<double> offset = MeasureOffset(time_server, port);
  // The offset may have either sign: 59 seconds fast or slow is let pass, 60 is not.
  if (!offset || std::abs(*offset) < kToleratedSeconds) return;
  if (!AskUser(ClockQuestion(*offset))) return;
  if (ShiftClock(*offset)) ShowInformation("调整系统时间成功，请退出并重新运行本软件。  ");
}

void OfferZoneSwitch(GbkView time_server, uint16_t port) {
  if (!AskUser("时区设置为东8区（北京）时系统才能正常运行。是否调整时区？  ")) return;
  if (!SetChinaStandardTimeZone()) {
    ShowWarning("调整时区失败，系统可能无法正常运行。  ");
    return;
  }
  // May ask a second question. The zone has been changed whatever comes of it, so the message
  // below follows in any case.
  OfferClockCorrection(time_server, port);
  ShowInformation("调整时区成功，请退出并重新运行本软件。  ");
}

}  // namespace

void StartClockCheck() {
  const Gbk time_server =
      ConfigureMgr::GetInstance().GetString(ConfigFile::kSetting, "Parameter", "TimeServer");
  // The thread gets its own copy of the server name, so it can outlive this function.
  std::thread(ClockCheckThread, time_server, kSntpPort).detach();
}

void ClockCheckThread(const Gbk& time_server, uint16_t port) {
  if (HostZone() == kChinaZone) {
    OfferClockCorrection(time_server, port);
  } else {
    OfferZoneSwitch(time_server, port);
  }
}

}  // namespace vexa
