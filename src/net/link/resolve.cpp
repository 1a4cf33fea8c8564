#include "net/link/resolve.h"

#include <thread>

namespace vexa {
namespace {

constexpr int kAttempts = 3;
constexpr std::chrono::milliseconds kPause{500};

}  // namespace

std::optional<Ipv4Address> ResolveWithRetries(GbkView host, const ResolvePause& pause) {
  for (int attempt = 1;; ++attempt) {
    const auto address = ResolveHost(host);
    if (address || attempt == kAttempts) return address;
    if (!pause) {
      std::this_thread::sleep_for(kPause);
    } else if (!pause(kPause)) {
      return std::nullopt;
    }
  }
}

}  // namespace vexa
