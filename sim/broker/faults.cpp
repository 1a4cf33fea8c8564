/*
 * Keeps planned faults under the index of their operation; Take returns the earliest added one
 * until its times are used up.
 */
#include "sim/broker/faults.h"

namespace vexa {

void BrokerFaults::Add(const gateway::Operation& like, BrokerFault fault) {
  planned_.emplace(like.index(), std::move(fault));
}

std::optional<BrokerFault> BrokerFaults::Take(const gateway::Operation& operation) {
  const auto [first, end] = planned_.equal_range(operation.index());
  if (first == end) return std::nullopt;
  // Copied first, since the erase below may destroy the stored one.
  const BrokerFault fault = first->second;
  if (--first->second.times <= 0) planned_.erase(first);
  return fault;
}

}  // namespace vexa
