#include "net/clock/clock_check.h"

#include <cmath>
#include <future>
#include <thread>

#include "core/settings/configure_mgr.h"
#include "platform/os/messages.h"
#include "platform/os/prompt.h"

namespace vexa {
namespace {

constexpr double kToleratedSeconds = 60;

bool AskUser(const QString& question) {
  auto ask = std::make_shared<std::packaged_task<bool()>>(
      [question] { return Confirm(question, "提示"); });
  std::future<bool> answer = ask->get_future();
  PostTask([ask = std::move(ask)] { (*ask)(); });
  try {
    return answer.get();
  } catch (const std::future_error&) {
    return false;  // The program ended before it could ask.
  }
}

std::optional<double> MeasureOffset(GbkView time_server, uint16_t port) {
  if (time_server.empty()) return std::nullopt;
  const auto response = CSntpClient().GetServerTime(time_server, port);
  return response ? std::optional(response->clock_offset) : std::nullopt;
}

bool ShiftClock(double offset) {
  if (CSntpClient::SetClientTime(CNtpTime::Now().AddSeconds(offset))) return true;
  ShowWarning("调整系统时间失败，系统可能无法正常运行。  ");
  return false;
}

void OfferClockCorrection(GbkView time_server, uint16_t port) {
  const std::optional<double> offset = MeasureOffset(time_server, port);
  if (!offset || std::abs(*offset) < kToleratedSeconds) return;
  if (!AskUser("系统时间误差大于1分钟，可能无法正常运行。是否自动调整？  ")) return;
  if (ShiftClock(*offset)) ShowInformation("调整系统时间成功，请退出并重新运行本软件。  ");
}

void OfferZoneSwitch(GbkView time_server, uint16_t port) {
  if (!AskUser("时区设置为东8区（北京）时系统才能正常运行。是否调整时区？  ")) return;
  if (!SetChinaStandardTimeZone()) {
    ShowWarning("调整时区失败，系统可能无法正常运行。  ");
    return;
  }
  if (const std::optional<double> offset = MeasureOffset(time_server, port)) ShiftClock(*offset);
  ShowInformation("调整时区成功，请退出并重新运行本软件。  ");
}

}  // namespace

void StartClockCheck() {
  const Gbk time_server =
      ConfigureMgr::GetInstance().GetString(ConfigFile::kSetting, "Parameter", "TimeServer");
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
