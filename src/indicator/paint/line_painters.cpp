/*
 * Turns a line's values into a range and into figures, by a table with one painter for each kind
 * that is drawn. ShownPointsOf first matches the calculated bars to the slots of the time axis.
 * The painter's range then reads the values at those points, and once the scale is settled its
 * draw function sends rectangles and curves to a sink. Painters use the point numbers without
 * checking them, so the list has to be made for the same results that the line reads.
 */
#include "indicator/paint/line_painters.h"

#include <algorithm>

#include "core/settings/theme.h"
#include "formula/series.h"
#include "indicator/paint/point_and_figure.h"

namespace vexa {
namespace {

// Over the first so many series.
template <int kSeries>
std::optional<ScaleRange> RangeOfValues(const LineScene& scene) {
  // Starts the wrong way round, so that finding no value at all leaves min above max and gives no
  // range.
  double min = HUGE_VAL, max = -HUGE_VAL;
  for (int series = 0; series < kSeries; ++series) {
    const auto values = scene.line.Series(series);
    // An empty cell loses both comparisons.
    for (const ShownPoint& at : scene.shown) {
      // The order of the arguments matters: std::min and std::max return the first one when the
      // comparison fails, which keeps an empty cell out.
      min = std::min(min, values[at.point]);
      max = std::max(max, values[at.point]);
    }
  }
  return min <= max ? std::optional(ScaleRange{min, max}) : std::nullopt;
}

std::optional<ScaleRange> RangeFromZero(const LineScene& scene) {
  const auto range = RangeOfValues<1>(scene);
  // Sticks and volumes stand on 0, so it has to be in view: 300 to 500 becomes 0 to 500, and -3 to
  // -1 becomes -3 to 0. Without values there is still no range.
  return range ? range->United({0, 0}) : range;
}

// Of the points in one column of pixels, only the last and those where the curve turns are kept.
void ExtendCurve(std::vector<QPointF>& run, QPointF next) {
  if (run.size() > 1 && run.back().x() == next.x()) {
    const double last = run.back().y(), before = run[run.size() - 2].y();
    // Heights 10, 14, 20 give 4 * 6, the same direction, and 14 goes. Heights 10, 20, 14 give 10 *
    // -6, a turn, and 20 stays, so the column keeps its full extent.
    if ((last - before) * (next.y() - last) >= 0) run.pop_back();
  }
  run.push_back(next);
}

void DrawCurve(const LineScene& scene, FigureSink& sink) {
  const auto values = scene.line.Series(0);
  const Color color = scene.color.value_or(ThemeColors[ThemeColor::kLine1]);
  std::vector<QPointF> run;
  run.reserve(scene.shown.size());
  for (const auto [point, x] : scene.shown) {
    if (IsEmptyCell(values[point])) {
      // The curve breaks here and is not carried across the gap. Empty cells in a row send an
      // empty run, which a sink has to accept.
      sink.Curve(run, color);
      run.clear();
    } else {
      // The height keeps its fraction, which a smoothed curve can use.
      ExtendCurve(run, QPointF(x, scene.scale.ExactY(values[point])));
    }
  }
  sink.Curve(run, color);
}

void DrawSticks(const LineScene& scene, FigureSink& sink) {
  const auto values = scene.line.Series(0);
  for (const auto [point, x] : scene.shown) {
    const double value = values[point];
    if (!IsEmptyCell(value)) sink.Fill(scene.Stem(x, 0, value), scene.ColorOf(value >= 0));
  }
}

void DrawBody(const LineScene& scene, FigureSink& sink, const Rect& body, bool rising) {
  // A frame needs at least three columns to have an inside; narrower bodies are filled.
  if (rising && scene.hollow_rising && body.Width() > 2) {
    sink.Outline(body, scene.ColorOf(rising));
  } else {
    sink.Fill(body, scene.ColorOf(rising));
  }
}

// Calls `draw` with the x and the first series' values of each shown point that has them all.
template <size_t kSeries>
void ForEachFullPoint(const LineScene& scene, auto draw) {
  std::array<std::span<const double>, kSeries> series;
  // Values arrive in the order of the series, and the names that the callers unpack them into
  // depend on it.
  for (size_t i = 0; i < kSeries; ++i) series[i] = scene.line.Series(static_cast<int>(i));
  std::array<double, kSeries> values;
  for (const auto [point, x] : scene.shown) {
    for (size_t i = 0; i < kSeries; ++i) values[i] = series[i][point];
    // One empty cell drops the whole point, so no candle is drawn from half its prices.
    if (std::ranges::none_of(values, IsEmptyCell)) draw(x, values);
  }
}

// Bars that share a column of pixels only add what the column lacks.
void DrawVolumes(const LineScene& scene, FigureSink& sink) {
  std::optional<int> column;
  double reached = 0;
  ForEachFullPoint<VolumeSeries::kCount>(scene, [&](int x, const auto& values) {
    const auto [size, open, close] = values;
    // Stores the new column and compares the one before it in a single step.
    const bool shared = std::exchange(column, x) == x;
    // Sizes 5, 3 and 8 in one column draw 0 to 5, nothing, and 5 to 8, so the taller bar does not
    // paint over the shorter one's colour.
    if (shared && size <= reached) return;
    DrawBody(scene, sink, scene.Body(x, shared ? reached : 0, size), close >= open);
    reached = size;
  });
}

void DrawCandles(const LineScene& scene, FigureSink& sink) {
  ForEachFullPoint<CandleSeries::kCount>(scene, [&](int x, const auto& values) {
    const auto [high, open, low, close] = values;
    const Color color = scene.ColorOf(close >= open);
    const Rect wick = scene.Stem(x, high, low), body = scene.Body(x, open, close);
    // The wick is drawn in two parts that stop at the body, or it would run through a hollow one.
    // A part without length is an empty rectangle.
    sink.Fill({x, wick.top, x + 1, body.top}, color);
    sink.Fill({x, body.bottom, x + 1, wick.bottom}, color);
    DrawBody(scene, sink, body, close >= open);
  });
}

void DrawBars(const LineScene& scene, FigureSink& sink) {
  ForEachFullPoint<CandleSeries::kCount>(scene, [&](int x, const auto& values) {
    const auto [high, open, low, close] = values;
    const Color color = scene.ColorOf(close >= open);
    sink.Fill(scene.Stem(x, high, low), color);
    // The open is a tick to the left of the stem, the close one to the right.
    sink.Fill(scene.Stem(x, open, open).Adjusted(-scene.half_width, 0, 0, 0), color);
    sink.Fill(scene.Stem(x, close, close).Adjusted(0, 0, scene.half_width, 0), color);
  });
}

void DrawTower(const LineScene& scene, FigureSink& sink) {
  ForEachFullPoint<TowerSeries::kCount>(scene, [&](int x, const auto& values) {
    const auto [from, turn, to, inner_trend] = values;
    const bool starts_rising = inner_trend > 0;
    // When the second part has no length, the first decides the direction.
    const bool ends_rising = to == turn ? starts_rising : to > turn;
    // From 14 by 10 to 8 with a rising inner trend takes two bodies, 14 to 10 as rising and 10 to
    // 8 as falling. With a falling inner trend it is one body from 14 to 8.
    if (turn == from || starts_rising == ends_rising) {
      return DrawBody(scene, sink, scene.Body(x, from, to), ends_rising);
    }
    DrawBody(scene, sink, scene.Body(x, from, turn), starts_rising);
    // Both bodies include the pixel row of the turn; drawn second, this one has it.
    DrawBody(scene, sink, scene.Body(x, turn, to), ends_rising);
  });
}

// A kind without an entry gets no painter and is skipped. The tower's range stops after its third
// series, as the fourth is a direction and would distort the scale.
constexpr LinePainter kLinePainters[] = {
    {DrawKind::kCurve, RangeOfValues<1>, DrawCurve},
    {DrawKind::kSticks, RangeFromZero, DrawSticks},
    {DrawKind::kVolume, RangeFromZero, DrawVolumes},
    {DrawKind::kBars, RangeOfValues<CandleSeries::kCount>, DrawBars},
    {DrawKind::kCandles, RangeOfValues<CandleSeries::kCount>, DrawCandles},
    {DrawKind::kTower, RangeOfValues<TowerSeries::kTo + 1>, DrawTower},
    {DrawKind::kPointAndFigure, RangeOfPointAndFigure, DrawPointAndFigure},
};

}  // namespace

std::vector<ShownPoint> ShownPointsOf(const IndicatorPlot& plot, int point_count) {
  std::vector<ShownPoint> shown;
  // Tested before the subspan, which must not start past the end, and before times[0] is read.
  if (plot.first < 0 || plot.first >= std::ssize(plot.time_axis)) return shown;
  const auto times = plot.time_axis.subspan(plot.first);
  const int slots = std::clamp(plot.count, 0, static_cast<int>(times.size()));
  // A point needs both a result and a bar.
  const int points = std::min(point_count, static_cast<int>(plot.bars.size()));
  const auto time_of = [](const KLineBar& bar) { return bar.time; };
  // Both lists must be in ascending order of time, for this search and for the walk below.
  int point = static_cast<int>(std::ranges::lower_bound(plot.bars, times[0], {}, time_of) -
                               plot.bars.begin());
  shown.reserve(slots);
  for (int slot = 0; slot < slots; ++slot) {
    while (point < points && time_of(plot.bars[point]) < times[slot]) ++point;
    // Times 1, 2, 3, 4 with bars at 1, 3, 4 put points 0, 1, 2 into slots 0, 2, 3. A slot without
    // a bar stays empty, and a bar whose time is not on the axis is passed over.
    if (point < points && time_of(plot.bars[point]) == times[slot]) {
      shown.push_back({point++, plot.SlotCenter(slot)});
    }
  }
  return shown;
}

Color LineScene::ColorOf(bool rising) const {
  // A line with one colour gives up the difference between rising and falling.
  return color.value_or(ThemeColors[rising ? ThemeColor::kCandleUp : ThemeColor::kCandleDown]);
}

Rect LineScene::Stem(int x, double a, double b) const {
  const int y1 = scale.Y(a), y2 = scale.Y(b);
  // The ends are sorted, so falling values and reversed scales work too. Both end pixels belong to
  // the stem, and equal values still give one pixel.
  return {x, std::min(y1, y2), x + 1, std::max(y1, y2) + 1};
}

Rect LineScene::Body(int x, double a, double b) const {
  // Widened to both sides of the stem: a half width of 3 makes the body 7 pixels wide.
  return Stem(x, a, b).Inset(-half_width, 0);
}

const LinePainter* PainterOf(const CVxIndexLine& line) {
  const auto* painter = std::ranges::find(kLinePainters, line.GetDrawKind(), &LinePainter::kind);
  return line.IsHidden() || painter == std::end(kLinePainters) ? nullptr : painter;
}

}  // namespace vexa
