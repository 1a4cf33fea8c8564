// The Black-Scholes value of an option, from which both its trades and its greeks are made.
#pragma once

#include "sim/market/calendar.h"

namespace vexa {

struct OptionValue {
  double premium = 0;
  double delta = 0;
  double gamma = 0;
  // For a day.
  double theta = 0;
  // For a percentage point of volatility, and of interest.
  double vega = 0;
  double rho = 0;
};

struct OptionModel {
  OptionValue At(double underlying_price, SimTime time) const;

  bool is_call = true;
  // A future costs nothing to hold, while shares tie up money.
  bool on_future = false;
  double strike = 0;
  SimTime expiry;
  // A year's, as a fraction.
  double volatility = 0;
};

}  // namespace vexa
