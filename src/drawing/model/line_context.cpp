/*
 * Turns stored times and prices into pixels of one pane and pixels back into anchors. Times go
 * through an index into the ascending `bar_times`, then to an x by bar pitch on a K-line chart or
 * by a lookup in `minute_xs` on an intraday one. FromPixel and SnapToBar take the opposite way and
 * end at the time of a bar, so an anchor made from a pixel has a time the axis knows.
 */
#include "drawing/model/line_context.h"

#include <algorithm>
#include <cmath>

#include "platform/os/numbers.h"

namespace vexa {
namespace {

// About 67 million, so some thirty such coordinates can be summed before an int overflows.
constexpr int kFarthestPixel = 1 << 26;
constexpr int kSnapReach = 50;

}  // namespace

int TruncatedPixel(double coordinate) {
  return std::clamp(SaturateCast<int>(coordinate), -kFarthestPixel, kFarthestPixel);
}

QPoint TruncatedPixel(double x, double y) { return {TruncatedPixel(x), TruncatedPixel(y)}; }

const KLineBar* CLineContext::BarAt(int index) const {
  const PackedDateTime time = bar_times[index];
  // Without overlays the axis is the bars' own.
  if (index < std::ssize(bars) && bars[index].time == time) return &bars[index];
  // With overlays the axis can hold times this instrument lacks, which shifts its bars against the
  // axis, so the bar is looked up by time.
  const auto found = std::ranges::lower_bound(bars, time, {}, &KLineBar::time);
  return found != bars.end() && found->time == time ? &*found : nullptr;
}

// With 2 decimals and a factor of 1 this is 0.01; with a factor of 100 it is 0.0001.
double CLineContext::PriceUnit() const { return std::pow(10.0, -decimals) / price_factor; }

int CLineContext::XOf(int index) const {
  if (IsIntraday()) return minute_xs[std::clamp(index, 0, BarCount() - 1)];
  return rect.left + TruncatedPixel(Pitch() * (index - first_bar) + bar_width * 0.5 + bar_gap);
}

int CLineContext::PixelToIndex(int x) const {
  if (!IsIntraday()) {
    const int index = first_bar + TruncatedPixel((x - rect.left) / Pitch());
    return std::clamp(index, first_bar, LastShown());
  }
  const int next = static_cast<int>(std::ranges::lower_bound(minute_xs, x) - minute_xs.begin());
  if (next == 0) return 0;
  // Of the two neighbours the nearer wins, and a tie goes to the earlier. With minutes at 10 and
  // 14, x = 12 gives the first and x = 13 the second. Right of the last minute, `next` equals
  // BarCount() and the last one is taken.
  return next < BarCount() && minute_xs[next] - x < x - minute_xs[next - 1] ? next : next - 1;
}

std::optional<int> CLineContext::IndexOf(PackedDateTime stamp) const {
  const auto found = std::ranges::lower_bound(bar_times, stamp);
  if (found == bar_times.end()) return std::nullopt;
  // An empty axis has already returned above, so front() has an element to read.
  if (stamp >= bar_times.front()) return static_cast<int>(found - bar_times.begin());
  return IsIntraday() ? std::nullopt : std::optional(kBeforeBars);
}

double CLineContext::HeightOf(double price) const {
  const ScaleRange shown = range.Widened();
  return rect.Height() / shown.Span() * (price - shown.min);
}

std::optional<QPoint> CLineContext::ToPixel(const LineAnchor& anchor) const {
  const std::optional<int> index = IndexOf(anchor.stamp);
  if (!index) return std::nullopt;
  return QPoint(XOf(*index), YOf(anchor.price));
}

LineAnchor CLineContext::FromPixel(QPoint point, std::optional<QPoint> aim_from) const {
  const int index = PixelToIndex(point.x());
  double y = point.y();
  // Equal x values would divide by zero, and a bar right at the start of the aim would pull the
  // anchor onto that start's height; both keep the pointer's row. Otherwise, aiming from (100, 50)
  // through (110, 70) at a bar centred on 108 gives y = 50 + 2 * 8 = 66.
  if (aim_from && aim_from->x() != point.x() && aim_from->x() != XOf(index)) {
    const QPointF run = point - *aim_from;
    y = aim_from->y() + run.y() / run.x() * (XOf(index) - aim_from->x());
  }
  return {bar_times[index], static_cast<float>(PriceAt(y))};
}

std::optional<LineAnchor> CLineContext::SnapToBar(QPoint point) const {
  // Not clamped as in PixelToIndex, so that a point beyond the shown bars is noticed.
  const int column = first_bar + TruncatedPixel((point.x() - rect.left) / Pitch());
  if (bars.empty() || !IsShown(column)) return std::nullopt;
  std::optional<LineAnchor> nearest;
  double least = kSnapReach + 1;
  const int last = PixelToIndex(point.x() + kSnapReach);
  for (int index = PixelToIndex(point.x() - kSnapReach); index <= last; ++index) {
    const KLineBar* bar = BarAt(index);
    if (!bar) continue;
    for (const int32_t extreme : {bar->high, bar->low}) {
      const auto price = static_cast<float>(extreme / divisor);
      const double distance = std::hypot(XOf(index) - point.x(), YOf(price) - point.y());
      // A distance of exactly 50 still snaps. On a tie the first one found stays, which is the
      // earlier bar, and the high before the low.
      if (distance > kSnapReach || distance >= least) continue;
      least = distance;
      nearest = {bar_times[index], price};
    }
  }
  return nearest;
}

QPoint CLineContext::ClampToChart(QPoint point) const {
  return {std::clamp(point.x(), rect.left, rect.right),
          std::clamp(point.y(), rect.top, rect.bottom)};
}

bool CLineContext::IsOnEarlierDay(int x) const {
  // Who aims at the first minute may miss it a little.
  constexpr int kSlack = 3;
  return IsIntraday() && x < minute_xs.front() - kSlack;
}

}  // namespace vexa
