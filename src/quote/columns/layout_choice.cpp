/*
 * Picks the table layout for a block of instruments, and the set of titles that goes with it. A
 * block's own identity or stated layout decides first, then the kind of its first instrument, then
 * that instrument's market. WidthTitle later turns the chosen set into the wording for a column.
 */
#include <algorithm>

#include "core/settings/shared_settings.h"
#include "marketdata/block/block_group.h"
#include "marketdata/market/market_table.h"
#include "quote/columns/columns.h"
#include "quote/columns/table_defs.h"

namespace vexa {
namespace {

using enum TableLayout;

constexpr uint8_t kBondBlockTypeCode = 4;

struct OtherTitle {
  WidthTitles titles;
  ColumnId id;
  QStringView text;
};

constexpr OtherTitle kWidthTitles[] = {
    {WidthTitles::kMixed, ColumnId::kPrevSettlement, u"昨收/昨结"},
    {WidthTitles::kMixed, ColumnId::kAmount, u"额/仓"},
    {WidthTitles::kBonds, ColumnId::kPrevSettlement, u"昨收"},
    {WidthTitles::kSpot, ColumnId::kSettlement, u"均价"},
    {WidthTitles::kSpot, ColumnId::kInterestChange, u"订货差"},
    {WidthTitles::kStocks, ColumnId::kPrevSettlement, u"昨收"},
};

// Blocks keep their type's index, not its code, so the code is first resolved to a type. If there
// is no such type, no block matches.
bool IsServerBondBlock(const BLOCK& block) {
  const BlockTypeInfo* bonds = Blocks().FindBlockTypeByCode(kBondBlockTypeCode);
  return bonds && bonds->index == block.type_index;
}

// The order matters: options and bond futures keep their layouts even in a bond block, while other
// kinds in one get the bond layout.
std::optional<LayoutChoice> ByStockKind(const BLOCK& block, StockKind kind) {
  if (IsOptionKind(kind)) return {{kOptions}};
  if (kind == StockKind::kBondFuture) return {{kBondFutures, WidthTitles::kBonds}};
  if (kind == StockKind::kBond || IsServerBondBlock(block)) return {{kBonds, WidthTitles::kBonds}};
  if (kind == StockKind::kSpotContract) return {{kSpot, WidthTitles::kSpot}};
  if (kind == StockKind::kOtherBond || kind == StockKind::kBondYield) return {{kOtherBonds}};
  return std::nullopt;
}

LayoutChoice ByMarket(const BLOCK& block, const TMarketData& market, StockKind kind) {
  const MarketKind market_kind = market.kind();
  const bool future = kind == StockKind::kFuture;
  const bool currency = kind == StockKind::kCurrency;
  if (market_kind == MarketKind::kHongKongStocks) return {kHongKongStocks, WidthTitles::kStocks};
  // Futures and currencies listed on a stock market pass over this branch and are caught by the
  // tests below.
  if (market_kind == MarketKind::kDomesticStocks && !future && !currency) {
    return {block.name.view() == "沪深300" ? kIndexMembers : kStocks, WidthTitles::kStocks};
  }
  if (market_kind == MarketKind::kDomesticFutures || future) {
    return {setting::kFinancialFuturesMarkets.Lists(market.code()) ? kFinancialFutures : kFutures};
  }
  if (market_kind == MarketKind::kForex || currency) return {kForex};
  if (market_kind == MarketKind::kGlobalIndices) return {kGlobalIndices};
  if (market_kind != MarketKind::kForeignFutures) return {kMixed};
  return {kind == StockKind::kForeignSpot ? kForeignSpot : kForeignFutures};
}

}  // namespace

LayoutChoice ChooseTableLayout(const BLOCK& block) {
  if (block.identity.view() == kHotFuturesIdentity) return {kHotFutures, WidthTitles::kMixed};
  if (block.layout > 0) {
    // The stated layout counts from 1, with 0 for none: 1 gives the first layout, and a number
    // past the count gives the last.
    return {TableLayout{std::min(block.layout, kTableLayoutCount) - 1}, WidthTitles::kMixed};
  }
  const TMarketData* market = FindMarketByIndex(block.First().market);
  // A missing market must end here, as it is dereferenced next.
  if (block.kind == BlockKind::kSystem || block.kind == BlockKind::kUser || !market) {
    return {kMixed, WidthTitles::kMixed};
  }
  const StockKind kind = market->GetTypeInfo(block.First().type).kind;
  const auto choice = ByStockKind(block, kind);
  return choice ? *choice : ByMarket(block, *market, kind);
}

QStringView WidthTitle(ColumnId id, WidthTitles titles) {
  for (const OtherTitle& other : kWidthTitles) {
    if (other.titles == titles && other.id == id) return other.text;
  }
  // Titles without an entry for this set fall back to the column's usual one.
  return ColumnTitle(id);
}

}  // namespace vexa
