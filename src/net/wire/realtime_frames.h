// The bodies of the frames that the terminal sends on the real-time link.
#pragma once

#include <cstdint>

#include "net/wire/realtime_items.h"

namespace vexa {

enum class SubscriptionOp : uint8_t { kReset = 16, kRemove = 17, kAdd = 32 };

#pragma pack(push, 1)

// Gets no answer: the items simply start.
struct RtLoginRequest {
  uint16_t version = 1;
  uint32_t session_id = 0;
  char user_name[16] = {};  // Needs no terminator.
  uint8_t reserved[64] = {};
};

// Followed by `count` STK_INFO.
struct RtSubscriptionHead {
  static constexpr size_t kMaxCount = 128;

  SubscriptionOp operation{};
  uint16_t count = 0;
  uint8_t reserved[8] = {};
};

// An instrument, as the server knows it.
struct STK_INFO {
  uint16_t market_code = 0;
  RtCode code;
};

#pragma pack(pop)

static_assert(sizeof(RtLoginRequest) == 86);
static_assert(sizeof(RtSubscriptionHead) == 11);
static_assert(sizeof(STK_INFO) == 23);

}  // namespace vexa
