/*
 * Plays the remote side of a TCP or UDP exchange with blocking calls on plain sockets. The
 * constructor binds, and for a stream listens, so a client can connect before the test reads
 * anything; the connection is accepted when Read, Write or EndOutput first needs it. A datagram
 * peer has no connection and uses the listener throughout, with the last sender as the address for
 * Write.
 */
#include "support/net/hand_peer.h"

#include <sys/socket.h>
#include <unistd.h>

#include <QRandomGenerator>

#include "platform/os/format.h"

namespace vexa {
namespace {

// An accepted connection inherits it.
constexpr timeval kPatience{.tv_sec = 60};

Ipv4Address RandomLoopbackAddress() {
  const auto part = [] {
    // The upper bound is exclusive, so each part is 1 to 254. With some 16 million addresses,
    // tests that run side by side can use the same port and hardly ever meet.
    return static_cast<uint8_t>(QRandomGenerator::system()->bounded(1, 255));
  };
  return {{127, part(), part(), part()}};
}

sockaddr* AsGeneric(sockaddr_in& address) { return reinterpret_cast<sockaddr*>(&address); }

}  // namespace

HandPeer::HandPeer(uint16_t port, Socket::Type type)
    : is_stream_(type == Socket::Type::kStream),
      listener_(socket(AF_INET, (is_stream_ ? SOCK_STREAM : SOCK_DGRAM) | SOCK_CLOEXEC, 0)) {
  const Ipv4Address own = RandomLoopbackAddress();
  sockaddr_in address{AF_INET, htons(port), std::bit_cast<in_addr>(own), {}};
  socklen_t size = sizeof address;
  if (setsockopt(listener_, SOL_SOCKET, SO_RCVTIMEO, &kPatience, sizeof kPatience) != 0 ||
      bind(listener_, AsGeneric(address), size) != 0 || (is_stream_ && listen(listener_, 1) != 0) ||
      getsockname(listener_, AsGeneric(address), &size) != 0) {
    qFatal("cannot listen on a loopback address");
  }
  host_ = own.ToText();
  port_ = ntohs(address.sin_port);
}

HandPeer::~HandPeer() {
  HangUp();
  close(listener_);
}

Gbk HandPeer::HostAndPort() const { return FormatGbk("%s:%d", host_, port_); }

int HandPeer::Connection() {
  if (!is_stream_) return listener_;
  // A failed accept, as after the timeout, leaves -1, so the next call tries again.
  if (connection_ < 0) connection_ = accept4(listener_, nullptr, nullptr, SOCK_CLOEXEC);
  return connection_;
}

Bytes HandPeer::Read(size_t size) {
  Bytes bytes(size);
  socklen_t sender_size = sizeof sender_;
  const ssize_t count =
      recvfrom(Connection(), bytes.data(), size, MSG_WAITALL, AsGeneric(sender_), &sender_size);
  bytes.resize(std::max<ssize_t>(count, 0));
  return bytes;
}

Gbk HandPeer::ReadThrough(GbkView end) {
  Gbk text;
  while (!text.bytes().ends_with(end.bytes())) {
    // One byte at a time, so that whatever follows `end` stays in the socket for the next Read. If
    // the stream ends or falls silent first, the text so far is returned.
    const Bytes next = Read(1);
    if (next.empty()) break;
    text += ByteView(next).AsText();
  }
  return text;
}

void HandPeer::Write(ByteView bytes) {
  // Without MSG_NOSIGNAL, writing to a closed stream would end the test program with SIGPIPE.
  sendto(Connection(), bytes.data(), bytes.size(), MSG_NOSIGNAL,
         is_stream_ ? nullptr : AsGeneric(sender_), is_stream_ ? 0 : sizeof sender_);
}

void HandPeer::EndOutput() { shutdown(Connection(), SHUT_WR); }

void HandPeer::HangUp() {
  // Back at -1, a second call does nothing, and the next Read or Write accepts a new connection.
  if (connection_ >= 0) close(std::exchange(connection_, -1));
}

}  // namespace vexa
