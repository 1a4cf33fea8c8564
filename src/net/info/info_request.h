// The requests to the information server, one type for each kind. Those that have a layout on the
// wire are that body; the others are laid out when they are sent.
#pragma once

#include <variant>

#include "marketdata/history/history_requester.h"
#include "marketdata/market/market_info.h"
#include "net/wire/history_requests.h"
#include "net/wire/login.h"
#include "platform/os/messages.h"

namespace vexa {

enum class ColumnId : int;

template <typename Layout>
struct HistoryRequest {
  static constexpr FrameType kType = Layout::kType;
  Layout body;
  RequestId asker = RequestId::kNone;
};

// Whether it asks for bars from the first that the server has.
inline bool ReachesBackToTheStart(const KLineRequest& request) {
  return request.from == PackedMsDateTime();
}

// What becomes of a ranking: see RankingReply and FastChangeUpdated.
enum class SortDelivery { kReply, kFastChange };

struct RankingRequest {
  static constexpr FrameType kType = FrameType::kSort;
  Bytes body;  // See BuildSortRequest.
  ColumnId column{};
  SortDelivery delivery = SortDelivery::kReply;
  Handle target = Handle::kNone;
  // Comes back with the ranking.
  uint32_t caller_value = 0;
};

// For a list other than the one held.
struct MarketListRequest {
  static constexpr FrameType kType = FrameType::kMarketList;
  MarketListStamp held;
};

struct MarketStatesRequest {
  static constexpr FrameType kType = FrameType::kMarketStates;
};

struct VersionReportRequest {
  static constexpr FrameType kType = FrameType::kVersionReport;
};

struct ClientTimeRequest {
  static constexpr FrameType kType = FrameType::kClientTime;
};

struct BlockTypesRequest {
  static constexpr FrameType kType = FrameType::kBlockTypes;
};

struct BlockIndexRequest {
  static constexpr FrameType kType = FrameType::kBlockIndex;
  uint32_t block_type = 0;
};

struct RawBodyRequest {
  static constexpr FrameType kType = FrameType::kRawBody;
  Bytes body;
};

// Of the two for files, one with nothing received yet is sent with the local copy's size and time.
using InfoRequest =
    std::variant<MarketListRequest, MarketStatesRequest, ReplyHeadNameTable, ExtendedNamesHead,
                 FinanceHead, BondInfoHead, BondValuesHead, MessagesHead, RankingRequest,
                 HistoryRequest<KLineRequest>, HistoryRequest<TrendRequest>,
                 HistoryRequest<TicksRequest>, HistoryRequest<TickHistoryRequest>,
                 HistoryRequest<DayTrendRequest>, HistoryRequest<WeightsRequest>, LoginRequest,
                 ClientVersionBody, CfgFileHead, CfgFileByHourRequest, VersionReportRequest,
                 ClientTimeRequest, BlockTypesRequest, BlockIndexRequest, RawBodyRequest>;

inline FrameType TypeOf(const InfoRequest& request) {
  return std::visit([](const auto& asked) { return asked.kType; }, request);
}

}  // namespace vexa
