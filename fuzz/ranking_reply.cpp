// Reads a ranking reply as the option board, the nine rankings and a screening do, into a real
// store: the first byte is the column, and the rest is the reply.
#include <cmath>

#include "calc/calc_center.h"
#include "calc/options/options_calculator.h"
#include "quote/columns/columns.h"
#include "quote/ranking/ranking_pane.h"
#include "quote/screening/screening_filters.h"
#include "quote/sorting/idle_quotes.h"
#include "support/quote/board_page.h"

namespace vexa {
namespace {

void Require(bool holds) {
  if (!holds) std::abort();
}

// A reply may change the order of the rows but not which strikes are shown. The second side starts
// from the order the first has left, and if no order can be had the rows stay as they are.
void SortBoard(const std::vector<STKPTR>& options, ColumnId column, ByteView reply) {
  BoardRows rows;
  rows.Assign(options, options.back());
  const std::vector<double> strikes = ShownStrikes(rows);
  for (const BoardSide side : kContractSides) {
    const auto order = OrderStrikesByReply(rows, {column, side, side == BoardSide::kPut}, reply);
    if (order) rows.SetOrder(*order);
    Require(std::ranges::is_permutation(ShownStrikes(rows), strikes));
    // The selection belongs to the instrument, not to the row number, so it must still be the last
    // option after a sort.
    Require(rows.Stock(*rows.selection()) == options.back());
  }
}

void Rank(const std::vector<STKPTR>& options, ColumnId column, ByteView reply) {
  BLOCK block;
  block.SetItems(options);
  const std::vector<ISCI> rows = RankBlock(block, {u"", column, false}, reply, kLeastRankedRows);
  Require(std::ranges::is_sorted(rows, {}, &ISCI::value));
  // NaN compares false with everything, so the sort check above would let it through. Each value
  // is therefore tested on its own.
  for (const ISCI& row : rows) {
    Require(std::isfinite(row.value) &&
            !RankedValueText(row.value, RankingFormat::kAmount).empty());
  }
}

// The column and the reply are not used, but the loop in Read needs three functions of one type.
void Screen(const std::vector<STKPTR>& options, ColumnId, ByteView) {
  const FilterCriteria criteria{
      .atm_steps = 1, .volume_percent = 1, .open_interest_percent = 1, .premium_limit = 5};
  const std::vector<STKPTR> near = FilterSeries(options, SeriesStore::Future(), criteria);
  // One step either side of the middle strike gives 3 strikes, and a call and a put at each make
  // 6.
  Require(near.size() <= 6);
  FilterByActivityAndPremium(SeriesStore::Future(), near, criteria);
}

void Read(ByteView input) {
  static const SeriesStore store;
  static const std::span quotes = GetMarket(kOptionDce)->quotes();
  // Copied once, before any input has changed a quote. Each run starts by putting these back, or
  // its result would depend on the inputs before it.
  static const std::vector<QuoteRecord> first_quotes(quotes.begin(), quotes.end());
  const auto choice = input.Read<uint8_t>();
  if (!choice) return;
  std::ranges::copy(first_quotes, quotes.begin());
  const auto options = CalcCenter::Get<OptionsCalculator>().GetOptionsOfUnderlying(store.Future());
  const ColumnId column{*choice % kColumnCount};
  FillIdleQuotes(input, column);
  // Each reader gets its own copy of the view, so what one takes from the reply is still there for
  // the next.
  for (const auto read : {SortBoard, Rank, Screen}) read(options, column, input);
}

}  // namespace
}  // namespace vexa

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  vexa::Read({data, size});
  return 0;
}
