#include "marketdata/market/shown_facts.h"

#include <cmath>

#include "core/no_value.h"
#include "core/percent.h"
#include "marketdata/market/lookups.h"
#include "platform/os/format.h"

namespace vexa {

GbkView DisplayCode(STKPTR stock) {
  const StockExtName* extended = GetExtNameRecord(stock);
  if (extended && !extended->empty()) return *extended;
  const IDS* record = GetNameRecord(stock);
  return record ? record->code.view() : GbkView();
}

QString NameAndCode(const IDS& record, GbkView code) {
  const TMarketData& market = *GetMarket(record.market);
  const bool by_code = market.IsOptionType(record.type) || market.IsTypeCode211(record.type);
  return by_code ? code.ToQString() : Format("%s(%s)", record.name, code);
}

std::optional<double> PercentChange(int32_t price, int32_t reference) {
  const double now = ValueOrZero(price);
  const double before = ValueOrZero(reference);
  if (now == 0 || before == 0) return std::nullopt;
  return (now - before) * kPercent / std::abs(before);
}

}  // namespace vexa
