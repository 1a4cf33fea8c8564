// Prices as texts, and as the fields of the stop and condition dialogs hold them.
#pragma once

#include <QString>

namespace vexa {

// With 4 decimals, or with more where those would round it.
QString PriceText(double price);
// 0 unless the whole text is a number that counts as a price.
double PriceInField(const QString& text);
// Empty for none. It, too, has more decimals where it needs them, so that it reads back the same.
QString FieldOfPrice(double price, int decimals);

}  // namespace vexa
