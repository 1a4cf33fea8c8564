/*
 * Turns a chart's bars into the columns of numbers that formulas calculate with, dividing prices
 * by one divisor fixed at construction. The bars are not copied, so they must outlive the source.
 * Each source is listed from its construction to its destruction, which is how InstrumentsInUse
 * knows the instruments.
 */
#include "indicator/formula_bars.h"

#include <algorithm>
#include <cmath>

namespace vexa {
namespace {

// Only a damaged file holds more, and sums of it could overflow.
constexpr double kLargestQuantity = 1e20;

std::vector<const CVxDataReady*> data_sources;

// NaN fails the comparison too and so becomes 0, like an infinite or oversized quantity.
double SoundQuantity(double stored) { return std::abs(stored) <= kLargestQuantity ? stored : 0; }

}  // namespace

// A missing record or a zero divisor counts as 1. A divisor of 1000 with a price factor of 10
// gives 100, so a stored 12340 reads as 123.4 and PriceUnit is 0.01.
CVxDataReady::CVxDataReady(STKPTR stock, const IDS* record, AgentPeriod period,
                           std::span<const KLineBar> bars, double price_factor)
    : stock_(stock),
      divisor_((record && record->divisor != 0 ? record->divisor : 1) / price_factor),
      period_(period),
      bars_(bars) {
  data_sources.push_back(this);
}

CVxDataReady::~CVxDataReady() { std::erase(data_sources, this); }

std::vector<STKPTR> CVxDataReady::InstrumentsInUse() {
  std::vector<STKPTR> stocks;
  for (const CVxDataReady* source : data_sources) {
    // Sources without an instrument are left out. Two sources of the same instrument list it
    // twice.
    if (!source->stock_.SameInstrument({})) stocks.push_back(source->stock_);
  }
  return stocks;
}

// `values` sets how many bars are read, and `first` plus its size must not exceed the bar count.
void CVxDataReady::Read(BarField field, size_t first, std::span<double> values) const {
  const auto read = [&](auto value_of) {
    std::ranges::transform(bars_.subspan(first, values.size()), values.begin(), value_of);
  };
  const double divisor = divisor_;
  switch (field) {
    case BarField::kOpen:
      return read([=](const KLineBar& bar) { return bar.open / divisor; });
    case BarField::kHigh:
      return read([=](const KLineBar& bar) { return bar.high / divisor; });
    case BarField::kLow:
      return read([=](const KLineBar& bar) { return bar.low / divisor; });
    case BarField::kClose:
      return read([=](const KLineBar& bar) { return bar.close / divisor; });
    case BarField::kVolume:
      return read([](const KLineBar& bar) { return SoundQuantity(bar.volume); });
    case BarField::kAmount:
      return read([](const KLineBar& bar) { return SoundQuantity(bar.amount); });
  }
}

}  // namespace vexa
