// The two sums behind an average price.
#pragma once

#include "marketdata/market/instrument.h"

namespace vexa {

struct RunningAverage {
  // In units of the instrument's divisor; 0 while nothing has been added.
  double Price(const IDS& name) const {
    return volume > 0 && name.trade_unit != 0 ? name.divisor * amount / (volume * name.trade_unit)
                                              : 0;
  }

  double amount = 0;
  // A number of trades where the market averages by those.
  double volume = 0;
};

}  // namespace vexa
