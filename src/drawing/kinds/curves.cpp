/*
 * Turns a shape's two anchors into polylines for a sine wave, a half ellipse, a set of concentric
 * half circles and an ellipse. The half circles and the ellipse also have hit tests, which measure
 * against the curve's equation instead of the drawn points.
 */
#include "drawing/kinds/curves.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace vexa {
namespace {

constexpr float kArcFractions[] = {0.2F, 0.25F, 0.5F, 0.75F, 0.8F, 1.0F};
constexpr double kArcReach = 3;
// A tolerance on the equation, not in pixels, so the reach grows with size: about 2.5 pixels along
// a half axis of 100, but 0.5 along one of 20.
constexpr double kEllipseTolerance = 0.05;

// A point for each column from `left` to `right`, with a chord along the first point's row.
QPolygonF HalfEllipseOverColumns(QPoint start, QPoint apex, int left, int right) {
  const double half_chord = std::abs(apex.x() - start.x());
  const double bulge = apex.y() - start.y();
  const int last = std::min(apex.x() + static_cast<int>(half_chord), right);
  QPolygonF points;
  for (int x = std::max(apex.x() - static_cast<int>(half_chord), left); x <= last; ++x) {
    const double away = x - apex.x();
    // From (0, 0) to an apex at (10, 5), column 4 lies 6 away, so its depth is 8 * 5 / 10 = 4.
    // Callers must rule out a half chord of 0, by which this divides.
    const double depth = std::sqrt(half_chord * half_chord - away * away) * bulge / half_chord;
    points.append(QPoint(x, start.y() + TruncatedPixel(depth)));
  }
  return points;
}

// From three o'clock. `sweep` is positive downwards. The chords keep within a fraction of a pixel.
QPolygonF EllipticArc(QPointF center, double rx, double ry, double sweep) {
  constexpr int kFewestChords = 8, kMostChords = 2048;
  // Chords grow with the root of the radius: a half circle of radius 100 gets about 3.14 * 1.5 *
  // 10 = 47.
  const int chords = std::clamp(TruncatedPixel(std::abs(sweep) * 1.5 * std::sqrt(std::max(rx, ry))),
                                kFewestChords, kMostChords);
  QPolygonF points;
  for (int i = 0; i <= chords; ++i) {
    const double angle = sweep * i / chords;
    points.append(center + QPointF(rx * std::cos(angle), ry * std::sin(angle)));
  }
  return points;
}

double DistanceBetween(QPoint a, QPoint b) { return std::hypot(a.x() - b.x(), a.y() - b.y()); }

double ArcsRadius(const LineShape& shape) {
  return std::trunc(DistanceBetween(shape.anchors[0], shape.anchors[1]));
}

// Anchors at equal height make the arcs stand upwards.
bool ArcsHangDown(const LineShape& shape) { return shape.anchors[1].y() > shape.anchors[0].y(); }

}  // namespace

void DrawSine(const LineShape& shape, LineFigure& figure) {
  const QPoint zero = shape.anchors[0];
  const QPoint to_crest = shape.anchors[1] - zero;
  // The phase below divides by this distance, so anchors in one column give a straight segment.
  if (to_crest.x() == 0) return figure.AddSegment(zero + to_crest, zero - to_crest);
  QPolygonF points;
  for (int x = shape.rect().left; x <= shape.rect().right; ++x) {
    // The anchors are a quarter wave apart. With zero at x = 100 and the crest at 140, the phase
    // is pi / 2 at 140 and pi at 180, back on the zero row.
    const double phase = (x - zero.x()) * std::numbers::pi / (2.0 * to_crest.x());
    points.append(QPoint(x, zero.y() + TruncatedPixel(std::sin(phase) * to_crest.y())));
  }
  figure.AddPolyline(std::move(points));
}

void DrawHalfEllipse(const LineShape& shape, LineFigure& figure) {
  const QPoint start = shape.anchors[0], apex = shape.anchors[1];
  const Rect& rect = shape.rect();
  // If x and y both grow or both shrink towards the apex, the chord is horizontal. Otherwise it is
  // vertical: x and y are swapped, the same function runs over rows, and the points are swapped
  // back.
  if ((start.x() < apex.x()) == (start.y() < apex.y())) {
    if (start.x() == apex.x()) return;
    return figure.AddPolyline(HalfEllipseOverColumns(start, apex, rect.left, rect.right));
  }
  if (start.y() == apex.y()) return;
  QPolygonF upright =
      HalfEllipseOverColumns(start.transposed(), apex.transposed(), rect.top, rect.bottom);
  for (QPointF& point : upright) point = point.transposed();
  figure.AddPolyline(std::move(upright));
}

void DrawArcs(const LineShape& shape, LineFigure& figure) {
  const double sweep = ArcsHangDown(shape) ? std::numbers::pi : -std::numbers::pi;
  for (const float fraction : kArcFractions) {
    // Each radius is cut to whole pixels: 101 * 0.25 gives 25.
    const double radius = std::trunc(ArcsRadius(shape) * fraction);
    figure.AddPolyline(EllipticArc(shape.anchors[0], radius, radius, sweep));
  }
}

bool HitTestArcs(const LineShape& shape, QPoint point) {
  const QPoint center = shape.anchors[0];
  // Points on the far side of the centre's row miss; those on the row itself are still measured.
  if (point.y() != center.y() && (point.y() > center.y()) != ArcsHangDown(shape)) return false;
  return std::ranges::any_of(kArcFractions, [&](float fraction) {
    return std::abs(DistanceBetween(point, center) - ArcsRadius(shape) * fraction) <= kArcReach;
  });
}

void DrawEllipse(const LineShape& shape, LineFigure& figure) {
  // Normalized, so the anchors may be any two opposite corners.
  const QRectF box = QRectF(QPointF(shape.anchors[0]), QPointF(shape.anchors[1])).normalized();
  figure.AddPolyline(
      EllipticArc(box.center(), box.width() / 2, box.height() / 2, 2 * std::numbers::pi));
}

bool HitTestEllipse(const LineShape& shape, QPoint point) {
  const QPoint a = shape.anchors[0], b = shape.anchors[1];
  const int rx = (b.x() - a.x()) / 2, ry = (b.y() - a.y()) / 2;
  // Whole-pixel halves: a box less than 2 pixels wide or high gives 0, cannot be hit, and must not
  // reach the division.
  if (rx == 0 || ry == 0) return false;
  const QPointF away = point - QPoint((a.x() + b.x()) / 2, (a.y() + b.y()) / 2);
  return std::abs(std::pow(away.x() / rx, 2) + std::pow(away.y() / ry, 2) - 1) < kEllipseTolerance;
}

}  // namespace vexa
