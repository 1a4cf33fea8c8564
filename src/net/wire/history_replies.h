// The layouts of history replies. Every fragment opens with the head, and holds whole records.
// Ticks and weights travel as they are stored; bars and minutes do not.
#pragma once

#include "marketdata/history/files/history_records.h"
#include "net/wire/history_requests.h"

namespace vexa {

#pragma pack(push, 1)

struct TrendReplyHead {
  uint16_t market_code = 0;
  FixedGbk<23> code;
  TrendForm form = TrendForm::kNormal;
};
static_assert(sizeof(TrendReplyHead) == 26);

// Follows the head in the first fragment.
struct TrendReplyPreface {
  TrendDayFigures day;
  uint32_t trade_count = 0;
};
static_assert(sizeof(TrendReplyPreface) == 24);

struct WireMinute {
  int32_t price = 0;
  uint32_t open_interest = 0;
  double volume = 0;
  double amount = 0;
  int32_t open = 0;
  int32_t high = 0;
  int32_t low = 0;
  float side_volume = 0;
  int32_t average = 0;
};
static_assert(sizeof(WireMinute) == 44);

struct WireIndexMinute {
  int32_t price = 0;
  uint32_t index_value1 = 0;
  double volume = 0;
  double amount = 0;
  uint16_t index_value2 = 0;
  uint16_t index_value3 = 0;
  int32_t open = 0;
  int32_t high = 0;
  int32_t low = 0;
  uint32_t unused = 0;
};
static_assert(sizeof(WireIndexMinute) == sizeof(WireMinute));

// In the first fragment, TrendDayFigures follow it.
struct DayTrendReplyHead {
  uint16_t market_code = 0;
  WireCode code;
  PackedDateTime day{};
  TrendForm form = TrendForm::kNormal;
};
static_assert(sizeof(DayTrendReplyHead) == 28);

struct WirePastMinute {
  int32_t price = 0;
  int32_t average = 0;
  uint32_t open_interest = 0;
  double volume = 0;
  double amount = 0;
  double side_volume = 0;
};
static_assert(sizeof(WirePastMinute) == 36);

struct WirePastIndexMinute {
  int32_t price = 0;
  uint32_t index_value1 = 0;
  double volume = 0;
  double amount = 0;
  uint16_t index_value2 = 0;
  uint16_t index_value3 = 0;
};
static_assert(sizeof(WirePastIndexMinute) == 28);

struct TickHistoryReplyHead {
  uint16_t market_code = 0;
  FixedGbk<25> code;
};
static_assert(sizeof(TickHistoryReplyHead) == 27);

struct TicksReplyHead {
  uint16_t market_code = 0;
  FixedGbk<27> code;
  uint32_t ticks_of_day = 0;
};
static_assert(sizeof(TicksReplyHead) == 33);

struct KLineReplyHead {
  uint8_t file_type = 0;
  uint16_t market_code = 0;
  WireCode code;
  // As the request had it, however many bars follow.
  uint32_t bar_count = 0;
};
static_assert(sizeof(KLineReplyHead) == 28);

struct WireBar {
  uint16_t unused = 0;
  PackedDateTime time{};
  int32_t close = 0;
  int32_t open = 0;
  int32_t high = 0;
  int32_t low = 0;
  double volume = 0;
  uint32_t open_interest = 0;
  float amount = 0;
  int32_t settlement = 0;
  float side_volume = 0;
};
static_assert(sizeof(WireBar) == 46);

#pragma pack(pop)

using WeightsReplyHead = WeightsRequest;

}  // namespace vexa
