// The markets that the simulator serves, with their stock types and trading hours.
#pragma once

#include <cstdint>
#include <vector>

#include "marketdata/market/market_info.h"

namespace vexa {

namespace market_code {
inline constexpr uint16_t kIne = kShfeSecond;
inline constexpr uint16_t kGfex = 2400;
inline constexpr uint16_t kShop = 2500;
inline constexpr uint16_t kSzop = 2501;
inline constexpr uint16_t kComex = 3000;
inline constexpr uint16_t kForex = 4000;
inline constexpr uint16_t kGlobalIndices = 5000;
}  // namespace market_code

// Kinds that the terminal treats all alike.
inline constexpr StockKind kAShareKind{20};
inline constexpr StockKind kBShareKind{21};
inline constexpr StockKind kFundKind{30};

// In HHMM. A day that begins in the evening counts on: 3300 is nine the next morning.
struct SimHours {
  uint16_t open = 0;
  uint16_t close = 0;
};

// One stock type of a market.
struct SimGroup {
  const char* code;
  const char* name;
  StockKind kind;
  // Levels of the book; 0 for an index, which has none.
  int depth;
  std::vector<SimHours> sessions;
};

struct SimExchange {
  uint16_t code;
  const char* folder;
  const char* name;
  MarketKind kind;
  int zone;
  SimHours day;
  // Where Friday evening opens Monday's trading day, the HHMM at which the clock rests over the
  // weekend; otherwise 0.
  uint16_t weekend_rest;
  std::vector<SimGroup> groups;
};

const std::vector<SimExchange>& SimExchanges();
// The code must be one of theirs.
const SimExchange& SimExchangeOf(uint16_t code);

}  // namespace vexa
