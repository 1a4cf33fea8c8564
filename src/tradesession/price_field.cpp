/*
 * Turns prices into text without rounding them away, and turns field text back into a price, with
 * 0 and the empty field both standing for no price.
 */
#include "tradesession/price_field.h"

#include "tradesession/book/trade_texts.h"
#include "tradesession/trade_numbers.h"

namespace vexa {
namespace {

QString UnroundedText(double price, int decimals) {
  constexpr int kFinestDecimals = 7;
  const QString usual = QString::number(price, 'f', decimals);
  // With 2 decimals 3.125 would no longer read back as the same price, so it becomes 3.1250000 and
  // is trimmed to 3.125.
  if (SamePrice(usual.toDouble(), price)) return usual;
  return TrimTrailingZeros(QString::number(price, 'f', kFinestDecimals));
}

}  // namespace

QString PriceText(double price) { return UnroundedText(price, 4); }

double PriceInField(const QString& text) {
  const double price = text.toDouble();
  return IsPriceSet(price) ? price : 0;
}

QString FieldOfPrice(double price, int decimals) {
  return IsPriceSet(price) ? UnroundedText(price, decimals) : QString();
}

}  // namespace vexa
