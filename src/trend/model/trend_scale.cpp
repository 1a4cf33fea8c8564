/*
 * Finds the values at the edges of the price and volume windows from the points to be shown.
 * Extents are gathered one field at a time, and a price scale is then built from a middle and a
 * reach to either side. Overlays enter through OverlayPrice, which the painter uses as well, so
 * what is fitted is what is drawn.
 */
#include "trend/model/trend_scale.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "marketdata/market/instrument.h"
#include "platform/os/numbers.h"

namespace vexa {
namespace {

// From the middle of a scale to its edge, in shown price steps.
constexpr double kLeastStepsToEdge = 4;
// A scale about the reference also reaches at least this share of it.
constexpr double kLeastShareOfReference = 0.001;
// How many times wider the average may make the scale of the trades.
constexpr double kMostWideningByAverage = 3;

struct ValueExtent {
  bool empty() const { return low > high; }
  // 0 is no value.
  void Add(double value) {
    // A point without an average would otherwise drag the bottom of the scale down to zero.
    if (value == 0) return;
    low = std::min(low, value);
    high = std::max(high, value);
  }

  // The bounds start crossed: that marks the extent as empty, and the first value added sets both.
  double low = std::numeric_limits<double>::max();
  double high = std::numeric_limits<double>::lowest();
};

template <typename Field>
ValueExtent ExtentOfField(const TrendPlot& plot, Field field, ValueExtent extent = {}) {
  for (const TrendRun& run : plot.runs) {
    for (const TrendPoint& point : run.points) extent.Add(point.*field);
  }
  return extent;
}

ValueExtent ExtentOfLines(const TrendPlot& plot, const ValueExtent& prices) {
  // Starts from the extent of the prices, so the result is never narrower than theirs.
  ValueExtent extent = ExtentOfField(plot, &TrendPoint::average, prices);
  for (const OverlayRun& overlay : plot.overlays) {
    for (const TrendPoint& point : overlay.run.points) {
      extent.Add(OverlayPrice(plot, overlay, point));
    }
  }
  return extent;
}

TrendPriceScale ScaleAbout(double middle, double reach) {
  // Rounded outwards, so that whole numbers at the edges do not cut off the extreme values.
  return {SaturateCast<int32_t>(std::ceil(middle + reach)),
          SaturateCast<int32_t>(std::floor(middle - reach))};
}

TrendPriceScale ScaleOver(const ValueExtent& extent, double least_reach) {
  return ScaleAbout((extent.high + extent.low) / 2,
                    std::max((extent.high - extent.low) / 2, least_reach));
}

}  // namespace

double ShownPriceStep(const IDS& name) {
  // With a divisor of 1000 and 2 decimals this is 10. With 100 and 3 it would be 0.1, and is
  // raised to 1, the least by which stored whole prices can differ.
  return std::max(name.divisor / std::pow(10.0, name.decimals), 1.0);
}

TrendPriceScale FitPriceScale(const TrendPlot& plot, TrendFit fit, double price_step) {
  const ValueExtent prices = ExtentOfField(plot, &TrendPoint::price);
  const ValueExtent lines = ExtentOfLines(plot, prices);
  const double least_reach = kLeastStepsToEdge * price_step;
  const double reference = plot.reference;
  if (reference != 0 && (fit == TrendFit::kAboutReference || lines.empty())) {
    const double needed =
        lines.empty() ? 0 : std::max(lines.high - reference, reference - lines.low);
    const double least = std::max(least_reach, std::abs(reference) * kLeastShareOfReference);
    // The larger distance counts for both sides, which keeps the reference in the middle. With a
    // reference of 10000, lines from 9950 to 10120 and a price step of 10, 120 are needed and at
    // least 40, so the scale runs from 9880 to 10120.
    return ScaleAbout(reference, std::ceil(std::max(needed, least)));
  }
  if (lines.empty()) return {};
  const TrendPriceScale all = ScaleOver(lines, least_reach);
  if (fit != TrendFit::kTrades) return all;
  const TrendPriceScale trades = ScaleOver(prices, least_reach);
  // If the trades span 80, a scale of 200 with the other lines is kept, but one of 300 exceeds 240
  // and gives way to that of the trades.
  return all.Span() <= trades.Span() * kMostWideningByAverage ? all : trades;
}

double OverlayPrice(const TrendPlot& plot, const OverlayRun& overlay, const TrendPoint& point) {
  return plot.reference * overlay.Ratio(point);
}

TrendVolumeScale FitVolumeScale(const TrendPlot& plot, bool with_interest) {
  // An extent without values has a hugely negative high, which the zero replaces.
  TrendVolumeScale scale{std::max(ExtentOfField(plot, &TrendPoint::volume).high, 0.0)};
  if (!with_interest) return scale;
  const ValueExtent interest = ExtentOfField(plot, &TrendPoint::open_interest);
  if (interest.empty()) return scale;
  // Interest that never changes gets one unit on either side, so that the scale has a span to
  // divide by.
  const double margin = interest.low == interest.high ? 1 : 0;
  scale.least_interest = interest.low - margin;
  scale.most_interest = interest.high + margin;
  return scale;
}

}  // namespace vexa
