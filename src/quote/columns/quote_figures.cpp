/*
 * Works out the columns that come from a row's quote record, its reference price and its market.
 * Stored prices are integers, and for most price columns a stored 0 means not set and gives an
 * empty Value. Differences and ratios are taken on the stored integers in double, and each
 * division is guarded by a test that gives an empty Value or a fixed one instead. The book columns
 * go through one more filter, which blanks them for certain indices.
 */
#include <cmath>

#include "core/no_value.h"
#include "marketdata/market/lookups.h"
#include "marketdata/market/shown_facts.h"
#include "marketdata/market/volume_pace.h"
#include "quote/columns/figures.h"

namespace vexa::figure {
namespace {

// The zero test is on the stored integer, before source.Price converts it.
Value PriceIfSet(const ColumnSource& source, int32_t stored) {
  return stored ? Value(source.Price(stored)) : std::nullopt;
}

// Widening the first operand makes the subtraction run in double, where 2,000,000,000 less
// -2,000,000,000 gives 4,000,000,000 instead of overflowing int32_t. The result is still in stored
// units.
double Difference(int32_t price, int32_t base) {
  return static_cast<double>(ValueOrZero(price)) - ValueOrZero(base);
}

// The stock exchanges' indices have no order book.
Value FromBook(const ColumnSource& source, Value value) {
  // Both conditions must hold: an index of a market that is not a stock exchange keeps its value,
  // and so does an ordinary stock.
  return IsIndexKind(source.type.kind) && source.market.IsStockExchange() ? std::nullopt : value;
}

// Guards the two divisions by the previous open interest below.
bool HadOpenInterest(const ColumnSource& source) {
  return source.HasOpenInterest() && source.quote.prev_open_interest > 0;
}

}  // namespace

Value PrevSettlement(const ColumnSource& s) { return PriceIfSet(s, s.quote.prev_settlement); }
Value PrevClose(const ColumnSource& s) { return PriceIfSet(s, s.quote.prev_close); }
Value Open(const ColumnSource& s) { return PriceIfSet(s, s.quote.open); }
Value High(const ColumnSource& s) { return PriceIfSet(s, s.quote.high); }
Value Low(const ColumnSource& s) { return PriceIfSet(s, s.quote.low); }
Value Last(const ColumnSource& s) { return PriceIfSet(s, s.quote.last); }
Value Settlement(const ColumnSource& s) { return PriceIfSet(s, s.quote.settlement); }
Value LimitUp(const ColumnSource& s) { return PriceIfSet(s, s.quote.limit_up); }
Value LimitDown(const ColumnSource& s) { return PriceIfSet(s, s.quote.limit_down); }
Value Average(const ColumnSource& s) { return s.Price(s.quote.average); }
// An unset best price is empty already, whatever FromBook decides.
Value Bid(const ColumnSource& s) { return FromBook(s, PriceIfSet(s, s.quote.bids[0].price)); }
Value Ask(const ColumnSource& s) { return FromBook(s, PriceIfSet(s, s.quote.asks[0].price)); }

// The casts copy: a reference must not bind to a field of the packed record.
Value BidVolume(const ColumnSource& s) { return FromBook(s, double(s.quote.bids[0].volume)); }
Value AskVolume(const ColumnSource& s) { return FromBook(s, double(s.quote.asks[0].volume)); }
Value Volume(const ColumnSource& s) { return double(s.quote.volume); }
Value LastVolume(const ColumnSource& s) { return double(s.quote.last_volume); }
Value Amount(const ColumnSource& s) { return double(s.quote.amount); }
Value OpenInterest(const ColumnSource& s) { return double(s.quote.open_interest); }
Value PrevOpenInterest(const ColumnSource& s) { return double(s.quote.prev_open_interest); }
Value FastChange(const ColumnSource& s) { return double(s.quote.fast_change_percent); }
Value Activity(const ColumnSource& s) { return double(s.quote.activity); }
Value Time(const ColumnSource& s) { return PackedTickTime(s.quote.time).value(); }

// Needs a last price, a reference and a divisor, all other than 0. A last of 1050 against a
// reference of 1000 with a divisor of 100 gives 0.5.
Value Change(const ColumnSource& source) {
  const bool known = ValueOrZero(source.quote.last) && ValueOrZero(source.reference);
  if (!known || !source.record.divisor) return std::nullopt;
  return Difference(source.quote.last, source.reference) / source.record.divisor;
}

// Measured from the same reference as Change. No divisor is needed, since both prices are in
// stored units.
Value ChangePercent(const ColumnSource& source) {
  return PercentChange(source.quote.last, source.reference);
}

// The day's range as a share of the reference: a high of 1100, a low of 1050 and a reference of
// 1000 give 50 / 1000, scaled by kPercent. The divisor cancels out. The absolute value keeps the
// sign of the range when the reference is negative.
Value Amplitude(const ColumnSource& source) {
  const QuoteRecord& quote = source.quote;
  if (!quote.high || !quote.low || !ValueOrZero(source.reference)) return std::nullopt;
  return Difference(quote.high, quote.low) * kPercent /
         std::abs(static_cast<double>(source.reference));
}

// Empty for instruments with open interest, but 1.0 where there is merely no positive base to
// compare with.
Value VolumeRatio(const ColumnSource& source) {
  if (source.HasOpenInterest()) return std::nullopt;
  const double base = source.quote.volume_ratio_base;
  return base > 0 ? PaceOfVolume(source.market, source.type, source.quote.volume, base) : 1.0;
}

// How far the stock's change since the previous close runs ahead of the change of the first quote
// in its market, which serves as the index. A stock up 3 percent while that one is up 1 gives 2.
// If either change is unknown, so is the strength.
Value Strength(const ColumnSource& source) {
  if (!source.market.IsStockExchange()) return std::nullopt;
  const QuoteRecord& index = source.market.quotes().front();
  const Value own = PercentChange(source.quote.last, source.quote.prev_close);
  const Value market = PercentChange(index.last, index.prev_close);
  return own && market ? Value(*own - *market) : std::nullopt;
}

// Blank for indices of every market, unlike the bid and ask columns, which FromBook blanks on
// stock exchanges only.
Value OrderRatio(const ColumnSource& source) {
  if (IsIndexKind(source.type.kind)) return std::nullopt;
  return BookBalance(TotalsOfBook(source.quote));
}

Value InterestChange(const ColumnSource& source) {
  if (!source.HasOpenInterest()) return std::nullopt;
  // In double a fall comes out negative, whatever integer type the record uses.
  return static_cast<double>(source.quote.open_interest) - source.quote.prev_open_interest;
}

Value InterestChangePercent(const ColumnSource& source) {
  if (!HadOpenInterest(source)) return std::nullopt;
  // The dereference relies on HadOpenInterest: it has checked the one condition under which
  // InterestChange is empty. From 200 to 250 the change is 50 / 200, scaled by kPercent.
  return *InterestChange(source) * kPercent / source.quote.prev_open_interest;
}

Value InterestRatio(const ColumnSource& source) {
  if (!HadOpenInterest(source)) return std::nullopt;
  return static_cast<double>(source.quote.open_interest) / source.quote.prev_open_interest;
}

// The age is used directly as an array index, so the caller must keep it within the recorded
// trades.
Value RecentTrade(const ColumnSource& source, int age) {
  return PriceIfSet(source, GetRecentTrades(source.stock)->last[age]);
}

}  // namespace vexa::figure
