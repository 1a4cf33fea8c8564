/*
 * Works out a phase from the market's clock, unless one has been set by hand for that market. A
 * set phase covers all the market's contracts, while the clock is asked for each group.
 */
#include "sim/broker/exchange_phases.h"

namespace vexa {
namespace {

using enum gateway::ExchangePhase;

constexpr std::chrono::minutes kMatching{1};
// The order decides the phase of a whole market. kClosed must stay last, as it is the fallback
// that always matches.
constexpr auto kMostOpenFirst =
    std::to_array({kContinuous, kAuctionOrdering, kAuctionMatching, kNoTrading, kClosed});

gateway::ExchangePhase PhaseByClock(const SimMarket& market, const SimGroup& group) {
  if (market.IsTrading(group)) return kContinuous;
  const std::chrono::seconds left = market.UntilOpening(group);
  const bool has_auction = market.exchange().kind == MarketKind::kDomesticFutures;
  // Nothing left until the opening is no auction. With 61 seconds left orders are still taken,
  // with 60 they are being matched.
  if (has_auction && left.count() > 0 && left <= kOpeningAuction) {
    return left > kMatching ? kAuctionOrdering : kAuctionMatching;
  }
  return market.IsRunning() ? kNoTrading : kClosed;
}

}  // namespace

gateway::ExchangePhase ExchangePhases::Of(const BrokerContract& contract) const {
  if (!contract.market) return kContinuous;
  const auto set = set_.find(contract.market);
  return set != set_.end() ? set->second
                           : PhaseByClock(*contract.market, contract.instrument->group());
}

gateway::ExchangePhase ExchangePhases::Of(const SimMarket& market) const {
  const auto set = set_.find(&market);
  if (set != set_.end()) return set->second;
  return *std::ranges::find_if(kMostOpenFirst, [&](gateway::ExchangePhase phase) {
    return phase == kClosed || std::ranges::any_of(market.exchange().groups, [&](auto& group) {
             return PhaseByClock(market, group) == phase;
           });
  });
}

// Setting nothing just erases the entry, which hands the market back to the clock.
void ExchangePhases::Set(const SimMarket& market, std::optional<gateway::ExchangePhase> phase) {
  set_.erase(&market);
  if (phase) set_[&market] = *phase;
}

bool TakesOrders(gateway::ExchangePhase phase) {
  return phase == kContinuous || phase == kAuctionOrdering;
}

}  // namespace vexa
