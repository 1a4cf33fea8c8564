/*
 * Works out in which order the strikes show and hands that order to BoardRows. SortRows notes the
 * request and applies the order at once if local values are enough; otherwise it asks for figures,
 * and OnRanking finishes the work when the reply comes. Both ways end in Apply, which signals
 * Sorted. The sorting itself works on one item per strike, whose order number leads back to the
 * strike.
 */
#include "quote/option_board/board_sorter.h"

#include <algorithm>

#include "net/info/info_client.h"
#include "net/info/info_events.h"
#include "quote/columns/columns.h"
#include "quote/sorting/idle_quotes.h"
#include "quote/sorting/ranking_reply.h"
#include "quote/sorting/row_sorts.h"

namespace vexa {
namespace {

// One for each strike, whose index is its order. Where the side is missing it is no instrument.
std::vector<BLKSTKPTR> ItemsOfSide(const BoardRows& rows, BoardSide side) {
  std::vector<BLKSTKPTR> items;
  for (const TStlStk& strike : rows.strikes()) {
    const STKPTR stock = rows.contracts().Stock(strike.Of(side).value_or(-1));
    items.push_back(BLKSTKPTR::FromStkPtr(stock, static_cast<uint16_t>(items.size())));
  }
  return items;
}

bool IsListedContract(const BLKSTKPTR& item) { return item.ToStkPtr().IsValid(); }

// The order numbers were given before sorting, so read in sorted sequence they are the strike
// index of each row.
std::vector<int> StrikeIndexesOf(std::span<const BLKSTKPTR> items) {
  std::vector<int> indexes;
  for (const BLKSTKPTR& item : items) indexes.push_back(item.order);
  return indexes;
}

std::vector<int> OrderStrikesByText(const BoardRows& rows, BoardOrder order) {
  std::vector<BLKSTKPTR> items = ItemsOfSide(rows, order.side);
  // Strikes without a contract on this side go to the back and stay out of the sort, so they come
  // last in either direction and keep their ascending order.
  const std::span listed(items.begin(),
                         std::stable_partition(items.begin(), items.end(), IsListedContract));
  (order.column == ColumnId::kName ? SortRowsByName : SortRowsByCode)(listed, order.descending);
  return StrikeIndexesOf(items);
}

std::optional<double> LocalStrikeKey(const BoardRows& rows, const TStlStk& strike,
                                     BoardOrder order) {
  if (order.side == BoardSide::kStrike) return strike.strike;
  const std::optional<int> contract = strike.Of(order.side);
  // For kRow the key is the contract's place in the series' list.
  if (!contract || order.column == ColumnId::kRow) return contract;
  return ComputedSortKey(rows.contracts().Stock(*contract), order.column);
}

}  // namespace

std::optional<std::vector<int>> OrderStrikesLocally(const BoardRows& rows, BoardOrder order) {
  if (order.side != BoardSide::kStrike) {
    const SortRule rule = ColumnOf(order.column).sort;
    if (rule == SortRule::kServer) return std::nullopt;
    if (rule == SortRule::kName || rule == SortRule::kCode) return OrderStrikesByText(rows, order);
  }
  std::vector<double> keys;
  for (const TStlStk& strike : rows.strikes()) {
    keys.push_back(
        LocalStrikeKey(rows, strike, order).value_or(MissingSortValue(order.descending)));
  }
  std::vector<BLKSTKPTR> items = ItemsOfSide(rows, order.side);
  SortRowsByValues(items, keys, order.descending);
  return StrikeIndexesOf(items);
}

std::optional<std::vector<int>> OrderStrikesByReply(const BoardRows& rows, BoardOrder order,
                                                    ByteView reply) {
  std::vector<BLKSTKPTR> items = ItemsOfSide(rows, order.side);
  auto keys =
      ReadRankingValues(reply, order.column, items, order.descending, RankingReader::kOptionBoard);
  if (!keys) return std::nullopt;
  SortRowsByValues(items, *keys, order.descending);
  return StrikeIndexesOf(items);
}

BoardSorter::BoardSorter(BoardRows& rows, Mailbox& mailbox)
    : rows_(rows), handle_(mailbox.handle()) {
  mailbox.On<RankingReply>([this](const RankingReply& reply) { OnRanking(reply); });
}

void BoardSorter::SortRows(BoardOrder order, AfterBoardSort then) {
  // Counted up even when no request follows. If request 5 is still out and a local sort makes the
  // number 6, the late reply carries 5 and is dropped instead of undoing the newer order.
  ++request_seq_;
  order_ = order;
  then_ = then;
  if (rows_.empty()) return;
  std::optional<std::vector<int>> row_order = OrderStrikesLocally(rows_, order);
  row_order ? Apply(std::move(*row_order)) : RequestFigures();
}

void BoardSorter::RequestFigures() {
  std::vector<STKPTR> stocks;
  for (const BLKSTKPTR& item : ItemsOfSide(rows_, order_.side)) {
    // Sides without a contract are not asked for, though they keep their item when the reply is
    // sorted.
    if (IsListedContract(item)) stocks.push_back(item.ToStkPtr());
  }
  if (!NormalClient) return;
  NormalClient->RequestSortData(request_seq_, order_.column, stocks, handle_);
}

void BoardSorter::OnRanking(const RankingReply& reply) {
  if (reply.caller_value != request_seq_) return;
  // Done before Apply, so that the reply's records are already taken in when a listener to Sorted
  // repaints.
  FillIdleQuotes(reply.records, order_.column);
  if (auto row_order = OrderStrikesByReply(rows_, order_, reply.records))
    Apply(std::move(*row_order));
}

void BoardSorter::Apply(std::vector<int> row_order) {
  // Signalled before SetOrder, while listeners can still read the old rows, and even if the order
  // then proves unchanged.
  if (then_ == AfterBoardSort::kKeepStill) Q_EMIT RowsMove();
  const bool moved = rows_.SetOrder(std::move(row_order));
  Q_EMIT Sorted(order_, then_, moved);
}

}  // namespace vexa
