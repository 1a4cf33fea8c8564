// The condition orders that the broker holds, and turns into orders when a quote meets them.
#pragma once

#include "sim/broker/order_desk.h"

namespace vexa {

class ConditionDesk {
 public:
  ConditionDesk(BrokerOffice& office, OrderDesk& orders) : office_(office), orders_(orders) {}

  // Checks and numbers it. Announce follows, once the answer has gone.
  PlacedOrder Accept(BrokerAccount& account, const gateway::InsertCondition& request,
                     OrderName origin);
  void Announce(BrokerAccount& account, int32_t number);
  BrokerRefusal Cancel(BrokerAccount& account, int32_t number);
  void OnQuote(const SimInstrument& instrument);
  // Only those that wait until they are cancelled live on.
  void EndDay();

 private:
  void Fire(BrokerAccount& account, ServerConditionOrder& record);

  BrokerOffice& office_;
  OrderDesk& orders_;
};

}  // namespace vexa
