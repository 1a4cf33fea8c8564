// How a chart writes its prices: as they are, or a foreign future's converted into domestic units.
#pragma once

#include <optional>

#include <QString>

#include "marketdata/market/instrument.h"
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

class PriceDisplay {
 public:
  // The user's choice is kept from one instrument that can be converted to the next.
  void Load(STKPTR stock);
  void Toggle() { converted_ = conversion_ && !converted_; }

  const std::optional<PriceConversion>& conversion() const { return conversion_; }
  bool converted() const { return converted_; }
  double factor() const { return converted_ ? conversion_->factor : 1; }
  int Decimals(const IDS& name) const { return converted_ ? conversion_->decimals : name.decimals; }

  // These take a price, or a difference, in units of the divisor.
  double Value(const IDS& name, double stored) const;
  QString Text(const IDS& name, double stored) const;

 private:
  std::optional<PriceConversion> conversion_;
  bool converted_ = false;
};

}  // namespace vexa
