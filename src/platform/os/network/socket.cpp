#include "platform/os/network/socket.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <netdb.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <utility>

#include "platform/os/format.h"

namespace vexa {
namespace {

using std::chrono::milliseconds;

constexpr int kNoDescriptor = -1;
// Left to itself, the system goes on sending into a dead link for a quarter of an hour.
constexpr unsigned kUnacknowledgedMilliseconds = 30'000;

template <typename Call>
auto Uninterrupted(Call call) {
  auto result = call();
  while (result < 0 && errno == EINTR) result = call();
  return result;
}

bool WaitFor(int descriptor, short event, milliseconds limit) {
  pollfd watched{.fd = descriptor, .events = event};
  return Uninterrupted([&] { return poll(&watched, 1, static_cast<int>(limit.count())); }) > 0;
}

IoResult ToResult(ssize_t count) {
  if (count >= 0) return {IoStatus::kOk, static_cast<size_t>(count)};
  return {errno == EAGAIN ? IoStatus::kWouldBlock : IoStatus::kFailed};
}

// A refused connection makes the socket writable too.
bool FinishConnecting(int descriptor, milliseconds limit) {
  int error = 0;
  socklen_t size = sizeof error;
  return WaitFor(descriptor, POLLOUT, limit) &&
         getsockopt(descriptor, SOL_SOCKET, SO_ERROR, &error, &size) == 0 && error == 0;
}

}  // namespace

std::optional<Ipv4Address> Ipv4Address::Parse(GbkView text) {
  Ipv4Address address;
  if (inet_pton(AF_INET, std::string(text.bytes()).c_str(), address.bytes.data()) != 1) return {};
  return address;
}

Gbk Ipv4Address::ToText() const {
  return FormatGbk("%u.%u.%u.%u", bytes[0], bytes[1], bytes[2], bytes[3]);
}

std::optional<Ipv4Address> ResolveHost(GbkView host) {
  if (const auto dotted = Ipv4Address::Parse(host)) return dotted;
  const addrinfo hints{.ai_family = AF_INET, .ai_socktype = SOCK_STREAM};
  addrinfo* found = nullptr;
  if (getaddrinfo(std::string(host.bytes()).c_str(), nullptr, &hints, &found) != 0) return {};
  const in_addr first = reinterpret_cast<const sockaddr_in*>(found->ai_addr)->sin_addr;
  freeaddrinfo(found);
  return std::bit_cast<Ipv4Address>(first);
}

std::optional<Socket> Socket::Open(Type type) {
  const int kind = type == Type::kStream ? SOCK_STREAM : SOCK_DGRAM;
  const int descriptor = socket(AF_INET, kind | SOCK_CLOEXEC, 0);
  if (descriptor < 0) return std::nullopt;
  if (type == Type::kStream) {
    setsockopt(descriptor, IPPROTO_TCP, TCP_USER_TIMEOUT, &kUnacknowledgedMilliseconds,
               sizeof kUnacknowledgedMilliseconds);
  }
  return Socket(descriptor);
}

Socket::Socket(Socket&& other) noexcept
    : descriptor_(std::exchange(other.descriptor_, kNoDescriptor)) {}

Socket& Socket::operator=(Socket&& other) noexcept {
  std::swap(descriptor_, other.descriptor_);
  return *this;
}

Socket::~Socket() {
  if (descriptor_ != kNoDescriptor) close(descriptor_);
}

bool Socket::Connect(Ipv4Address address, uint16_t port, milliseconds limit) {
  const sockaddr_in peer{
      .sin_family = AF_INET, .sin_port = htons(port), .sin_addr = std::bit_cast<in_addr>(address)};
  if (!SetBlocking(false)) return false;
  const bool connected =
      connect(descriptor_, reinterpret_cast<const sockaddr*>(&peer), sizeof peer) == 0 ||
      (errno == EINPROGRESS && FinishConnecting(descriptor_, limit));
  return SetBlocking(true) && connected;
}

bool Socket::SetBlocking(bool blocking) {
  const int flags = fcntl(descriptor_, F_GETFL);
  return flags >= 0 &&
         fcntl(descriptor_, F_SETFL, blocking ? flags & ~O_NONBLOCK : flags | O_NONBLOCK) == 0;
}

bool Socket::SetTimeout(milliseconds limit) {
  const auto seconds = std::chrono::floor<std::chrono::seconds>(limit);
  const timeval time{seconds.count(), std::chrono::microseconds(limit - seconds).count()};
  return setsockopt(descriptor_, SOL_SOCKET, SO_RCVTIMEO, &time, sizeof time) == 0 &&
         setsockopt(descriptor_, SOL_SOCKET, SO_SNDTIMEO, &time, sizeof time) == 0;
}

bool Socket::SetNoDelay() {
  const int on = 1;
  return setsockopt(descriptor_, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on) == 0;
}

IoResult Socket::Send(ByteView bytes) {
  return ToResult(
      Uninterrupted([&] { return send(descriptor_, bytes.data(), bytes.size(), MSG_NOSIGNAL); }));
}

IoResult Socket::Receive(std::span<uint8_t> buffer) {
  const ssize_t count =
      Uninterrupted([&] { return recv(descriptor_, buffer.data(), buffer.size(), 0); });
  return count == 0 ? IoResult{IoStatus::kEndOfStream} : ToResult(count);
}

bool Socket::WaitReadable(milliseconds limit) { return WaitFor(descriptor_, POLLIN, limit); }

void Socket::Shutdown() { shutdown(descriptor_, SHUT_RDWR); }

void Socket::DiscardUnsent() {
  const linger no_time{.l_onoff = 1, .l_linger = 0};
  setsockopt(descriptor_, SOL_SOCKET, SO_LINGER, &no_time, sizeof no_time);
}

}  // namespace vexa
