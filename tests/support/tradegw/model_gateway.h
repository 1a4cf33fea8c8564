// The real gateway client on the simulated broker, with no socket and no thread between them.
//
// Bytes move and time passes only when the test says so, so the same calls always give the same
// replies. Create it after the TempHome.
//
//   ModelGateway model(clock);
//   model.gateway().TradeLogin(mailbox.handle(), {.account = "8801", .password = "p"});
//   model.Settle();
//   model.broker().TradeAt("rb2605", 3190);
#pragma once

#include "sim/broker/link/broker_connection.h"
#include "tradegw/gateway_client.h"

namespace vexa {

class ModelGateway {
 public:
  // Its world starts at TestStartTime, and stands still until it is moved.
  explicit ModelGateway(FakeClock& clock, uint64_t seed = 1);
  ~ModelGateway();

  TradeGateway& gateway() { return gateway_; }
  SimWorld& world() { return world_; }
  SimBroker& broker() { return broker_; }
  // For a further GatewayClient, which must go first.
  GatewayLinkMaker LinkMaker();

  // Carries all bytes, both ways. The replies are then posted, but not yet delivered.
  void Carry();
  // Carries only some, so that the rest is in flight.
  void CarrySome(SimRandom& random);
  // Carries bytes and delivers replies until neither is left. No time passes.
  void Settle();
  // Moves the FakeClock, but not the world's, and settles at each tick of the links.
  void Advance(std::chrono::milliseconds time);
  // Leaps to the same time on the next trading day, on which nothing has traded yet.
  void RollDay();

  // One of all that can go wrong at the broker or on the link, now or with a later request. A few
  // of them end the session.
  void InjectFault(SimRandom& random);
  // Ends them all. A dropped link is back within 10 s.
  void Mend();

 private:
  class Link;
  // One that the client has closed while requests were on their way.
  struct LeftLink {
    std::unique_ptr<BrokerConnection> connection;
    Bytes to_broker;
    uint32_t since = TickCount();
  };

  void Tick(std::chrono::milliseconds time);

  FakeClock& clock_;
  SimWorld world_;
  SimBroker broker_;
  std::vector<Link*> links_;
  std::vector<LeftLink> left_;
  bool delivers_late_ = false;
  // Rises whenever something is carried.
  uint64_t traffic_ = 0;
  GatewayClient gateway_{LinkMaker()};
};

}  // namespace vexa
