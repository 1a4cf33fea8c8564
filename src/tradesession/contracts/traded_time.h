// When a time of day comes round for a contract: on each day and night on which it trades, from the
// minutes before the open on, and on no other.
#pragma once

#include <optional>

#include "core/time/ctime.h"
#include "tradesession/contracts/contract_info.h"

namespace vexa {

struct TradedTime {
  // In China.
  CTime32 at;
  // YYYYMMDD: a night belongs to the day that follows it.
  int32_t trading_day = 0;
};

class TradedTimes {
 public:
  // On `trading_day`, which the broker has named, it trades whatever the holidays say. Without a
  // contract, Shanghai's days count.
  TradedTimes(const CContractInfo* contract, int32_t trading_day);

  // These search a month. The date of `time` means nothing.
  std::optional<TradedTime> Last(CTime32 time, CTime32 until) const;
  std::optional<TradedTime> Next(CTime32 time, CTime32 from) const;
  // Whether a session is open then. Never without a quoted contract.
  bool IsTrading(CTime32 at) const;

 private:
  using Step = void (DateTimeFields::*)();

  std::optional<TradedTime> Search(DateTimeFields at, Step step) const;
  // 0 when the contract rests on the day or night around that moment.
  int32_t TradingDayAround(const DateTimeFields& at) const;

  // That of the instrument which quotes the contract.
  STKPTR stock_;
  int32_t broker_day_;
};

}  // namespace vexa
