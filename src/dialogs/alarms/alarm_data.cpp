/*
 * Ties an alarm to its instrument by the market's folder and the code, which outlast a reload of
 * the name tables, and turns its limits into text.
 */
#include "dialogs/alarms/alarm_data.h"

#include "marketdata/market/lookups.h"

namespace vexa {

AlarmData AlarmData::On(STKPTR stock) {
  AlarmData alarm{stock};
  if (const IDS* record = GetNameRecord(stock)) {
    alarm.market = GetMarket(record->market)->folder();
    alarm.code = record->code.view();
  }
  return alarm;
}

STKPTR AlarmData::FindStock() const {
  const TMarketData* found = FindMarketByName(market);
  return STKPTR::FromNameRecord(found ? found->FindStockByCode(code) : nullptr);
}

QString AlarmData::LimitText(AlarmCondition condition) const {
  if (!Has(condition)) return {};
  const IDS* record = GetNameRecord(stock);
  // Volumes and amounts get no decimals, nor does a price without a name record. With one decimal,
  // the float nearest to 3500.1 prints as 3500.1.
  const int decimals = IsPriceLimit(condition) && record ? record->decimals : 0;
  return QString::number(limits[condition], 'f', decimals);
}

}  // namespace vexa
