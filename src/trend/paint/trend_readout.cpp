/*
 * Works out in the constructor what the chart says about a cursor position: the legend, the data
 * window, the cross and the tags on the axes. Paint and Region read these stored results and never
 * go back to the scene, so a changed scene or cursor calls for a new readout. The cursor's slot is
 * first moved to the nearest point, since it may lie in a gap. A cursor without lines fills the
 * data window, but leaves the legend at the latest point and makes no cross or tags.
 */
#include "trend/paint/trend_readout.h"

#include <algorithm>

#include "chart/chart_view.h"
#include "core/settings/theme.h"
#include "marketdata/market/lookups.h"
#include "views/view_paint.h"

namespace vexa {
namespace {

constexpr int kLegendWordGap = 12;
constexpr int kDataWindowInset = 6;
// The data window changes sides before the cross-hair comes this close.
constexpr int kDataWindowClearance = 24;
constexpr char kNoFigureText[] = "------";

QString OrNoFigure(const QString& text) { return text.isEmpty() ? kNoFigureText : text; }

// At the cross-hair, or else its latest.
QString OverlayLegendText(const OverlayRun& overlay, std::optional<int> slot) {
  const IDS* name = GetNameRecord(overlay.stock);
  const QString caption = name ? name->name.view().ToQString() : QString();
  const TrendRun& run = overlay.run;
  // An overlay without points ends before it begins: its last slot is then first - 1, which Holds
  // refuses, and the name stands alone.
  const int shown = slot.value_or(run.end() - 1);
  if (!run.Holds(shown)) return caption;
  // The ratio is 1 at the reference, so a price of 10500 against 10000 gives 1.05 and is shown as
  // a change of 0.05, in percent.
  return caption + u' ' + SignedPercentText(overlay.Ratio(run.points[shown - run.first]) - 1);
}

}  // namespace

TrendReadout::TrendReadout(const TrendScene& scene, const std::optional<TrendCursor>& cursor)
    : plot_(scene.layout().Plot()) {
  const TrendPlot& plot = scene.plot();
  if (!cursor || plot.empty() || scene.layout().price.IsEmpty()) {
    WriteLegend(scene, std::nullopt);
    return;
  }
  // From here on the slot is known to hold a point, which the unchecked uses of At below rely on.
  const int slot = plot.NearestSlot(cursor->slot);
  WriteLegend(scene, cursor->with_lines ? std::optional(slot) : std::nullopt);
  FillDataWindow(scene, slot);
  if (!cursor->with_lines) return;
  // A cursor without a height of its own is put on the price line.
  const int y = cursor->y.value_or(scene.YOf(plot.At(slot)->price));
  cross_ = QPoint(scene.XOf(slot), std::clamp(y, plot_.top, plot_.bottom - 1));
  AddTags(scene, slot);
}

// What the line has no room for goes on below it.
void TrendReadout::WriteLegend(const TrendScene& scene, std::optional<int> slot) {
  const Font font = FontOf(ThemeFont::kLegend);
  const Rect& line = scene.layout().legend;
  QPoint next = line.TopLeft();
  const auto write = [&](const QString& text, Color color) {
    const QSize size(font.Width(text), line.Height());
    // On a line from 0 to 300, a word 80 wide that would start at 250 ends at 330 and moves down.
    // The first word of a line stays even if it is too wide, as moving it would only leave an
    // empty line.
    if (next.x() > line.left && next.x() + size.width() > line.right) {
      next = {line.left, next.y() + line.Height()};
    }
    legend_.push_back({text, color, {next, size}});
    next.rx() += size.width() + kLegendWordGap;
  };

  using enum ThemeColor;
  const TrendPlot& plot = scene.plot();
  if (!plot.empty()) {
    const TrendPoint& point = *plot.At(slot.value_or(plot.LastSlot()));
    write("价格 " + scene.PriceText(point.price), ThemeColors[kTrendPriceLine]);
    if (point.average != 0) {
      write("均价 " + scene.PriceText(point.average), ThemeColors[kTrendAverageLine]);
    }
    write("成交量 " + LotsText(point.volume), ThemeColors[kTrendVolume]);
    // Goes by whether the scale found any interest, whereas the data window has its row whenever
    // interest is switched on, so that one keeps its form.
    if (scene.volume_scale().HasInterest()) {
      write("持仓量 " + LotsText(point.open_interest), ThemeColors[kTrendOpenInterest]);
    }
  }
  for (size_t i = 0; i < plot.overlays.size(); ++i) {
    write(OverlayLegendText(plot.overlays[i], slot), TrendOverlayColor(i));
  }
}

void TrendReadout::FillDataWindow(const TrendScene& scene, int slot) {
  const TrendPoint& point = *scene.plot().At(slot);
  // In a plot of several days a point is compared with the reference of its own day, so its change
  // can differ from the one read off the axis.
  const int32_t reference = scene.plot().ReferenceAt(slot);
  const Color tint = scene.Tint(point.price, reference);
  const Color figure = ThemeColors[ThemeColor::kFigure];
  const QString average = point.average != 0 ? scene.PriceText(point.average) : kNoFigureText;
  data_window_ = {scene.plot().time_text(slot),
                  {{"价    格", scene.PriceText(point.price), tint},
                   {"均    价", average, scene.Tint(point.average, reference)},
                   {"涨    跌", OrNoFigure(scene.ChangeText(point.price, reference)), tint},
                   {"幅    度", OrNoFigure(scene.PercentText(point.price, reference)), tint},
                   {"成 交 量", LotsText(point.volume), figure}}};
  if (scene.with_interest()) {
    data_window_->rows.push_back({"持    仓", LotsText(point.open_interest), figure});
  }

  const Rect room = plot_.Inset(kDataWindowInset);
  data_window_->low = data_window_->Size().height() > room.Height();
  const QSize size = data_window_->Size();
  // With the room starting at 60 and a window 150 wide, a cross left of 60 + 150 + 24 = 234 sends
  // the data window to the right side.
  const bool in_the_way = scene.XOf(slot) < room.left + size.width() + kDataWindowClearance;
  data_window_rect_ = {{in_the_way ? room.right - size.width() : room.left, room.top}, size};
}

// Needs cross_ to be set, so the constructor calls it last.
void TrendReadout::AddTags(const TrendScene& scene, int slot) {
  const TrendLayout& layout = scene.layout();
  const int y = cross_->y();
  const auto add = [&](const QString& text, QPoint corner, int least_width = 0) {
    const QSize size = AxisTagSize(text).expandedTo({least_width, 0});
    // Pushed left to stay within the strip, then kept from going below 0, so a tag wider than the
    // strip is cut at its right end and not at its start.
    const int x = std::max(std::min(corner.x(), layout.times.right - size.width()), 0);
    if (!text.isEmpty()) tags_.push_back({text, {}, {{x, corner.y()}, size}});
  };
  // These two cover the whole axis, or the ends of its own labels would show beside them.
  const int value_top = y - AxisTagSize({}).height() / 2;
  const auto add_left = [&](const QString& text) { add(text, {0, value_top}, plot_.left); };
  const auto add_right = [&](const QString& text) {
    // The least width reaches from the plot's edge to the end of the strip, and a longer text may
    // still widen the tag.
    add(text, {plot_.right, value_top}, layout.times.right - plot_.right);
  };

  const QString time = scene.plot().time_text(slot);
  add(time, {cross_->x() - AxisTagSize(time).width() / 2, plot_.bottom});
  // Between the two windows neither branch applies, and the time is the only tag.
  if (y <= layout.price.bottom) {
    // A row stands for many prices; on the line it is the point's own that is meant.
    const int32_t own = scene.plot().At(slot)->price;
    const double price = y == scene.YOf(own) ? own : scene.PriceAt(y);
    add_left(scene.PriceText(price));
    add_right(scene.PercentText(price));
  } else if (!layout.volume.IsEmpty() && y >= layout.volume.top) {
    add_left(LotsText(scene.VolumeAt(y)));
    // The interest's window may end above the volume's, and below it there is no value to read.
    if (scene.volume_scale().HasInterest() && y <= layout.interest.bottom) {
      add_right(LotsText(scene.InterestAt(y)));
    }
  }
}

// The order decides what covers what: tags lie over the cross, and the data window over everything
// else.
void TrendReadout::Paint(Canvas& canvas) const {
  canvas.SetFont(FontOf(ThemeFont::kLegend));
  for (const Text& word : legend_) canvas.Text(word.rect, word.text, word.color, kTextVCenter);
  if (cross_) DrawCrossCursor(canvas, plot_, *cross_);
  for (const Text& tag : tags_) PaintAxisTag(canvas, tag.rect, tag.text);
  if (data_window_) data_window_->Paint(canvas, data_window_rect_.TopLeft());
}

// Has to cover whatever Paint draws, so a part added there needs its area added here too.
QRegion TrendReadout::Region() const {
  QRegion region(QRect{data_window_rect_});
  for (const Text& word : legend_) region += QRect{word.rect};
  for (const Text& tag : tags_) region += QRect{tag.rect};
  if (cross_) {
    // With a pixel to spare, for densities at which a row straddles two.
    region += QRect(plot_.left, cross_->y() - 1, plot_.Width(), 3);
    region += QRect(cross_->x() - 1, plot_.top, 3, plot_.Height());
  }
  return region;
}

}  // namespace vexa
