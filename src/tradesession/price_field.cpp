#include "tradesession/price_field.h"

#include "tradesession/book/trade_texts.h"
#include "tradesession/trade_numbers.h"

namespace vexa {

double PriceInField(const QString& text) {
  const double price = text.toDouble();
  return IsPriceSet(price) ? price : 0;
}

QString FieldOfPrice(double price, int decimals) {
  constexpr int kFinestDecimals = 7;
  if (!IsPriceSet(price)) return {};
  const QString usual = QString::number(price, 'f', decimals);
  if (SamePrice(usual.toDouble(), price)) return usual;
  return TrimTrailingZeros(QString::number(price, 'f', kFinestDecimals));
}

}  // namespace vexa
