// The tests that an option must pass in a screening. They read the quotes in memory.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "core/time/packed_time.h"
#include "marketdata/market/stk_ptr.h"

namespace vexa {

// What is not given is not tested.
struct FilterCriteria {
  bool NeedsUnderlyingPrices() const { return atm_steps || in_the_money_only; }

  std::optional<PackedDateTime> expiry_limit;
  bool calls = true;
  bool puts = true;
  // So many strikes above the underlying's price, and so many below.
  std::optional<int> atm_steps;
  bool in_the_money_only = false;

  // The first two are of the underlying's figure, and must be exceeded. The last must not be
  // reached.
  std::optional<double> volume_percent;
  std::optional<double> open_interest_percent;
  std::optional<double> premium_limit;
};

// The same day, or the last that the month has. What is no valid time stays as it is.
[[nodiscard]] PackedDateTime NextMonth(PackedDateTime time);

// By all that needs no figure of the options themselves. With `atm_steps` they come by strike.
std::vector<STKPTR> FilterSeries(std::vector<STKPTR> options, STKPTR underlying,
                                 const FilterCriteria& criteria);
std::vector<STKPTR> FilterByActivityAndPremium(STKPTR underlying, std::vector<STKPTR> options,
                                               const FilterCriteria& criteria);

}  // namespace vexa
