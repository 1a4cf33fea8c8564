/*
 * Keeps the list of zones that can be chosen, the current choice and a daylight rule for each
 * market listed, and converts times with them. A conversion first builds a ZoneShift from the
 * market's zone, the target zone and the rule, then lets it do the arithmetic. FromExchange builds
 * the shifts that leave exchange time, and ToExchange derives the opposite ones from it. Display
 * conversions depend on the selected entry, so its index must stay within the list.
 */
#include "marketdata/calendar/display_zone.h"

#include <algorithm>

#include "core/settings/configure_mgr.h"
#include "core/settings/setting_changes.h"
#include "marketdata/calendar/trading_calendar.h"
#include "marketdata/market/market_table.h"
#include "platform/os/files/profile_files.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr char kZoneFile[] = "..\\cfg\\TimeZone.ini";
constexpr char kDaylightFile[] = "..\\cfg\\daylight.ini";
constexpr int kMaxZones = 1000;
constexpr size_t kMaxZoneNameBytes = 31;

// An index past the loaded markets has no Friday minute to fold by, so its time comes back
// unchanged.
DateTimeFields FoldNight(uint8_t market_index, const DateTimeFields& time) {
  if (market_index >= MarketCount()) return time;
  return NormalizeNightTime(time, CWorkdayMgr::GetInstance().GetFridayExMinute(market_index));
}

}  // namespace

CReferMgr& CReferMgr::GetInstance() {
  static CReferMgr zones;
  return zones;
}

void CReferMgr::Load() {
  LoadZones();
  // Comes after LoadZones, because the saved index is checked against the new list. One that no
  // longer fits becomes 0.
  selected_ = ValidIndex(
      ConfigureMgr::GetInstance().GetInt(ConfigFile::kSetting, "Parameter", "TimeZone", 0));
  LoadMarketRules();
}

void CReferMgr::LoadZones() {
  const auto file = LoadProfile(kZoneFile);
  // Keeps entry 0, the exchange's own time, and drops the rest, so that loading again does not
  // double the list.
  zones_.resize(1);
  const int count = std::min(file->GetInt("Parameter", "TotalNum", 0), kMaxZones);
  for (int number = 1; number <= count; ++number) {
    const Gbk section = FormatGbk("Refer%d", number);
    const GbkView name = file->GetString(section, "Name").Left(kMaxZoneNameBytes);
    // A section without a name takes no place in the list, so an index can differ from its section
    // number: if Refer2 has no name, Refer3 gets index 2. The saved choice is the index.
    if (name.empty()) continue;
    zones_.push_back(
        {file->GetInt(section, "TimeZone", kUtc), name, CDaylightInfo::Read(*file, section)});
  }
}

void CReferMgr::LoadMarketRules() {
  const auto file = LoadProfile(kDaylightFile);
  market_rules_.clear();
  for (GbkView section : file->Sections()) {
    // Upper case here and in GetDaylightRule makes the match with the market folder ignore case.
    market_rules_[ToUpper(section)] = CDaylightInfo::Read(*file, section);
  }
}

void CReferMgr::SelectReference(int index) {
  // The checked index is both used and saved, so an invalid one is stored as 0.
  selected_ = ValidIndex(index);
  ParameterChanges().SetInt("TimeZone", selected_).SaveOrTell();
}

Gbk CReferMgr::GetMarketZoneName(uint8_t market_index) {
  const TMarketData* market = FindMarketByIndex(market_index);
  if (!market) return {};
  // Looked up in the file under the market's folder, apart from the Refer sections that fill the
  // list. A market without an entry gets the name of the first choice.
  return GetProfileString(kZoneFile, market->folder(), "Name", Gbk(kExchangeZoneName));
}

