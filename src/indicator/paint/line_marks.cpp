/*
 * Adds handles, price marks and reference lines to a plot whose scale is already settled. Values
 * become pixels through that scale, and a price or a reference value that lies off it is left out.
 * Handles go to a sink as figures, while texts and arrows go to the canvas. Dotted lines are
 * written into the image by a raster with bounds of its own, so the canvas is clipped separately
 * for the texts.
 */
#include "indicator/paint/line_marks.h"

#include "indicator/paint/plot_raster.h"
#include "indicator/paint/point_and_figure.h"
#include "indicator/paint/value_labels.h"
#include "views/view_paint.h"

namespace vexa {
namespace {

constexpr int kArrowLength = 12;
constexpr int kArrowHead = 3;
constexpr int kMarkGap = 2;
constexpr int kHandleRadius = 2;
constexpr int kHandleSpacing = 60;
constexpr int kMostReferenceDecimals = 8;

Color MarkColor() { return ThemeColors[ThemeColor::kAxisText]; }

// The arrow comes from the side that has more room, and the text keeps clear of the other bars.
void MarkValue(Canvas& canvas, const LineScene& scene, int x, double value, bool is_highest) {
  const std::optional<int> y = scene.scale.YWithin(value);
  if (!y) return;
  const Rect& area = scene.scale.area();
  // 1 sends the arrow and the text to the right of the bar, -1 to the left. Left of the middle
  // there is more room on the right.
  const int side = x < area.Center().x() ? 1 : -1;
  // For a bar at 100 in the left half the tip is at 102, the shaft runs to 114 and the text starts
  // at 116.
  const int tip = x + side * kMarkGap;
  canvas.Line(tip, *y, tip + side * kArrowLength, *y, MarkColor());
  for (int i = 1; i < kArrowHead; ++i) {
    // The head grows by one pixel up and down with each step away from the tip.
    canvas.Line(tip + side * i, *y - i, tip + side * i, *y + i + 1, MarkColor());
  }
  const QString text = QString::number(value, 'f', scene.plot.decimals);
  const int beside = tip + side * (kArrowLength + kMarkGap);
  const int height = canvas.TextHeight();
  // On a reversed scale the highest price is the lowest on the screen, so its text goes below.
  const bool above = is_highest != scene.scale.reversed();
  // With y at 50 and text 12 high, a text above starts at 41 and one below at 47. Either is then
  // moved into the plot, and the top edge wins when the plot is too low for both.
  const int top =
      std::min(above ? *y + kArrowHead - height : *y - kArrowHead, area.bottom - height);
  canvas.Text(side > 0 ? beside : beside - canvas.TextWidth(text), std::max(top, area.top), text,
              MarkColor());
}

// Where a point's handle sits; the series is the one that the eye follows.
std::optional<double> HandleValue(const CVxIndexLine& line, int point) {
  if (!line.HasValue(0, point)) return {};
  switch (line.GetDrawKind()) {
    case DrawKind::kBars:
    case DrawKind::kCandles:
      return line.GetValue(CandleSeries::kClose, point);
    case DrawKind::kTower:
      return line.GetValue(TowerSeries::kTo, point);
    case DrawKind::kPointAndFigure: {
      const bool rising = line.GetValue(FigureSeries::kTrend, point) > 0;
      // Top and bottom are counted in boxes: 25 boxes of 0.5 put the handle at 12.5.
      return line.GetValue(rising ? FigureSeries::kTop : FigureSeries::kBottom, point) *
             line.GetValue(FigureSeries::kBox, point);
    }
    default:
      return line.GetValue(0, point);
  }
}

}  // namespace

void MarkExtremes(Canvas& canvas, const LineScene& scene) {
  // The searches below need at least one element.
  if (scene.shown.empty()) return;
  const auto highs = scene.line.Series(CandleSeries::kHigh);
  const auto lows = scene.line.Series(CandleSeries::kLow);
  // Of equal highs the leftmost is taken, and likewise of equal lows.
  const ShownPoint highest =
      std::ranges::max(scene.shown, {}, [&](ShownPoint at) { return highs[at.point]; });
  const ShownPoint lowest =
      std::ranges::min(scene.shown, {}, [&](ShownPoint at) { return lows[at.point]; });
  const Canvas::Clip clip(canvas, scene.scale.area());
  canvas.SetFont(FontOf(ThemeFont::kAxis));
  MarkValue(canvas, scene, highest.x, highs[highest.point], true);
  // When one price is both extremes it is written once.
  if (lows[lowest.point] != highs[highest.point]) {
    MarkValue(canvas, scene, lowest.x, lows[lowest.point], false);
  }
}

void MarkSelection(FigureSink& sink, const LineScene& scene) {
  int free_from = scene.plot.rect.left;
  const auto mark = [&](const ShownPoint& at) {
    // Handles keep 60 pixels apart: points at 5, 15, 25 and so on get them at 5, 65 and 125. A
    // point without a value does not move the limit, so the next one that has a value gets the
    // handle.
    const std::optional<double> value =
        at.x < free_from ? std::nullopt : HandleValue(scene.line, at.point);
    if (!value) return;
    // The stem of a single value is one pixel, which becomes a square of 5 by 5.
    sink.Fill(scene.Stem(at.x, *value, *value).Inset(-kHandleRadius),
              scene.color.value_or(MarkColor()));
    free_from = at.x + kHandleSpacing;
  };
  if (scene.line.GetDrawKind() == DrawKind::kPointAndFigure) {
    std::ranges::for_each(FigureColumnsOf(scene), mark);
  } else {
    std::ranges::for_each(scene.shown, mark);
  }
}

void DrawReferenceLine(PlotCanvas& canvas, const IndicatorPlot& plot, const IndexRefLine& line) {
  const PlotScale scale = plot.Scale();
  const std::optional<int> y = scale.YWithin(line.value);
  if (!y) return;
  PlotRaster(canvas.image(), scale.area()).DottedRow(*y, MarkColor());
  const Canvas::Clip clip(canvas, scale.area());
  canvas.SetFont(FontOf(ThemeFont::kAxis));
  const int above = *y - canvas.TextHeight();
  const int decimals = std::clamp(line.decimals, 0, kMostReferenceDecimals);
  // The text stands on the line, or just under it when it would stick out at the top.
  canvas.Text(plot.rect.left + kMarkGap, above < scale.area().top ? *y + 1 : above,
              QString::number(line.value, 'f', decimals), MarkColor());
}

}  // namespace vexa
