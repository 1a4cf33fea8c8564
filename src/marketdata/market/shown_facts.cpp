/*
 * Works out the captions and derived figures shown for an instrument. The captions are looked up
 * in the loaded tables, while the figures are computed from the arguments alone. TotalsOfBook
 * feeds BookBalance; the other figures stand by themselves. A missing input or a zero divisor
 * gives an empty optional, never a zero, so a caller must test before it prints.
 */
#include "marketdata/market/shown_facts.h"

#include <cmath>

#include "core/no_value.h"
#include "core/percent.h"
#include "marketdata/history/loaded_stock.h"
#include "marketdata/market/lookups.h"
#include "platform/os/format.h"

namespace vexa {

GbkView DisplayCode(STKPTR stock) {
  const StockExtName* extended = GetExtNameRecord(stock);
  if (extended && !extended->empty()) return *extended;
  const IDS* record = GetNameRecord(stock);
  return record ? record->code.view() : GbkView();
}

QString NameAndCode(const IDS& record, GbkView code) {
  const TMarketData& market = *GetMarket(record.market);
  const bool by_code = market.IsOptionType(record.type) || market.IsTypeCode211(record.type);
  return by_code ? code.ToQString() : Format("%s(%s)", record.name, code);
}

std::optional<double> PercentChange(int32_t price, int32_t reference) {
  const double now = ValueOrZero(price);
  const double before = ValueOrZero(reference);
  if (now == 0 || before == 0) return std::nullopt;
  // The absolute value keeps the sign of the move: from -50 to -40 is +10 over 50, a rise of a
  // fifth, where dividing by -50 would show a fall.
  return (now - before) * kPercent / std::abs(before);
}

BookTotals TotalsOfBook(const QuoteRecord& quote) {
  constexpr int kLevels = 5;
  BookTotals book;
  for (int level = 0; level < kLevels; ++level) {
    book.bids += quote.bids[level].volume;
    book.asks += quote.asks[level].volume;
  }
  return book;
}

std::optional<double> BookBalance(const BookTotals& book) {
  const double total = book.bids + book.asks;
  // Lies between -100 and 100 percent: bids of 300 against asks of 100 give 200 / 400, or 50.
  return total != 0 ? std::optional((book.bids - book.asks) * kPercent / total) : std::nullopt;
}

std::optional<double> TurnoverPercent(const FinanceRecord* finance, double shares_traded) {
  constexpr double kCountedIn = 10000;
  if (!finance || !(finance->figures.float_shares > 0)) return std::nullopt;
  // The float is counted in units of 10000 shares, the volume in single ones: 500000 traded of a
  // float of 1000 is 5 percent.
  return shares_traded * kPercent / (finance->figures.float_shares * kCountedIn);
}

std::optional<double> PriceOver(const IDS& record, const QuoteRecord& quote, double per_share) {
  const int32_t price = FirstGiven({ValueOrZero(quote.last), ValueOrZero(quote.prev_close)});
  // Written as a negation so that NaN is turned away along with zero and losses.
  if (price == 0 || !(per_share > 0)) return std::nullopt;
  return record.ToPrice(price) / per_share;
}

}  // namespace vexa
