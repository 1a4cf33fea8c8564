// The network thread's work: it opens a connection when asked to, and queues what happens on it.
#pragma once

#include <condition_variable>
#include <deque>

#include "tradegw/tls/tls_stream.h"

namespace vexa::gateway {

struct LinkEvent {
  enum class Kind { kOpened, kBytes, kClosed };

  Kind kind;
  Bytes bytes = {};
  Gbk why = {};
};

// Any thread may call. It knows nobody, so its thread can be left behind in a name lookup.
class TlsNetwork {
 public:
  explicit TlsNetwork(std::vector<TradeServerAddress> addresses)
      : addresses_(std::move(addresses)) {}

  // The network thread, until Stop.
  void Run();
  void Stop();
  [[nodiscard]] bool WaitForEnd(std::chrono::milliseconds limit);

  void Open(ProxySettings proxy);
  void Send(ByteView bytes);
  // Also forgets the events that wait, and what has not arrived: an order that the user has been
  // told is lost must not reach the broker once the network is back.
  void Drop();
  // Nothing when the limit has passed, or after Stop.
  std::optional<LinkEvent> NextEvent(std::chrono::milliseconds limit);

 private:
  // Each Open starts an attempt, which Drop and Stop end: what it then still does goes nowhere.
  using Attempt = uint64_t;

  void EndAttempt();
  void Serve(Attempt attempt, const ProxySettings& proxy);
  std::shared_ptr<TlsStream> NewStream(Attempt attempt);
  // Until the stream ends. Tells whether anything came.
  bool Relay(Attempt attempt, TlsStream& stream);
  void Report(Attempt attempt, LinkEvent event);

  std::vector<TradeServerAddress> addresses_;  // The network thread's own.

  std::mutex mutex_;
  std::condition_variable work_;  // Wakes the network thread.
  std::condition_variable news_;  // Wakes those who wait for it.
  std::optional<ProxySettings> wanted_;
  Attempt attempt_ = 0;
  std::shared_ptr<TlsStream> stream_;
  std::deque<LinkEvent> events_;
  bool stopped_ = false;
  bool ended_ = false;
};

}  // namespace vexa::gateway
