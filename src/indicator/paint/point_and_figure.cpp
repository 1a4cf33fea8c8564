/*
 * Groups neighbouring shown bars with the same column number and draws each group as one stack of
 * marks, crosses when it rises and rings otherwise. FigureColumnsOf makes the groups for both the
 * range and the drawing, and FigureColumn reads a group's levels at its newest point. Levels count
 * boxes, so a level times the box size is a value. The range is found without the scene's scale,
 * and drawing then relies on that scale.
 */
#include "indicator/paint/point_and_figure.h"

#include <cmath>
#include <numbers>

namespace vexa {
namespace {

constexpr double kSmallestMark = 3;
// Of its cell, so that neighbouring marks keep apart.
constexpr double kMarkShare = 0.8;
// A column of many bars would otherwise flatten the marks beyond recognition.
constexpr double kWidestMarkAspect = 1.5;
constexpr int kRingSides = 24;

struct FigureColumn {
  FigureColumn(const CVxIndexLine& line, const ColumnPoint& at)
      : top(line.GetValue(FigureSeries::kTop, at.point)),
        bottom(line.GetValue(FigureSeries::kBottom, at.point)),
        box(line.GetValue(FigureSeries::kBox, at.point)),
        rising(line.GetValue(FigureSeries::kTrend, at.point) > 0) {
    const auto number = line.Series(FigureSeries::kColumn);
    const int oldest = at.oldest_point;
    // The column is cut only if the bar before the oldest shown one belongs to it too. A rising
    // column from 10 to 18 that had reached 14 at its oldest shown bar is then drawn from 14 to
    // 18.
    if (oldest == 0 || number[oldest - 1] != number[oldest]) return;
    // It began out of sight, and what it passed there would stand at the wrong time.
    if (rising) {
      bottom = line.GetValue(FigureSeries::kTop, oldest);
    } else {
      top = line.GetValue(FigureSeries::kBottom, oldest);
    }
  }

  // A mark is centred on its level.
  ScaleRange Range() const { return {(bottom - 0.5) * box, (top + 0.5) * box}; }

  double top;
  double bottom;
  double box;
  bool rising;
};

void DrawCross(FigureSink& sink, QPointF center, QPointF radius, Color color) {
  for (const QPointF arm : {radius, QPointF(radius.x(), -radius.y())}) {
    sink.Curve(std::array{center - arm, center + arm}, color);
  }
}

void DrawRing(FigureSink& sink, QPointF center, QPointF radius, Color color) {
  std::array<QPointF, kRingSides + 1> corners;
  // The last corner repeats the first, which closes the ring.
  for (int i = 0; i <= kRingSides; ++i) {
    const double angle = 2 * std::numbers::pi * i / kRingSides;
    corners[i] = center + QPointF(radius.x() * std::cos(angle), radius.y() * std::sin(angle));
  }
  sink.Curve(corners, color);
}

void DrawFigureColumn(const LineScene& scene, FigureSink& sink, const ColumnPoint& at) {
  const FigureColumn column(scene.line, at);
  const Color color = scene.ColorOf(column.rising);
  const double height = scene.scale.HeightOf(column.box);
  // A box 10 pixels high in a column 40 wide gives a mark of 12 by 8.
  const QPointF mark = QPointF(std::min(at.width, height * kWidestMarkAspect), height) * kMarkShare;
  // Marks too small to read, or taller than the whole area, give way to a plain stem. A box of
  // zero also leaves here, before the divisions by it below.
  if (std::min(mark.x(), mark.y()) < kSmallestMark || mark.y() > scene.scale.area().Height()) {
    return sink.Fill(scene.Stem(at.x, column.Range().min, column.Range().max), color);
  }
  // An overlay on another's scale may reach far beyond it.
  const double lowest = std::max(column.bottom, std::floor(scene.scale.range().min / column.box));
  const double highest = std::min(column.top, std::ceil(scene.scale.range().max / column.box));
  // Counting whole steps from the lowest level adds up no rounding errors. A column wholly outside
  // the scale's range makes the difference negative and draws nothing.
  for (int i = 0; i <= highest - lowest; ++i) {
    const QPointF center(at.x, scene.scale.ExactY((lowest + i) * column.box));
    (column.rising ? DrawCross : DrawRing)(sink, center, mark / 2, color);
  }
}

}  // namespace

std::vector<ColumnPoint> FigureColumnsOf(const LineScene& scene) {
  const auto number = scene.line.Series(FigureSeries::kColumn);
  std::vector<ColumnPoint> columns;
  for (auto from = scene.shown.begin(); from != scene.shown.end();) {
    const auto end = std::find_if(from, scene.shown.end(), [&](ShownPoint at) {
      return number[at.point] != number[from->point];
    });
    const ShownPoint newest = *std::prev(end);
    // Half a pitch is added on either side: bars at 100, 108 and 116 with a pitch of 8 give a
    // middle of 108 and a width of 24.
    columns.push_back({{newest.point, (from->x + newest.x) / 2},
                       from->point,
                       newest.x - from->x + scene.plot.Pitch()});
    from = end;
  }
  return columns;
}

std::optional<ScaleRange> RangeOfPointAndFigure(const LineScene& scene) {
  std::optional<ScaleRange> range;
  for (const ColumnPoint& at : FigureColumnsOf(scene)) {
    const ScaleRange own = FigureColumn(scene.line, at).Range();
    // The first column is united with itself, so the default range of 0 to 1 does not slip in.
    range = own.United(range.value_or(own));
  }
  return range;
}

void DrawPointAndFigure(const LineScene& scene, FigureSink& sink) {
  for (const ColumnPoint& at : FigureColumnsOf(scene)) DrawFigureColumn(scene, sink, at);
}

}  // namespace vexa
