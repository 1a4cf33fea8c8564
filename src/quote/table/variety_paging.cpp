#include "quote/table/variety_paging.h"

#include <algorithm>
#include <limits>

#include "marketdata/codes/virtual_contracts.h"
#include "marketdata/market/lookups.h"
#include "quote/table/report_rows.h"

namespace vexa {
namespace {

// A code is four digits for the variety and two for the month. From 20 on, the "months" are the
// continuous contracts, which cannot be traded.
constexpr size_t kVarietyDigits = 4;
constexpr char kContinuousDigit = '2';

std::string_view CodeOf(STKPTR stock) {
  const IDS* record = GetNameRecord(stock);
  return record ? record->code.view().bytes() : std::string_view();
}

std::string_view VarietyOf(STKPTR stock) { return CodeOf(stock).substr(0, kVarietyDigits); }

// A row's quote comes with its first showing. Until then it counts whom the server calls the main
// contract.
double WeightOf(STKPTR stock) {
  const std::string_view code = CodeOf(stock);
  if (code.empty() || (code.size() > kVarietyDigits && code[kVarietyDigits] == kContinuousDigit)) {
    return 0;
  }
  const QuoteRecord& quote = *GetQuoteRecord(stock);
  const double weight = quote.open_interest + quote.volume;
  const bool is_main = !FindVirtualContracts(stock).empty();
  return weight == 0 && is_main ? std::numeric_limits<double>::infinity() : weight;
}

// The first row past the run of equal varieties that `index` is in; it may be no row.
int EndOfRun(const ReportRows& rows, int index, int step) {
  const std::string_view variety = VarietyOf(rows.Stock(index));
  while (rows.Has(index) && VarietyOf(rows.Stock(index)) == variety) index += step;
  return index;
}

}  // namespace

VarietyGroup NextVariety(const ReportRows& rows, int index, int step) {
  int start = EndOfRun(rows, index, step);
  if (!rows.Has(start)) start = step > 0 ? 0 : rows.count() - 1;
  const int end = EndOfRun(rows, start, step);
  int best = start;
  for (int row = start; row != end; row += step) {
    if (WeightOf(rows.Stock(row)) > WeightOf(rows.Stock(best))) best = row;
  }
  return {std::min(start, end - step), std::max(start, end - step), best};
}

}  // namespace vexa
