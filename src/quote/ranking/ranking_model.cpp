/*
 * Ranks a block by nine criteria through a chain of requests, one outstanding at a time.
 * RequestRankings starts the chain, StartRequest numbers and sends a request, and OnRankingReply
 * turns its reply into rows with RankBlock before it starts the next. The number in request_seq_
 * ties a reply to the latest request, so a new refresh simply overtakes an unfinished one. The
 * block is held by id and looked up again at both ends of a request, which ends the chain quietly
 * if it has gone meanwhile.
 */
#include "quote/ranking/ranking_model.h"

#include <cmath>

#include "marketdata/block/block_group.h"
#include "net/info/info_client.h"
#include "net/info/info_events.h"
#include "net/link/session.h"
#include "quote/columns/column_source.h"
#include "quote/columns/columns.h"
#include "quote/sorting/idle_quotes.h"
#include "quote/sorting/ranking_reply.h"
#include "quote/sorting/row_sorts.h"

namespace vexa {
namespace {

constexpr bool kFromTop = true;
constexpr bool kFromBottom = false;

// The index is the pane. A criterion that ranks from the bottom must share its column with one
// that ranks from the top, as panes 0 and 3 do, because OnRankingReply requests the latter kind
// alone and would otherwise leave the pane unfilled.
constexpr SortChildAttr kStockCriteria[kRankingPaneCount] = {
    {u"今日涨幅排名", ColumnId::kChangePercent, kFromTop},
    {u"5分钟涨幅排名", ColumnId::kFastChange, kFromTop},
    {u"今日委比排名▲", ColumnId::kOrderRatio, kFromTop, RankingFormat::kThreePlaces},
    {u"今日跌幅排名", ColumnId::kChangePercent, kFromBottom},
    {u"5分钟跌幅排名", ColumnId::kFastChange, kFromBottom},
    {u"今日委比排名▼", ColumnId::kOrderRatio, kFromBottom, RankingFormat::kThreePlaces},
    {u"今日振幅排名", ColumnId::kAmplitude, kFromTop},
    {u"今日量比排名", ColumnId::kVolumeRatio, kFromTop, RankingFormat::kThreePlaces},
    {u"今日总金额排名", ColumnId::kAmount, kFromTop, RankingFormat::kAmount},
};

constexpr SortChildAttr kFuturesCriteria[kRankingPaneCount] = {
    {u"今日涨幅", ColumnId::kChangePercent, kFromTop},
    {u"1分钟涨幅", ColumnId::kFastChange, kFromTop},
    {u"今日增仓比", ColumnId::kInterestRatio, kFromTop, RankingFormat::kThreePlaces},
    {u"今日跌幅", ColumnId::kChangePercent, kFromBottom},
    {u"1分钟跌幅", ColumnId::kFastChange, kFromBottom},
    {u"今日减仓比", ColumnId::kInterestRatio, kFromBottom, RankingFormat::kThreePlaces},
    {u"活跃度", ColumnId::kActivity, kFromTop},
    {u"量比", ColumnId::kVolumeRatio, kFromTop, RankingFormat::kThreePlaces},
    {u"成交金额", ColumnId::kAmount, kFromTop, RankingFormat::kAmount},
};

bool IsHotFuturesBlock(const BLOCK& block) { return block.identity.view() == kHotFuturesIdentity; }

// Chooses what a missing figure counts as. A volume ratio becomes 1 and an amount, order ratio or
// fast change 0, so those rows rank among real figures; other columns keep the missing mark, which
// RankedValueText shows as no value.
double MissingRankedValue(const SortChildAttr& criterion) {
  using enum ColumnId;
  const ColumnId column = criterion.column;
  if (column == kVolumeRatio) return 1;
  if (column == kAmount || column == kOrderRatio || column == kFastChange) return 0;
  return MissingSortValue(criterion.descending);
}

ISCI MakeRankedRow(const ColumnSource& source, double value) {
  const double price = GetColumnValue(source, ColumnId::kLast).value_or(0);
  const int32_t last = source.quote.last;
  const int32_t reference = source.quote.prev_settlement;
  // A missing price is tested first, so that it does not take a rising or falling colour. The rest
  // compares the raw integers: last 1050 against reference 1000 gives kRising.
  const ThemeColor color = price == 0         ? ThemeColor::kVolume
                           : last > reference ? ThemeColor::kRising
                           : last < reference ? ThemeColor::kFalling
                                              : ThemeColor::kLevel;
  return {source.record.name.ToQString(), price, value, color, source.stock};
}

std::vector<STKPTR> OnlineItemsOf(const BLOCK& block) {
  std::vector<STKPTR> stocks;
  for (const BLKSTKPTR& item : block.items) {
    if (IsMarketTypeOnline(item.market, item.type)) stocks.push_back(item.ToStkPtr());
  }
  return stocks;
}

}  // namespace

std::span<const SortChildAttr, kRankingPaneCount> RankingCriteriaOf(const BLOCK& block) {
  return IsHotFuturesBlock(block) ? kFuturesCriteria : kStockCriteria;
}

std::vector<ISCI> RankBlock(const BLOCK& block, const SortChildAttr& criterion, ByteView reply,
                            size_t count) {
  const bool descending = criterion.descending;
  // Values run parallel to block.items. A reply that cannot be read gives an empty list, and so no
  // rows.
  std::vector<double> values = ReadRankingValues(reply, criterion.column, block.items, descending,
                                                 RankingReader::kNineRankings)
                                   .value_or(std::vector<double>());
  std::vector<STKPTR> stocks;
  for (double& value : values) {
    // NaN has to go before the sort, since it has no place in an ordering.
    if (value == MissingSortValue(descending) || !std::isfinite(value)) {
      value = MissingRankedValue(criterion);
    }
    // The size before the push is the index of the current value, which keeps stocks and values in
    // step.
    stocks.push_back(block.items[stocks.size()].ToStkPtr());
  }
  // Both lists are reordered together, so values[i] still belongs to stocks[i] below.
  PartialSortTopN(stocks, values, count, descending);

  std::vector<ISCI> rows;
  for (size_t i = 0; i < std::min(count, stocks.size()); ++i) {
    // A stock without a source is skipped, so fewer than `count` rows may come back.
    if (const auto source = ColumnSource::Of(stocks[i])) {
      rows.push_back(MakeRankedRow(*source, values[i]));
    }
  }
  return rows;
}

RankingModel::RankingModel(const BLOCK& block, Mailbox& mailbox)
    : criteria_(RankingCriteriaOf(block)), handle_(mailbox.handle()) {
  // The handler captures `this`, so the model has to outlive the delivery of replies.
  mailbox.On<RankingReply>([this](const RankingReply& reply) { OnRankingReply(reply); });
}

void RankingModel::RequestRankings(BlockId block, int rows_per_pane) {
  block_ = block;
  // A pane with room for 12 rows still gets 20 ranked; one with room for 27 gets 27.
  ranked_count_ = std::max(rows_per_pane, kLeastRankedRows);
  awaited_pane_ = 0;
  StartRequest();
}

// Where it cannot ask, this refresh ends.
void RankingModel::StartRequest() {
  // Counted up before the early return, so that a reply to the previous request no longer matches
  // even when nothing new is sent.
  ++request_seq_;
  const BLOCK* block = Blocks().FindBlockById(block_);
  if (!block || !NormalClient) return;
  const ColumnId column = criteria_[awaited_pane_].column;
  // The hot futures go out as a list of stocks, each checked for an online market. Another block
  // goes out by its id, and its first item decides whether its market is online.
  if (IsHotFuturesBlock(*block)) {
    NormalClient->RequestSortData(request_seq_, column, OnlineItemsOf(*block), handle_);
  } else if (IsMarketTypeOnline(block->First().market, block->First().type)) {
    NormalClient->RequestSortData(request_seq_, column, block_, handle_);
  }
}

void RankingModel::OnRankingReply(const RankingReply& reply) {
  const BLOCK* block = Blocks().FindBlockById(block_);
  if (!block || reply.caller_value != request_seq_) return;

  const ColumnId column = criteria_[awaited_pane_].column;
  FillIdleQuotes(reply.records, column);
  for (int pane = 0; pane < kRankingPaneCount; ++pane) {
    if (criteria_[pane].column != column) continue;
    // Emitted while rows_ still holds the old rows, which a listener can read for the last time
    // here.
    Q_EMIT PaneFills(pane);
    rows_[pane] = RankBlock(*block, criteria_[pane], reply.records, ranked_count_);
    Q_EMIT PaneFilled(pane);
  }

  // A pane that ranks from the bottom is filled together with its twin.
  const auto next = std::ranges::find(criteria_.begin() + awaited_pane_ + 1, criteria_.end(),
                                      kFromTop, &SortChildAttr::descending);
  if (next == criteria_.end()) return Refreshed();
  // With the tables above, the awaited pane goes 0, 1, 2, 6, 7, 8: six requests fill nine panes.
  awaited_pane_ = static_cast<int>(next - criteria_.begin());
  StartRequest();
}

}  // namespace vexa
