// An instrument's trading days, minute by minute. A day through which it was awake comes from its
// trades; any other is made up from its curve, and joins the day that follows.
#pragma once

#include <optional>
#include <vector>

#include "sim/market/market.h"

namespace vexa {

// A stretch of trading. Without a trade, its prices are the last before it, or 0 before the first.
struct SimBar {
  void Extend(const SimBar& later);

  // In the market's zone, as a calendar shows it.
  SimTime end;
  int32_t open = 0;
  int32_t high = 0;
  int32_t low = 0;
  int32_t close = 0;
  double volume = 0;
  double bought_volume = 0;
  double amount = 0;
  uint32_t open_interest = 0;
};

struct SimDay {
  int32_t prev_close = 0;
  int32_t prev_settlement = 0;
  uint32_t prev_open_interest = 0;
  int32_t settlement = 0;
  uint32_t trade_count = 0;
  // The first trade, if it fell in the first minute; that minute includes it.
  SimBar auction;
  // Every trading minute so far.
  std::vector<SimBar> minutes;
};

// The day on which a share first trades without a dividend, and perhaps without bonus shares.
struct SimExRights {
  SimDate day;
  // Per share; the dividend in units of the divisor.
  double dividend = 0;
  double bonus = 0;
};

class SimHistory {
 public:
  // `instrument` is awake.
  SimHistory(const SimMarket& market, const SimInstrument& instrument);

  // Days are named as the calendar names them. Nothing for one without trades, or still to come.
  std::optional<SimDay> Day(SimDate day) const;
  SimDate first_day() const { return first_day_; }
  // Oldest first.
  const std::vector<SimExRights>& ex_rights() const { return ex_rights_; }

 private:
  void ListExRights();
  // The moment at which the day ends.
  SimTime CloseOf(SimDate day) const;
  // How much higher prices were on that day than the curve, for what has been paid out since.
  double PremiumOn(SimDate day) const;
  double OpenInterestAfter(SimDate day) const;
  std::vector<SimBar> EmptyMinutes(SimDate day) const;
  std::optional<SimDay> FromTrades(SimDate day, const SimQuote& quote,
                                   const std::vector<SimTrade>& trades) const;
  SimDay MakeUp(SimDate day) const;

  const SimMarket& market_;
  const SimInstrument& instrument_;
  SimDate last_made_up_day_;
  SimDate first_day_;
  std::vector<SimExRights> ex_rights_;
};

}  // namespace vexa
