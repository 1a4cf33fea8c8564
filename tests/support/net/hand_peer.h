// The far end of a connection, which a test plays by hand on a loopback address of its own.
#pragma once

#include <netinet/in.h>

#include "platform/os/network/socket.h"

namespace vexa {

// Every wait is bounded, and runs no event loop.
class HandPeer {
 public:
  // Port 0 takes a free one.
  explicit HandPeer(uint16_t port = 0, Socket::Type type = Socket::Type::kStream);
  HandPeer(const HandPeer&) = delete;
  HandPeer& operator=(const HandPeer&) = delete;
  ~HandPeer();

  const Gbk& host() const { return host_; }
  uint16_t port() const { return port_; }
  Gbk HostAndPort() const;

  // The first Read or Write accepts a connection; a datagram peer answers whom it has read from.
  // Fewer bytes than `size` when the stream ends, or the datagram does.
  Bytes Read(size_t size);
  Gbk ReadThrough(GbkView end);
  void Write(ByteView bytes);
  // The other side reads to an end, but can still send.
  void EndOutput();
  void HangUp();

 private:
  int Connection();

  bool is_stream_;
  int listener_;
  int connection_ = -1;
  sockaddr_in sender_{};
  Gbk host_;
  uint16_t port_ = 0;
};

}  // namespace vexa
