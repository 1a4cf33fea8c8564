// The bodies of requests to the information server. Each names the type of its frame.
#pragma once

#include <cstdint>

#include "marketdata/market/instrument.h"
#include "net/wire/packet.h"

namespace vexa {

using WireCode = FixedGbk<21>;

enum class MessageSubtype : uint16_t { kNotices = 1, kPopups = 2, kSlowNetwork = 3 };
enum class MessageMode : uint16_t { kNone = 0, kAll = 1, kNewer = 2 };

// The figures that a ranking is to bring for each instrument.
enum class RankingKey : uint8_t {
  kPrevClose = 0,
  kOpen = 1,
  kHigh = 2,
  kLow = 3,
  kLast = 4,
  kVolume = 5,
  kAmount = 6,
  kLastVolume = 7,
  kBid = 8,
  kAsk = 9,
  kBidVolume = 10,
  kAskVolume = 11,
  kAverage = 12,
  kRange = 13,
  kChange = 14,
  kChangePercent = 15,
  kVolumeRatio = 16,
  kStrength = 17,
  kOrderBalance = 18,
  kSettlement = 21,
  kOpenInterest = 22,
  kPrevSettlement = 23,
  kPrevOpenInterest = 24,
  kFastChange = 25,
  kOpenInterestChange = 26,
  kHistVolatility = 30,
  kImpliedVolatility = 31,
  kMoneyness = 32,
  kEffectiveLeverage = 37,
  kActivity = 40,
};

// The broker id that asks for the files which all brokers share.
inline constexpr uint32_t kCommonFilesBroker = 0xFFFFFFFF;
// How much of a file the server sends for one request.
inline constexpr uint32_t kCfgFileChunkSize = 32768;

#pragma pack(push, 1)

// The server's version of one market's name table.
struct NameTableStamp {
  bool operator==(const NameTableStamp&) const = default;

  uint32_t first = 0;
  uint16_t second = 0;
};

// Asks for `count` records from `first` on, opens every frame of the reply, and is kept as the
// market's ntblhead file.
struct ReplyHeadNameTable {
  static constexpr FrameType kType = FrameType::kNameTable;
  NameTableStamp stamp;
  uint16_t market_code = 0;
  uint16_t first = 0;
  uint16_t count = 0;
  uint16_t total = 0;
};
static_assert(sizeof(ReplyHeadNameTable) == 14);

// Also opens every frame of the reply.
struct ExtendedNamesHead {
  static constexpr FrameType kType = FrameType::kExtendedNames;
  uint16_t market_code = 0;
  uint32_t unused = 0;
};
static_assert(sizeof(ExtendedNamesHead) == 6);

// Also opens the first frame of the reply.
struct FinanceHead {
  static constexpr FrameType kType = FrameType::kFinance;
  uint8_t mode = 1;
  uint16_t market_code = 0;
  uint32_t market_clock = 0;  // A PackedDateTime.
  uint16_t unused = 0;
};
static_assert(sizeof(FinanceHead) == 9);

// Also opens every frame of the reply.
struct BondInfoHead {
  static constexpr FrameType kType = FrameType::kBondInfo;
  uint8_t mode = 0;
  uint32_t value = 0;
  uint8_t unused[23] = {};
};
static_assert(sizeof(BondInfoHead) == 28);

// Also opens every frame of the reply.
struct BondValuesHead {
  static constexpr FrameType kType = FrameType::kBondValues;
  uint8_t mode = 1;
  uint16_t market_code = 0;
  uint8_t unused[21] = {};
};
static_assert(sizeof(BondValuesHead) == 24);

// Also opens every frame of the reply, where it counts that frame's records.
struct MessagesHead {
  static constexpr FrameType kType = FrameType::kMessages;
  MessageSubtype subtype = MessageSubtype::kNotices;
  MessageMode mode = MessageMode::kNone;
  uint32_t newest_held = 0;
  uint32_t record_count = 0;
};
static_assert(sizeof(MessagesHead) == 12);

// A first request describes the local copy. Every frame of the reply opens with this head too,
// describing the server's file; size 0 or no data after it means that there is nothing to fetch.
struct CfgFileHead {
  static constexpr FrameType kType = FrameType::kCfgFile;
  FixedGbk<32> file_name;
  uint32_t size = 0;
  uint32_t date = 0;  // yyyymmdd, UTC.
  uint32_t time = 0;  // hhmm
  uint32_t received = 0;
  uint32_t chunk_size = kCfgFileChunkSize;
  uint32_t broker_id = 0;
  uint32_t unused = 0;
};
static_assert(sizeof(CfgFileHead) == 60);

struct CfgFileByHourRequest {
  static constexpr FrameType kType = FrameType::kCfgFileByHour;
  FixedGbk<32> file_name;
  uint32_t size = 0;
  uint32_t date_hour = 0;  // yyyymmddhh, UTC.
  uint32_t received = 0;
  uint32_t chunk_size = kCfgFileChunkSize;
};
static_assert(sizeof(CfgFileByHourRequest) == 48);

// Zero in the request, the newest version in the reply.
struct ClientVersionBody {
  static constexpr FrameType kType = FrameType::kClientVersion;
  int32_t version = 0;
};

struct VersionReport {
  static constexpr FrameType kType = FrameType::kVersionReport;
  FixedGbk<72> text;
};

struct ClientTimeReport {
  static constexpr FrameType kType = FrameType::kClientTime;
  uint16_t year, month, day_of_week, day, hour, minute, second, millisecond;
  uint8_t unused[16] = {};
};
static_assert(sizeof(ClientTimeReport) == 32);

// An instrument as rankings name it.
struct WireStock {
  uint16_t market_code = 0;
  uint16_t index = 0;
};

// The instruments of one market and stock type, or a list of WireStock that follows.
struct SortRequestHead {
  static constexpr FrameType kType = FrameType::kSort;
  static constexpr uint16_t kAllStockTypes = 0xFFFF;
  RankingKey key{};
  uint32_t is_block = 0;
  uint16_t market_code_or_count = 0;
  uint16_t stock_type = 0;
};
static_assert(sizeof(SortRequestHead) == 9);

#pragma pack(pop)

}  // namespace vexa
