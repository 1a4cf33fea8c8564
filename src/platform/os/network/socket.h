// IPv4 sockets. Nothing here raises SIGPIPE, and no descriptor passes to a started program.
#pragma once

#include <array>
#include <chrono>
#include <optional>
#include <span>

#include "platform/os/bytes.h"

namespace vexa {

struct Ipv4Address {
  // The dotted form only.
  static std::optional<Ipv4Address> Parse(GbkView text);
  Gbk ToText() const;
  bool operator==(const Ipv4Address&) const = default;

  std::array<uint8_t, 4> bytes = {};
};

// A dotted address, or the first address of a name. One attempt, which may block for seconds.
std::optional<Ipv4Address> ResolveHost(GbkView host);

enum class IoStatus {
  kOk,
  kWouldBlock,  // On a blocking socket: its time-out has passed.
  kEndOfStream,
  kFailed,
};

struct [[nodiscard]] IoResult {
  bool ok() const { return status == IoStatus::kOk; }

  IoStatus status = IoStatus::kFailed;
  size_t size = 0;
};

// Blocking until told otherwise, and closed with its owner.
class Socket {
 public:
  enum class Type { kStream, kDatagram };

  [[nodiscard]] static std::optional<Socket> Open(Type type = Type::kStream);
  Socket(Socket&& other) noexcept;
  Socket& operator=(Socket&& other) noexcept;
  ~Socket();

  // Leaves the socket blocking.
  [[nodiscard]] bool Connect(Ipv4Address address, uint16_t port, std::chrono::milliseconds limit);
  [[nodiscard]] bool SetBlocking(bool blocking);
  // For each blocking send and receive.
  [[nodiscard]] bool SetTimeout(std::chrono::milliseconds limit);
  // A short send then leaves at once, instead of waiting for more to go with it.
  [[nodiscard]] bool SetNoDelay();

  IoResult Send(ByteView bytes);
  IoResult Receive(std::span<uint8_t> buffer);
  // Also true when a receive would report an error or the end of the stream.
  [[nodiscard]] bool WaitReadable(std::chrono::milliseconds limit);

  // Wakes another thread that waits in this socket, which closing it would not.
  void Shutdown();
  // What has been sent and not yet received is then lost with the socket. Otherwise the system goes
  // on delivering it, even long after the socket was closed.
  void DiscardUnsent();

  // For QSocketNotifier.
  int descriptor() const { return descriptor_; }

 private:
  explicit Socket(int descriptor) : descriptor_(descriptor) {}

  int descriptor_;
};

}  // namespace vexa
