#include "marketdata/market/shown_facts.h"

#include "marketdata/market/instrument.h"
#include "marketdata/market/lookups.h"

namespace vexa {

GbkView DisplayCode(STKPTR stock) {
  const StockExtName* extended = GetExtNameRecord(stock);
  if (extended && !extended->empty()) return *extended;
  const IDS* record = GetNameRecord(stock);
  return record ? record->code.view() : GbkView();
}

}  // namespace vexa
