// What the information link reports once it is armed. All go to the main frame unless stated.
#pragma once

#include "core/time/packed_time.h"
#include "marketdata/market/served_tables.h"
#include "marketdata/market/stk_ptr.h"
#include "net/wire/requests.h"
#include "platform/os/bytes.h"
#include "platform/os/msg.h"

namespace vexa {

// Sent, not posted; also when the server has nothing for that day.
struct DayTrendArrived {
  static constexpr Msg kId = Msg::kInfoReply;
  STKPTR stock;
  PackedDateTime day;
};

struct WeightsArrived {
  static constexpr Msg kId = Msg::kInfoReply;
  STKPTR stock;
};

// Whoever holds instruments of the market by position has to hear of it before the market adopts
// them.
struct MarketTablesArrived {
  static constexpr Msg kId = Msg::kInfoReply;
  uint8_t market_index;
  ServedTables tables;
};

struct ServerTextArrived {
  static constexpr Msg kId = Msg::kServerText;
  Gbk text;
};

struct MessagesArrived {
  static constexpr Msg kId = Msg::kInfoReply;
  MessageSubtype subtype;
};

struct BondInfoArrived {
  static constexpr Msg kId = Msg::kInfoReply;
};

// The next three each ask for the next request of a market's update: RequestCodeUpdate,
// RequestNameTableEx and RequestBondValues.
struct MoreNamesWanted {
  static constexpr Msg kId = Msg::kMarketInfoStep;
  uint8_t market_index;
  ReplyHeadNameTable last_head;
};

struct ExtendedNamesWanted {
  static constexpr Msg kId = Msg::kMarketInfoStep;
  uint8_t market_index;
};

struct BondValuesWanted {
  static constexpr Msg kId = Msg::kMarketInfoStep;
  uint8_t market_index;
};

// The new list takes effect at the next start.
struct MarketListChanged {
  static constexpr Msg kId = Msg::kMarketInfoStep;
};

// TNormalClnt::CheckMarketInfo has to ask again.
struct MarketListUnanswered {
  static constexpr Msg kId = Msg::kMarketInfoStep;
};

// One of those that TNormalClnt::UpdateConfigFiles has fetched. Sent, not posted.
struct ServedFileChanged {
  static constexpr Msg kId = Msg::kMarketInfoStep;
  Gbk name;
};

// To whoever asked for a ranking.
struct RankingReply {
  static constexpr Msg kId = Msg::kRankingReply;
  Bytes records;
  uint32_t caller_value;
};

// To whoever asked, instead, once the fast changes are in the quote records.
struct FastChangeUpdated {
  static constexpr Msg kId = Msg::kRankingReply;
};

}  // namespace vexa
