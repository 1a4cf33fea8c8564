// In which phase each exchange is. Whether it takes orders and cancels, and whether they fill,
// follows from this alone.
#pragma once

#include "sim/broker/contracts.h"
#include "tradegw/wire/messages.h"

namespace vexa {

class ExchangePhases {
 public:
  // An auction, of which the last minute matches, opens a trading day. In a break, and after the
  // close, quotes can still come.
  gateway::ExchangePhase Of(const BrokerContract& contract) const;
  // That of its contracts which are the most open.
  gateway::ExchangePhase Of(const SimMarket& market) const;
  // Whatever the clock says, until it is set to nothing.
  void Set(const SimMarket& market, std::optional<gateway::ExchangePhase> phase);

 private:
  std::map<const SimMarket*, gateway::ExchangePhase> set_;
};

// Both orders and cancels.
bool TakesOrders(gateway::ExchangePhase phase);

}  // namespace vexa
