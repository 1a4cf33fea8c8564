// The bodies of requests for history. Each names the type of its frame.
#pragma once

#include <cstdint>

#include "core/time/packed_time.h"
#include "net/wire/requests.h"

namespace vexa {

#pragma pack(push, 1)

// A zero time is no bound.
struct KLineRequest {
  // Being static, the constants take no room in the record that travels.
  static constexpr FrameType kType = FrameType::kKLine;
  static constexpr uint32_t kBarsToCatchUp = 500;
  static constexpr uint32_t kBarsOtherwise = 200;
  uint8_t file_type = 0;
  uint16_t market_code = 0;
  WireCode code;
  uint32_t bar_count = 0;
  PackedMsDateTime from;
  PackedMsDateTime to;
};
// Packed without gaps: 1 + 2 + 21 + 4 bytes, then two times of 6 each.
static_assert(sizeof(KLineRequest) == 40);

// As long as TrendReplyHead, but not interchangeable with it: the code there is two bytes wider
// and covers the place of last_minute_held.
struct TrendRequest {
  static constexpr FrameType kType = FrameType::kTrend;
  uint16_t market_code = 0;
  WireCode code;
  uint16_t last_minute_held = 0;
  uint8_t unused = 0;
};
static_assert(sizeof(TrendRequest) == 26);

struct TickHistoryRequest {
  static constexpr FrameType kType = FrameType::kTickHistory;
  uint16_t market_code = 0;
  WireCode code;
  uint32_t count = 0;
};
static_assert(sizeof(TickHistoryRequest) == 27);

// Serves as the head of the reply too, under the name WeightsReplyHead, so a change here alters
// both directions.
struct WeightsRequest {
  static constexpr FrameType kType = FrameType::kWeights;
  uint16_t market_code = 0;
  uint32_t stamp = 0;
  // Comes after the stamp, while the other requests here have the code right behind the market.
  WireCode code;
};
static_assert(sizeof(WeightsRequest) == 27);

struct TicksRequest {
  static constexpr FrameType kType = FrameType::kTicks;
  uint16_t market_code = 0;
  WireCode code;
  uint32_t ticks_held = 0;
  uint16_t max_count = 2000;
  uint32_t unused = 0;
};
static_assert(sizeof(TicksRequest) == 33);

// Matches DayTrendReplyHead field for field in size and offset, with the day at byte 23 in both.
struct DayTrendRequest {
  static constexpr FrameType kType = FrameType::kDayTrend;
  uint16_t market_code = 0;
  WireCode code;
  uint32_t day = 0;  // A PackedDateTime.
  uint8_t unused = 0;
};
static_assert(sizeof(DayTrendRequest) == 28);

#pragma pack(pop)

}  // namespace vexa
