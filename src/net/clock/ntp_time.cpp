/*
 * Keeps a moment as one 64-bit fixed-point number, so that adding and subtracting are integer
 * arithmetic that wraps with the NTP era. System time enters and leaves through the two fraction
 * helpers, wire time by a change of byte order.
 */
#include "net/clock/ntp_time.h"

#include <bit>

#include <QtEndian>

#include "platform/os/numbers.h"

namespace vexa {
namespace {

using std::chrono::milliseconds;

constexpr int kFractionBits = 32;
constexpr uint64_t kOneSecond = uint64_t{1} << kFractionBits;
constexpr uint64_t kMsPerSecond = 1000;

constexpr std::chrono::sys_days kEpoch = std::chrono::year{1900} / 1 / 1;
constexpr std::chrono::sys_seconds kWrap = kEpoch + std::chrono::seconds(int64_t{UINT32_MAX} + 1);

// Rounds to the nearest step. The time must be under one second: 999 ms gives 4290672329, which
// still fits 32 bits.
uint32_t MsToNtpFraction(milliseconds time) {
  return static_cast<uint32_t>((time.count() * kOneSecond + kMsPerSecond / 2) / kMsPerSecond);
}

milliseconds NtpFractionToMs(uint32_t fraction) {
  return milliseconds((fraction * kMsPerSecond + kOneSecond / 2) / kOneSecond);
}

}  // namespace

CNtpTime::CNtpTime(uint32_t seconds, uint32_t fraction) : value_(seconds * kOneSecond + fraction) {}

CNtpTime CNtpTime::FromSystemTime(UtcTime time) {
  const auto whole = std::chrono::floor<std::chrono::seconds>(time);
  return {static_cast<uint32_t>((whole - kEpoch).count()), MsToNtpFraction(time - whole)};
}

UtcTime CNtpTime::ToSystemTime() const {
  // Read as signed, the upper half of the range falls before the wrap: 0xFFFFFFFF becomes -1, one
  // second before it.
  const std::chrono::seconds since_wrap(static_cast<int32_t>(seconds()));
  return kWrap + since_wrap + NtpFractionToMs(fraction());
}

CNtpTime CNtpTime::FromWire(const NtpWireTime& wire) {
  return CNtpTime(qFromBigEndian<quint64>(wire.data()));
}

NtpWireTime CNtpTime::ToWire() const {
  return std::bit_cast<NtpWireTime>(qToBigEndian<quint64>(value_));
}

double CNtpTime::Difference(CNtpTime a, CNtpTime b) {
  // The unsigned difference wraps and its signed reading takes the short way round: second 2 less
  // second 0xFFFFFFFF is 3.
  return static_cast<double>(static_cast<int64_t>(a.value_ - b.value_)) / kOneSecond;
}

CNtpTime CNtpTime::AddSeconds(double seconds) const {
  return CNtpTime(value_ + SaturateCast<int64_t>(seconds * kOneSecond));
}

uint32_t CNtpTime::seconds() const { return static_cast<uint32_t>(value_ >> kFractionBits); }

}  // namespace vexa
