/*
 * Turns stored prices into shown ones. Load settles whether the chart's unit can be switched,
 * Value and Text apply the current factor, and FactorOf brings another instrument's prices to the
 * same unit.
 */
#include "chart/price_display.h"

#include "marketdata/history/loaded_stock.h"
#include "marketdata/market/shown_facts.h"

namespace vexa {
namespace {

bool IsForeign(const std::optional<LoadedStock>& stock) {
  return stock && stock->market.kind() == MarketKind::kForeignFutures;
}

}  // namespace

void PriceDisplay::Load(STKPTR stock) {
  is_foreign_ = IsForeign(LoadedStock::Of(stock));
  conversion_ = ConversionOf(stock);
  // factor() and Decimals() dereference conversion_ whenever converted_ is set, so the flag must
  // not outlive it.
  if (!conversion_) converted_ = false;
}

double PriceDisplay::FactorOf(STKPTR other) const {
  const auto loaded = LoadedStock::Of(other);
  const bool domestic_unit = !is_foreign_ || converted_;
  if (IsForeign(loaded)) {
    const auto conversion = domestic_unit ? ConversionOf(other) : std::nullopt;
    return conversion ? conversion->factor : 1;
  }
  // An index or a share has no such unit.
  const bool is_contract = loaded && KeepsOpenInterest(loaded->market.kind());
  // Here the conversion runs backwards: with a factor of 8, a domestic contract in an unconverted
  // foreign chart is multiplied by 1/8.
  return is_contract && !domestic_unit && conversion_ ? 1 / conversion_->factor : 1;
}

double PriceDisplay::Value(const IDS& name, double stored) const {
  return name.divisor != 0 ? stored * factor() / name.divisor : 0;
}

QString PriceDisplay::Text(const IDS& name, double stored) const {
  return QString::number(Value(name, stored), 'f', Decimals(name));
}

}  // namespace vexa
