/*
 * Relays what happens in the simulated markets to the connected real-time clients. The constructor
 * registers as a listener with each market, and each quote or clock event then goes to the links
 * in turn. Links get a callback that raises revision_, and that one counter tells both the cached
 * client list and outside callers when to look again.
 */
#include "sim/realtime/realtime_server.h"

#include <map>
#include <utility>

#include <QTcpSocket>

#include "sim/realtime/realtime_link.h"

namespace vexa {

SimRealtimeServer::SimRealtimeServer(SimWorld& world)
    : port_(kRealTimePort, [this, &world](auto socket, const LinkConditions& conditions) {
        return std::make_unique<SimRealtimeLink>(std::move(socket), conditions, world,
                                                 [this] { ++revision_; });
      }) {
  for (SimMarket& market : world.markets()) market.AddListener(*this);
}

std::vector<SimRealtimeServer::Subscription> SimRealtimeServer::Subscriptions() {
  // The map sorts and removes duplicates: two clients watching one instrument share a key, so the
  // second write only replaces the first.
  std::map<std::pair<uint16_t, GbkView>, Subscription> ordered;
  for (const SimRealtimeLink* client : Clients()) {
    for (const auto& [instrument, market] : client->subscriptions()) {
      const SimListing& listing = instrument->listing();
      ordered[{listing.market_code, listing.code}] = {market, instrument};
    }
  }
  std::vector<Subscription> subscriptions;
  for (const auto& [key, subscription] : ordered) subscriptions.push_back(subscription);
  return subscriptions;
}

void SimRealtimeServer::SendItem(RtItemType type, ByteView body) {
  for (SimRealtimeLink* client : Clients()) client->SendItem(type, body);
}

void SimRealtimeServer::OnQuote(const SimMarket& market, SimInstrument& instrument, Change change) {
  for (SimRealtimeLink* client : Clients()) client->OnQuote(market, instrument, change);
}

void SimRealtimeServer::OnClock(const SimMarket& market, bool status_changed) {
  for (SimRealtimeLink* client : Clients()) client->OnClock(market, status_changed);
}

const std::vector<SimRealtimeLink*>& SimRealtimeServer::Clients() {
  // Refills the cache only if revision_ has moved since the last call. The cast holds because the
  // factory above creates nothing but SimRealtimeLink.
  if (std::exchange(clients_revision_, revision_) != revision_) {
    clients_.clear();
    for (SimLink* link : port_.Clients()) clients_.push_back(static_cast<SimRealtimeLink*>(link));
  }
  return clients_;
}

}  // namespace vexa
