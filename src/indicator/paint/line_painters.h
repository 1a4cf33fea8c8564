// One painter for each kind of line that is scaled and drawn among the bars.
#pragma once

#include <optional>
#include <vector>

#include "indicator/indicator_line.h"
#include "indicator/indicator_plot.h"
#include "indicator/paint/figure_sink.h"

namespace vexa {

struct ShownPoint {
  int point;
  // The middle of its slot.
  int x;
};

// The points, below `point_count`, whose bars have a slot in the plot; from left to right.
std::vector<ShownPoint> ShownPointsOf(const IndicatorPlot& plot, int point_count);

// All that a painter goes by.
struct LineScene {
  // The line's colour if it has one, or else that of the direction.
  Color ColorOf(bool rising) const;
  // The rows between two values, both included, in the width of a bar or of one pixel.
  Rect Body(int x, double a, double b) const;
  Rect Stem(int x, double a, double b) const;

  const CVxIndexLine& line;
  const IndicatorPlot& plot;
  std::span<const ShownPoint> shown;
  bool hollow_rising = false;
  PlotScale scale = plot.Scale();
  std::optional<Color> color = line.GetColor();
  // A body has an odd width, so that its wick is in the middle.
  int half_width = std::max(0, static_cast<int>(plot.bar_width - 1) / 2);
};

struct LinePainter {
  DrawKind kind;
  // Nothing when no cell that is shown has a value. It does not read the scene's scale.
  std::optional<ScaleRange> (*range)(const LineScene& scene);
  void (*draw)(const LineScene& scene, FigureSink& sink);
};

// Null for a hidden line, a background and a text.
const LinePainter* PainterOf(const CVxIndexLine& line);

}  // namespace vexa
