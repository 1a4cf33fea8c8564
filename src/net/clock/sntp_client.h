// Measures this machine's clock against a time server (RFC 4330), and corrects clock and zone.
#pragma once

#include <chrono>
#include <optional>

#include "net/clock/ntp_time.h"
#include "platform/os/gbk.h"

namespace vexa {

inline constexpr uint16_t kSntpPort = 123;

struct CNtpServerResponse {
  int leap_indicator = 0;
  int stratum = 0;
  CNtpTime originate;
  CNtpTime receive;
  CNtpTime transmit;
  CNtpTime destination;
  // The seconds by which our clock is behind.
  double clock_offset = 0;
};

// Every call blocks.
class CSntpClient {
 public:
  explicit CSntpClient(std::chrono::milliseconds timeout = std::chrono::seconds(5))
      : timeout_(timeout) {}

  // Nothing unless a synchronised server answers this very request in time.
  [[nodiscard]] std::optional<CNtpServerResponse> GetServerTime(GbkView host, uint16_t port) const;
  [[nodiscard]] static bool SetClientTime(CNtpTime time);

 private:
  std::chrono::milliseconds timeout_;
};

[[nodiscard]] bool SetChinaStandardTimeZone();

}  // namespace vexa
