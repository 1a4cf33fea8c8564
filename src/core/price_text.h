// A price where it must be read as it is: in a question, a file, or a field that is read back.
#pragma once

#include <QString>

namespace vexa {

// It has more decimals where those would round it.
QString PriceText(double price, int decimals = 4);

}  // namespace vexa
