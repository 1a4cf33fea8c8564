/*
 * Lays a stored line out in a pane and answers what to paint and what a point hits. LayOutLine
 * maps the anchors to bars and pixels, then lets the kind derive further points. Figure turns
 * these into strokes and labels, and HitTest builds the same figure for kinds without their own
 * rule, so that what is seen is what is hit.
 */
#include "drawing/model/line_shape.h"

#include <algorithm>

#include "indicator/chart_math.h"
#include "platform/os/format.h"
#include "platform/os/numbers.h"

namespace vexa {
namespace {

constexpr int kHitReach = 3;

bool IsNearPoint(QPoint a, QPoint b) {
  return std::abs(a.x() - b.x()) <= kHitReach && std::abs(a.y() - b.y()) <= kHitReach;
}

bool IsNearStroke(QPoint point, const LineFigure::Stroke& stroke) {
  const auto is_near = [point](QPointF from, QPointF to) {
    return PointNearSegment(point, from, to);
  };
  // Each pair of neighbouring points is tested as a segment, so a stroke of a single point is
  // never hit.
  return std::ranges::adjacent_find(stroke.points, is_near) != stroke.points.end();
}

bool HitsLineBody(const LineShape& shape, QPoint point) {
  if (const auto own_rule = shape.line.info().hits_body) return own_rule(shape, point);
  return std::ranges::any_of(shape.Figure().strokes, std::bind_front(IsNearStroke, point));
}

}  // namespace

void LineFigure::AddSegment(QPoint from, QPoint to, Dashes dashes) {
  if (from == to || from == kAbsentPoint || to == kAbsentPoint) return;
  AddPolyline({from, to}, dashes);
}

void LineFigure::AddPolyline(QPolygonF points, Dashes dashes) {
  strokes.push_back({std::move(points), dashes});
}

LineFigure LineShape::Figure() const {
  LineFigure figure;
  const DrawingKindInfo& info = line.info();
  // A kind that derives points but found none yields an empty figure.
  if (!info.derive || !derived.empty()) info.draw(*this, figure);
  return figure;
}

int LineShape::HitTest(QPoint point) const {
  if (!rect().Contains(point)) return kLineMissed;
  // A glyph's body counts as its only anchor, index 0.
  if (line.info().Has(DrawingKindInfo::kGlyph)) return HitsLineBody(*this, point) ? 0 : kLineMissed;
  // Anchors come before the body, or a handle lying on its own line could not be grabbed. Where
  // two overlap, the earlier one wins.
  const auto anchor = std::ranges::find_if(anchors, std::bind_front(IsNearPoint, point));
  if (anchor != anchors.end()) return static_cast<int>(anchor - anchors.begin());
  return HitsLineBody(*this, point) ? kLineBodyHit : kLineMissed;
}

QString LineShape::PriceLabel(double price) const {
  price *= context.price_factor;
  // The cast drops the fraction, so 12.9 is written as 12.
  if (context.decimals == 0) return QString::number(SaturateCast<qint64>(price));
  return Format("%.*f", context.decimals, price);
}

std::optional<LineShape> LayOutLine(const TLine& line, const CLineContext& context) {
  if (!line.visible || context.empty()) return std::nullopt;
  LineShape shape{line, context};
  const int first_bar = line.info().Has(DrawingKindInfo::kLevel) ? kBeforeBars : 0;
  for (const LineAnchor& anchor : line.anchors) {
    const std::optional<int> bar = context.IndexOf(anchor.stamp);
    // IndexOf answers -1 for a time before the bars: that passes for a level and rejects the whole
    // line for other kinds.
    if (!bar || *bar < first_bar) return std::nullopt;
    shape.bars.push_back(*bar);
    shape.anchors.emplace_back(context.XOf(*bar), context.YOf(anchor.price));
  }
  // A line still being placed is laid out too, so `derive` may meet fewer anchors than the kind
  // has.
  if (const auto derive = line.info().derive) derive(shape);
  return shape;
}

}  // namespace vexa
