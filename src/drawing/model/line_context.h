// The geometry of a chart's pane, and the mapping of time and price to its pixels and back.
#pragma once

#include <functional>
#include <optional>
#include <span>

#include "indicator/value_scale.h"
#include "marketdata/history/kline_bar.h"

namespace vexa {

// A point of a drawn line, in the terms that outlast scrolling and zooming.
struct LineAnchor {
  bool operator==(const LineAnchor&) const = default;

  PackedDateTime stamp;
  float price = 0;
};

// Toward zero, and near enough to the origin that a few such coordinates can be added.
int TruncatedPixel(double coordinate);
QPoint TruncatedPixel(double x, double y);

// The index of a time before a K-line chart's first bar, which may not be the instrument's first.
inline constexpr int kBeforeBars = -1;

// The chart fills one whenever it is asked. It borrows the chart's arrays, so nobody keeps it.
// The minutes of an intraday chart count as its bars.
struct CLineContext {
  bool empty() const { return LastShown() < first_bar || Pitch() <= 0 || rect.IsEmpty(); }
  bool IsIntraday() const { return !minute_xs.empty(); }
  int BarCount() const { return static_cast<int>(bar_times.size()); }
  int LastShown() const { return std::min(first_bar + shown_bars, BarCount()) - 1; }
  bool IsShown(int index) const { return index >= first_bar && index <= LastShown(); }
  double Pitch() const { return bar_width + bar_gap; }
  // Null where the axis has a time that the instrument lacks.
  const KLineBar* BarAt(int index) const;
  // The smallest difference that its text shows.
  double PriceUnit() const;

  // The centre of a bar. A K-line chart has room for bars beyond the loaded ones.
  int XOf(int index) const;
  // The nearest shown bar.
  int PixelToIndex(int x) const;
  // A time between two bars belongs to the later one.
  std::optional<int> IndexOf(PackedDateTime stamp) const;

  // Heights are counted in pixels from the row of the lowest price.
  double HeightOf(double price) const;
  int RowAtHeight(int height) const { return reversed ? rect.top + height : rect.bottom - height; }
  int YOf(double price) const { return row_of ? row_of(price) : Scale().Y(price); }
  double PriceAt(double y) const { return Scale().ValueAt(y); }
  PlotScale Scale() const { return {rect.Adjusted(0, -kPlotLegendBand, 0, 0), range, reversed}; }

  std::optional<QPoint> ToPixel(const LineAnchor& anchor) const;
  // On the nearest shown bar. With `aim_from`, at the height at which the straight line from there
  // through `point` passes that bar.
  LineAnchor FromPixel(QPoint point, std::optional<QPoint> aim_from = {}) const;
  // The nearest high or low, if the point is over the bars and one is within reach.
  std::optional<LineAnchor> SnapToBar(QPoint point) const;

  // These two count the bottom row and the right edge in.
  bool Holds(QPoint point) const { return rect.Adjusted(0, 0, 1, 1).Contains(point); }
  QPoint ClampToChart(QPoint point) const;
  bool IsPastBars(int x) const { return x > XOf(LastShown()); }
  // An intraday chart may show several days, and has times only for the last.
  bool IsOnEarlierDay(int x) const;

  int pane = 0;
  // The number of what a sub-chart shows.
  int formula = 0;
  // What the prices are spread over: without the legend and the axes.
  Rect rect;
  ScaleRange range;
  // The lowest price is at the top.
  bool reversed = false;
  // How the prices are written: `price_factor` converts them into the unit of the chart's labels.
  int decimals = 0;
  double price_factor = 1;

  // Ascending.
  std::span<const PackedDateTime> bar_times;
  int first_bar = 0;
  int shown_bars = 0;
  double bar_width = 0;
  // In front of each bar.
  double bar_gap = 0;

  // Of a K-line chart: what lines snap to and regress over.
  std::span<const KLineBar> bars;
  double divisor = 1;
  // Of an intraday chart: the x of each of the times.
  std::span<const int> minute_xs;
  // And the row on which its curve has a price.
  std::function<int(double price)> row_of;
};

}  // namespace vexa