// Null both for an unknown market and for one without a rule. The pointer leads into the rule
// table, which LoadMarketRules clears, so don't hold it across a load.
const CDaylightInfo* CReferMgr::GetDaylightRule(uint8_t market_index) const {
  const TMarketData* market = FindMarketByIndex(market_index);
  if (!market) return nullptr;
  const auto found = market_rules_.find(ToUpper(market->folder()));
  return found == market_rules_.end() ? nullptr : &found->second;
}

ZoneShift CReferMgr::FromExchange(uint8_t market_index, int zone) const {
  const TMarketData* market = FindMarketByIndex(market_index);
  // The first choice has kNoZone, so choosing the exchange's own time ends here with an empty
  // shift, as an unknown market does.
  if (!market || zone == kNoZone) return {};
  const CDaylightInfo* rule = GetDaylightRule(market_index);
  return {market->info().time_zone, zone, DaylightDirection::kBack, rule ? *rule : CDaylightInfo()};
}

// Swaps the ends and the direction but keeps the market's rule, so both ways rest on the same
// data.
ZoneShift CReferMgr::ToExchange(uint8_t market_index, int zone) const {
  const ZoneShift reverse = FromExchange(market_index, zone);
  return {reverse.to, reverse.from, DaylightDirection::kForward, reverse.rule};
}

PackedDateTime CReferMgr::ExchangeToDisplay(uint8_t market_index, PackedDateTime time) const {
  return FromExchange(market_index, DisplayZone()).ConvertPacked(time);
}

PackedDateTime CReferMgr::ExchangeToUtc(uint8_t market_index, PackedDateTime time) const {
  return FromExchange(market_index, kUtc).ConvertPacked(time);
}

PackedDateTime CReferMgr::UtcToExchange(uint8_t market_index, PackedDateTime time) const {
  return ToExchange(market_index, kUtc).ConvertPacked(time);
}

// No market is involved, so the daylight rule is that of the chosen zone, where the other
// conversions use the market's.
PackedDateTime CReferMgr::UtcToDisplay(PackedDateTime time) const {
  const ZoneShift shift{kUtc, DisplayZone(), DaylightDirection::kForward,
                        zones_[selected_].daylight};
  return shift.ConvertPacked(time);
}

DateTimeFields CReferMgr::ExchangeToDisplayFields(uint8_t market_index,
                                                  const DateTimeFields& time) const {
  // Night hours are never shown, so an unknown market borrows the first one's Friday.
  const int friday_minute =
      CWorkdayMgr::GetInstance().GetFridayExMinute(market_index < MarketCount() ? market_index : 0);
  return FromExchange(market_index, DisplayZone())
      .ConvertFields(NormalizeNightTime(time, friday_minute));
}

DateTimeFields CReferMgr::DisplayToExchange(uint8_t market_index,
                                            const DateTimeFields& time) const {
  // Folding comes before the shift, so that the shift gets a calendar date and not a night hour
  // counted past 24.
  return ToExchange(market_index, DisplayZone()).ConvertFields(FoldNight(market_index, time));
}

DateTimeFields CReferMgr::UtcToExchangeFields(uint8_t market_index,
                                              const DateTimeFields& time) const {
  return ToExchange(market_index, kUtc).ConvertFields(FoldNight(market_index, time));
}

int CReferMgr::ExchangeHourToDisplay(uint8_t market_index, int hour) const {
  const ZoneShift shift = FromExchange(market_index, DisplayZone());
  // An unknown market has an empty shift and returns here, before GetMarket is asked for its
  // trading date.
  if (shift.IsCopy()) return hour;
  return shift.ConvertHour(hour, GetMarket(market_index)->GetTradingDate());
}

PackedTickTime CReferMgr::TickTimeToDisplay(uint8_t market_index, PackedTickTime time) const {
  // Night hours run past 24, so 25 becomes 1 before the shift. Only the hour is converted: a shift
  // across midnight does not move the day, and the minutes stay.
  const int hour = ExchangeHourToDisplay(market_index, time.hour() % kHoursPerDay);
  return {time.month(), time.day(), hour, time.minute(), time.second()};
}

}  // namespace vexa
