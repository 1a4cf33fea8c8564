/*
 * Joins a listener to a TlsNetwork by means of two threads. One runs the network's own loop; the
 * other takes the queued events and calls the listener with them, and with a regular tick in
 * between. Open, Send and Close go straight to the network, and what comes of them returns through
 * the queue.
 */
#include "tradegw/tls/tls_link.h"

#include <thread>

#include <QDeadlineTimer>

#include "tradegw/tls/tls_network.h"

namespace vexa {
namespace gateway {
namespace {

constexpr std::chrono::milliseconds kTickInterval{50};
// Only a name lookup, which nothing can interrupt, keeps the network thread for longer.
constexpr std::chrono::milliseconds kEndingPatience{500};

// Runs a TlsNetwork for as long as it lives.
class NetworkThread {
 public:
  // The thread's lambda holds a share of the network, which therefore outlives this object if the
  // thread has to be detached.
  explicit NetworkThread(const TradeServerGroup& servers)
      : network_(std::make_shared<TlsNetwork>(servers.addresses)),
        thread_([network = network_] { network->Run(); }) {}

  ~NetworkThread() {
    network_->Stop();
    if (network_->WaitForEnd(kEndingPatience)) {
      thread_.join();
    } else {
      thread_.detach();
    }
  }

  TlsNetwork* operator->() const { return network_.get(); }

 private:
  std::shared_ptr<TlsNetwork> network_;
  std::thread thread_;
};

class TlsGatewayLink final : public GatewayLink {
 public:
  TlsGatewayLink(const TradeServerGroup& servers, GatewayLinkListener& listener)
      : listener_(listener),
        network_(servers),
        dispatcher_([this](const std::stop_token& stop) { Dispatch(stop); }) {}

  // The stop request comes first, because NextEvent no longer waits after Stop and the loop would
  // spin. The dispatch thread is joined here, so this must not run inside a listener call.
  ~TlsGatewayLink() override {
    dispatcher_.request_stop();
    network_->Stop();
  }

  void Open() override { network_->Open(ProxySettings::Load()); }
  void Send(ByteView bytes) override { network_->Send(bytes); }
  void Close() override { network_->Drop(); }

 private:
  void Dispatch(const std::stop_token& stop) {
    QDeadlineTimer next_tick(kTickInterval);
    while (!stop.stop_requested()) {
      // Waiting only for what is left keeps a stream of events from putting off the tick: an event
      // after 20 ms leaves 30 ms.
      const std::chrono::milliseconds left(next_tick.remainingTime());
      if (const auto event = network_->NextEvent(left)) Deliver(*event);
      if (next_tick.hasExpired()) {
        next_tick.setRemainingTime(kTickInterval);
        listener_.OnLinkTick();
      }
    }
  }

  void Deliver(const LinkEvent& event) {
    switch (event.kind) {
      case LinkEvent::Kind::kOpened:
        return listener_.OnLinkOpened();
      case LinkEvent::Kind::kBytes:
        return listener_.OnLinkBytes(event.bytes);
      case LinkEvent::Kind::kClosed:
        return listener_.OnLinkClosed(event.why);
    }
  }

  GatewayLinkListener& listener_;
  NetworkThread network_;
  // Last, so that it starts when the members it uses exist, and is joined before they go.
  std::jthread dispatcher_;
};

}  // namespace
}  // namespace gateway

std::unique_ptr<GatewayLink> MakeTlsGatewayLink(const TradeServerGroup& servers,
                                                GatewayLinkListener& listener) {
  return std::make_unique<gateway::TlsGatewayLink>(servers, listener);
}

}  // namespace vexa
