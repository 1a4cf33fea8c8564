/*
 * Computes the columns that rest on a company's finance record, some read straight from it and
 * others combined with the quote. Stated reads and scales a field, and the ratios and market
 * values build on those results, so an absent record carries through as an empty value.
 */
#include "calc/data_center.h"
#include "calc/status_bar/status_bar_indices.h"
#include "core/no_value.h"
#include "marketdata/market/lookups.h"
#include "marketdata/market/shown_facts.h"
#include "quote/columns/figures.h"

namespace vexa::figure {
namespace {

constexpr double kTenThousand = 10000;

// Only a missing record gives nothing; a stored 0 comes back as 0.
Value Stated(const ColumnSource& source, float FinanceFigures::* field, double unit = 1) {
  const FinanceRecord* finance = GetFinanceRecord(source.stock);
  if (!finance) return std::nullopt;
  const FinanceFigures figures = finance->figures;
  // With a unit of 10000, a stored 2.5 becomes 25000.
  return figures.*field * unit;
}

// Before the first trade a company is worth what it closed at.
Value SharePrice(const ColumnSource& source) {
  return source.quote.last ? Last(source) : PrevClose(source);
}

Value PriceOver(const ColumnSource& source, Value per_share) {
  // The qualifier is needed, since the plain name would find this helper and not the shared
  // function. A missing figure is passed as 0.
  return vexa::PriceOver(source.record, source.quote, per_share.value_or(0));
}

Value PriceTimes(const ColumnSource& source, Value shares) {
  const Value price = SharePrice(source);
  // A price of 12.5 and 20000 shares give 250000; if either is missing, so is the product.
  return price && shares ? Value(*price * *shares) : std::nullopt;
}

}  // namespace

using F = FinanceFigures;

Value NetAssets(const ColumnSource& s) { return Stated(s, &F::net_assets_per_share); }
Value Earnings(const ColumnSource& s) { return Stated(s, &F::earnings_per_share); }
Value ExpectedEarnings(const ColumnSource& s) { return Stated(s, &F::expected_earnings_per_share); }
Value NetProfit(const ColumnSource& s) { return Stated(s, &F::net_profit, kTenThousand); }
Value TotalShares(const ColumnSource& s) { return Stated(s, &F::total_shares, kTenThousand); }
Value FloatShares(const ColumnSource& s) { return Stated(s, &F::float_shares, kTenThousand); }
Value TotalAssets(const ColumnSource& s) { return Stated(s, &F::total_assets, kTenThousand); }
Value TotalLiabilities(const ColumnSource& s) {
  return Stated(s, &F::total_liabilities, kTenThousand);
}

// The divisor is the expected earnings, not the figure of the kEarnings column.
Value PriceEarnings(const ColumnSource& s) { return PriceOver(s, ExpectedEarnings(s)); }
Value PriceBook(const ColumnSource& s) { return PriceOver(s, NetAssets(s)); }
Value FloatValue(const ColumnSource& s) { return PriceTimes(s, FloatShares(s)); }
Value TotalValue(const ColumnSource& s) { return PriceTimes(s, TotalShares(s)); }

Value Turnover(const ColumnSource& source) {
  return TurnoverPercent(GetFinanceRecord(source.stock), source.quote.volume);
}

Value IndexWeight(const ColumnSource& source) {
  const FinanceRecord* finance = GetFinanceRecord(source.stock);
  // Written as a negated comparison, this also turns away NaN.
  if (!finance || !(finance->index_weight > 0)) return std::nullopt;
  return finance->index_weight * kPercent;
}

Value Contribution(const ColumnSource& source) {
  const FinanceRecord* finance = GetFinanceRecord(source.stock);
  if (!finance || finance->index_weight == 0 || !source.quote.last) return std::nullopt;
  const IDS* index =
      DataCenter::Get<SBStockDataCenter>().GetIndexRecord(SBStockDataCenter::kReferenceSlot);
  const int32_t index_reference = ValueOrZero(GetRefPrice(index));
  const Value change = PercentChange(source.quote.last, source.quote.prev_close);
  if (!index_reference || !change) return std::nullopt;
  // The weight is a fraction. A rise of 2% at weight 0.05, with the index reference at 4000, gives
  // 0.02 * 0.05 * 4000 = 4 points.
  return *change / kPercent * finance->index_weight * index->ToPrice(index_reference);
}

}  // namespace vexa::figure
