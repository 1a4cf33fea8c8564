// The live state of an instrument. Prices are in units of its divisor, and 0 is "none".
#pragma once

#include <cstdint>

#include "core/time/packed_time.h"

namespace vexa {

inline constexpr int kDepthLevels = 10;
inline constexpr int kRecentTradeCount = 5;

#pragma pack(push, 1)

struct DepthLevel {
  bool operator==(const DepthLevel&) const = default;

  int32_t price = 0;
  uint32_t volume = 0;
};

struct QuoteRecord {
  // What the server's static item carries, in its order.
  int32_t prev_close = 0;
  int32_t prev_settlement = 0;
  uint32_t prev_open_interest = 0;
  int32_t open = 0;
  int32_t static_value = 0;
  int32_t settlement = 0;
  int32_t limit_up = 0;
  int32_t limit_down = 0;

  uint16_t index_values[3] = {};
  int32_t high = 0;
  int32_t low = 0;
  int32_t last = 0;
  double volume = 0;
  uint32_t open_interest = 0;
  double amount = 0;
  float last_volume = 0;
  float fast_change_percent = 0;
  PackedTickTime time{};
  // Best first.
  DepthLevel bids[kDepthLevels];
  DepthLevel asks[kDepthLevels];
  int32_t average = 0;
  double volume_ratio_base = 0;
  double activity = 0;
  double tagged_value = 0;
  // When the last price was traded. Empty before the day's first trade.
  PackedTickTime traded_at{};
};
static_assert(sizeof(QuoteRecord) == 274);

#pragma pack(pop)

// The last few trades with the best prices and the day's volume at each, newest first.
struct RecentTrades {
  int32_t last[kRecentTradeCount] = {};
  int32_t bid[kRecentTradeCount] = {};
  int32_t ask[kRecentTradeCount] = {};
  uint32_t volume[kRecentTradeCount] = {};
};

}  // namespace vexa
