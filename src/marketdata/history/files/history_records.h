// The records of the tick, trend and weight files. Prices are in units of the instrument's divisor.
#pragma once

#include <cstddef>
#include <cstdint>

#include "core/time/date_time_fields.h"

namespace vexa {

// Who took the initiative.
enum class TickSide : uint8_t { kUnknown = 0, kBuyer = 1, kSeller = 2, kNeither = 3 };

// Any value but kIndex counts as kNormal.
enum class TrendForm : uint8_t { kNormal = 0, kIndex = 2 };

// The auction, and every minute of a day.
inline constexpr size_t kMaxTrendRecords = 1 + kMinutesPerDay;

#pragma pack(push, 1)

struct TickRecord {
  PackedTickTime time{};
  TickSide side = TickSide::kUnknown;
  int32_t price = 0;
  // The day's so far in files and frames; that of the one trade in an agent.
  double volume = 0;
  // Stock markets keep a running total here instead, as the bits of a float.
  uint32_t open_interest = 0;
};
static_assert(sizeof(TickRecord) == 21);

// Minute 0 is the opening auction. Volumes and the amount are the day's so far; a price of 0 is
// "none".
struct TrendRecord {
  int32_t price = 0;
  double volume = 0;
  uint32_t open_interest = 0;
  double amount = 0;
  int32_t open = 0;
  int32_t high = 0;
  int32_t low = 0;
  float opposite_volume = 0;
  float side_volume = 0;
  uint16_t index_value2 = 0;
  uint16_t index_value3 = 0;
  uint32_t index_value1 = 0;
  int32_t average = 0;
};
static_assert(sizeof(TrendRecord) == 56);

// A minute of a past day.
struct HisTrendRecord {
  TrendRecord ToTrendRecord() const {
    return {.price = price,
            .volume = volume,
            .open_interest = open_interest,
            .amount = amount,
            .index_value2 = index_value2,
            .index_value3 = index_value3,
            .index_value1 = index_value1,
            .average = average};
  }

  int32_t price = 0;
  int32_t average = 0;
  uint32_t open_interest = 0;
  double volume = 0;
  double amount = 0;
  uint32_t index_value1 = 0;
  uint16_t index_value2 = 0;
  uint16_t index_value3 = 0;
  double opposite_volume = 0;
  double side_volume = 0;
};
static_assert(sizeof(HisTrendRecord) == 52);

struct TickFileHeader {
  // The market's clock.
  DateTimeFields created;
  // As the server announced them; 0 in a file of recent ticks.
  uint32_t ticks_of_day = 0;
};
static_assert(sizeof(TickFileHeader) == 28);

// What the server says of a day ahead of its minutes.
struct TrendDayFigures {
  int32_t prev_close = 0;
  int32_t prev_settlement = 0;
  uint32_t prev_open_interest = 0;
  float side_volume = 0;
  float opposite_volume = 0;
};
static_assert(sizeof(TrendDayFigures) == 20);

struct TrendFileHeader {
  // The market's clock at the last reply; for a past day, its date.
  DateTimeFields created;
  TrendForm form = TrendForm::kNormal;
  TrendDayFigures day;
  // 0 for a past day.
  uint32_t trade_count = 0;
};
static_assert(sizeof(TrendFileHeader) == 49);

// An event after which a share trades ex rights. The file has no header.
struct WeightRecord {
  // The three share ratios are per ten shares held, times this.
  static constexpr uint32_t kRatioScale = 10'000;

  PackedDateTime date{};
  uint32_t bonus_shares = 0;
  uint32_t rights_shares = 0;
  int32_t rights_price = 0;
  // Per ten shares.
  int32_t dividend = 0;
  uint32_t transferred_shares = 0;
  // After the event, in ten thousands.
  uint32_t total_shares = 0;
  uint32_t float_shares = 0;
  uint32_t unused = 0;
};
static_assert(sizeof(WeightRecord) == 36);

#pragma pack(pop)

}  // namespace vexa
