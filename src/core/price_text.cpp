/*
 * Prints a price with seven decimals, then cuts trailing zeros down to the number asked for.
 */
#include "core/price_text.h"

namespace vexa {

QString PriceText(double price, int decimals) {
  constexpr int kFinestDecimals = 7;
  QString text = QString::number(price, 'f', kFinestDecimals);
  // With 4 decimals "1.2500000" ends as "1.2500", while "1.2345600" keeps five.
  const qsizetype shortest = text.size() - kFinestDecimals + decimals;
  while (text.size() > shortest && text.endsWith(u'0')) text.chop(1);
  if (text.endsWith(u'.')) text.chop(1);
  return text;
}

}  // namespace vexa
