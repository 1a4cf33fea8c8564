// An NTP timestamp: seconds since 1900 in the high half, their binary fraction in the low half.
#pragma once

#include <array>
#include <cstdint>

#include "platform/os/clock.h"

namespace vexa {

// Seconds first, most significant byte first.
using NtpWireTime = std::array<uint8_t, 8>;

class CNtpTime {
 public:
  CNtpTime() = default;
  CNtpTime(uint32_t seconds, uint32_t fraction);

  static CNtpTime Now() { return FromSystemTime(UtcNow()); }
  static CNtpTime FromSystemTime(UtcTime time);
  // The seconds wrap in 2036, so a timestamp is taken to lie between 1968 and 2104.
  UtcTime ToSystemTime() const;

  static CNtpTime FromWire(const NtpWireTime& wire);
  NtpWireTime ToWire() const;

  // a - b, in seconds.
  static double Difference(CNtpTime a, CNtpTime b);
  [[nodiscard]] CNtpTime AddSeconds(double seconds) const;

  uint32_t seconds() const;
  uint32_t fraction() const { return static_cast<uint32_t>(value_); }
  bool operator==(const CNtpTime&) const = default;

 private:
  explicit CNtpTime(uint64_t value) : value_(value) {}

  uint64_t value_ = 0;
};

}  // namespace vexa
