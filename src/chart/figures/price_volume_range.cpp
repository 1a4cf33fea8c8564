/*
 * Turns a user's choice of trades into a range on the trading day, and keeps that choice in the
 * settings. Entries begin as clock times: FaultsOf checks them in that form, and OnTradingDay then
 * moves them onto a scale that runs on past midnight. SecondOf puts a tick's time on the same
 * scale, so that the two can be compared.
 */
#include "chart/figures/price_volume_range.h"

#include "core/settings/setting_changes.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr GbkView kRangeSection = "PVStatistic";

}  // namespace

PriceVolumeRange PriceVolumeRange::LoadDefault() {
  const auto read = [](GbkView key) {
    return ConfigureMgr::GetInstance().GetInt(ConfigFile::kDefUi, kRangeSection, key, 0);
  };
  // The braces fill the fields in the order of their declaration, so a change of order there must
  // be followed here.
  return {read("VolLimit"), Time{read("TimeLimit")}, read("TimeParam1"), read("TimeParam2")};
}

void PriceVolumeRange::SaveAsDefault() const {
  SettingChanges(ConfigFile::kDefUi, kRangeSection)
      .SetInt("VolLimit", least_lots)
      .SetInt("TimeLimit", static_cast<int>(time))
      .SetInt("TimeParam1", first)
      .SetInt("TimeParam2", last)
      .SaveOrTell();
}

TradingHours TradingHours::Of(const LoadedStock& stock) {
  const StockTypeInfo& type = stock.type();
  // A type without sessions still reads index 0, and a count above kMaxSessions is held to the
  // last place.
  const int last_session = std::clamp<int>(type.session_count, 1, kMaxSessions) - 1;
  return {stock.market.info().open, stock.market.info().close, type.opens[0],
          type.closes[last_session], type.total_minutes};
}

// The day turns midway between the close and the next open, so that the closing trades and the
// opening auction each stay on their side.
int TradingHours::SecondOf(PackedTickTime time) const {
  // With an open at 21:00 (1260) and a close at 15:00 (2340), the turn is (900 + 1260) / 2 = 1080,
  // which is 18:00. A tick at 09:30 then falls in minute 2010.
  const int turn = (market_close - kMinutesPerDay + market_open) / 2;
  const bool next_day = HasNight() && time.MinuteOfDay() <= turn;
  return (time.MinuteOfDay() + (next_day ? kMinutesPerDay : 0)) * kSecondsPerMinute + time.second();
}

QStringList TradingHours::FaultsOf(const PriceVolumeRange& entered) const {
  using enum PriceVolumeRange::Time;
  QStringList faults;
  const bool over_midnight =
      HasNight() && entered.first >= market_open && entered.last <= market_close;
  if (entered.time == kBetween && entered.first > entered.last && !over_midnight) {
    faults << "起始时间应早于结束时间。  ";
  }
  if (entered.least_lots > kMostFilterLots) faults << "数量限制不能超过 32767。  ";
  if (entered.time == kLatest && entered.first > total_minutes) {
    faults << Format("分钟数不能超过 %d。  ", total_minutes);
  }
  return faults;
}

PriceVolumeRange TradingHours::OnTradingDay(PriceVolumeRange entered) const {
  if (entered.time != PriceVolumeRange::Time::kBetween || !HasNight()) return entered;
  for (int* minute : {&entered.first, &entered.last}) {
    if (*minute < market_open) *minute += kMinutesPerDay;
  }
  // With an open at 21:00, an entry of 09:00 to 22:00 has become 1980 to 1320 here. The end moves
  // on to 2760, as the range would otherwise hold nothing.
  if (entered.last < entered.first && entered.last < kMinutesPerDay) entered.last += kMinutesPerDay;
  return entered;
}

}  // namespace vexa
