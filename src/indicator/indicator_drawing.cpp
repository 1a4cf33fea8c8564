// The range, the picture and the hit test of an indicator's lines.
#include "indicator/chart_math.h"
#include "indicator/indicator.h"
#include "indicator/paint/line_marks.h"
#include "indicator/paint/plot_raster.h"
#include "views/view_settings.h"

namespace vexa {
namespace {

// Takes the figures in place of the image and paints nothing. It remembers whether one of them
// came close enough to the point.
class HitFinder final : public FigureSink {
 public:
  explicit HitFinder(QPoint point) : point_(point) {}

  bool hit() const { return hit_; }

  void Fill(const Rect& rect, Color) override {
    // Emptiness is tested before the slack is added. A candle without an upper wick sends a
    // rectangle of no height, which the slack would turn into one 4 pixels high that can be hit.
    hit_ = hit_ || (!rect.IsEmpty() && rect.Inset(-kSlack).Contains(point_));
  }
  // The inside of a frame counts as well, so a hollow candle is hit like a filled one.
  void Outline(const Rect& rect, Color color) override { Fill(rect, color); }
  void Curve(std::span<const QPointF> points, Color) override {
    for (size_t i = 0; i < points.size() && !hit_; ++i) {
      // The first point is paired with itself, which makes the dot of a single point hittable.
      hit_ = PointNearSegment(point_, points[i == 0 ? 0 : i - 1], points[i]);
    }
  }

 private:
  static constexpr int kSlack = 2;

  QPoint point_;
  bool hit_ = false;
};

// Calls `visit` with the painter and the scene of each line that is drawn.
void ForEachScene(const CVxIndex2& index, const IndicatorPlot& plot, auto visit) {
  // Worked out once for the indicator, as its lines all have the same points.
  const std::vector<ShownPoint> shown = ShownPointsOf(plot, index.PointCount());
  // Curves come last, so that sticks and bars do not cut them.
  for (const bool curves : {false, true}) {
    for (const CVxIndexLine& line : index.lines()) {
      const LinePainter* painter = PainterOf(line);
      // Hidden lines have no painter, so they drop out of the range, the hit test and the picture
      // alike.
      if (!painter || (painter->kind == DrawKind::kCurve) != curves) continue;
      visit(*painter, LineScene{line, plot, shown});
    }
  }
}

bool ShowsExtremes(const LineScene& scene) {
  const DrawKind kind = scene.line.GetDrawKind();
  // A line in one colour throughout, such as an overlay's, gets no marks.
  return !scene.color && (kind == DrawKind::kCandles || kind == DrawKind::kBars);
}

}  // namespace

ScaleRange CVxIndex2::GetValueRange(const IndicatorPlot& plot, ChainReach reach) const {
  std::optional<ScaleRange> range;
  for (const CVxIndex2* index = this; index; index = index->Following(reach)) {
    ForEachScene(*index, plot, [&](const LinePainter& painter, const LineScene& scene) {
      // The first range found is united with itself. A line that shows no value leaves the range
      // as it was.
      if (const auto own = painter.range(scene)) range = own->United(range.value_or(*own));
    });
  }
  // Volumes that are all 0 have nothing to scale either, and belong at the bottom.
  return !range || *range == ScaleRange{0, 0} ? ScaleRange() : range->Widened();
}

bool CVxIndex2::HitTest(QPoint point, const IndicatorPlot& plot) const {
  // Figures may reach past the plot, where they are not seen and must not be hit.
  if (!plot.Scale().area().Contains(point)) return false;
  HitFinder finder(point);
  ForEachScene(*this, plot, [&](const LinePainter& painter, const LineScene& scene) {
    // Whether rising bodies are hollow is not set here, since the finder treats frames and filled
    // bodies alike.
    painter.draw(scene, finder);
  });
  return finder.hit();
}

void CVxIndex2::DrawOutputs(PlotCanvas& canvas, const IndicatorPlot& plot, ChainReach reach) const {
  const Rect area = plot.Scale().area();
  if (area.IsEmpty()) return;
  const bool hollow = view_setting::kHollowCandles.IsOn();
  PlotRaster raster(canvas.image(), area,
                    plot.smoothing_allowed && view_setting::kSmoothLines.IsOn());
  for (const CVxIndex2* index = this; index; index = index->Following(reach)) {
    // Before this indicator's own figures, which then lie on top of its reference lines.
    for (const IndexRefLine& line : index->ref_lines_) DrawReferenceLine(canvas, plot, line);
    // The scene is taken by value, because the setting is written into it.
    ForEachScene(*index, plot, [&](const LinePainter& painter, LineScene scene) {
      scene.hollow_rising = hollow;
      painter.draw(scene, raster);
      // Marks follow the line's own figures, or these would cover them.
      if (ShowsExtremes(scene)) MarkExtremes(canvas, scene);
      if (index->selected) MarkSelection(raster, scene);
    });
  }
}

}  // namespace vexa
