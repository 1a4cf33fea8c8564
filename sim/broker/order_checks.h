// Which orders the broker takes.
#pragma once

#include "sim/broker/office.h"

namespace vexa {

// What holds at any time: the contract, which may be null, the codes, the volume and the tick.
BrokerRefusal CheckOrderTerms(const BrokerContract* contract, const OrderRequest& order);
// That, and what holds now: the session, the day's limits, the money and the lots.
BrokerRefusal CheckOrderNow(const BrokerAccount& account, const BrokerContract* contract,
                            const OrderRequest& order);

// The price at which an order's need of money is reckoned.
double FreezingPriceOf(const BrokerContract& contract, const OrderRequest& order);
// The largest order at the present price that money and lots allow.
int32_t LargestOrder(const BrokerAccount& account, const BrokerContract& contract,
                     const MaxVolumeRequest& request);

}  // namespace vexa
