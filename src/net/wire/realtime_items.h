// The items that fill the real-time link's frames, as they travel. Prices are in units of the
// instrument's price divisor; dates are yyyymmdd and times hhmmss, both the exchange's.
#pragma once

#include <cstdint>

#include "platform/os/gbk.h"

namespace vexa {

// Values must stay below 64, because RtItemHead leaves six bits for the type.
enum class RtItemType : uint8_t {
  kQuote1 = 1,
  kQuote5 = 2,
  kQuote10 = 3,
  kQuote3 = 4,
  kQuoteSettle1 = 5,
  kQuoteSettle5 = 6,
  kQuoteSettle10 = 7,
  kTrade = 10,
  kStatic = 11,
  kTagged = 12,
  kNewMessage = 30,
  kMarketTime = 31,
  kMarketStatus = 32,
  kServerCommand = 40,
};

// The fixed underlying type can hold a tag that is not listed here, so a switch over tags has to
// expect others.
enum class RtTag : uint16_t {
  kHistVolatility = 6,
  kActivity = 48,
  kValue49 = 49,
  kExerciseStyle = 3003,
  kExpiryDate = 3005,
  kContractUnit = 3006,
  kImpliedVolatility = 3008,
  kDelta = 3009,
  kGamma = 3010,
  kRho = 3011,
  kTheta = 3012,
  kVega = 3013,
};

enum class RtServerCommand : uint16_t { kRestart = 12230 };

using RtCode = FixedGbk<21>;

#pragma pack(push, 1)

// In front of every item. The length may exceed the layout's: readers skip the rest.
struct RtItemHead {
  static constexpr int kTypeBits = 6;

  // Puts the type in the low six bits and the length in the ten above. A trade item, type 10, with
  // a length of 71 gives 71 * 64 + 10 = 4554; from that, 4554 % 64 is 10 again and 4554 >> 6 is
  // 71. Lengths above 1023 do not fit.
  static constexpr RtItemHead Of(RtItemType type, size_t length) {
    return {static_cast<uint16_t>(length << kTypeBits | static_cast<uint8_t>(type))};
  }
  // The result may be a value that has no enumerator.
  constexpr RtItemType Type() const { return static_cast<RtItemType>(bits % (1 << kTypeBits)); }
  constexpr size_t Length() const { return bits >> kTypeBits; }

  uint16_t bits = 0;
};

struct RtLevel {
  int32_t price = 0;
  uint32_t volume = 0;
};

// Takes 67 bytes plus 16 for each level, a bid and an ask of 8 bytes each: 83 with one level, 227
// with ten.
template <int Levels>
struct RtQuoteItem {
  static constexpr int kLevels = Levels;

  uint16_t market_code = 0;
  uint32_t time = 0;
  int32_t high = 0;
  int32_t low = 0;
  int32_t last = 0;
  double volume = 0;
  uint32_t open_interest = 0;
  double amount = 0;
  float last_volume = 0;
  RtCode code;
  int32_t average = 0;
  RtLevel bids[Levels];
  RtLevel asks[Levels];
};

// Differs from RtQuoteItem by the settlement after the last price. Everything from the volume on
// therefore lies four bytes further, and neither layout can be read as the other.
template <int Levels>
struct RtQuoteSettleItem {
  static constexpr int kLevels = Levels;

  uint16_t market_code = 0;
  uint32_t time = 0;
  int32_t high = 0;
  int32_t low = 0;
  int32_t last = 0;
  int32_t settlement = 0;
  double volume = 0;
  uint32_t open_interest = 0;
  double amount = 0;
  float last_volume = 0;
  RtCode code;
  int32_t average = 0;
  RtLevel bids[Levels];
  RtLevel asks[Levels];
};

// A quote without a book, as indices have.
struct RtTradeItem {
  // This item and RtStaticItem are both 71 bytes long, so only the type in the head tells them
  // apart.
  uint16_t market_code = 0;
  uint32_t time = 0;
  int32_t high = 0;
  int32_t low = 0;
  int32_t last = 0;
  double volume = 0;
  double amount = 0;
  uint8_t unused1[6] = {};
  uint16_t values[3] = {};
  uint8_t unused2[4] = {};
  RtCode code;
};

// What stays the same through a trading day.
struct RtStaticItem {
  uint16_t market_code = 0;
  int32_t prev_close = 0;
  int32_t prev_settlement = 0;
  uint32_t prev_open_interest = 0;
  int32_t open = 0;
  int32_t static_value = 0;
  int32_t settlement = 0;
  int32_t limit_up = 0;
  int32_t limit_down = 0;
  RtCode code;
  double volume_ratio_base = 0;
  uint8_t unused[8] = {};
};

// RtTaggedValue entries fill the rest of the item.
struct RtTaggedItem {
  // An item of 53 bytes holds (53 - 23) / 10 = 3 values after this part.
  uint16_t market_code = 0;
  RtCode code;
};

// Every entry has the same ten bytes whatever its tag, so a reader can step over a tag that it
// does not know.
struct RtTaggedValue {
  RtTag tag{};
  double value = 0;
};

struct RtMarketTimeItem {
  uint16_t market_code = 0;
  uint32_t date = 0;
  uint32_t time = 0;
};

struct RtMarketStatusItem {
  uint16_t market_code = 0;
  // Pushes the date and time one byte further than in RtMarketTimeItem.
  uint8_t status = 0;
  uint32_t date = 0;
  uint32_t time = 0;
};

struct RtServerCommandItem {
  RtServerCommand command{};
  uint8_t unused[72] = {};
};

#pragma pack(pop)

static_assert(sizeof(RtItemHead) == 2);
// Checking two depths pins down both the fixed part and the size of a level.
static_assert(sizeof(RtQuoteItem<1>) == 83 && sizeof(RtQuoteItem<10>) == 227);
static_assert(sizeof(RtQuoteSettleItem<1>) == 87 && sizeof(RtQuoteSettleItem<10>) == 231);
static_assert(sizeof(RtTradeItem) == 71);
static_assert(sizeof(RtStaticItem) == 71);
static_assert(sizeof(RtTaggedItem) == 23 && sizeof(RtTaggedValue) == 10);
static_assert(sizeof(RtMarketTimeItem) == 10);
static_assert(sizeof(RtMarketStatusItem) == 11);
static_assert(sizeof(RtServerCommandItem) == 74);

}  // namespace vexa
