// What an indicator draws behind and beside its lines: backgrounds, texts and the value axis.
#include "indicator/indicator.h"
#include "indicator/paint/line_painters.h"
#include "indicator/paint/plot_raster.h"
#include "indicator/paint/value_labels.h"
#include "platform/gui/paint/image.h"
#include "platform/os/files/path.h"
#include "views/view_paint.h"

namespace vexa {
namespace {

// Kept free at both sides of a pane's texts, and the most that an axis label stands off from the
// plot.
constexpr int kPaneTextMargin = 4;
// In lines of text. A tall plot has its labels further apart than a low one, up to a limit. As
// steps are round, they can come out two and a half times as far apart.
constexpr double kClosestLabels = 1.3;
constexpr double kWidestLabels = 4;
constexpr double kMostLabels = 10;
constexpr int kBackdropPercent = 20;

// In the order of MessagePlace.
constexpr int kMessageFlags[] = {kTextCenter, kTextVCenter, kTextRight | kTextVCenter, kTextHCenter,
                                 kTextHCenter | kTextBottom};

Color PaneTextColor() { return ThemeColors[ThemeColor::kAxisText]; }

Rect PaneTextArea(const Rect& plot) {
  // The legend band is left out at the top, so a plot no taller than the band gives an empty area.
  // Both users test for that before they write.
  return plot.Adjusted(kPaneTextMargin, kPlotLegendBand, -kPaneTextMargin, 0);
}

void DrawBackground(Canvas& canvas, const IndicatorPlot& plot, const CVxIndexLine& line,
                    int point_count) {
  const bool is_picture = line.GetDrawKind() == DrawKind::kPicture;
  // These two kinds have no entry in kLinePainters, so the pass that draws the figures passes over
  // them and they are drawn here alone.
  if (line.IsHidden() || (!is_picture && line.GetDrawKind() != DrawKind::kBackdrop)) return;
  const PlotScale scale = plot.Scale();
  const Rect& area = scale.area();
  const Canvas::Clip clip(canvas, area);
  // The picture is read once for the line, ahead of the loop, and not again for every point.
  const QImage picture = is_picture ? ReadImage(line.GetText()) : QImage();
  const QPoint middle(ImageSize(picture).width() / 2, ImageSize(picture).height() / 2);
  const Color tint = GradientStep(ThemeColors[ThemeColor::kBackground],
                                  line.GetColor().value_or(PaneTextColor()), kBackdropPercent, 100);
  // Rounded down, and the middle column is added again below: a pitch of 8 gives strips of 9
  // pixels that overlap by one, and a pitch below 2 still gives one pixel.
  const int reach = static_cast<int>(plot.Pitch() / 2);
  for (const auto [point, x] : ShownPointsOf(plot, point_count)) {
    // An empty cell reads as 0 too, so a background appears just where the formula gave something
    // else.
    if (line.GetValue(0, point) == 0) continue;
    if (is_picture) {
      canvas.Image(QPoint(x, area.Center().y()) - middle, picture);
    } else {
      canvas.Fill({x - reach, area.top, x + reach + 1, area.bottom}, tint);
    }
  }
}

}  // namespace

void CVxIndex2::DrawBackgrounds(PlotCanvas& canvas, const IndicatorPlot& plot,
                                ChainReach reach) const {
  for (const CVxIndex2* index = this; index; index = index->Following(reach)) {
    for (const CVxIndexLine& line : index->lines_) {
      // The count is that of the indicator in hand, as chained indicators have results of their
      // own.
      DrawBackground(canvas, plot, line, index->PointCount());
    }
  }
}

bool CVxIndex2::DrawInfoTexts(Canvas& canvas, const Rect& plot) const {
  // What is still free. Each text takes one line off its top, so the texts of the whole chain
  // stand below one another.
  Rect rest = PaneTextArea(plot);
  bool drawn = false;
  for (const CVxIndex2* index = this; index; index = index->next.get()) {
    for (const CVxIndexLine& line : index->lines_) {
      if (line.GetDrawKind() != DrawKind::kFixedText || line.IsHidden()) continue;
      // The last point alone decides whether a text shows. Without results the point is -1, which
      // reads as 0, and the text stays away.
      if (rest.IsEmpty() || line.GetValue(0, index->PointCount() - 1) == 0) continue;
      canvas.SetFont(FontOf(ThemeFont::kAxis));
      canvas.Text(rest, line.GetText(), line.GetColor().value_or(PaneTextColor()), kTextLeft);
      rest.top += canvas.TextHeight();
      drawn = true;
    }
  }
  return drawn;
}

void CVxIndex2::DrawPaneMessage(Canvas& canvas, const Rect& plot, QStringView text,
                                MessagePlace place) {
  if (PaneTextArea(plot).IsEmpty()) return;
  canvas.SetFont(FontOf(ThemeFont::kAxis));
  canvas.Text(PaneTextArea(plot), text, PaneTextColor(), kMessageFlags[static_cast<int>(place)]);
}

void CVxIndex2::DrawValueAxis(PlotCanvas& canvas, const IndicatorPlot& plot,
                              const ValueAxisOptions& axis) {
  const Rect area = plot.Scale().area();
  canvas.SetFont(FontOf(ThemeFont::kAxis));
  // Measured after the font is set, as the spacing and the labels' positions both rest on it.
  const int height = canvas.TextHeight();
  // With text 10 pixels high the limits are 13 and 40: a plot of 300 gets a spacing of 30, one of
  // 100 gets 13, and one of 600 gets 40.
  const int spacing = qRound(std::clamp<double>(area.Height() / kMostLabels,
                                                height * kClosestLabels, height * kWidestLabels));
  PlotRaster raster(canvas.image(), area);
  // Holds for the labels. The raster writes straight into the image and keeps to the plot's area
  // instead, which lets the grid appear beside an empty axis.
  const Canvas::Clip clip(canvas, axis.rect);
  for (const auto& [y, text] : AxisLabelsOf(plot, axis.percentage_base, spacing)) {
    raster.DottedRow(y, ThemeColors[ThemeColor::kChartGrid]);
    // A label that is too wide gives up its margin, and never its leading digits.
    const int spare = std::max(axis.rect.Width() - canvas.TextWidth(text), 0);
    // In an axis 50 wide, a text of 44 leaves 6 to spare and a margin of 4: it starts at 4, or at
    // 2 when the axis is on the left. A text of 60 starts at 0.
    const int margin = std::min(kPaneTextMargin, spare);
    canvas.Text(axis.rect.left + (axis.on_left ? spare - margin : margin),
                std::min(y - height / 2, area.bottom - height), text, PaneTextColor());
  }
}

}  // namespace vexa
