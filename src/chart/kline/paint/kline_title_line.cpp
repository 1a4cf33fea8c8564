/*
 * Paints the chart's top line and remembers where its buttons lie. Paint works from both ends:
 * title and quote move `used` to the right, while the buttons hang at fixed offsets from the right
 * edge and give way where the text has already reached. Their rectangles are set afresh by each
 * Paint, so the accessors answer for the last one. Progress comes last and covers what it
 * overlaps.
 */
#include "chart/kline/paint/kline_title_line.h"

#include "calc/calc_center.h"
#include "calc/options/options_calculator.h"
#include "chart/kline/paint/kline_legends.h"
#include "core/settings/theme.h"
#include "platform/os/format.h"
#include "ui/style/luminance.h"
#include "views/view_paint.h"

namespace vexa {
namespace {

constexpr QPoint kTitleTextOffset{2, 3};
// The title has this much room at least, and keeps some distance from what follows it.
constexpr int kTitleRoom = 180;
constexpr int kGapAfterTitle = 8;

// From the chart's right edge, where the pane's buttons lie. Beside the panel those are fewer.
struct TitleButtonOffsets {
  // Measured from the line's right edge to the left end of the button's text.
  int overlay;
  int options;
};
constexpr TitleButtonOffsets kButtonsBesidePanel{225, 165};
constexpr TitleButtonOffsets kButtonsAtPaneEdge{265, 185};
// Without the second button, the first moves up.
constexpr int kTitleButtonPitch = 60;

constexpr Color kTitleButtonOnDark = Rgb(127, 191, 255);
constexpr Color kTitleButtonOnLight = Rgb(11, 95, 135);
constexpr Color kHotTitleButton = Rgb(255, 150, 63);

// The size follows from the text in the canvas's current font, which must therefore be set before.
// The rectangle returned is also the area in which the pointer makes the button hot.
Rect DrawTitleButton(Canvas& canvas, QPoint corner, QStringView text,
                     std::optional<QPoint> pointer) {
  const Rect rect(corner, canvas.font().Extent(text));
  const Color usual =
      IsDark(ThemeColors[ThemeColor::kBackground]) ? kTitleButtonOnDark : kTitleButtonOnLight;
  const Color color = pointer && rect.Contains(*pointer) ? kHotTitleButton : usual;
  canvas.Text(corner, text, color);
  canvas.Line(rect.left, rect.bottom, rect.right, rect.bottom, color);
  return rect;
}

}  // namespace

Rect KLineTitleLine::RectOf(const KLineLayout& layout) {
  return {layout.chart().TopLeft(), QSize(layout.chart().Width(), KLineLayout::kTitleHeight)};
}

void KLineTitleLine::Paint(Canvas& canvas, const KLineModel& model, PanelPlace panel,
                           std::optional<QPoint> pointer) {
  const KLineData& data = model.data();
  // Cleared before the first return, so that a button not drawn this time leaves no clickable
  // place behind.
  overlay_button_ = options_button_ = {};
  if (!data.record()) return;
  const Rect line = RectOf(model.layout());
  const Rect band = line.Adjusted(kTitleTextOffset.x(), kTitleTextOffset.y(), -1, 0);
  canvas.SetFont(FontOf(ThemeFont::kChartTitle));
  const TextRun title{KLineTitle(data), ThemeColors[ThemeColor::kChartText], kGapAfterTitle};
  // With the line at 0, a title that ends at 120 still takes up 180, while one that ends at 250
  // takes up 250. Short titles thus leave the quote at the same place.
  int used = std::max(DrawTextRuns(canvas, band, band.left, {&title, 1}), line.left + kTitleRoom);
  // The quote also gives way to a running download.
  if (panel == PanelPlace::kHidden && !load_progress) {
    used = DrawTextRuns(canvas, band, used, TitleQuoteOf(data));
  }

  const auto draw_button = [&](int offset, QStringView text) {
    const QPoint corner(line.right - offset, band.top);
    // An empty rectangle tells the owner that there is no button.
    return corner.x() < used ? Rect() : DrawTitleButton(canvas, corner, text, pointer);
  };
  const auto& offsets = panel == PanelPlace::kRight ? kButtonsBesidePanel : kButtonsAtPaneEdge;
  const bool has_options = CalcCenter::Get<OptionsCalculator>().IsUnderlying(data.stock());
  if (has_options) options_button_ = draw_button(offsets.options, u"查看期权");
  // A chart with an arbitrage partner takes no overlay. Without the options button, the offset
  // beside the panel is 225 - 60 = 165, just where that button would have been; otherwise it is
  // 265 - 60 = 205.
  if (!data.partner()) {
    overlay_button_ =
        draw_button(offsets.overlay - (has_options ? 0 : kTitleButtonPitch), u"商品叠加");
  }
  if (load_progress) DrawLoadProgress(canvas, line);
}

// Needs load_progress to be set; Paint checks that.
void KLineTitleLine::DrawLoadProgress(Canvas& canvas, const Rect& line) const {
  // Multiplied before the division, since whole numbers would otherwise give zero below 100
  // percent: a line of 300 at 40 percent gives 120.
  canvas.Fill({line.TopLeft(), QSize(line.Width() * *load_progress / 100, line.Height())},
              ThemeColors[ThemeColor::kFigure]);
  canvas.Text(line.TopLeft() + kTitleTextOffset, Format("%u%%", *load_progress),
              ThemeColors[ThemeColor::kBackground]);
}

}  // namespace vexa
