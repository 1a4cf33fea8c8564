/*
 * Turns anchors into straight segments, mostly by extending or clipping lines to the pane.
 * Functions that derive points leave them in shape.derived as pairs, which DrawPointPairs joins,
 * or as corners in turn for the rectangle. Other Draw functions work from the anchors directly.
 * Vertical lines take their own branch wherever a slope would be needed, because a slope here is
 * rows per column. kAbsentPoint fills the place of an end that does not exist, so that later pairs
 * keep their indexes.
 */
#include "drawing/kinds/straight_lines.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace vexa {
namespace {

constexpr int kFullLineReach = 2;
constexpr double kArrowHeadLength = 10;
constexpr double kArrowHeadAngle = std::numbers::pi / 6;

// The columns must differ; callers deal with vertical lines before they come here.
double SlopeOf(QPoint a, QPoint b) { return static_cast<double>(b.y() - a.y()) / (b.x() - a.x()); }

// Moves `point`, which is one of the two others, along the line through them.
bool MoveIntoChart(QPoint& point, QPoint a, QPoint b, const Rect& rect) {
  // Since a and b are copies, changing point does not disturb the line it moves along.
  const QPointF run = b - a;
  if (const int x = std::clamp(point.x(), rect.left, rect.right); x != point.x()) {
    if (run.x() == 0) return false;
    // On the line from (0, 0) to (100, 50), a left edge at 20 moves the first end to row 50 - 50 *
    // 80 / 100 = 10. That row may still lie outside, so rows are clamped after columns.
    point = TruncatedPixel(x, b.y() - run.y() * (b.x() - x) / run.x());
  }
  if (const int y = std::clamp(point.y(), rect.top, rect.bottom); y != point.y()) {
    if (run.y() == 0) return false;
    point = TruncatedPixel(b.x() - run.x() * (b.y() - y) / run.y(), y);
  }
  return true;
}

// Where a line leaves the rectangle on its way to the left or right edge.
QPoint ExtendToEdge(double slope, QPoint through, int edge, const Rect& rect) {
  const auto row_at = [&](int x) {
    return TruncatedPixel(through.y() - (through.x() - x) * slope);
  };
  const int y = row_at(edge);
  // A line counts as level when both edges get the same row. If that row is outside, there is no
  // end to find; if inside, it needs no clamping, so a slope of 0 is not divided by below.
  const bool level = row_at(rect.left) == row_at(rect.right);
  if (level && (y <= rect.top || y >= rect.bottom)) return kAbsentPoint;
  const int row = std::clamp(y, rect.top, rect.bottom);
  // With slope 0.5 through (100, 100), the edge at 300 gives row 200. If the bottom is 150, the
  // line ends at column 100 + 50 / 0.5 = 200 instead.
  return row == y ? QPoint(edge, y)
                  : TruncatedPixel(through.x() - (through.y() - row) / slope, row);
}

void AddLineAcross(LineShape& shape, double slope, QPoint through) {
  for (const int edge : {shape.rect().left, shape.rect().right}) {
    shape.derived.push_back(ExtendToEdge(slope, through, edge, shape.rect()));
  }
}

void AddVerticalThrough(LineShape& shape, int x) {
  const Rect& rect = shape.rect();
  for (const int y : {rect.top, rect.bottom}) {
    shape.derived.push_back(rect.left < x && x < rect.right ? QPoint(x, y) : kAbsentPoint);
  }
}

// Parallel to the line through the first two anchors.
void AddParallelThrough(LineShape& shape, QPoint through) {
  const QPoint a = shape.anchors[0], b = shape.anchors[1];
  a.x() == b.x() ? AddVerticalThrough(shape, through.x())
                 : AddLineAcross(shape, SlopeOf(a, b), through);
}

// The y at x = 0 of the parallel to a-b that lies opposite to the one through `other`.
double MirrorIntercept(QPoint a, QPoint b, QPoint other) {
  const double slope = SlopeOf(a, b);
  // Doubling the base line's intercept and taking away the other's reflects it. With intercepts 10
  // and 30, the result is 2 * 10 - 30 = -10, again 20 away.
  return 2 * (a.y() - a.x() * slope) - (other.y() - other.x() * slope);
}

// A rise of 1 goes up and -1 goes down, and room is the number of rows left that way. With 80 rows
// but 50 columns left, the segment spans 50 of each, which keeps it at 45 degrees.
void DrawDiagonal(const LineShape& shape, LineFigure& figure, int rise, int room) {
  const QPoint from = shape.anchors[0];
  if (!shape.rect().Contains(from)) return;
  const int length = std::min(room, shape.rect().right - from.x());
  figure.AddSegment(from, from + QPoint(length, -rise * length));
}

}  // namespace

std::vector<QPoint> ClipToChart(QPoint from, QPoint to, const Rect& rect) {
  // The second call already uses the moved start, which still lies on the same line to within a
  // pixel.
  if (!MoveIntoChart(from, from, to, rect) || !MoveIntoChart(to, from, to, rect)) return {};
  return {from, to};
}

void ExtendToEdges(LineShape& shape) {
  const QPoint a = shape.anchors[0], b = shape.anchors[1];
  const Rect& rect = shape.rect();
  // Anchors that coincide meet this test first and give a horizontal line.
  if (a.y() == b.y()) {
    shape.derived = {{rect.left, a.y()}, {rect.right, a.y()}};
  } else if (a.x() == b.x()) {
    shape.derived = {{a.x(), rect.top}, {a.x(), rect.bottom}};
  } else {
    AddLineAcross(shape, SlopeOf(a, b), a);
  }
}

