/*
 * Asks a time server once, by a single datagram, and works out from four timestamps how far this
 * machine's clock is off. The reply must echo the request's own timestamp and come from a
 * synchronised server before an offset is computed. Measuring changes nothing on the machine; the
 * clock and the zone are set by separate calls.
 */
#include "net/clock/sntp_client.h"

#include "platform/os/network/socket.h"
#include "platform/os/system_clock.h"

namespace vexa {
namespace {

// The bits are 00 011 011: no leap warning, version 3, mode 3 for a client.
constexpr uint8_t kVersion3Client = 0x1B;
constexpr int kLeapShift = 6;
constexpr int kLeapUnsynchronised = 3;
constexpr int kFirstStratum = 1;
constexpr int kLastStratum = 15;

struct NtpPacket {
  uint8_t leap_version_mode = 0;
  uint8_t stratum = 0;
  uint8_t unused[22] = {};
  NtpWireTime originate = {};
  NtpWireTime receive = {};
  NtpWireTime transmit = {};
};
static_assert(sizeof(NtpPacket) == 48);

std::optional<NtpPacket> Exchange(GbkView host, uint16_t port, NtpPacket& request,
                                  std::chrono::milliseconds timeout) {
  const auto address = ResolveHost(host);
  auto socket = Socket::Open(Socket::Type::kDatagram);
  if (!address || !socket || !socket->Connect(*address, port, timeout)) return std::nullopt;

  // Stamped after the host is resolved and connected, so that those delays do not count as travel
  // time. It goes into the caller's packet, which GetServerTime compares with the reply.
  request.transmit = CNtpTime::Now().ToWire();
  if (!socket->Send(ByteView::Of(request)).ok() || !socket->WaitReadable(timeout)) return {};
  std::array<uint8_t, sizeof(NtpPacket)> datagram;
  const IoResult received = socket->Receive(datagram);
  return ByteView(datagram.data(), received.size).Read<NtpPacket>();
}

bool IsSynchronised(const CNtpServerResponse& response) {
  return response.leap_indicator != kLeapUnsynchronised && response.stratum >= kFirstStratum &&
         response.stratum <= kLastStratum;
}

// The travel time cancels out if both ways take equally long. With our clock 10 s behind and 1 s
// each way, the stamps 100, 111, 111 and 102 give 11 and 9, so the offset is 10.
double ClockOffset(const CNtpServerResponse& response) {
  const double way_out = CNtpTime::Difference(response.receive, response.originate);
  const double way_back = CNtpTime::Difference(response.transmit, response.destination);
  return (way_out + way_back) / 2;
}

}  // namespace

std::optional<CNtpServerResponse> CSntpClient::GetServerTime(GbkView host, uint16_t port) const {
  NtpPacket request{.leap_version_mode = kVersion3Client};
  const std::optional<NtpPacket> reply = Exchange(host, port, request, timeout_);
  // A server copies the request's transmit time into originate, so an answer to some other request
  // does not match.
  if (!reply || reply->originate != request.transmit) return std::nullopt;

  CNtpServerResponse response{
      .leap_indicator = reply->leap_version_mode >> kLeapShift,
      .stratum = reply->stratum,
      .originate = CNtpTime::FromWire(reply->originate),
      .receive = CNtpTime::FromWire(reply->receive),
      .transmit = CNtpTime::FromWire(reply->transmit),
      .destination = CNtpTime::Now(),
  };
  if (!IsSynchronised(response)) return std::nullopt;
  response.clock_offset = ClockOffset(response);
  return response;
}

bool CSntpClient::SetClientTime(CNtpTime time) { return SetSystemClock(time.ToSystemTime()); }

bool SetChinaStandardTimeZone() { return SetSystemZone("Asia/Shanghai"); }

}  // namespace vexa
