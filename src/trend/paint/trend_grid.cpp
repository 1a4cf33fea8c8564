/*
 * Draws the grid of the intraday chart and the labels around it. PaintTrendGrid is the entry:
 * upright time lines first, then the rows of the price and volume windows with their values at the
 * sides, then the frames, and the time labels last. Rows divide a window evenly by height and
 * their values are worked out from the scale, so a label shows what falls on its row and not a
 * chosen round number. PlaceTimeLabels decides which marks keep their text, while the lines are
 * drawn without regard to that.
 */
#include "trend/paint/trend_grid.h"

#include <algorithm>

#include "core/settings/theme.h"
#include "views/view_paint.h"

namespace vexa {
namespace {

constexpr int kLeastRowHeight = 36;
constexpr int kMostPriceRowsToEdge = 7;
constexpr int kMostVolumeRowsToEdge = 2;
constexpr int kValueLabelMargin = 4;
constexpr int kTimeLabelGap = 10;
constexpr int kDayLabelIndent = 3;
// Closer than this, the joins of sessions would hatch the chart.
constexpr double kLeastPitchForSolidJoins = 0.6;

enum class AxisSide { kLeft, kRight };

Pen DottedGridPen() { return {ThemeColors[ThemeColor::kChartGrid], 1, LineStyle::kDot}; }

// An even number, so that one line runs through the middle.
int RowsOfWindow(const Rect& window, int most_to_edge) {
  // A window 300 pixels high has room for 300 / 72 = 4 rows on either side of the middle, 8 in
  // all, unless most_to_edge is lower. One on either side is the least, however low the window.
  return 2 * std::clamp(window.Height() / (2 * kLeastRowHeight), 1, std::max(most_to_edge, 1));
}

// Level with its row, but inside its window.
void PaintValueLabel(Canvas& canvas, const Rect& window, int y, AxisSide side, const QString& text,
                     Color color) {
  const int height = canvas.TextHeight();
  // The upper bound is applied last, so in a window lower than its text the label keeps to the top
  // edge and runs over at the bottom.
  const int top = std::max(std::min(y - height / 2, window.bottom + 1 - height), window.top - 2);
  const int x = side == AxisSide::kLeft ? window.left - kValueLabelMargin - canvas.TextWidth(text)
                                        : window.right + kValueLabelMargin;
  canvas.Text(x, top, text, color);
}

// Whether there is room for the label of that row between those of the window's edges.
bool HasRoomForLabel(const Canvas& canvas, const Rect& window, int row, int rows) {
  // The label at the top edge has the first claim, the one at the bottom edge the second, and a
  // row between them must leave room for both.
  const int labels = row == 0 ? 1 : row == rows ? 2 : 3;
  return window.Height() >= labels * canvas.TextHeight();
}

void PaintPriceRows(Canvas& canvas, const TrendScene& scene) {
  const Rect& window = scene.layout().price;
  const TrendPriceScale& scale = scene.scale();
  // No two labels read the same.
  const double steps = scale.Span() / 2 / ShownPriceStep(scene.name());
  // On a scale that reaches 40 to either side with a shown step of 10, steps is 4, so there are at
  // most 4 rows to an edge. The comparison comes before the cast, so a large number of steps is
  // never converted to int.
  const int rows =
      RowsOfWindow(window, scale.empty() || steps > kMostPriceRowsToEdge ? kMostPriceRowsToEdge
                                                                         : static_cast<int>(steps));
  for (int row = 0; row <= rows; ++row) {
    const int y = window.top + window.Height() * row / rows;
    if (row > 0 && row < rows) canvas.Line(window.left, y, window.right, y, DottedGridPen());
    if (scale.empty() || !HasRoomForLabel(canvas, window, row, rows)) continue;
    const double price = scale.top - scale.Span() * row / rows;
    const Color color = scene.Tint(price);
    PaintValueLabel(canvas, window, y, AxisSide::kLeft, scene.PriceText(price), color);
    PaintValueLabel(canvas, window, y, AxisSide::kRight, scene.PercentText(price), color);
  }
  const int32_t reference = scene.plot().reference;
  // A scale fitted to the lines or the trades need not contain the reference.
  if (reference == 0 || reference < scale.bottom || reference > scale.top) return;
  const int y = scene.YOf(reference);
  canvas.Line(window.left, y, window.right, y, ThemeColors[ThemeColor::kSeparator]);
}

void PaintVolumeRows(Canvas& canvas, const TrendScene& scene) {
  const Rect& window = scene.layout().volume;
  const TrendVolumeScale& scale = scene.volume_scale();
  const int rows = RowsOfWindow(window, kMostVolumeRowsToEdge);
  QString lots_above;
  for (int row = 0; row <= rows; ++row) {
    const int y = window.top + window.Height() * row / rows;
    if (row > 0 && row < rows) canvas.Line(window.left, y, window.right, y, DottedGridPen());
    if (!HasRoomForLabel(canvas, window, row, rows)) continue;
    const QString lots = LotsText(scale.most_volume * (rows - row) / rows);
    // Small volumes can round to the same text on neighbouring rows, so a label is left out when
    // it equals the last one above it. The row is remembered only if it had room and was not zero.
    if (lots != u"0" && lots != std::exchange(lots_above, lots)) {
      PaintValueLabel(canvas, window, y, AxisSide::kLeft, lots,
                      ThemeColors[ThemeColor::kTrendVolume]);
    }
    // The window of the interest can end above that of the volume, and rows below it have no value
    // of interest to show.
    if (scale.HasInterest() && y <= scene.layout().interest.bottom) {
      PaintValueLabel(canvas, window, y, AxisSide::kRight, LotsText(scene.InterestAt(y)),
                      ThemeColors[ThemeColor::kTrendOpenInterest]);
    }
  }
}

void PaintTimeLines(Canvas& canvas, const TrendScene& scene) {
  const Rect plot = scene.layout().Plot();
  const ThemeColor join =
      scene.plot().pitch >= kLeastPitchForSolidJoins ? ThemeColor::kFrame : ThemeColor::kChartGrid;
  for (const TimeMark& mark : scene.plot().marks) {
    // An edge mark gets no line here, but it still competes for a label in PlaceTimeLabels.
    if (mark.slot == 0 || mark.kind == TimeMark::Kind::kEdge) continue;
    const Pen pen = mark.kind == TimeMark::Kind::kGrid  ? DottedGridPen()
                    : mark.kind == TimeMark::Kind::kDay ? ThemeColors[ThemeColor::kSeparator]
                                                        : ThemeColors[join];
    canvas.Line(scene.XOf(mark.slot), plot.top, scene.XOf(mark.slot), plot.bottom, pen);
  }
}

void PaintWindowFrames(Canvas& canvas, const TrendLayout& layout) {
  const Color color = ThemeColors[ThemeColor::kFrame];
  const int right = layout.title.right;
  canvas.Line(0, layout.title.bottom, right, layout.title.bottom, color);
  canvas.Line(0, layout.price.bottom + 1, right, layout.price.bottom + 1, color);
  canvas.Line(0, layout.times.top, right, layout.times.top, color);
  // A negative inset enlarges the rectangle, so the frame runs just outside the plot.
  canvas.Frame(layout.Plot().Inset(-1), color);
}

}  // namespace

std::vector<TimeLabel> PlaceTimeLabels(const TrendScene& scene) {
  std::vector<const TimeMark*> marks;
  for (const TimeMark& mark : scene.plot().marks) marks.push_back(&mark);
  // The order of the enumerators in TimeMark::Kind is the order of precedence, and changing it
  // changes which labels survive. The sort is stable, so marks of one kind keep the order they
  // have in the plot.
  std::ranges::stable_sort(marks, {}, &TimeMark::kind);

  const Font font = FontOf(ThemeFont::kDateAxis);
  const Rect& strip = scene.layout().times;
  std::vector<TimeLabel> labels;
  for (const TimeMark* mark : marks) {
    const int width = font.Width(mark->label);
    // A day's label starts 3 pixels to the right of its line; others are centred on theirs.
    const int offset = mark->kind == TimeMark::Kind::kDay ? kDayLabelIndent : -width / 2;
    const int left = scene.XOf(mark->slot) + offset;
    const Rect rect(left, strip.top + 1, left + width, strip.bottom);
    const auto is_near = [&](const TimeLabel& other) {
      return other.rect.Inset(-kTimeLabelGap, 0).Intersects(rect);
    };
    if (rect.left < strip.left || rect.right > strip.right) continue;
    // A label is tested against those already placed, which are of the same or a weightier kind,
    // and is dropped rather than moved. The results point at the plot's own marks and must not
    // outlive them.
    if (std::ranges::none_of(labels, is_near)) labels.push_back({rect, mark});
  }
  return labels;
}

void PaintTrendGrid(Canvas& canvas, const TrendScene& scene) {
  PaintTimeLines(canvas, scene);
  // Set before the rows are painted, because they take the height and width of their labels from
  // the canvas's current font.
  canvas.SetFont(FontOf(ThemeFont::kAxis));
  PaintPriceRows(canvas, scene);
  if (!scene.layout().volume.IsEmpty()) PaintVolumeRows(canvas, scene);
  PaintWindowFrames(canvas, scene.layout());

  // The same font that PlaceTimeLabels measures with, or the texts would not match their
  // rectangles.
  canvas.SetFont(FontOf(ThemeFont::kDateAxis));
  for (const auto& [rect, mark] : PlaceTimeLabels(scene)) {
    const bool is_date = mark->kind == TimeMark::Kind::kDay;
    canvas.Text(rect, mark->label,
                ThemeColors[is_date ? ThemeColor::kLevel : ThemeColor::kAxisText],
                kTextVCenter | kTextNoClip);
  }
}

}  // namespace vexa
