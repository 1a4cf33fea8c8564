/*
 * Turns a style number, width and colour into a pen and draws paths with it, sending single solid
 * segments to the canvas and everything else through a Qt pen with its own dash pattern.
 */
#include "drawing/paint/line_pen.h"

#include <algorithm>

namespace vexa {
namespace {

constexpr int kWidestLinePen = 16;

}  // namespace

LinePen CreateLinePen(int style, int width, Color color) {
  const bool dashed = style > 0 && style <= static_cast<int>(LineStyle::kDashDotDot);
  // The width must be at least 1, since ToQPen divides by it; a stored 0 becomes 1.
  return LinePen({color, std::clamp(width, 1, kWidestLinePen),
                  dashed ? static_cast<LineStyle>(style) : LineStyle::kSolid});
}

QList<qreal> LinePen::Dashes() const {
  constexpr qreal kLongDash = 18, kShortDash = 9, kDot = 3;
  // Width 1 gives gaps of 7 and 4 pixels, width 4 gives 13 and 10. Round caps lengthen each dash
  // by one width in all, so a gap that grew by only that much would not look wider.
  const qreal wide_gap = 2 * pen_.width + 5, narrow_gap = 2 * pen_.width + 2;
  switch (pen_.style) {
    case LineStyle::kDash:
      return {kLongDash, wide_gap};
    case LineStyle::kDot:
      return {kDot, narrow_gap};
    case LineStyle::kDashDot:
      return {kShortDash, wide_gap, kDot, wide_gap};
    case LineStyle::kDashDotDot:
      return {kShortDash, narrow_gap, kDot, narrow_gap, kDot, narrow_gap};
    default:
      return {};
  }
}

QPen LinePen::ToQPen() const {
  QPen pen(ToQColor(pen_.color), pen_.width, Qt::SolidLine,
           pen_.width > 1 ? Qt::RoundCap : Qt::FlatCap, Qt::RoundJoin);
  QList<qreal> dashes = Dashes();
  // Qt counts in pen widths.
  for (qreal& length : dashes) length /= pen_.width;
  if (!dashes.isEmpty()) pen.setDashPattern(dashes);
  return pen;
}

void LinePen::Draw(Canvas& canvas, const QPolygonF& points) const {
  if (points.size() == 2 && pen_.style == LineStyle::kSolid) {
    const QPolygon whole = points.toPolygon();
    return canvas.Polyline(std::span(whole.constData(), whole.size()), pen_);
  }
  QPainter& painter = canvas.painter();
  // The pen and the half-pixel shift must not reach what the caller paints next.
  painter.save();
  painter.setPen(ToQPen());
  const bool coarse = pen_.width == 1 && !painter.deviceTransform().isScaling();
  if (!coarse) painter.translate(0.5, 0.5);
  painter.drawPolyline(points);
  painter.restore();
}

}  // namespace vexa
