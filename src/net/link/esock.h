// One TCP connection: blocking while a login thread drives it, then by events on the UI thread.
#pragma once

#include <atomic>
#include <condition_variable>
#include <memory>
#include <mutex>

#include "platform/os/messages.h"
#include "platform/os/network/socket.h"

class QSocketNotifier;

namespace vexa {

// How long a blocking send or receive waits.
inline std::atomic<std::chrono::milliseconds> BlockingIoLimit = std::chrono::milliseconds(20'000);

// It belongs to one thread at a time, and from AsyncSelect on to the UI thread. Only Abort and
// IsArmed may come from elsewhere. Owned by a shared_ptr, it outlives any event that it is
// handling.
class ESock : public std::enable_shared_from_this<ESock> {
 public:
  static constexpr int kMaxSockets = 64;

  ESock();
  virtual ~ESock();

  [[nodiscard]] bool Create();
  [[nodiscard]] bool Connect(GbkView host, uint16_t port);
  // Tells nobody.
  virtual void Close();
  // Makes whatever blocks on this object fail soon, and everything after it too.
  void Abort();
  bool IsOpen() const { return socket_.has_value(); }
  // Hands the blocking connection over, and is closed.
  [[nodiscard]] std::optional<Socket> TakeSocket();

  IoResult Send(ByteView bytes);
  IoResult Recv(std::span<uint8_t> buffer);
  // Blocks until the buffer is full. A peer that trickles gets no more time than a silent one.
  [[nodiscard]] bool RecvAll(std::span<uint8_t> buffer);

  // Ends the blocking use. A worker must not touch the object after this call.
  [[nodiscard]] bool AsyncSelect();
  // Whether the UI thread has taken over.
  bool IsArmed() const { return armed_; }

 protected:
  virtual void OnArmed() {}
  // There are bytes, an error or the end of the stream. Never entered twice, even by a modal box.
  virtual void OnRead() = 0;
  virtual void OnWrite() = 0;
  // As while a box stands open under OnRead.
  bool HasUnreadBytes() { return socket_ && socket_->WaitReadable(std::chrono::milliseconds(0)); }
  // Whether OnWrite is wanted.
  void WatchWritable(bool wanted);

 private:
  // A notifier may be dropped from inside its own signal.
  struct NotifierDeleter {
    void operator()(QSocketNotifier* notifier) const;
  };
  using Notifier = std::unique_ptr<QSocketNotifier, NotifierDeleter>;

  std::optional<Ipv4Address> Resolve(GbkView host);
  bool ConnectWithTimeout(Ipv4Address address, uint16_t port);
  void StartWatching();
  void DispatchRead();

  std::mutex mutex_;  // Keeps Abort away from a socket that is being made or closed.
  std::condition_variable abort_signal_;
  std::atomic<bool> aborted_ = false;
  std::optional<Socket> socket_;

  std::atomic<bool> armed_ = false;
  bool reading_ = false;
  Notifier readable_;
  Notifier writable_;
  Mailbox mailbox_;
};

}  // namespace vexa
