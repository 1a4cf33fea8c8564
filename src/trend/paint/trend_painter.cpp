/*
 * Paints the title, the price window and the volume window from a scene that already holds the
 * layout and the scales. PaintTrend fixes the order, in which later parts cover earlier ones: the
 * fill lies under the grid, and the grid under the lines. LineThrough makes a polygon of a run,
 * asking a given function for the row of a point, and StrokeSmoothly or FillBelowLine draws it.
 * Runs are taken one at a time, so no line crosses the gap between two of them.
 */
#include "trend/paint/trend_painter.h"

#include <algorithm>

#include <QPainter>

#include "core/settings/theme.h"
#include "marketdata/market/shown_facts.h"
#include "trend/paint/trend_grid.h"
#include "views/view_paint.h"
#include "views/view_settings.h"

namespace vexa {
namespace {

constexpr int kTitleIndent = 6;
constexpr int kTitleGap = 10;
// For the buttons in the corner.
constexpr int kTitleEndMargin = 70;
// A stick is wider than a pixel where its slot has this many for each.
constexpr double kPitchPerStickPixel = 2.5;
// Where a point is alone, it gets a dash of this length.
constexpr double kLonePointLength = 2;
constexpr double kHalfPixel = 0.5;

// Through the middle of the pixels. Points whose `row_of` is nothing are left out.
template <typename RowOf>
QPolygonF LineThrough(const TrendScene& scene, const TrendRun& run, RowOf row_of) {
  QPolygonF line;
  line.reserve(std::ssize(run.points) + 2);
  for (int slot = run.first; slot < run.end(); ++slot) {
    const std::optional<double> row = row_of(run.points[slot - run.first]);
    // A point that is left out does not break the line: its neighbours are joined directly.
    if (row) line.append({scene.ExactX(slot) + kHalfPixel, *row + kHalfPixel});
  }
  // A polyline needs two points to show, so a single one is extended to the right.
  if (line.size() == 1) line.append(line.first() + QPointF(kLonePointLength, 0));
  return line;
}

void StrokeSmoothly(Canvas& canvas, const QPolygonF& line, Color color) {
  QPainter& painter = canvas.painter();
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(QPen(ToQColor(color), 1, Qt::SolidLine, Qt::FlatCap, Qt::BevelJoin));
  painter.drawPolyline(line);
  // Switched off again, so that grid lines and volume sticks painted afterwards keep sharp edges.
  painter.setRenderHint(QPainter::Antialiasing, false);
}

// Takes the line by value, because the two corners added here must not show when the same line is
// stroked later. The line must have a point: that holds for prices, since no run is empty and
// their row function leaves nothing out.
void FillBelowLine(Canvas& canvas, QPolygonF line, int bottom) {
  const double right = line.last().x();
  const double left = line.first().x();
  line << QPointF(right, bottom) << QPointF(left, bottom);
  QPainter& painter = canvas.painter();
  painter.setPen(Qt::NoPen);
  painter.setBrush(ToQColor(ThemeColors[ThemeColor::kTrendFill]));
  painter.drawPolygon(line);
  // The painter is shared, and a brush left set would fill shapes drawn after this one.
  painter.setBrush(Qt::NoBrush);
}

void PaintTrendTitle(Canvas& canvas, const TrendScene& scene) {
  const std::pair<QString, ThemeColor> words[] = {
      {scene.name().name.ToQString(), ThemeColor::kInstrumentTitle},
      {DisplayCode(scene.plot().stock).ToQString(), ThemeColor::kChartText},
      {scene.plot().caption, ThemeColor::kChartText}};
  canvas.SetFont(FontOf(ThemeFont::kChartTitle));
  Rect rest = scene.layout().title.Adjusted(kTitleIndent, 0, -kTitleEndMargin, 0);
  for (const auto& [text, color] : words) {
    if (text.isEmpty() || rest.IsEmpty()) continue;
    canvas.Text(rest, text, ThemeColors[color], kTextVCenter);
    // What remains of the title shrinks with each text drawn, so a long name can push out the code
    // and the caption. An empty text takes up no gap.
    rest.left += canvas.TextWidth(text) + kTitleGap;
  }
}

void PaintPriceLines(Canvas& canvas, const TrendScene& scene, std::span<const QPolygonF> prices) {
  const TrendPlot& plot = scene.plot();
  // When the scale is fitted to the trades alone, averages and overlays can run far beyond the
  // window.
  const Canvas::Clip clip(canvas, scene.layout().price.Adjusted(0, 0, 0, 1));
  const auto row_of = [&](double price) {
    return price != 0 ? std::optional(scene.ExactY(price)) : std::nullopt;
  };
  for (size_t i = 0; i < plot.overlays.size(); ++i) {
    const OverlayRun& overlay = plot.overlays[i];
    const auto row = [&](const auto& point) { return row_of(OverlayPrice(plot, overlay, point)); };
    StrokeSmoothly(canvas, LineThrough(scene, overlay.run, row), TrendOverlayColor(i));
  }
  for (const TrendRun& run : plot.runs) {
    const auto row = [&](const TrendPoint& point) { return row_of(point.average); };
    StrokeSmoothly(canvas, LineThrough(scene, run, row),
                   ThemeColors[ThemeColor::kTrendAverageLine]);
  }
  // Stroked last, so that the instrument's own price lies over the averages and overlays.
  for (const QPolygonF& line : prices) {
    StrokeSmoothly(canvas, line, ThemeColors[ThemeColor::kTrendPriceLine]);
  }
}

void PaintVolumeSticks(Canvas& canvas, const TrendScene& scene) {
  const TrendPlot& plot = scene.plot();
  const bool tinted = scene.look().Has(kTintedVolumeProperty);
  // Whole pixels to either side of the middle one: a pitch of 1 gives 0 and a stick 1 pixel wide,
  // a pitch of 10 gives 4 / 2 = 2 and a stick of 5.
  const int half_width = static_cast<int>(plot.pitch / kPitchPerStickPixel) / 2;
  const int floor = scene.layout().volume.bottom + 1;
  int32_t price_before = plot.reference;
  // Where several share a column, only what is higher shows.
  QPoint column(-1, floor);
  for (const TrendRun& run : plot.runs) {
    for (int slot = run.first; slot < run.end(); ++slot) {
      const TrendPoint& point = run.points[slot - run.first];
      // Taken before the skip below, so that a point without a stick still counts as the price
      // before the next one. It also carries over from one run to the next.
      const int32_t before = std::exchange(price_before, point.price);
      const QPoint top(scene.XOf(slot), scene.YOfVolume(point.volume));
      if (point.volume == 0 || (top.x() == column.x() && top.y() >= column.y())) continue;
      // A higher stick in the same column fills only the part above the earlier one, which keeps
      // its colour. With the floor at 100, tops at 80, 70 and 75 fill 80 to 100, then 70 to 80,
      // then nothing.
      const int bottom = top.x() == column.x() ? column.y() : floor;
      canvas.Fill(
          {top.x() - half_width, top.y(), top.x() + half_width + 1, bottom},
          tinted ? UpDownColor(point.price, before) : ThemeColors[ThemeColor::kTrendVolume]);
      column = top;
    }
  }
}

void PaintVolumeWindow(Canvas& canvas, const TrendScene& scene) {
  const Canvas::Clip clip(canvas, scene.layout().volume.Adjusted(0, -1, 0, 1));
  PaintVolumeSticks(canvas, scene);
  if (!scene.volume_scale().HasInterest()) return;
  const auto row = [&](const TrendPoint& point) {
    const double interest = point.open_interest;
    // Points without interest are left out, or the line would plunge towards zero.
    return interest != 0 ? std::optional(scene.YOfInterest(interest)) : std::nullopt;
  };
  for (const TrendRun& run : scene.plot().runs) {
    StrokeSmoothly(canvas, LineThrough(scene, run, row),
                   ThemeColors[ThemeColor::kTrendOpenInterest]);
  }
}

}  // namespace

void PaintTrend(Canvas& canvas, const TrendScene& scene) {
  const TrendLayout& layout = scene.layout();
  PaintTrendTitle(canvas, scene);
  if (layout.price.IsEmpty()) return;

  // On whole rows, level with those of the price profile.
  const auto row = [&](const TrendPoint& point) { return 1.0 * scene.YOf(point.price); };
  std::vector<QPolygonF> prices;
  // Built once and used for both the fill and the stroke, so the two share their edge exactly.
  for (const TrendRun& run : scene.plot().runs) prices.push_back(LineThrough(scene, run, row));
  // Paper would turn it black.
  if (!scene.look().printing) {
    for (const QPolygonF& line : prices) FillBelowLine(canvas, line, layout.price.bottom + 1);
  }
  PaintTrendGrid(canvas, scene);
  PaintPriceLines(canvas, scene, prices);
  if (!layout.volume.IsEmpty()) PaintVolumeWindow(canvas, scene);
}

}  // namespace vexa
