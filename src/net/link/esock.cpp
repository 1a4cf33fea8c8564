/*
 * Runs a socket in two phases. First one thread drives it with blocking calls, from Create and
 * Connect to Send and RecvAll; then AsyncSelect makes it non-blocking and notifiers on the UI
 * thread call OnRead and OnWrite. The mutex covers the points where an Abort from another thread
 * could meet a socket being made, closed or taken.
 */
#include "net/link/esock.h"

#include <utility>

#include <QDeadlineTimer>
#include <QSocketNotifier>

#include "net/link/resolve.h"

namespace vexa {
namespace {

using namespace std::chrono_literals;

constexpr auto kConnectLimit = 5s;

std::atomic<int> open_sockets = 0;

}  // namespace

void ESock::NotifierDeleter::operator()(QSocketNotifier* notifier) const {
  // Deletion waits for the event loop, but the descriptor may be closed right after this, so
  // events must stop now.
  notifier->setEnabled(false);
  notifier->deleteLater();
}

ESock::ESock() = default;

ESock::~ESock() { ESock::Close(); }

bool ESock::Create() {
  Close();
  const std::scoped_lock lock(mutex_);
  auto socket = Socket::Open();
  if (!socket || !socket->SetTimeout(BlockingIoLimit) || !socket->SetNoDelay()) return false;
  // Counting before testing keeps two threads from both taking the last place: with 64 open, the
  // count becomes 65 and is put back.
  if (++open_sockets > kMaxSockets) {
    --open_sockets;
    return false;
  }
  socket_ = std::move(socket);
  return true;
}

bool ESock::Connect(GbkView host, uint16_t port) {
  const auto address = Resolve(host);
  return address && ConnectWithTimeout(*address, port);
}

std::optional<Ipv4Address> ESock::Resolve(GbkView host) {
  return ResolveWithRetries(host, [this](std::chrono::milliseconds pause) {
    std::unique_lock lock(mutex_);
    // True when the pause has run out without an abort. The predicate also catches an abort from
    // before the wait.
    return !abort_signal_.wait_for(lock, pause, [this] { return aborted_.load(); });
  });
}

bool ESock::ConnectWithTimeout(Ipv4Address address, uint16_t port) {
  // A shutdown that comes just before the connect is lost, hence the second look.
  return socket_ && !aborted_ && socket_->Connect(address, port, kConnectLimit) && !aborted_;
}

void ESock::Close() {
  armed_ = false;
  readable_.reset();
  writable_.reset();
  const std::scoped_lock lock(mutex_);
  if (socket_) --open_sockets;
  socket_.reset();
}

std::optional<Socket> ESock::TakeSocket() {
  const std::scoped_lock lock(mutex_);
  if (socket_) --open_sockets;
  return std::exchange(socket_, std::nullopt);
}

void ESock::Abort() {
  const std::scoped_lock lock(mutex_);
  aborted_ = true;
  if (socket_) socket_->Shutdown();
  abort_signal_.notify_all();
}

IoResult ESock::Send(ByteView bytes) { return socket_ ? socket_->Send(bytes) : IoResult(); }

IoResult ESock::Recv(std::span<uint8_t> buffer) {
  return socket_ ? socket_->Receive(buffer) : IoResult();
}

bool ESock::RecvAll(std::span<uint8_t> buffer) {
  const QDeadlineTimer deadline(BlockingIoLimit.load());
  while (!buffer.empty()) {
    // The deadline covers the whole buffer: if the first bytes take 5 s of 20, the rest has 15.
    const std::chrono::milliseconds left(deadline.remainingTime());
    if (!socket_ || !socket_->WaitReadable(left)) return false;
    const IoResult received = Recv(buffer);
    if (!received.ok()) return false;
    buffer = buffer.subspan(received.size);
  }
  return true;
}

bool ESock::AsyncSelect() {
  if (!socket_ || !socket_->SetBlocking(false)) return false;
  if (IsUiThread()) {
    StartWatching();
  } else {
    PostTask(mailbox_.handle(), [this] { StartWatching(); });
  }
  return true;
}

void ESock::StartWatching() {
  // Close or Abort may have come between a worker's AsyncSelect and this task.
  if (!socket_ || armed_ || aborted_) return;
  readable_.reset(new QSocketNotifier(socket_->descriptor(), QSocketNotifier::Read));
  QObject::connect(readable_.get(), &QSocketNotifier::activated, [this] { DispatchRead(); });
  writable_.reset(new QSocketNotifier(socket_->descriptor(), QSocketNotifier::Write));
  QObject::connect(writable_.get(), &QSocketNotifier::activated, [this] { OnWrite(); });
  // Set before OnArmed, so that code called from there already finds IsArmed true.
  armed_ = true;
  OnArmed();
}

void ESock::WatchWritable(bool wanted) {
  if (writable_) writable_->setEnabled(wanted);
}

void ESock::DispatchRead() {
  if (reading_) {  // From a modal box under OnRead: the bytes wait until that returns.
    // Left enabled, the notifier would keep firing while the bytes lie unread.
    readable_->setEnabled(false);
    return;
  }
  // OnRead may lead to the release of the last other reference.
  const auto keep_alive = weak_from_this().lock();
  reading_ = true;
  OnRead();
  reading_ = false;
  // A Close under OnRead has dropped the notifier.
  if (readable_) readable_->setEnabled(true);
}

}  // namespace vexa
