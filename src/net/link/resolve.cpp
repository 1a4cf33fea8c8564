#include "net/link/resolve.h"

#include <future>
#include <thread>

namespace vexa {
namespace {

constexpr int kAttempts = 3;
constexpr std::chrono::milliseconds kPause{500};
constexpr std::chrono::milliseconds kGlance{5};
constexpr size_t kLongestHostName = 253;

// The system's look-up can block for half a minute, so a thread is left alone with it.
std::optional<Ipv4Address> ResolveUnlessStopped(GbkView host, const ResolvePause& pause) {
  if (const auto address = Ipv4Address::Parse(host)) return address;
  std::packaged_task<std::optional<Ipv4Address>()> look_up(
      [host = Gbk(host)] { return ResolveHost(host); });
  auto answer = look_up.get_future();
  std::thread(std::move(look_up)).detach();
  while (answer.wait_for(std::chrono::seconds(0)) != std::future_status::ready) {
    if (!pause(kGlance)) return std::nullopt;
  }
  return answer.get();
}

}  // namespace

bool IsHostName(GbkView host) {
  const auto allowed = [](char c) {
    return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '.' ||
           c == '-' || c == '_';
  };
  return !host.empty() && host.size() <= kLongestHostName &&
         std::ranges::all_of(host.bytes(), allowed);
}

std::optional<Ipv4Address> ResolveWithRetries(GbkView host, const ResolvePause& pause) {
  for (int attempt = 1;; ++attempt) {
    const auto address = pause ? ResolveUnlessStopped(host, pause) : ResolveHost(host);
    if (address || attempt == kAttempts) return address;
    if (!pause) {
      std::this_thread::sleep_for(kPause);
    } else if (!pause(kPause)) {
      return std::nullopt;
    }
  }
}

}  // namespace vexa
