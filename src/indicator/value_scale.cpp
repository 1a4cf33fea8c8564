/*
 * Makes a value range fit to divide by, then maps it in a straight line onto the rows below the
 * legend band. The constructor widens the range before it works out the pixels per unit. The
 * conversions in both directions rest on that one factor and the origin.
 */
#include "indicator/value_scale.h"

#include <cmath>

namespace vexa {
namespace {

// Anything smaller is a rounding error of the averages, not a movement.
constexpr double kSmallestSpan = 1e-7;
constexpr double kSmallestRelativeSpan = 1e-11;
// On either side of a flat range.
constexpr double kFlatRoomShare = 0.01;
constexpr double kRoomAroundZero = 1;

}  // namespace

ScaleRange ScaleRange::Widened() const {
  // An infinite or NaN span falls back to 0 to 1.
  if (!std::isfinite(Span())) return {};
  const double size = std::max(std::abs(min), std::abs(max));
  if (Span() > std::max(kSmallestSpan, size * kSmallestRelativeSpan)) return *this;
  const double room =
      size * kFlatRoomShare > kSmallestSpan ? size * kFlatRoomShare : kRoomAroundZero;
  // A flat 50 becomes 49.5 to 50.5, and a flat 0 becomes -1 to 1.
  return {min - room, min + room};
}

PlotScale::PlotScale(const Rect& plot, ScaleRange range, bool reversed)
    : area_(plot.left, std::min(plot.top + kPlotLegendBand, plot.bottom), plot.right, plot.bottom),
      range_(range.Widened()),
      reversed_(reversed),
      origin_(reversed ? area_.top : area_.bottom),
      last_row_(area_.bottom - 1),
      pixels_per_unit_((reversed ? 1 : -1) * area_.Height() / range_.Span()) {}

std::optional<int> PlotScale::YWithin(double value) const {
  // Written as a negation so that NaN is turned away too.
  if (area_.Height() <= 0 || !(value >= range_.min && value <= range_.max)) return {};
  return Y(value);
}

double PlotScale::ValueAt(double y) const {
  return area_.Height() > 0 ? range_.min + (y - origin_) / pixels_per_unit_ : range_.min;
}

double PlotScale::HeightOf(double difference) const {
  return std::abs(difference * pixels_per_unit_);
}

}  // namespace vexa
