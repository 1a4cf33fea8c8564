// The units in which large figures are written.
#pragma once

#include <cmath>

#include <QStringView>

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

}  // namespace vexa
