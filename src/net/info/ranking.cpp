#include "net/info/ranking.h"

#include <QTemporaryDir>

#include "marketdata/block/block_group.h"
#include "marketdata/column_id.h"
#include "marketdata/market/lookups.h"
#include "net/info/info_events.h"
#include "net/info/local_files.h"
#include "net/info/request_queue.h"
#include "net/wire/stock_keys.h"
#include "platform/os/format.h"
#include "platform/os/messages.h"

namespace vexa {
namespace {

// The columns from `first` to `last` share the server's code.
struct SortCode {
  uint8_t code;
  ColumnId first;
  ColumnId last = first;
};

using enum ColumnId;

// The server has no ranking of its own for figures that we derive; those go by the change.
constexpr uint8_t kByChange = 14;

constexpr SortCode kSortCodes[] = {
    {0, kPrevClose},
    {1, kOpen},
    {2, kHigh},
    {3, kLow},
    {4, kLast},
    {5, kVolume},
    {6, kAmount},
    {7, kLastVolume},
    {8, kBid},
    {9, kAsk},
    {10, kBidVolume},
    {11, kAskVolume},
    {12, kAverage},
    {13, kAmplitude},
    {kByChange, kChange},
    {kByChange, kYield},
    {kByChange, kFullPrice, kTf12Return},
    {kByChange, kTimeValue},
    {kByChange, kLeverage, kPremiumRate},
    {kByChange, kT03NetBasis, kT12Return},
    {15, kChangePercent},
    {16, kVolumeRatio},
    {17, kStrength},
    {18, kOrderRatio},
    {21, kSettlement},
    {22, kOpenInterest},
    {23, kPrevSettlement},
    {24, kPrevOpenInterest},
    {25, kFastChange},
    {26, kInterestChange},
    {26, kInterestChangePercent},
    {26, kInterestRatio},
    {30, kHistVolatility},
    {31, kImpliedVolatility},
    {32, kMoneyness},
    {37, kEffectiveLeverage},
    {40, kActivity},
};

std::optional<uint8_t> SortCodeOf(ColumnId column) {
  for (const SortCode& entry : kSortCodes) {
    if (entry.first <= column && column <= entry.last) return entry.code;
  }
  return std::nullopt;
}

std::optional<Bytes> BlockRequest(uint8_t sort_code, BlockId id) {
  const BLOCK* block = Blocks().FindBlockById(id);
  if (!block || (block->kind != BlockKind::kMarket && block->kind != BlockKind::kGroup)) return {};
  const SortRequestHead head{
      .sort_code = sort_code,
      .is_block = true,
      .market_code_or_count = GetMarketCode(static_cast<uint8_t>(block->first_market)),
      .stock_type = block->kind == BlockKind::kMarket ? SortRequestHead::kAllStockTypes
                                                      : uint16_t{block->first_type}};
  return ByteView::Of(head).ToBytes();
}

Bytes ListRequest(uint8_t sort_code, std::span<const STKPTR> stocks) {
  Bytes body;
  AppendRecord(body, SortRequestHead{.sort_code = sort_code,
                                     .market_code_or_count = static_cast<uint16_t>(stocks.size())});
  Append(body, ByteView::OfAll(ToWireStockList(stocks)));
  return body;
}

void ApplyFastChanges(ByteView records) {
  constexpr double kPercent = 100;
  while (const auto record = records.Read<FastChangeRecord>()) {
    const uint8_t market = FindMarketIndexByCode(record->stock.market_code);
    QuoteRecord* quote = GetQuoteRecord({.market = market, .index = record->stock.index});
    if (!quote) continue;
    const double earlier = record->earlier_price;
    quote->fast_change_percent =
        earlier == 0 ? 0 : static_cast<float>((record->price - earlier) * kPercent / earlier);
  }
}

void Deliver(const Path& collected, const InfoRequest& request) {
  const Handle target{request.window};
  if (SortDelivery{request.market} == SortDelivery::kFastChange) {
    ApplyFastChanges(ReadWholeFile(collected).value_or(Bytes()));
    return Post(target, FastChangeUpdated{});
  }
  static unsigned last_number = 0;
  const Path file = TempFolderPath() / Format("%d.tmp", ++last_number);
  if (IsAlive(target) && RenameFile(collected, file)) {
    Post(target, RankingReply{file, request.caller_value});
  }
}

}  // namespace

std::optional<Bytes> BuildSortRequest(const InfoRequest& request) {
  const auto code = SortCodeOf(static_cast<ColumnId>(request.param_a));
  if (!code) return std::nullopt;
  if (request.stocks.empty()) return BlockRequest(*code, BlockId{request.word_i});
  return ListRequest(*code, request.stocks);
}

void OnSortReply(const PacketHead& head, ByteView body) {
  const Path collected = TempFolderPath() / "sortdata.tmp";
  if (head.IsFirstFragment()) RemoveFile(collected);
  // Once a fragment is lost the file is gone, and the rest of that reply is dropped.
  const bool kept = (head.IsFirstFragment() || PathExists(collected)) &&
                    body.Skip(sizeof(SortReplyHead)) && AppendToFile(collected, body);
  if (kept && !head.IsLastFragment()) return;
  const InfoRequest* request = FindPendingSortRequest();
  if (kept && request) Deliver(collected, *request);
  RemoveFile(collected);
}

Path TempFolderPath() {
  static const QTemporaryDir folder;
  return folder.isValid() ? folder.path() : ".";
}

}  // namespace vexa
