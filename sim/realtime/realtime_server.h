// The real-time port: passes on to each client what happens in the markets.
#pragma once

#include "sim/link/sim_port.h"
#include "sim/market/world.h"

namespace vexa {

class SimRealtimeLink;

class SimRealtimeServer : public SimMarketListener {
 public:
  struct Subscription {
    SimMarket* market;
    SimInstrument* instrument;
  };

  explicit SimRealtimeServer(SimWorld& world);

  SimPort& port() { return port_; }
  // Those of all clients, each once, in the order of market and code.
  std::vector<Subscription> Subscriptions();
  // Changes whenever the subscriptions may have.
  int revision() const { return revision_; }
  void SendItem(RtItemType type, ByteView body = {});

  void OnQuote(const SimMarket& market, SimInstrument& instrument, Change change) override;
  void OnClock(const SimMarket& market, bool status_changed) override;

 private:
  const std::vector<SimRealtimeLink*>& Clients();

  int revision_ = 0;
  int clients_revision_ = 0;
  std::vector<SimRealtimeLink*> clients_;
  SimPort port_;
};

}  // namespace vexa
