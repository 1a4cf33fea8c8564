// The domestic units of foreign futures, for which forfur.ini and forex.ini have the figures.
#pragma once

#include <optional>

#include <QString>

#include "marketdata/market/stk_ptr.h"

namespace vexa {

// An entry of forfur.ini.
struct PriceConversion {
  // With the rate of exchange.
  double factor = 1;
  int decimals = 0;
  QString plain_unit;
  QString converted_unit;
};

// Nothing for an instrument that trades in domestic units, or of which they are not known.
std::optional<PriceConversion> ConversionOf(STKPTR stock);

}  // namespace vexa
