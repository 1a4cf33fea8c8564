// The rules behind the table of columns: each gives one figure of an instrument, or nothing.
#pragma once

#include <optional>

#include "core/percent.h"
#include "marketdata/column_id.h"
#include "quote/columns/column_source.h"

namespace vexa::figure {

using Value = std::optional<double>;

// From the quote.
Value PrevSettlement(const ColumnSource& source);
Value PrevClose(const ColumnSource& source);
Value Open(const ColumnSource& source);
Value High(const ColumnSource& source);
Value Low(const ColumnSource& source);
Value Last(const ColumnSource& source);
Value Settlement(const ColumnSource& source);
Value LimitUp(const ColumnSource& source);
Value LimitDown(const ColumnSource& source);
Value Average(const ColumnSource& source);
Value Bid(const ColumnSource& source);
Value Ask(const ColumnSource& source);
Value BidVolume(const ColumnSource& source);
Value AskVolume(const ColumnSource& source);
Value Volume(const ColumnSource& source);
Value LastVolume(const ColumnSource& source);
Value Amount(const ColumnSource& source);
Value OpenInterest(const ColumnSource& source);
Value PrevOpenInterest(const ColumnSource& source);
Value FastChange(const ColumnSource& source);
Value Activity(const ColumnSource& source);
Value Time(const ColumnSource& source);

Value Change(const ColumnSource& source);
Value ChangePercent(const ColumnSource& source);
Value Amplitude(const ColumnSource& source);
Value VolumeRatio(const ColumnSource& source);
// How far it has outrun its exchange's index today.
Value Strength(const ColumnSource& source);
Value OrderRatio(const ColumnSource& source);
Value InterestChange(const ColumnSource& source);
Value InterestChangePercent(const ColumnSource& source);
Value InterestRatio(const ColumnSource& source);

// `age` 0 is the newest.
Value RecentTrade(const ColumnSource& source, int age);
template <int kAge>
Value Trade(const ColumnSource& source) {
  return RecentTrade(source, kAge);
}

// From a listed company's finance record.
Value NetAssets(const ColumnSource& source);
Value Earnings(const ColumnSource& source);
Value ExpectedEarnings(const ColumnSource& source);
Value NetProfit(const ColumnSource& source);
Value TotalShares(const ColumnSource& source);
Value FloatShares(const ColumnSource& source);
Value TotalAssets(const ColumnSource& source);
Value TotalLiabilities(const ColumnSource& source);
Value Turnover(const ColumnSource& source);
Value PriceEarnings(const ColumnSource& source);
Value PriceBook(const ColumnSource& source);
Value FloatValue(const ColumnSource& source);
Value TotalValue(const ColumnSource& source);
Value IndexWeight(const ColumnSource& source);
// In points of the CSI 300.
Value Contribution(const ColumnSource& source);

// Of bonds and treasury futures.
Value AccruedInterest(const ColumnSource& source);
// The yield, full price and basis columns, at stored prices that need not be the quote's.
Value BondFigureAt(const ColumnSource& source, ColumnId id, int32_t last, int32_t reference);
template <ColumnId kId>
Value Bond(const ColumnSource& source) {
  return BondFigureAt(source, kId, source.quote.last, source.reference);
}

// Of options.
Value IntrinsicValue(const ColumnSource& source);
Value TimeValue(const ColumnSource& source);
Value ExpiryDate(const ColumnSource& source);
Value ExerciseStart(const ColumnSource& source);
Value ExerciseEnd(const ColumnSource& source);
Value OptionKind(const ColumnSource& source);
Value ExerciseRatio(const ColumnSource& source);
Value Strike(const ColumnSource& source);
Value Leverage(const ColumnSource& source);
Value EffectiveLeverage(const ColumnSource& source);
Value PremiumRate(const ColumnSource& source);
Value HistVolatility(const ColumnSource& source);
Value ImpliedVolatility(const ColumnSource& source);
Value Delta(const ColumnSource& source);

}  // namespace vexa::figure
