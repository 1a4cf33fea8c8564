/*
 * Works out decimals, bar positions, parameter periods and hits on a line from its arguments
 * alone, without keeping any state.
 */
#include "indicator/chart_math.h"

#include <algorithm>
#include <cmath>

namespace vexa {
namespace {

constexpr int kMostCountedDecimals = 5;
constexpr double kNearPixels = 3;

}  // namespace

int CountDecimals(double value) {
  double digits = std::round(std::abs(value) * std::pow(10, kMostCountedDecimals));
  // Zero must leave here, as the loop below would strip zeros from it forever.
  if (digits == 0 || !std::isfinite(digits)) return 0;
  int decimals = kMostCountedDecimals;
  // 0.25 becomes 25000 and loses three zeros, which leaves 2 decimals; 1200 becomes 120000000 and
  // ends at -2.
  for (; std::fmod(digits, 10) == 0; digits /= 10) --decimals;
  return decimals;
}

int FindTimeInArray(std::span<const PackedDateTime> times, PackedDateTime time) {
  const auto found = std::ranges::lower_bound(times, time);
  return found != times.end() && *found == time ? static_cast<int>(found - times.begin()) : -1;
}

ChartCycle ToCalcPeriodCode(AgentPeriod period) {
  const bool has_bars = period.kind > AgentKind::kFirstBars && period.kind < AgentKind::kLastBars;
  return has_bars ? CycleOf(period).cycle : ChartCycle::kTick;
}

bool PointNearSegment(QPointF point, QPointF a, QPointF b) {
  const QPointF run = b - a;
  const double squared_length = QPointF::dotProduct(run, run);
  // When both ends coincide, the distance to `a` counts. Otherwise the clamp below makes the
  // nearer end count for a point beyond the segment.
  const double along =
      squared_length > 0 ? QPointF::dotProduct(point - a, run) / squared_length : 0;
  const QPointF away = point - (a + run * std::clamp(along, 0.0, 1.0));
  return QPointF::dotProduct(away, away) < kNearPixels * kNearPixels;
}

}  // namespace vexa
