// The unit of a chart's prices: that of its instrument, or the domestic one of a foreign future.
#pragma once

#include <optional>

#include <QString>

#include "marketdata/codes/price_conversion.h"
#include "marketdata/market/instrument.h"

namespace vexa {

class PriceDisplay {
 public:
  // The user's choice is kept from one instrument that can be converted to the next.
  void Load(STKPTR stock);
  void Toggle() { converted_ = conversion_ && !converted_; }

  const std::optional<PriceConversion>& conversion() const { return conversion_; }
  bool converted() const { return converted_; }
  double factor() const { return converted_ ? conversion_->factor : 1; }
  int Decimals(const IDS& name) const { return converted_ ? conversion_->decimals : name.decimals; }
  // What brings the prices of another instrument in the same chart to this unit.
  double FactorOf(STKPTR other) const;

  // These take a price, or a difference, in units of the divisor.
  double Value(const IDS& name, double stored) const;
  QString Text(const IDS& name, double stored) const;

 private:
  std::optional<PriceConversion> conversion_;
  bool is_foreign_ = false;
  bool converted_ = false;
};

}  // namespace vexa
