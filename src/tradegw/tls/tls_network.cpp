/*
 * Makes connections on one thread and queues what happens on them for another. Open leaves a wish
 * that Run picks up, Serve tries the addresses in turn, and Relay turns what arrives into events
 * for NextEvent. The attempt number holds this together: raising it under the mutex makes whatever
 * an older attempt still reports count for nothing.
 */
#include "tradegw/tls/tls_network.h"

#include <utility>

#include "tradegw/trade_gateway.h"

namespace vexa::gateway {
namespace {

// A broker that sends faster than we read is made to wait.
constexpr size_t kMostWaitingEvents = 256;

}  // namespace

void TlsNetwork::Run() {
  std::unique_lock lock(mutex_);
  for (;;) {
    work_.wait(lock, [this] { return stopped_ || wanted_; });
    if (stopped_) break;
    const ProxySettings proxy = *std::exchange(wanted_, std::nullopt);
    // Read under the same lock as the wish, so that the two belong together. The lock is then
    // released, as connecting and receiving block.
    const Attempt attempt = attempt_;
    lock.unlock();
    Serve(attempt, proxy);
    lock.lock();
  }
  ended_ = true;
  news_.notify_all();
}

void TlsNetwork::Serve(Attempt attempt, const ProxySettings& proxy) {
  OpenFailure told;
  for (auto address = addresses_.begin(); address != addresses_.end(); ++address) {
    const std::shared_ptr<TlsStream> stream = NewStream(attempt);
    if (!stream) return;
    const std::optional<OpenFailure> failure = stream->Open(*address, proxy);
    if (!failure) {
      // The next attempt starts here, unless this one connects and then says nothing.
      const bool spoke = Relay(attempt, *stream);
      // With A, B and C, where B connected, the order becomes B, C, A if B sent something, and C,
      // A, B if it did not.
      std::rotate(addresses_.begin(), spoke ? address : address + 1, addresses_.end());
      return;
    }
    // The first telling failure is kept; without one, the last failure is reported.
    if (!told.telling) told = *failure;
  }
  Report(attempt, {.kind = LinkEvent::Kind::kClosed, .why = told.text});
}

std::shared_ptr<TlsStream> TlsNetwork::NewStream(Attempt attempt) {
  // Check and store share one lock, so EndAttempt either finds this stream and aborts it, or has
  // already made the attempt outdated.
  const std::scoped_lock lock(mutex_);
  if (attempt != attempt_) return nullptr;
  return stream_ = std::make_shared<TlsStream>();
}

bool TlsNetwork::Relay(Attempt attempt, TlsStream& stream) {
  Report(attempt, {.kind = LinkEvent::Kind::kOpened});
  bool spoke = false;
  for (Bytes bytes; !(bytes = stream.Receive()).empty(); spoke = true) {
    Report(attempt, {.kind = LinkEvent::Kind::kBytes, .bytes = std::move(bytes)});
  }
  Report(attempt, {.kind = LinkEvent::Kind::kClosed, .why = kTradeLinkDownText});
  return spoke;
}

void TlsNetwork::Report(Attempt attempt, LinkEvent event) {
  std::unique_lock lock(mutex_);
  // EndAttempt empties the queue and so frees a thread that waits here. The attempt is compared
  // only afterwards, since it may have ended during the wait.
  work_.wait(lock, [this] { return events_.size() < kMostWaitingEvents; });
  if (attempt != attempt_) return;
  events_.push_back(std::move(event));
  lock.unlock();
  news_.notify_all();
}

std::optional<LinkEvent> TlsNetwork::NextEvent(std::chrono::milliseconds limit) {
  std::unique_lock lock(mutex_);
  news_.wait_for(lock, limit, [this] { return stopped_ || !events_.empty(); });
  if (events_.empty()) return std::nullopt;
  LinkEvent event = std::move(events_.front());
  events_.pop_front();
  // There is room again for a Report that waits on a full queue.
  work_.notify_one();
  return event;
}

void TlsNetwork::Open(ProxySettings proxy) {
  // Has to come before the wish is stored, because it clears wanted_.
  EndAttempt();
  const std::scoped_lock lock(mutex_);
  wanted_ = std::move(proxy);
  work_.notify_one();
}

void TlsNetwork::Send(ByteView bytes) {
  const std::scoped_lock lock(mutex_);
  if (stream_) stream_->Send(bytes);
}

void TlsNetwork::Drop() {
  {
    const std::scoped_lock lock(mutex_);
    if (stream_) stream_->DiscardUnsent();
  }
  EndAttempt();
}

void TlsNetwork::EndAttempt() {
  const std::scoped_lock lock(mutex_);
  ++attempt_;
  wanted_.reset();
  events_.clear();
  // The network thread has its own share of the stream, which stays alive until its blocked call
  // has returned.
  if (stream_) std::exchange(stream_, nullptr)->Abort();
  work_.notify_one();
}

void TlsNetwork::Stop() {
  {
    const std::scoped_lock lock(mutex_);
    // Set before EndAttempt wakes the network thread, which then finds it and leaves Run.
    stopped_ = true;
  }
  EndAttempt();
  news_.notify_all();
}

bool TlsNetwork::WaitForEnd(std::chrono::milliseconds limit) {
  std::unique_lock lock(mutex_);
  return news_.wait_for(lock, limit, [this] { return ended_; });
}

}  // namespace vexa::gateway
