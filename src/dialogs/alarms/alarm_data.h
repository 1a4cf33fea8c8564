// One price alarm.
#pragma once

#include <array>
#include <cmath>
#include <limits>

#include "marketdata/market/stk_ptr.h"
#include "platform/os/clock.h"
#include "platform/os/gbk.h"

namespace vexa {

enum AlarmCondition { kUpperPrice, kLowerPrice, kTickVolume, kDayVolume, kAmountOrInterest };

struct AlarmConditionInfo {
  AlarmCondition condition;
  // In AlarmData::fired.
  uint32_t bit;
  const char* title;
  // Why an alarm went off.
  const char* reason;
  const char* edit_name;
};

inline constexpr AlarmConditionInfo kAlarmConditions[] = {
    {kUpperPrice, 0x01, "价格上限", "超过价格上限", "Edit_Up"},
    {kLowerPrice, 0x02, "价格下限", "低于价格下限", "Edit_Low"},
    {kTickVolume, 0x10, "现手上限", "高出单笔上限", "Edit_CurVol"},
    {kDayVolume, 0x20, "成交量上限", "成交量上限", "Edit_Vol"},
    {kAmountOrInterest, 0x40, "持仓（金额）上限", "金额/持仓上限", "Edit_Amount"},
};

// The others are whole numbers.
constexpr bool IsPriceLimit(AlarmCondition condition) {
  return condition == kUpperPrice || condition == kLowerPrice;
}

inline constexpr float kNoLimit = std::numeric_limits<float>::quiet_NaN();

// By AlarmCondition.
using AlarmLimits = std::array<float, std::size(kAlarmConditions)>;
constexpr AlarmLimits NoLimits() {
  AlarmLimits limits;
  limits.fill(kNoLimit);
  return limits;
}
using SoundPath = FixedGbk<260>;

struct AlarmData {
  // Without a limit yet.
  static AlarmData On(STKPTR stock);

  // By market and code, in the present name table.
  STKPTR FindStock() const;
  bool IsArmed() const { return fired == 0; }
  bool Has(AlarmCondition condition) const { return !std::isnan(limits[condition]); }
  void Rearm() {
    fired = 0;
    fired_at = {};
  }
  // Prices with the instrument's decimals; empty for a limit that is not set.
  QString LimitText(AlarmCondition condition) const;

  STKPTR stock;
  AlarmLimits limits = NoLimits();
  // Empty for the default sound.
  SoundPath sound;
  uint32_t fired = 0;
  CalendarTime fired_at;
  // The last price then, which stands for the present one while the quote is empty.
  int32_t last_when_fired = 0;
  // By these the instrument is found again when `stock` has gone stale.
  FixedGbk<9> market;
  FixedGbk<23> code;
};

}  // namespace vexa
