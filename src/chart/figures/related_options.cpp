/*
 * Lists the options on one underlying in a chosen order and supplies the text and colour of each
 * table cell. RelatedFigure is both the sort key for the number columns and the source of the
 * number shown, so the order and the cells agree. Names take a separate path: they are compared as
 * GBK bytes and shown as Unicode text.
 */
#include "chart/figures/related_options.h"

#include <algorithm>

#include "calc/calc_center.h"
#include "calc/options/options_calculator.h"
#include "core/no_value.h"
#include "core/settings/theme.h"
#include "marketdata/market/lookups.h"
#include "marketdata/market/shown_facts.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

Gbk ShortOptionName(STKPTR option) {
  return CalcCenter::Get<OptionsCalculator>().FormatShortName(option);
}

// A price or a change is in units of the divisor.
std::optional<double> RelatedFigure(STKPTR option, RelatedColumn column) {
  const QuoteRecord* quote = GetQuoteRecord(option);
  const int32_t last = quote ? ValueOrZero(quote->last) : 0;
  const int32_t reference = ValueOrZero(GetRefPriceOfStock(option));
  // A last price of 0 means no trade, so no column gets a figure; with a reference of 500 it would
  // otherwise count as a change of -500.
  if (last == 0) return std::nullopt;
  if (column == RelatedColumn::kPrice) return last;
  if (reference == 0) return std::nullopt;
  if (column == RelatedColumn::kChange) return static_cast<double>(last) - reference;
  return PercentChange(last, reference);
}

}  // namespace

RelatedOrder& RelatedOrder::Current() {
  static RelatedOrder order;
  return order;
}

std::vector<STKPTR> BuildRelatedOptions(STKPTR underlying, RelatedOrder order) {
  std::vector<STKPTR> options =
      CalcCenter::Get<OptionsCalculator>().GetOptionsOfUnderlying(underlying);
  const auto precedes = [order](const auto& a, const auto& b) {
    // Descending order swaps the operands instead of negating the result, so equal keys still
    // precede each other in neither direction, as the sort requires.
    return order.ascending ? a < b : b < a;
  };
  std::ranges::stable_sort(options, [&](STKPTR a, STKPTR b) {
    if (order.column == RelatedColumn::kName) {
      return precedes(ShortOptionName(a).bytes(), ShortOptionName(b).bytes());
    }
    const auto first = RelatedFigure(a, order.column);
    const auto second = RelatedFigure(b, order.column);
    // Two options without a figure compare as equal, and the stable sort leaves them as the
    // calculator gave them.
    return first && (!second || precedes(*first, *second));
  });
  return options;
}

RelatedCell RelatedOptionCell(STKPTR option, RelatedColumn column, const PriceDisplay& display) {
  const IDS* name = GetNameRecord(option);
  if (!name) return {};
  if (column == RelatedColumn::kName) return {ShortOptionName(option).ToQString()};
  const ThemeColor color = PriceColorIndex(GetQuoteRecord(option)->last, GetRefPrice(name));
  const std::optional<double> figure = RelatedFigure(option, column);
  if (!figure) return {"---", color};
  const bool percent = column == RelatedColumn::kChangePercent;
  return {percent ? Format("%.2f", *figure) : display.Text(*name, *figure), color};
}

}  // namespace vexa
