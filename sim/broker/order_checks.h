// Which orders the broker takes.
#pragma once

#include "sim/broker/office.h"

namespace vexa {

// What holds at any time: the contract, which may be null, the codes, the volume and the tick.
BrokerRefusal CheckOrderTerms(const BrokerContract* contract, const OrderRequest& order);
// The exchange's: its phase and the day's limits.
BrokerRefusal CheckAtExchange(const BrokerOffice& office, const BrokerContract& contract,
                              OrderPriceType type, double price);
// The money and the lots.
BrokerRefusal CheckMeans(const BrokerAccount& account, const BrokerContract& contract,
                         const OrderRequest& order);

// The price at which an order's need of money is reckoned.
double FreezingPriceOf(const BrokerContract& contract, const OrderRequest& order);
// The largest order at the present price that money and lots allow.
int32_t LargestOrder(const BrokerAccount& account, const BrokerContract& contract,
                     const MaxVolumeRequest& request);

}  // namespace vexa
