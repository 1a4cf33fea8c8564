// The units in which large figures are written.
#pragma once

#include <cmath>

#include "platform/os/format.h"

namespace vexa {

struct LargeUnit {
  double size;
  QStringView name;
};

inline constexpr LargeUnit kLargeUnits[] = {{1e12, u"万亿"}, {1e8, u"亿"}, {1e4, u"万"}};

// The largest that the value reaches, whatever its sign; null for none.
inline const LargeUnit* LargeUnitOf(double value) {
  for (const LargeUnit& unit : kLargeUnits) {
    if (std::abs(value) >= unit.size) return &unit;
  }
  return nullptr;
}

// With two decimals, in 万, 亿 or 万亿 from there on.
inline QString LargeFigureText(double value, int plain_decimals = 2) {
  const LargeUnit* unit = LargeUnitOf(value);
  return unit ? Format("%.2f%s", value / unit->size, unit->name)
              : QString::number(value, 'f', plain_decimals);
}

inline QString BarAmountText(double amount) {
  return LargeUnitOf(amount) ? LargeFigureText(amount) : Format("%8.2f", amount);
}

}  // namespace vexa
