/*
 * Draws and hit-tests marks whose size in pixels does not depend on the distance between anchors.
 * Both kinds hang on the first anchor alone. The arrows come from two outlines, mirrored by
 * factors in a table, and ArrowBoxOf gives drawing and hit testing the same box.
 */
#include "drawing/kinds/glyphs.h"

#include <algorithm>

namespace vexa {
namespace {

using ArrowOutline = std::array<QPoint, 7>;

constexpr ArrowOutline kDownArrowOutline = {
    {{0, 9}, {-4, 5}, {-2, 5}, {-2, -3}, {2, -3}, {2, 5}, {4, 5}}};
constexpr ArrowOutline kDownRightArrowOutline = {
    {{4, 4}, {4, -3}, {2, -1}, {-5, -8}, {-8, -5}, {-1, 2}, {-3, 4}}};

struct ArrowMark {
  DrawingKind kind;
  const ArrowOutline& outline;
  // The factors that mirror the outline.
  QPoint mirror;
  // Around the anchor.
  Rect box;
};

// Mirroring the tip (0, 9) by {1, -1} gives (0, -9), which points up. The boxes are written out
// already mirrored, so a changed factor needs a changed box.
constexpr ArrowMark kArrowMarks[] = {
    {DrawingKind::kUpArrow, kDownArrowOutline, {1, -1}, {-4, -9, 4, 3}},
    {DrawingKind::kDownArrow, kDownArrowOutline, {1, 1}, {-4, -3, 4, 9}},
    {DrawingKind::kDownRightArrow, kDownRightArrowOutline, {1, 1}, {-6, -6, 4, 4}},
    {DrawingKind::kDownLeftArrow, kDownRightArrowOutline, {-1, 1}, {-4, -6, 6, 4}},
    {DrawingKind::kUpRightArrow, kDownRightArrowOutline, {1, -1}, {-6, -4, 4, 6}},
    {DrawingKind::kUpLeftArrow, kDownRightArrowOutline, {-1, -1}, {-4, -4, 6, 6}},
};

const ArrowMark& ArrowMarkOf(const LineShape& shape) {
  // The kind must be in the table, since the entry found is dereferenced directly.
  return *std::ranges::find(kArrowMarks, shape.line.kind, &ArrowMark::kind);
}

Rect ArrowBoxOf(const LineShape& shape) {
  return ArrowMarkOf(shape).box.Moved(shape.anchors[0].x(), shape.anchors[0].y());
}

}  // namespace

void DrawLineText(const LineShape& shape, LineFigure& figure) {
  figure.labels.push_back({shape.anchors[0], shape.line.text.ToQString()});
}

bool HitsLineText(const LineShape& shape, QPoint point) {
  // The point is made relative to the anchor, as the text's rectangle starts at the origin.
  return Rect({}, shape.line.TextExtent()).Contains(point - shape.anchors[0]);
}

void DrawArrowMark(const LineShape& shape, LineFigure& figure) {
  const Rect box = ArrowBoxOf(shape);
  if (!shape.rect().Contains(box.TopLeft()) || !shape.rect().Contains({box.right, box.bottom})) {
    return;
  }
  const ArrowMark& mark = ArrowMarkOf(shape);
  QPolygonF points;
  for (const QPoint corner : mark.outline) {
    points.append(shape.anchors[0] +
                  QPoint(corner.x() * mark.mirror.x(), corner.y() * mark.mirror.y()));
  }
  // Repeating the first corner closes the outline.
  points.append(points.front());
  figure.AddPolyline(std::move(points));
  // A negative vertical factor marks the three arrows that point up.
  figure.mark_color = mark.mirror.y() < 0 ? ThemeColor::kCandleUp : ThemeColor::kCandleDown;
}

bool HitsArrowMark(const LineShape& shape, QPoint point) {
  return ArrowBoxOf(shape).Contains(point);
}

}  // namespace vexa
