// Prices as the fields of the stop and condition dialogs hold them.
#pragma once

#include <QString>

namespace vexa {

// 0 unless the whole text is a number that counts as a price.
double PriceInField(const QString& text);
// Empty for none. It has more decimals where those would round it, so that it reads back the same.
QString FieldOfPrice(double price, int decimals);

}  // namespace vexa
