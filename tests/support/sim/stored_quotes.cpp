/*
 * Compares the quote that the terminal's store holds for an instrument with the simulator's own.
 * StoreHasQuote looks up the record, has Figures pair the fields of both sides as doubles under a
 * name, and reports the first pair that differs.
 */
#include "support/sim/stored_quotes.h"

#include "marketdata/market/lookups.h"

namespace vexa {
namespace {

struct Figure {
  const char* name;
  double stored;
  double simulated;
};

// Widens both sides to double, so that fields of different types fit one list. A float or a 32-bit
// integer keeps its exact value in this.
template <typename Stored, typename Simulated>
Figure Compared(const char* name, Stored stored, Simulated simulated) {
  return {name, static_cast<double>(stored), static_cast<double>(simulated)};
}

std::vector<Figure> Figures(const QuoteRecord& stored, const SimQuote& quote, bool has_book) {
  // The order matters to the reader of a failure, since the first difference is the one reported.
  std::vector<Figure> figures = {
      Compared("prev_close", stored.prev_close, quote.prev_close),
      Compared("prev_settlement", stored.prev_settlement, quote.Reference()),
      Compared("prev_open_interest", stored.prev_open_interest, quote.prev_open_interest),
      Compared("limit_up", stored.limit_up, quote.limit_up),
      Compared("limit_down", stored.limit_down, quote.limit_down),
      Compared("volume_ratio_base", stored.volume_ratio_base, quote.volume_ratio_base),
      Compared("open", stored.open, quote.open),
      Compared("high", stored.high, quote.high),
      Compared("low", stored.low, quote.low),
      Compared("last", stored.last, quote.last),
      Compared("settlement", stored.settlement, quote.settlement),
      Compared("volume", stored.volume, quote.volume),
      Compared("amount", stored.amount, quote.amount),
      Compared("open_interest", stored.open_interest, quote.open_interest)};
  // An index's item carries none of the rest.
  if (!has_book) return figures;
  figures.push_back(Compared("average", stored.average, quote.average));
  // Rounded to float before it is widened: a count of 16777217 is compared as 16777216.
  figures.push_back(
      Compared("last_volume", stored.last_volume, static_cast<float>(quote.last_volume)));
  for (int i = 0; i < kDepthLevels; ++i) {
    figures.push_back(Compared("a bid", stored.bids[i].price, quote.bids[i].price));
    figures.push_back(Compared("a bid's volume", stored.bids[i].volume, quote.bids[i].volume));
    figures.push_back(Compared("an ask", stored.asks[i].price, quote.asks[i].price));
    figures.push_back(Compared("an ask's volume", stored.asks[i].volume, quote.asks[i].volume));
  }
  return figures;
}

}  // namespace

// The stock lookup wants the market's index, so the market code is turned into that first.
STKPTR StoredStock(const SimStock& stock) {
  return STKPTR::FromNameRecord(
      FindStockByCode(stock.code, FindMarketIndexByCode(stock.market_code)));
}

// Looks once, without waiting, so a test that has just moved a price must repeat the call until
// the push has arrived.
testing::AssertionResult StoreHasQuote(TestSimulator& simulator, const SimStock& stock) {
  auto failure = testing::AssertionFailure() << testing::PrintToString(stock);
  const STKPTR handle = StoredStock(stock);
  const QuoteRecord* stored = GetQuoteRecord(handle);
  if (!stored) return failure << " is not in the store";
  const bool has_book = GetStockType(handle)->depth_levels > 0;
  for (const Figure& figure : Figures(*stored, simulator.Quote(stock), has_book)) {
    // Exact, with no tolerance for rounding.
    if (figure.stored == figure.simulated) continue;
    return failure << ": " << figure.name << " is " << figure.stored << ", not "
                   << figure.simulated;
  }
  return testing::AssertionSuccess();
}

}  // namespace vexa
