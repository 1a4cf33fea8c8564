/*
 * Converts prices to field text and back; IsPriceSet guards both ways, so zero, negative and
 * infinite values count as no price.
 */
#include "tradesession/context/price_field.h"

#include "core/price_text.h"
#include "tradesession/context/trade_numbers.h"

namespace vexa {

double PriceInField(const QString& text) {
  const double price = text.toDouble();
  return IsPriceSet(price) ? price : 0;
}

QString FieldOfPrice(double price, int decimals) {
  return IsPriceSet(price) ? PriceText(price, decimals) : QString();
}

}  // namespace vexa
