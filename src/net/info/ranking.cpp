#include "net/info/ranking.h"

#include "marketdata/block/block_group.h"
#include "marketdata/column_id.h"
#include "marketdata/market/data_limits.h"
#include "marketdata/market/lookups.h"
#include "marketdata/market/shown_facts.h"
#include "net/info/info_events.h"
#include "net/link/frame_link.h"
#include "net/wire/replies.h"
#include "net/wire/stock_keys.h"
#include "platform/os/messages.h"

namespace vexa {
namespace {

// The columns from `first` to `last` share the server's code.
struct SortCode {
  RankingKey code;
  ColumnId first;
  ColumnId last = first;
};

using enum ColumnId;

// The server has no ranking of its own for figures that we derive; those go by the change.
constexpr RankingKey kByChange = RankingKey::kChange;

constexpr SortCode kSortCodes[] = {
    {RankingKey::kPrevClose, kPrevClose},
    {RankingKey::kOpen, kOpen},
    {RankingKey::kHigh, kHigh},
    {RankingKey::kLow, kLow},
    {RankingKey::kLast, kLast},
    {RankingKey::kVolume, kVolume},
    {RankingKey::kAmount, kAmount},
    {RankingKey::kLastVolume, kLastVolume},
    {RankingKey::kBid, kBid},
    {RankingKey::kAsk, kAsk},
    {RankingKey::kBidVolume, kBidVolume},
    {RankingKey::kAskVolume, kAskVolume},
    {RankingKey::kAverage, kAverage},
    {RankingKey::kRange, kAmplitude},
    {kByChange, kChange},
    {kByChange, kYield},
    {kByChange, kFullPrice, kTf12Return},
    {kByChange, kTimeValue},
    {kByChange, kLeverage, kPremiumRate},
    {kByChange, kT03NetBasis, kT12Return},
    {RankingKey::kChangePercent, kChangePercent},
    {RankingKey::kVolumeRatio, kVolumeRatio},
    {RankingKey::kStrength, kStrength},
    {RankingKey::kOrderBalance, kOrderRatio},
    {RankingKey::kSettlement, kSettlement},
    {RankingKey::kOpenInterest, kOpenInterest},
    {RankingKey::kPrevSettlement, kPrevSettlement},
    {RankingKey::kPrevOpenInterest, kPrevOpenInterest},
    {RankingKey::kFastChange, kFastChange},
    {RankingKey::kOpenInterestChange, kInterestChange},
    {RankingKey::kOpenInterestChange, kInterestChangePercent},
    {RankingKey::kOpenInterestChange, kInterestRatio},
    {RankingKey::kHistVolatility, kHistVolatility},
    {RankingKey::kImpliedVolatility, kImpliedVolatility},
    {RankingKey::kMoneyness, kMoneyness},
    {RankingKey::kEffectiveLeverage, kEffectiveLeverage},
    {RankingKey::kActivity, kActivity},
};

std::optional<RankingKey> SortCodeOf(ColumnId column) {
  for (const SortCode& entry : kSortCodes) {
    if (entry.first <= column && column <= entry.last) return entry.code;
  }
  return std::nullopt;
}

std::optional<Bytes> BlockRequest(RankingKey key, const BLOCK* block) {
  if (!block || (block->kind != BlockKind::kMarket && block->kind != BlockKind::kGroup)) return {};
  const SortRequestHead head{.key = key,
                             .is_block = true,
                             .market_code_or_count = GetMarketCode(block->First().market),
                             .stock_type = block->kind == BlockKind::kMarket
                                               ? SortRequestHead::kAllStockTypes
                                               : uint16_t{block->First().type}};
  return ByteView::Of(head).ToBytes();
}

// What does not fit a frame is not ranked.
Bytes ListRequest(RankingKey key, std::span<const STKPTR> stocks) {
  constexpr size_t kRoom =
      FrameLink::kSendBufferSize - sizeof(PacketHead) - sizeof(SortRequestHead);
  stocks = stocks.first(std::min(stocks.size(), kRoom / sizeof(WireStock)));
  Bytes body;
  AppendRecord(body, SortRequestHead{.key = key,
                                     .market_code_or_count = static_cast<uint16_t>(stocks.size())});
  Append(body, ByteView::OfAll(ToWireStockList(stocks)));
  return body;
}

// No quote carries them.
void ApplyFastChanges(ByteView records) {
  while (const auto record = records.Read<FastChangeRecord>()) {
    const uint8_t market = FindMarketIndexByCode(record->stock.market_code);
    QuoteRecord* quote = GetQuoteRecord({.market = market, .index = record->stock.index});
    if (!quote) continue;
    const auto change = PercentChange(record->price, record->earlier_price);
    quote->fast_change_percent = static_cast<float>(change.value_or(0));
  }
}

void Deliver(Bytes records, const RankingRequest& request) {
  if (request.column == kFastChange) ApplyFastChanges(records);
  if (request.delivery == SortDelivery::kFastChange) {
    Post(request.target, FastChangeUpdated{});
  } else {
    Post(request.target, RankingReply{std::move(records), request.caller_value});
  }
}

}  // namespace

std::optional<Bytes> BuildSortRequest(ColumnId column, BlockId block) {
  const auto key = SortCodeOf(column);
  return key ? BlockRequest(*key, Blocks().FindBlockById(block)) : std::nullopt;
}

std::optional<Bytes> BuildSortRequest(ColumnId column, std::span<const STKPTR> stocks) {
  const auto key = SortCodeOf(column);
  return key ? std::optional(ListRequest(*key, stocks)) : std::nullopt;
}

void RankingReplies::Handle(const PacketHead& head, ByteView body, const InfoRequest* request) {
  const auto reply = frames_.Add(head, body);
  const auto* ranking = std::get_if<RankingRequest>(request);
  if (!reply || !reply->complete() || !ranking) return;
  Bytes records;
  for (ByteView part : reply->fragments()) {
    if (part.Skip(sizeof(SortReplyHead))) Append(records, part);
  }
  records.resize(std::min(records.size(), kLongestRanking));
  Deliver(std::move(records), *ranking);
}

}  // namespace vexa
