// The network between the terminal and the simulator: an address of its own, from which all three
// links go on to the simulator. Each can be slow, hold back what it carries, or break.
//
//   Relay relay(terminal.simulator().host());
//   WritePublicServers({relay.host()});
//   PointHomeAtBroker(relay.host());
//   ASSERT_TRUE(terminal.Start());
//   relay.Set(Relay::kRealTime, {.held = true});
#pragma once

#include <chrono>
#include <map>
#include <memory>

#include <QHostAddress>
#include <QThread>

#include "platform/os/gbk.h"

class QTcpServer;

namespace vexa {

class Relay {
 public:
  // By their ports.
  enum Link : uint16_t { kInfo = 13792, kRealTime = 13793, kBroker = 13794 };

  struct Conditions {
    // How much later the terminal gets what the simulator sends.
    std::chrono::milliseconds delay{};
    // Nothing arrives on either side, and the connections stand.
    bool held = false;
    // There are none, and new ones end at once.
    bool cut = false;
  };

  explicit Relay(const Gbk& server);
  ~Relay();

  // The dotted address.
  Gbk host() const { return Gbk(address_.toString()); }
  // In force once it returns.
  void Set(Link link, const Conditions& conditions);
  // Ends the present connections. New ones are made.
  void Break(Link link);
  // So far.
  int ConnectionCount(Link link);

 private:
  struct Port {
    std::unique_ptr<QTcpServer> listener;
    Conditions conditions;
    int connection_count = 0;
  };

  void Run(const std::function<void()>& job);
  bool Listen();
  void Accept(Link link);

  QThread thread_;
  QObject on_thread_;
  QHostAddress server_;
  QHostAddress address_;
  // The rest belongs to that thread.
  std::map<Link, Port> ports_;
};

}  // namespace vexa
