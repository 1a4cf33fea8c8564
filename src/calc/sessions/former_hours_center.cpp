#include "calc/sessions/former_hours_center.h"

#include "calc/sessions/former_hours_parser.h"
#include "marketdata/market/lookups.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

uint16_t OnNextDay(uint16_t minute) {
  return minute < kMinutesPerDay ? minute + kMinutesPerDay : minute;
}

}  // namespace

void HisInfoDataCenter::Load() {
  definitions_.clear();
  HisInfoXMLParser parser;
  if (!parser.Parse(kHisInfoPath)) return;
  for (const HisInfoData& definition : parser.GetDefinitions()) {
    ShiftSessions(definitions_.emplace(definition.expire_date, definition)->second.sessions);
  }
}

const StockTypeInfo* HisInfoDataCenter::GetSessionInfo(STKPTR stock,
                                                       const DateTimeFields& date) const {
  const HisInfoData* former = FindDefinition(stock, date);
  return former ? &former->sessions : GetStockType(stock);
}

const HisInfoData* HisInfoDataCenter::FindDefinition(STKPTR stock,
                                                     const DateTimeFields& date) const {
  const Gbk day = FormatGbk("%04d-%02d-%02d", date.year, date.month, date.day);
  for (auto entry = definitions_.upper_bound(day); entry != definitions_.end(); ++entry) {
    const HisInfoData& definition = entry->second;
    if (definition.HasSessions() && definition.Matches(stock)) return &definition;
  }
  return nullptr;
}

void HisInfoDataCenter::ShiftSessions(StockTypeInfo& day) {
  bool past_midnight = false;
  for (int i = 0; i < day.session_count; ++i) {
    past_midnight |= i > 0 && day.opens[i] < day.closes[i - 1];
    if (past_midnight) day.opens[i] = OnNextDay(day.opens[i]);
    past_midnight |= day.closes[i] < day.opens[i];
    if (past_midnight) day.closes[i] = OnNextDay(day.closes[i]);
  }
  day.total_minutes = day.SumSessionMinutes();
}

}  // namespace vexa
