/*
 * Builds one market for each exchange, fills them with listings and moves them through time
 * together. The world's own clock is set first, and each market is then moved to it, either step
 * by step or in one jump. Markets sit in a deque, which leaves its elements in place as it grows,
 * so pointers from FindMarket stay good.
 */
#include "sim/market/world.h"

#include <algorithm>

#include "sim/market/listings/options_listing.h"

namespace vexa {
namespace {

using namespace std::chrono;

constexpr minutes kMorning = 9h + 35min;

bool TradesFuturesAt(const SimMarket& market, SimTime time) {
  if (market.exchange().kind != MarketKind::kDomesticFutures) return false;
  const SimClock clock = market.calendar().ClockAt(time);
  const auto in_session = [&](const SimGroup& group) { return IsInSession(group, clock.time); };
  return market.calendar().IsRunning(clock) &&
         std::ranges::any_of(market.exchange().groups, in_session);
}

}  // namespace

SimTime LatestOpenMorning(SimTime now) {
  const SimCalendar calendar(SimExchangeOf(market_code::kShse));
  return BeijingTime(calendar.LatestDay({BeijingDate(now), kMorning}), kMorning);
}

SimWorld::SimWorld(uint64_t seed, SimTime start, size_t instrument_count, NewDays new_days)
    : now_(start) {
  for (const SimExchange& exchange : SimExchanges()) {
    markets_.emplace_back(exchange, seed, start, new_days);
  }
  // The markets must exist by now, as Add looks them up. The options come later because their
  // listing is handed the world, with futures and securities already in it.
  size_t listed = Add(ListFutures(BeijingDate(start))) + Add(ListSecurities());
  listed += Add(ListOptions(*this));
  bonds_ = ListBonds(*FindMarket(market_code::kCffex));
  for (const SimBondIssue& issue : bonds_.issues) listed += Add(issue.listings);
  // Fillers only close the gap: 5,000 wanted with 1,200 listed adds 3,800, while 1,000 wanted adds
  // none and removes none.
  const size_t wanted = std::min(instrument_count, kMaxInstruments);
  if (wanted > listed) Add(ListFillerShares(wanted - listed));
}

size_t SimWorld::Add(std::vector<SimListing> listings) {
  for (SimListing& listing : listings) {
    // Each listing must name the code of an existing market, as the result is used unchecked.
    SimMarket* market = FindMarket(listing.market_code);
    market->Add(std::move(listing));
  }
  return listings.size();
}

SimMarket* SimWorld::FindMarket(uint16_t code) {
  for (SimMarket& market : markets_) {
    if (market.exchange().code == code) return &market;
  }
  return nullptr;
}

SimTime SimWorld::NextFuturesSession() const {
  SimTime time = now_;
  const auto trades_then = [&](const SimMarket& market) { return TradesFuturesAt(market, time); };
  while (std::ranges::none_of(markets_, trades_then)) time = floor<minutes>(time) + 1min;
  return time;
}

SimTime SimWorld::SameTimeNextDay() const {
  const SimCalendar calendar(SimExchangeOf(market_code::kShfe));
  const SimClock clock = calendar.ClockAt(now_);
  const SimDate next = calendar.DayAfter(clock.date);
  return calendar.TimeOf({next, std::max<seconds>(clock.time, calendar.OpeningOf(next))});
}

void SimWorld::Advance(seconds time, Prices prices) {
  const SimTime end = now_ + time;
  while (now_ < end) {
    now_ = std::min(NextTradeAfter(now_), end);
    // Markets at rest are moved only on whole minutes, which saves work between them, and at the
    // end, so that all finish on the same time.
    const bool for_all = now_ == end || now_ == floor<minutes>(now_);
    for (SimMarket& market : markets_) {
      if (for_all || market.IsAnyTrading()) market.MoveTo(now_, prices);
    }
  }
}

void SimWorld::JumpTo(SimTime time, Prices prices) {
  now_ = time;
  for (SimMarket& market : markets_) market.MoveTo(time, prices);
}

}  // namespace vexa
