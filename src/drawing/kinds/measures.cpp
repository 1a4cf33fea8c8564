/*
 * Derives and draws three measuring figures: a ruler of wave targets, a pair of projected targets,
 * and a labelled distance. The Compute functions store points in shape.derived in a fixed layout
 * that the Draw functions address by index. Labels are worked out from the anchors' prices and
 * bars, not from pixels, so clipping and rounding do not alter them.
 */
#include "drawing/kinds/measures.h"

#include <algorithm>
#include <cmath>

#include "drawing/kinds/straight_lines.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr double kWaveRatios[] = {0, 0.382, 0.618, 1, 1.382, 1.618, 2, 2.382, 2.618};
// Indexes 0 to 3 hold the three anchors and the ruler's far end; two points per tick follow.
constexpr size_t kFirstWaveTick = 4;
constexpr int kWaveTickReach = 10;
constexpr QPoint kWaveLabelOffset(20, 0);
constexpr int kMeasuredTargets = 2;
// Prices are kept as floats, so a step of one unit can come out a little short.
constexpr double kNearlyWhole = 0.99;

double MoveOf(const LineShape& shape) { return shape.price(1) - shape.price(0); }

// On equal bars the second anchor counts as the left one.
size_t LeftAnchorOf(const LineShape& shape) { return shape.bars[0] < shape.bars[1] ? 0 : 1; }

}  // namespace

bool SpansPrices(const LineShape& shape) {
  // With a unit of 0.01, a move counts from 0.0099 upwards.
  return std::abs(MoveOf(shape)) >= shape.context.PriceUnit() * kNearlyWhole;
}

void ComputeWaveRuler(LineShape& shape) {
  shape.derived = shape.anchors;
  // With two anchors the derived points are just these, and DrawWaveRuler joins them by a single
  // segment.
  if (shape.anchors.size() < 3) return;
  const QPoint base = shape.anchors[2];
  const int move = shape.anchors[1].y() - shape.anchors[0].y();
  const auto tick_at = [&](double ratio, int dx) {
    // The first move is laid off again from the third anchor. With rows 300, 200 and 250, the move
    // is -100, and ratio 1.618 lies at 250 - 161.8 = 88.2 before it is made a pixel.
    return TruncatedPixel(base.x() + dx, base.y() + move * ratio);
  };
  shape.derived.push_back(tick_at(std::ranges::max(kWaveRatios), 0));
  for (const double ratio : kWaveRatios) {
    shape.derived.push_back(tick_at(ratio, -kWaveTickReach));
    shape.derived.push_back(tick_at(ratio, kWaveTickReach));
  }
}

void DrawWaveRuler(const LineShape& shape, LineFigure& figure) {
  const std::vector<QPoint>& at = shape.derived;
  if (shape.anchors.size() < 3) return figure.AddSegment(at[0], at[1]);
  // This also keeps the division by the move below away from zero.
  if (!SpansPrices(shape)) return;
  figure.AddPolyline({at[0], at[1], at[2], at[3]});
  // Prices 10, 20 and 15 give (15 - 20) / 10, shown as -50.00%. The target at ratio 1.618 is then
  // 10 * 1.618 + 15 = 31.18.
  const double retraced = (shape.price(2) - shape.price(1)) / MoveOf(shape);
  figure.labels = {{at[0], shape.PriceLabel(shape.price(0))},
                   {at[1], shape.PriceLabel(shape.price(1))},
                   {.at = at[2] - kWaveLabelOffset,
                    .text = Format("%.2f%%", retraced * 100),
                    .ends_here = true}};
  const QPoint* tick = &at[kFirstWaveTick];
  for (const double ratio : kWaveRatios) {
    const QString target = shape.PriceLabel(MoveOf(shape) * ratio + shape.price(2));
    figure.AddSegment(tick[0], tick[1]);
    figure.labels.push_back({QPoint(at[2].x(), tick[0].y()) + kWaveLabelOffset,
                             Format("%.2f%%   %s", ratio * 100, target)});
    tick += 2;
  }
}

void ComputeMeasureTarget(LineShape& shape) {
  const QPoint a = shape.anchors[0], b = shape.anchors[1];
  const auto add_row = [&](int y, bool shown) {
    for (const int x : {std::min(a.x(), b.x()), std::max(a.x(), b.x())}) {
      // A hidden row still takes up two entries, so the targets stay at indexes 4 and 6.
      shape.derived.push_back(shown ? QPoint(x, y) : kAbsentPoint);
    }
  };
  add_row(std::min(a.y(), b.y()), true);
  add_row(std::max(a.y(), b.y()), true);
  for (int target = 1; target <= kMeasuredTargets; ++target) {
    // Rows 300 and 200 put the targets at 100 and 0, each one full move beyond the second anchor.
    const int y = b.y() + target * (b.y() - a.y());
    add_row(y, y >= shape.rect().top && y <= shape.rect().bottom);
  }
}

void DrawMeasureTarget(const LineShape& shape, LineFigure& figure) {
  if (!SpansPrices(shape)) return;
  const std::vector<QPoint>& at = shape.derived;
  for (const size_t row : {0, 1}) {
    figure.AddSegment(at[2 * row], at[2 * row + 1]);
    // The label takes its row from the anchor, because the derived rows are sorted from top to
    // bottom while the prices follow the anchors.
    figure.labels.push_back(
        {{at[0].x(), shape.anchors[row].y()}, shape.PriceLabel(shape.price(row))});
  }
  for (int target = 1; target <= kMeasuredTargets; ++target) {
    const QPoint* ends = &at[2 + 2 * target];
    if (ends[0] == kAbsentPoint) continue;
    const QString price = shape.PriceLabel(shape.price(1) + target * MoveOf(shape));
    figure.AddSegment(ends[0], ends[1], LineFigure::Dashes::kDotted);
    figure.labels.push_back({ends[0], Format("%d.00%%  %s", target * 100, price)});
  }
}

void ComputeDistanceMeasure(LineShape& shape) {
  const size_t left = LeftAnchorOf(shape);
  const QPoint from = shape.anchors[left], to = shape.anchors[1 - left];
  // Clipped, one that has scrolled away would leave its label at the edge.
  if (to.x() < shape.rect().left || from.x() > shape.rect().right) return;
  shape.derived = ClipToChart(from, to, shape.rect());
}

// Reads both ends from shape.derived, so it needs a segment that ComputeDistanceMeasure has kept.
void DrawDistanceMeasure(const LineShape& shape, LineFigure& figure) {
  const size_t left = LeftAnchorOf(shape);
  const double from = shape.price(left), to = shape.price(1 - left);
  QString text = Format("距离:%d  涨跌:%s", std::abs(shape.bars[1] - shape.bars[0]),
                        shape.PriceLabel(to - from));
  // The percentage divides by the left price, so it is left out when that is close to zero. From
  // 20 to 25 it reads 25.00%.
  if (std::abs(from) >= shape.context.PriceUnit() * kNearlyWhole) {
    text += Format("  幅度:%.2f%%", (to / from - 1) * 100);
  }
  const std::vector<QPoint>& ends = shape.derived;
  figure.AddSegment(ends[0], ends[1]);
  figure.labels.push_back({{ends[0].x(), std::max(ends[0].y(), ends[1].y())}, text});
}

}  // namespace vexa
