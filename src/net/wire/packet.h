// The frames that both market-data links carry: a fixed head, then a body.
#pragma once

#include <cstdint>

#include "platform/os/bytes.h"

namespace vexa {

inline constexpr uint16_t kInfoPort = 13792;
inline constexpr uint16_t kRealTimePort = 13793;

inline constexpr size_t kMaxWireBodySize = 8192;
inline constexpr size_t kMaxExpandedBodySize = 16384;
// Progress figures are percentages.
inline constexpr int kProgressComplete = 100;

// A reply has the type of its request, unless it is kServerText.
enum class FrameType : uint8_t {
  kHeartbeat = 1,
  kServerText = 2,
  kLoginAnswer = 3,
  kLogin = 4,
  kQuoteItems = 8,
  kTrend = 10,
  kTickHistory = 11,
  kKLine = 12,
  kFinance = 14,
  kWeights = 18,
  kTicks = 20,
  kPasswordReset = 29,
  kPasswordChanged = 30,
  kDayTrend = 31,
  kExtendedNames = 34,
  kNameTable = 51,
  kKick = 52,
  kVersionReport = 53,
  kMarketList = 60,
  kMarketStates = 61,
  kClientVersion = 70,
  kMarketItems = 100,
  kSort = 101,
  kRealTimeLogin = 103,
  kSubscription = 105,
  kRawBody = 111,
  kBlockTypes = 113,
  kBlockIndex = 114,
  kMessages = 120,
  kBondInfo = 121,
  kClientTime = 122,
  kBondValues = 123,
  kCfgFileByHour = 206,
  kCfgFile = 207,
};

#pragma pack(push, 1)

struct PacketHead {
  static constexpr char kLead = '&';
  // Only on the real-time link, while the server finds it congested.
  static constexpr char kSlowNetworkLead = '#';
  static constexpr uint8_t kCompressed = 0x80;

  // Either lead passes: which of them is allowed is the link's matter.
  bool IsWellFormed() const {
    return (lead == kLead || lead == kSlowNetworkLead) && length <= kMaxWireBodySize &&
           fragment_index < fragment_count;
  }
  bool IsCompressed() const { return (flags & kCompressed) != 0; }
  bool IsFirstFragment() const { return fragment_index == 0; }
  bool IsLastFragment() const { return fragment_index + 1 == fragment_count; }
  int Progress() const { return (fragment_index + 1) * kProgressComplete / fragment_count; }

  char lead = kLead;
  FrameType type = FrameType::kHeartbeat;
  uint8_t fragment_count = 1;
  uint8_t fragment_index = 0;
  uint16_t length = 0;  // Of the body as it travels, so after compression.
  uint16_t serial = 0;
  uint8_t flags = 0;
  uint8_t reserved = 0;
};
static_assert(sizeof(PacketHead) == 10);

// The body of kKick on either link: the same user has logged in elsewhere.
struct RtKickNotice {
  uint32_t session_id = 0;
  uint8_t unused[16] = {};
  FixedGbk<128> text;
};
static_assert(sizeof(RtKickNotice) == 148);

#pragma pack(pop)

// The head, with its length set, followed by the body.
Bytes BuildFrame(PacketHead head, ByteView body = {});

// What a short body lacks is zero. Nothing if not even the session id is there.
std::optional<RtKickNotice> ReadKickNotice(ByteView body);

}  // namespace vexa
