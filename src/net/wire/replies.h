// The replies of the information server. Heads that only echo a request are in requests.h.
#pragma once

#include <cstdint>

#include "marketdata/market/market_info.h"
#include "marketdata/market/served_tables.h"
#include "net/wire/requests.h"

namespace vexa {

// A MarketListStamp asks for the market list. The reply is a MarketListHead, with no markets if the
// list is current; then for each market the start of its MarketInfo and each of its StockTypeInfo,
// every one padded to an entry. Fragments may cut it anywhere after the head.
inline constexpr size_t kMarketListEntrySize = 54;
// A name table's record is an IDS without the two indexes at its end.
inline constexpr size_t kNameRecordSize = 52;

#pragma pack(push, 1)

// Followed by a zero-terminated text. It refuses a login, or answers any request.
struct ServerTextHead {
  // Lower codes only say that the request has no data.
  static constexpr uint8_t kFirstShownCode = 20;
  uint16_t unused = 0;
  uint8_t code = 0;
};
static_assert(sizeof(ServerTextHead) == 3);

struct MarketStateRecord {
  uint16_t market_code = 0;
  uint8_t status = 0;  // A MarketStatus.
  uint32_t date = 0;   // yyyymmdd
  uint32_t time = 0;   // hhmmss
  NameTableStamp name_stamp;
  uint16_t stock_count = 0;
};
static_assert(sizeof(MarketStateRecord) == 19);

// Opens every frame of a ranking.
struct SortReplyHead {
  RankingKey key{};
};

struct FastChangeRecord {
  WireStock stock;
  int32_t price = 0;
  int32_t earlier_price = 0;
};
static_assert(sizeof(FastChangeRecord) == 12);

// The links store messages and bond records as they come, and know only what identifies them.
inline constexpr size_t kMessageRecordSize = 234;  // Begins with the u32 message number.
inline constexpr size_t kBondInfoRecordSize = 117;
inline constexpr size_t kBondValueRecordSize = 59;

// How both kinds of bond record begin.
struct BondKey {
  uint16_t market_code = 0;
  WireCode code;
};

#pragma pack(pop)

}  // namespace vexa
