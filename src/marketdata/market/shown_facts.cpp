#include "marketdata/market/shown_facts.h"

#include <cmath>

#include "core/no_value.h"
#include "core/percent.h"
#include "marketdata/market/instrument.h"
#include "marketdata/market/lookups.h"

namespace vexa {

GbkView DisplayCode(STKPTR stock) {
  const StockExtName* extended = GetExtNameRecord(stock);
  if (extended && !extended->empty()) return *extended;
  const IDS* record = GetNameRecord(stock);
  return record ? record->code.view() : GbkView();
}

std::optional<double> PercentChange(int32_t price, int32_t reference) {
  const double now = ValueOrZero(price);
  const double before = ValueOrZero(reference);
  if (now == 0 || before == 0) return std::nullopt;
  return (now - before) * kPercent / std::abs(before);
}

}  // namespace vexa
