/*
 * Orders the table's rows at once through SortRowsLocally, or asks the server and sorts when its
 * replies arrive through the mailbox. A request carries serial_, and OnRanking drops a reply whose
 * serial is not the current one, so a new sort makes the older requests void. Parts of a ranking
 * gather in ranking_ until UnrankedItems is empty; ApplyRanking then merges them into one value
 * per item. new_sort_ stays set from the choice of an order until sorted rows are shown, and
 * decides whether the table goes to its top or keeps its place.
 */
#include "quote/sorting/report_sorter.h"

#include "marketdata/market/market_table.h"
#include "net/info/info_client.h"
#include "net/info/info_events.h"
#include "net/link/clients.h"
#include "net/link/session.h"
#include "quote/columns/columns.h"
#include "quote/grid/table_grid.h"
#include "quote/sorting/idle_quotes.h"
#include "quote/sorting/ranking_reply.h"
#include "quote/sorting/row_sorts.h"
#include "quote/table/quote_table.h"
#include "views/panes/multi_view_main.h"

namespace vexa {
namespace {

// So many does the server rank at once.
constexpr size_t kMaxRankedItems = 320;
constexpr size_t kMaxFastChangeItems = 256;

// The server knows markets and their groups; any other block it must be told item by item.
bool IsRankedAsList(BlockKind kind) {
  return kind == BlockKind::kServer || kind == BlockKind::kSystem || kind == BlockKind::kUser ||
         kind == BlockKind::kMix;
}

bool HasSettlements(STKPTR stock) {
  const TMarketData* market = FindMarketByIndex(stock.market);
  return market &&
         (market->kind() == MarketKind::kDomesticFutures || market->kind() == MarketKind::kSpot);
}

}  // namespace

ReportSorter::ReportSorter(TReport& table, Mailbox& mailbox) : table_(table) {
  connect(&table, &TReport::SortWanted, this, &ReportSorter::SortRows);
  connect(&table, &TReport::TitleDoubleClicked, this, &ReportSorter::SortByTitle);
  mailbox.On<SortByColumn>([this](const SortByColumn& sort) { StartNewSort(sort.column, true); });
  mailbox.On<RankingReply>([this](const RankingReply& reply) { OnRanking(reply); });
  mailbox.On<FastChangeUpdated>([this](const FastChangeUpdated&) { RepaintFastChangeColumn(); });
}

void ReportSorter::SortRows() {
  DropAwaitedRanking();
  // Must come before the local sort, which rearranges the rows in place, so that the places noted
  // are those still on the screen.
  KeepPlaces();
  if (SortRowsLocally(table_.rows().items(), table_.descending(), table_.sort_column())) {
    return ShowSortedRows();
  }
  // UnrankedItems counts these parts to find where the next request starts, so leftovers of a
  // dropped ranking would make it skip items.
  ranking_.clear();
  const BLOCK* block = table_.current_block();
  if (NormalClient && block && !block->items.empty()) RequestRanking(*block);
}

void ReportSorter::SortRowsAroundSelection() {
  new_sort_ = false;
  SortRows();
}

void ReportSorter::SortAgain() {
  if (HeedsPulses() && !table_.InSteadyOrder()) SortRows();
}

void ReportSorter::RefreshFastChanges() {
  // A table that is ranked by them gets them with each ranking.
  if (!HeedsPulses() || !table_.HasColumn(ColumnId::kFastChange) ||
      table_.sort_column() == ColumnId::kFastChange) {
    return;
  }
  std::vector<STKPTR> stocks;
  const auto [begin, end] = table_.shown_rows();
  for (int index = begin; index < end && stocks.size() < kMaxFastChangeItems; ++index) {
    const STKPTR stock = table_.rows().Stock(index);
    // Offline instruments are passed over and do not count towards the limit.
    if (IsMarketTypeOnline(stock.market, stock.type)) stocks.push_back(stock);
  }
  if (stocks.empty()) return;
  NormalClient->RequestSortData(0, ColumnId::kFastChange, stocks, table_.handle(),
                                SortDelivery::kFastChange);
}

void ReportSorter::ResumeAfterReconnect() {
  const ColumnId column = table_.sort_column();
  if (!table_.InSteadyOrder() && column != ColumnId::kInterestChange && column != ColumnId::kTime) {
    SortRows();
  }
}

void ReportSorter::SortByTitle(ColumnId column) {
  if (!SortsByTitle(column)) return;
  if (column == ColumnId::kPrevSettlement && !HasSettlements(table_.selected_stock())) return;
  // The same column turns the order over, another keeps the direction. Descending on the same
  // column: true != true gives ascending; descending on another: true != false stays descending.
  const bool turns_over = column == table_.sort_column();
  StartNewSort(column, table_.descending() != turns_over);
}

void ReportSorter::StartNewSort(ColumnId column, bool descending) {
  new_sort_ = true;
  table_.SetSortOrder(column, descending);
  SortRows();
}

bool ReportSorter::RequestRanking(const BLOCK& block) {
  const ColumnId column = ServerColumnOf(table_.sort_column());
  if (!IsRankedAsList(block.kind)) {
    return NormalClient->RequestSortData(serial_, column, block.id, table_.handle());
  }
  const std::span<const BLKSTKPTR> rest = UnrankedItems(block);
  std::vector<STKPTR> stocks(std::min(rest.size(), kMaxRankedItems));
  std::ranges::transform(rest.first(stocks.size()), stocks.begin(), &BLKSTKPTR::ToStkPtr);
  return NormalClient->RequestSortData(serial_, column, stocks, table_.handle());
}

// What is still to be asked follows from the number of parts received. With 700 listed items the
// requests take 320, 320 and 60; after the third part 960 is cut to 700 and nothing is left. A
// block that the server knows by itself is complete after one reply.
std::span<const BLKSTKPTR> ReportSorter::UnrankedItems(const BLOCK& block) const {
  const size_t asked = ranking_.size() * kMaxRankedItems;
  if (!ranking_.empty() && !IsRankedAsList(block.kind)) return {};
  return std::span(block.items).subspan(std::min(asked, block.items.size()));
}

// A long list comes in parts, one after the other.
void ReportSorter::OnRanking(const RankingReply& reply) {
  const BLOCK* block = table_.current_block();
  if (reply.caller_value != serial_ || !block || block->items.empty()) return;
  ranking_.push_back(reply.records);
  FillIdleQuotes(reply.records, table_.sort_column());
  // If the next part cannot be requested, the parts at hand are applied, and items without a value
  // sort last.
  if (!UnrankedItems(*block).empty() && NormalClient && RequestRanking(*block)) return;
  ApplyRanking(*block);
}

void ReportSorter::ApplyRanking(const BLOCK& block) {
  const double missing = MissingSortValue(table_.descending());
  std::vector<double> values(block.items.size(), missing);
  for (const Bytes& part : std::exchange(ranking_, {})) {
    const auto its_values =
        ReadRankingValues(part, table_.sort_column(), block.items, table_.descending());
    if (!its_values) return;
    // A part yields values for the whole block, with the missing value for items it does not
    // cover. So {5, missing} and {missing, 7} merge into {5, 7}.
    std::ranges::transform(
        values, *its_values, values.begin(),
        [missing](double known, double own) { return own == missing ? known : own; });
  }

  KeepPlaces();
  ReportRows& rows = table_.rows();
  // The values are in the order of the block's items, so the rows are put back in that order
  // before the sort. Hidden rows go afterwards, as removing them earlier would shift rows against
  // their values.
  rows.Assign(block);
  SortRowsByValues(rows.items(), values, table_.descending());
  rows.RemoveHidden(block);
  ShowSortedRows();
}

// An order that the user has just asked for is what he is waiting for.
void ReportSorter::KeepPlaces() {
  if (!new_sort_) table_.KeepPlaces();
}

void ReportSorter::ShowSortedRows() { table_.ShowSortedRows(std::exchange(new_sort_, false)); }

void ReportSorter::RepaintFastChangeColumn() {
  TableGrid& grid = table_.grid();
  for (int col = 0; col < grid.ColCount(); ++col) {
    if (table_.ColumnAt(col) != ColumnId::kFastChange) continue;
    for (int row = grid.TopRow(); row <= grid.LastShownRow(); ++row) grid.InvalidateCell(col, row);
  }
}

// If no view of the page is active, the table heeds the pulses as well.
bool ReportSorter::HeedsPulses() const {
  return NormalClient && (table_.active() || !table_.page().active_view());
}

}  // namespace vexa
