/*
 * Spreads rays to the right from the first anchor, up to the pane's edges. The Compute functions
 * append a start and an end per ray to shape.derived, and DrawFan reads these pairs back by index.
 * The order of appending therefore decides which ray gets the line's own pen.
 */
#include "drawing/kinds/fans.h"

namespace vexa {
namespace {

constexpr int kGannSteps = 5;
constexpr int kSpeedSteps = 3;

void AddFanRay(LineShape& shape, double across, double down) {
  const QPoint from = shape.anchors[0];
  const Rect& rect = shape.rect();
  QPoint end(rect.right, from.y());
  if (down != 0) {
    const int row = down < 0 ? rect.top : rect.bottom;
    // The ray is carried to the top or bottom row first, and cut at the right edge if it would
    // pass it. An across of 0 leaves it vertical.
    end = TruncatedPixel(from.x() + across * (row - from.y()) / down, row);
    if (end.x() > rect.right && across > 0) {
      end = {rect.right, from.y() + TruncatedPixel(down * (rect.right - from.x()) / across)};
    }
  }
  shape.derived.insert(shape.derived.end(), {from, end});
}

// The ray through the second anchor is drawn with the line's own pen.
void DrawFan(const LineShape& shape, LineFigure& figure, size_t main_ray) {
  for (size_t ray = 0; ray < shape.derived.size() / 2; ++ray) {
    const QPoint from = shape.derived[2 * ray], end = shape.derived[2 * ray + 1];
    if (!shape.context.Holds(from) || !shape.context.Holds(end)) continue;
    figure.AddSegment(from, end,
                      ray == main_ray ? LineFigure::Dashes::kOwn : LineFigure::Dashes::kDotted);
  }
}

}  // namespace

void ComputeGannFan(LineShape& shape) {
  const QPoint run = shape.anchors[1] - shape.anchors[0];
  if (run.x() < 0) return;
  // The steps are whole pixels.
  const int across = run.x() / kGannSteps, down = run.y() / kGannSteps;
  for (int step = 1; step < kGannSteps; ++step) AddFanRay(shape, across * step, run.y());
  AddFanRay(shape, run.x(), run.y());
  for (int step = 1; step < kGannSteps; ++step) {
    // A vertical run keeps its full height here. For one of 3 rows, down is 0, and AddFanRay would
    // turn the ray level.
    AddFanRay(shape, run.x(), run.x() == 0 ? run.y() : down * step);
  }
}

void ComputeSpeedResistance(LineShape& shape) {
  const QPointF run = shape.anchors[1] - shape.anchors[0];
  if (run.x() < 0) return;
  for (int step = 1; step <= kSpeedSteps; ++step) {
    AddFanRay(shape, run.x(), run.y() * step / kSpeedSteps);
  }
}

void DrawGannFan(const LineShape& shape, LineFigure& figure) {
  // Four rays are derived before the one through the second anchor, so its index is 4.
  DrawFan(shape, figure, kGannSteps - 1);
}

void DrawSpeedResistance(const LineShape& shape, LineFigure& figure) {
  DrawFan(shape, figure, kSpeedSteps - 1);
}

}  // namespace vexa