void ClipSegmentToChart(LineShape& shape) {
  shape.derived = ClipToChart(shape.anchors[0], shape.anchors[1], shape.rect());
}

void ComputeRay(LineShape& shape) {
  QPoint from = shape.anchors[0];
  const QPoint toward = shape.anchors[1];
  const Rect& rect = shape.rect();
  // The far end is found first, because the start is then clipped along the line towards it.
  // Coinciding anchors give a ray straight down.
  const QPoint end = from.x() == toward.x()
                         ? QPoint(from.x(), toward.y() < from.y() ? rect.top : rect.bottom)
                         : ExtendToEdge(SlopeOf(from, toward), from,
                                        from.x() < toward.x() ? rect.right : rect.left, rect);
  // Without a far end, or if the start cannot be moved in, shape.derived is left as it was.
  if (end != kAbsentPoint && MoveIntoChart(from, from, end, rect)) shape.derived = {from, end};
}

void ComputeParallel(LineShape& shape) {
  AddParallelThrough(shape, shape.anchors[0]);
  if (shape.anchors.size() > 2) AddParallelThrough(shape, shape.anchors[2]);
}

void ComputeChannel(LineShape& shape) {
  ComputeParallel(shape);
  if (shape.anchors.size() <= 2) return;
  const QPoint a = shape.anchors[0], b = shape.anchors[1], other = shape.anchors[2];
  AddParallelThrough(
      shape, a.x() == b.x() ? 2 * a - other : TruncatedPixel(0, MirrorIntercept(a, b, other)));
}

void DrawPointPairs(const LineShape& shape, LineFigure& figure) {
  const std::vector<QPoint>& ends = shape.derived;
  // Testing i + 1 covers an empty list and ignores a point without a partner.
  for (size_t i = 0; i + 1 < ends.size(); i += 2) figure.AddSegment(ends[i], ends[i + 1]);
}

void DrawArrowSegment(const LineShape& shape, LineFigure& figure) {
  const QPoint from = shape.derived[0], tip = shape.derived[1];
  // Without a length there is no heading for the arrow head.
  if (from == tip) return;
  const double heading = std::atan2(tip.y() - from.y(), tip.x() - from.x());
  const auto wing = [&](double angle) {
    // Each wing goes 10 pixels back from the tip, 30 degrees off the shaft. For a shaft to the
    // right with its tip at (100, 50), the wings are near (91, 45) and (91, 55).
    return TruncatedPixel(tip.x() - kArrowHeadLength * std::cos(angle),
                          tip.y() - kArrowHeadLength * std::sin(angle));
  };
  figure.AddSegment(from, tip);
  figure.AddPolyline({wing(heading + kArrowHeadAngle), tip, wing(heading - kArrowHeadAngle)},
                     LineFigure::Dashes::kSolid);
}

void DrawTriangle(const LineShape& shape, LineFigure& figure) {
  const std::vector<QPoint>& at = shape.anchors;
  // Until there is a third anchor, the one side is drawn alone.
  at.size() > 2 ? figure.AddPolyline({at[0], at[1], at[2], at[0]})
                : figure.AddSegment(at[0], at[1]);
}

void ComputeBox(LineShape& shape) {
  const QPoint a = shape.anchors[0], b = shape.anchors[1];
  shape.derived = {a, {b.x(), a.y()}, b, {a.x(), b.y()}};
}

void DrawRectangle(const LineShape& shape, LineFigure& figure) {
  const std::vector<QPoint>& corners = shape.derived;
  const Rect& rect = shape.rect();
  if (corners[0].x() < rect.left || corners[0].y() < rect.top) return;
  if (corners[1].x() >= rect.right || corners[1].y() >= rect.bottom) return;
  figure.AddPolyline({corners[0], corners[1], corners[2], corners[3], corners[0]});
}

void DrawHorizontal(const LineShape& shape, LineFigure& figure) {
  const Rect& rect = shape.rect();
  const int y = shape.anchors[0].y();
  // The bottom row itself is excluded, as is the right column in DrawVertical.
  if (rect.top <= y && y < rect.bottom) figure.AddSegment({rect.left, y}, {rect.right, y});
}

void DrawVertical(const LineShape& shape, LineFigure& figure) {
  const Rect& rect = shape.rect();
  const int x = shape.anchors[0].x();
  if (rect.left <= x && x < rect.right) figure.AddSegment({x, rect.top}, {x, rect.bottom});
}

void DrawUp45(const LineShape& shape, LineFigure& figure) {
  DrawDiagonal(shape, figure, 1, shape.anchors[0].y() - shape.rect().top);
}

void DrawDown45(const LineShape& shape, LineFigure& figure) {
  DrawDiagonal(shape, figure, -1, shape.rect().bottom - shape.anchors[0].y());
}

bool HitsHorizontal(const LineShape& shape, QPoint point) {
  // A reach of 2 accepts five rows, whatever the point's column.
  return std::abs(point.y() - shape.anchors[0].y()) <= kFullLineReach;
}

bool HitsVertical(const LineShape& shape, QPoint point) {
  return std::abs(point.x() - shape.anchors[0].x()) <= kFullLineReach;
}

}  // namespace vexa
