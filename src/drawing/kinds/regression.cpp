/*
 * Fits a straight line to closing prices and sets two parallels beside it. FitCloses works in
 * heights above the pane's lowest price, and RegressionLinesOf turns its result into pixels.
 * ComputeRegression then clips the lines, stores their ends in shape.derived and moves the
 * anchors' rows onto the middle line. The Draw functions depend on the order in which those points
 * were appended.
 */
#include "drawing/kinds/regression.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace vexa {
namespace {

// In pixels above the pane's lowest price at the first anchor's bar, and for each bar after it.
struct RegressionFit {
  double upper;
  double lower;
  double middle;
  double slope;
};

struct RegressionLine {
  QPoint from;
  QPoint to;
};

// The first anchor's own bar is not counted.
std::optional<RegressionFit> FitCloses(const CLineContext& context, int first, int last) {
  const auto height = [&](int32_t price) { return context.HeightOf(price / context.divisor); };
  double n = 0, sx = 0, sxx = 0, sy = 0, sxy = 0;
  const KLineBar *highest = nullptr, *lowest = nullptr;
  double highest_x = 0, lowest_x = 0;
  for (int index = first + 1; index <= last; ++index) {
    const KLineBar* bar = context.BarAt(index);
    // A missing bar is left out of the sums but keeps its place, since x is counted from the
    // index.
    if (!bar) continue;
    const double x = index - first, y = height(bar->close);
    n += 1;
    sx += x;
    sxx += x * x;
    // Each height is truncated for sy, while sxy is truncated after adding the full product.
    // Heights 10.6 and 12.9 at x 1 and 2 give sy = 22 and sxy = 35, hence slope 4 and middle (22 -
    // 3 * 4) / 2 = 5.
    sy += std::trunc(y);
    sxy = std::trunc(sxy + x * y);
    // Among equal highs the earliest bar wins, which matters because its x fixes the parallel's
    // offset.
    if (!highest || bar->high > highest->high) std::tie(highest, highest_x) = std::pair(bar, x);
    if (!lowest || bar->low < lowest->low) std::tie(lowest, lowest_x) = std::pair(bar, x);
  }
  // Two bars have different x, so the divisor below is not zero, and highest and lowest are set.
  if (n < 2) return std::nullopt;
  const double slope = (n * sxy - sx * sy) / (n * sxx - sx * sx);
  // Going back highest_x bars along the slope gives the height at the first anchor, so the
  // parallel passes through that high. With a sloping line, other highs can still lie above it.
  return RegressionFit{.upper = height(highest->high) - slope * highest_x,
                       .lower = height(lowest->low) - slope * lowest_x,
                       .middle = (sy - sx * slope) / n,
                       .slope = slope};
}

// Upper, lower and middle, as yet unclipped.
std::optional<std::array<RegressionLine, 3>> RegressionLinesOf(const LineShape& shape) {
  const CLineContext& context = shape.context;
  const int first = shape.bars[0], last = std::min(shape.bars[1], context.LastShown());
  const std::optional<RegressionFit> fit = FitCloses(context, first, last);
  if (!fit) return std::nullopt;
  const auto line_from = [&](double height) {
    const double last_height = height + (last - first) * fit->slope;
    return RegressionLine{{context.XOf(first), context.RowAtHeight(TruncatedPixel(height))},
                          {context.XOf(last), context.RowAtHeight(TruncatedPixel(last_height))}};
  };
  return std::array{line_from(fit->upper), line_from(fit->lower), line_from(fit->middle)};
}

// `point` lies on the line, and is moved along it to the nearer of two rows if it is beyond them.
QPoint WithinRows(QPoint point, const RegressionLine& line, int top, int bottom) {
  const int row = std::clamp(point.y(), top, bottom);
  const QPointF run = line.to - line.from;
  // A level line never reaches another row, so its point is returned as it is.
  if (row == point.y() || run.y() == 0) return point;
  return TruncatedPixel(line.from.x() + run.x() * (row - line.from.y()) / run.y(), row);
}

QPoint ContinuedToEdge(const RegressionLine& line, const Rect& rect) {
  const QPointF run = line.to - line.from;
  // A line from (100, 50) to (200, 70) with the right edge at 300 falls 20 * 200 / 100 = 40 rows,
  // to row 90.
  const double fall = run.x() != 0 ? run.y() * (rect.right - line.from.x()) / run.x() : 0;
  return WithinRows(TruncatedPixel(rect.right, line.from.y() + fall), line, rect.top, rect.bottom);
}

void ComputeRegression(LineShape& shape, bool continued) {
  const auto lines = RegressionLinesOf(shape);
  if (!lines) return;
  const Rect& rect = shape.rect();
  for (const RegressionLine& line : *lines) {
    for (const QPoint end : {line.from, line.to}) {
      shape.derived.push_back(WithinRows(end, line, rect.top, rect.bottom - 1));
    }
  }
  // Entries 4 and 5 are the middle line, provided that shape.derived was empty on entry.
  shape.anchors[0].setY(shape.derived[4].y());
  shape.anchors[1].setY(shape.derived[5].y());
  if (!continued) return;
  const auto& [upper, lower, middle] = *lines;
  // The edge points are in another order than the pairs above: upper 6, middle 7, lower 8.
  for (const RegressionLine& line : {upper, middle, lower}) {
    shape.derived.push_back(ContinuedToEdge(line, rect));
  }
}

}  // namespace

void ComputeRegressionBand(LineShape& shape) { ComputeRegression(shape, false); }

void ComputeRegressionChannel(LineShape& shape) { ComputeRegression(shape, true); }

void DrawRegressionBand(const LineShape& shape, LineFigure& figure) {
  const std::vector<QPoint>& at = shape.derived;
  figure.AddSegment(at[0], at[1], LineFigure::Dashes::kDotted);
  figure.AddSegment(at[2], at[3], LineFigure::Dashes::kDotted);
  figure.AddSegment(at[4], at[5]);
}

void DrawRegressionChannel(const LineShape& shape, LineFigure& figure) {
  const std::vector<QPoint>& at = shape.derived;
  // Each triple names a line's start, its end and its edge point: upper, middle, lower.
  for (const auto& [from, to, edge] : {std::array{0, 1, 6}, {4, 5, 7}, {2, 3, 8}}) {
    figure.AddSegment(at[from], at[to]);
    figure.AddSegment(at[to], at[edge], LineFigure::Dashes::kDotted);
  }
}

}  // namespace vexa
