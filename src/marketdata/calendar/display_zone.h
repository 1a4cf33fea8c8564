// The zone in which the user sees times, and the conversions between exchange time, UTC and that
// display time.
//
// The market loader fills it. For an index that is no loaded market, a time keeps its zone.
#pragma once

#include <map>
#include <vector>

#include "marketdata/calendar/zone_shift.h"

namespace vexa {

// The name of the first choice, which shows every market in its own time.
inline constexpr char kExchangeZoneName[] = "交易所";

// A zone that can be chosen.
struct CReferInfo {
  int zone = kNoZone;
  Gbk name = kExchangeZoneName;
  CDaylightInfo daylight = {};
};

class CReferMgr {
 public:
  static CReferMgr& GetInstance();

  // Reads TimeZone.ini, daylight.ini and the saved choice.
  void Load();

  // An index outside the list stands for the first choice.
  int GetReferCount() const { return static_cast<int>(zones_.size()); }
  GbkView GetReferName(int index) const { return zones_[ValidIndex(index)].name; }
  int GetSelected() const { return selected_; }
  // Saves the choice too.
  void SelectReference(int index);

  // What the market's own time is called; empty if there is no such market.
  static Gbk GetMarketZoneName(uint8_t market_index);
  const CDaylightInfo* GetDaylightRule(uint8_t market_index) const;

  PackedDateTime ExchangeToDisplay(uint8_t market_index, PackedDateTime time) const;
  PackedDateTime ExchangeToUtc(uint8_t market_index, PackedDateTime time) const;
  PackedDateTime UtcToExchange(uint8_t market_index, PackedDateTime time) const;
  PackedDateTime UtcToDisplay(PackedDateTime time) const;

  // These three fold night hours into calendar time first.
  DateTimeFields ExchangeToDisplayFields(uint8_t market_index, const DateTimeFields& time) const;
  DateTimeFields DisplayToExchange(uint8_t market_index, const DateTimeFields& time) const;
  DateTimeFields UtcToExchangeFields(uint8_t market_index, const DateTimeFields& time) const;

  // For times of the market's current trading date.
  int ExchangeHourToDisplay(uint8_t market_index, int hour) const;
  // Night hours become clock hours, but the day stays as it is.
  PackedTickTime TickTimeToDisplay(uint8_t market_index, PackedTickTime time) const;

 private:
  void LoadZones();
  void LoadMarketRules();
  int ValidIndex(int index) const { return index >= 0 && index < GetReferCount() ? index : 0; }
  int DisplayZone() const { return zones_[selected_].zone; }
  ZoneShift FromExchange(uint8_t market_index, int zone) const;
  ZoneShift ToExchange(uint8_t market_index, int zone) const;

  std::vector<CReferInfo> zones_{CReferInfo()};
  int selected_ = 0;
  // By market folder in upper case.
  std::map<Gbk, CDaylightInfo> market_rules_;
};

}  // namespace vexa
