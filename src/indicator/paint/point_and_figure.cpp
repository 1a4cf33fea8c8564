#include "indicator/paint/point_and_figure.h"

#include <cmath>
#include <numbers>

namespace vexa {
namespace {

constexpr double kSmallestMark = 3;
// Of its cell, so that neighbouring marks keep apart.
constexpr double kMarkShare = 0.8;
// A few columns in a wide plot would otherwise flatten the marks beyond recognition.
constexpr double kWidestMarkAspect = 1.5;
constexpr int kRingSides = 24;

struct FigureColumn {
  FigureColumn(const CVxIndexLine& line, int point)
      : top(line.GetValue(FigureSeries::kTop, point)),
        bottom(line.GetValue(FigureSeries::kBottom, point)),
        box(line.GetValue(FigureSeries::kBox, point)),
        rising(line.GetValue(FigureSeries::kTrend, point) > 0) {}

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
  for (int i = 0; i <= kRingSides; ++i) {
    const double angle = 2 * std::numbers::pi * i / kRingSides;
    corners[i] = center + QPointF(radius.x() * std::cos(angle), radius.y() * std::sin(angle));
  }
  sink.Curve(corners, color);
}

void DrawFigureColumn(const LineScene& scene, FigureSink& sink, ShownPoint at, double width) {
  const FigureColumn column(scene.line, at.point);
  const Color color = scene.ColorOf(column.rising);
  const double height = scene.scale.HeightOf(column.box);
  const QPointF mark = QPointF(std::min(width, height * kWidestMarkAspect), height) * kMarkShare;
  if (std::min(mark.x(), mark.y()) < kSmallestMark || mark.y() > scene.scale.area().Height()) {
    return sink.Fill(scene.Stem(at.x, column.Range().min, column.Range().max), color);
  }
  // An overlay on another's scale may reach far beyond it.
  const double lowest = std::max(column.bottom, std::floor(scene.scale.range().min / column.box));
  const double highest = std::min(column.top, std::ceil(scene.scale.range().max / column.box));
  for (int i = 0; i <= highest - lowest; ++i) {
    const QPointF center(at.x, scene.scale.ExactY((lowest + i) * column.box));
    (column.rising ? DrawCross : DrawRing)(sink, center, mark / 2, color);
  }
}

}  // namespace

std::vector<ShownPoint> FigureColumnsOf(const LineScene& scene) {
  const auto number = scene.line.Series(FigureSeries::kColumn);
  std::vector<ShownPoint> columns;
  for (const ShownPoint& at : scene.shown) {
    if (!columns.empty() && number[columns.back().point] == number[at.point]) columns.pop_back();
    columns.push_back(at);
  }
  const Rect& rect = scene.plot.rect;
  const int count = static_cast<int>(columns.size());
  for (int i = 0; i < count; ++i) {
    columns[i].x = rect.left + static_cast<int>((i + 0.5) * rect.Width() / count);
  }
  return columns;
}

std::optional<ScaleRange> RangeOfPointAndFigure(const LineScene& scene) {
  std::optional<ScaleRange> range;
  for (const ShownPoint& at : FigureColumnsOf(scene)) {
    const ScaleRange own = FigureColumn(scene.line, at.point).Range();
    range = own.United(range.value_or(own));
  }
  return range;
}

void DrawPointAndFigure(const LineScene& scene, FigureSink& sink) {
  const std::vector<ShownPoint> columns = FigureColumnsOf(scene);
  const double plot_width = scene.plot.rect.Width();
  for (const ShownPoint& at : columns) {
    DrawFigureColumn(scene, sink, at, plot_width / static_cast<double>(columns.size()));
  }
}

}  // namespace vexa
