// All the simulated markets, on one clock of their own.
#pragma once

#include <deque>

#include "sim/market/listings/bonds_listing.h"
#include "sim/market/market.h"

namespace vexa {

// A little after the stock exchanges' open on the latest day on which they trade.
SimTime LatestOpenMorning(SimTime now);

class SimWorld {
 public:
  static constexpr size_t kMaxInstruments = 20'000;

  // Made-up shares fill the markets up to `instrument_count`.
  SimWorld(uint64_t seed, SimTime start, size_t instrument_count,
           NewDays new_days = NewDays::kAtTheOpen);

  SimTime now() const { return now_; }
  std::deque<SimMarket>& markets() { return markets_; }
  const std::deque<SimMarket>& markets() const { return markets_; }
  const SimBonds& bonds() const { return bonds_; }
  SimMarket* FindMarket(uint16_t code);
  // Now if some domestic future is in session, or else the next moment at which one is.
  SimTime NextFuturesSession() const;
  // The same time of day on the next day on which the domestic futures trade, or else its opening.
  SimTime SameTimeNextDay() const;

  // Goes through every minute on the way, and in a market that trades through each moment of a
  // trade, so that listeners hear of them all.
  void Advance(std::chrono::seconds time, Prices prices);
  // Listeners hear only of the outcome.
  void JumpTo(SimTime time, Prices prices);

 private:
  size_t Add(std::vector<SimListing> listings);

  SimTime now_;
  std::deque<SimMarket> markets_;
  SimBonds bonds_;
};

}  // namespace vexa
