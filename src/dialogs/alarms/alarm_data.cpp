#include "dialogs/alarms/alarm_data.h"

#include "marketdata/market/lookups.h"

namespace vexa {

void AlarmData::NameStock() {
  const IDS* record = GetNameRecord(stock);
  if (!record) return;
  market = GetMarket(record->market)->folder();
  code = record->code.view();
}

QString AlarmData::LimitText(AlarmCondition condition) const {
  if (!Has(condition)) return {};
  const IDS* record = GetNameRecord(stock);
  const bool is_price = condition == kUpperPrice || condition == kLowerPrice;
  return QString::number(limits[condition], 'f', is_price && record ? record->decimals : 0);
}

}  // namespace vexa
