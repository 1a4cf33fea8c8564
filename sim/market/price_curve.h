// What an instrument is worth at any moment, past or future. Trades follow it.
#pragma once

#include <cstdint>
#include <optional>

#include "sim/market/calendar.h"
#include "sim/market/option_model.h"

namespace vexa {

// It has no state, so a price of years ago costs as little as today's, and is the same in every
// run. Curves of one family move together, as an index and the months of its future do.
struct PriceCurve {
  double At(SimTime time) const;
  // The price as a multiple of the level; for an option, the underlying's.
  double Drift(SimTime time) const;

  uint64_t family = 0;
  // The price around which it wanders.
  double level = 0;
  // A typical day's move, as a fraction of the price.
  double volatility = 0;
  // Makes it the premium of an option on that price. The strike is a multiple of the level.
  std::optional<OptionModel> option;
  // It moves little while China's exchanges are closed.
  bool rests = false;
};

}  // namespace vexa
