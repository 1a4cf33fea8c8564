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
inline QString BarAmountText(double amount) {
  const LargeUnit* unit = LargeUnitOf(amount);
  return unit ? Format("%.2f%s", amount / unit->size, unit->name) : Format("%8.2f", amount);
}

}  // namespace vexa
