// A stock type: the instruments of one market that share a kind and trading hours.
#pragma once

#include <cstdint>

#include "core/time/gregorian.h"
#include "platform/os/gbk.h"

namespace vexa {

// The type codes that mean something to the terminal. Servers send others too.
enum class StockKind : uint8_t {
  kStockIndex = 10,
  kGlobalIndex = 40,
  kFuture = 100,
  kBondFuture = 102,
  kFutureOption = 110,
  kStockOption = 111,
  kIndexOption = 112,
  kFutureIndex = 120,
  kForeignSpot = 130,
  kForeignFuture = 131,
  kRate = 200,
  kCurrency = 201,
  kBond = 202,
  kOtherBond = 203,
  kSpotContract = 204,
  kBondYield = 205,
  // Captioned by its code alone, as options are.
  kKnownByCode = 211,
};

bool IsIndexKind(StockKind kind);
bool IsOptionKind(StockKind kind);
// Treasury futures and bonds, for which a yield is shown.
bool IsBondKind(StockKind kind);
// Whether the server keeps bond values for it.
bool HasBondValues(StockKind kind);
// Whether every new quote is a tick, even one that brings no volume.
bool IsVolumeTickKind(StockKind kind);
// Whether changes are measured against the previous settlement rather than the previous close.
bool UsesSettlementRef(StockKind kind);

inline constexpr int kMaxSessions = 4;

constexpr uint16_t HhmmToMinutes(uint16_t hhmm) {
  return hhmm / 100 * kMinutesPerHour + hhmm % 100;
}

#pragma pack(push, 1)

// Times are minutes after midnight, counting on past 24:00; files and frames hold them as HHMM.
struct StockTypeInfo {
  uint16_t SumSessionMinutes() const;
  // The trading minutes that have passed at a minute of the day, at most total_minutes - 1. The
  // first half of a break belongs to the minute before it, the second to the minute after it.
  uint16_t MinuteToIndex(uint16_t minute) const;
  uint16_t IndexToMinute(uint16_t index) const;
  bool IsTradingAt(uint16_t minute) const;
  // A break is shared out in the same way. 0 for a type without sessions.
  int SessionAt(uint16_t minute) const;

  StockKind kind{};
  FixedGbk<21> group_name;
  FixedGbk<9> group_code;
  uint8_t session_count = 0;
  uint16_t opens[kMaxSessions] = {};
  uint16_t closes[kMaxSessions] = {};
  uint8_t depth_levels = 0;
  // Kept up by the market; they mean nothing in a file.
  uint16_t elapsed_minutes = 0;
  uint16_t total_minutes = 0;
};
static_assert(sizeof(StockTypeInfo) == 53);

#pragma pack(pop)

}  // namespace vexa
