// The values at the edges of the intraday chart's two windows.
#pragma once

#include <cstdint>

#include "trend/model/trend_plot.h"

namespace vexa {

struct IDS;

// Prices are in units of the divisor. Both are 0 when there is nothing to go by.
struct TrendPriceScale {
  bool operator==(const TrendPriceScale&) const = default;
  bool empty() const { return top == bottom; }
  double Span() const { return static_cast<double>(top) - bottom; }

  int32_t top = 0;
  int32_t bottom = 0;
};

enum class TrendFit {
  // As kLines while there is no reference.
  kAboutReference,
  kLines,
  // The day's average may be far from the last few trades. It must not flatten them.
  kTrades,
};

// The least difference of stored prices that shows in their text.
double ShownPriceStep(const IDS& name);

// Just wide enough, but never flat.
TrendPriceScale FitPriceScale(const TrendPlot& plot, TrendFit fit, double price_step);

// Where an overlay's point lies among the chart's own prices.
double OverlayPrice(const TrendPlot& plot, const OverlayRun& overlay, const TrendPoint& point);

struct TrendVolumeScale {
  bool HasInterest() const { return most_interest > 0; }

  double most_volume = 0;
  double least_interest = 0;
  double most_interest = 0;
};

TrendVolumeScale FitVolumeScale(const TrendPlot& plot, bool with_interest);

}  // namespace vexa
