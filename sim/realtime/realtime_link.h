// A client of the real-time server: what it has subscribed to, and the items on their way to it.
#pragma once

#include <unordered_map>

#include "net/wire/realtime_frames.h"
#include "sim/link/sim_link.h"
#include "sim/market/world.h"

namespace vexa {

// Items are gathered, and leave together when the event loop next turns or a frame is full.
class SimRealtimeLink : public SimLink, public SimMarketListener {
 public:
  // `on_change` is called when the link has logged in, changed its subscriptions or gone.
  SimRealtimeLink(std::unique_ptr<QTcpSocket> socket, const LinkConditions& conditions,
                  SimWorld& world, std::function<void()> on_change);
  ~SimRealtimeLink() override;

  const std::unordered_map<SimInstrument*, SimMarket*>& subscriptions() const {
    return subscriptions_;
  }
  void SendItem(RtItemType type, ByteView body);

  void OnQuote(const SimMarket& market, SimInstrument& instrument, Change change) override;
  void OnClock(const SimMarket& market, bool status_changed) override;

 private:
  void OnFrame(const PacketHead& head, ByteView body) override;
  void OnDrained() override;
  void LogIn(ByteView body);
  void ChangeSubscriptions(ByteView body);
  void ChangeSubscription(SubscriptionOp operation, const STK_INFO& stock);
  void SendAllOf(const SimInstrument& instrument, const SimMarket& market);

  // Where the next few items go.
  Bytes& Items();
  void SendItems();
  void Flush();

  SimWorld& world_;
  std::function<void()> on_change_;
  std::unordered_map<SimInstrument*, SimMarket*> subscriptions_;
  Bytes items_;
  bool flush_posted_ = false;
  // Quotes are left out while the client lags, and made up for with the latest of each.
  bool lagging_ = false;
};

}  // namespace vexa
