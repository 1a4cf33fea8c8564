/*
 * Paints the still part of the chart onto an image in one pass. Render goes from back to front:
 * frame and date row, pane backgrounds, marked zone, weight marks and day separator, then the main
 * pane and the sub-charts, so that the curves lie on top. Scales and positions come from the model
 * and are not worked out here, so they must be up to date before the call. The renderer lives for
 * this one call and merely refers to the model and the look.
 */
#include "chart/kline/paint/kline_renderer.h"

#include "chart/kline/paint/kline_dates.h"
#include "chart/kline/paint/kline_texts.h"
#include "core/settings/theme.h"
#include "indicator/chart_math.h"
#include "ui/style/luminance.h"
#include "views/view_paint.h"

namespace vexa {
namespace {

// Within the main pane.
constexpr int kZoneTopMargin = 26;
constexpr int kZoneBottomMargin = 15;
constexpr int kZoneOpacity = 85;

// The heights of a triangle's columns.
constexpr int kWeightMarkColumns[] = {1, 3, 5, 6, 5, 3, 1};
constexpr int kPeriodLabelMargin = 4;
// A percentage is taken relative to the base, so one this close to zero gives no usable axis.
constexpr double kLeastPercentageBase = 0.000001;

class KLineRenderer {
 public:
  KLineRenderer(QImage& image, const KLineModel& model, const KLineLook& look)
      : canvas_(image), model_(model), data_(model.data()), layout_(model.layout()), look_(look) {}

  void Render() {
    // Without an instrument nothing is painted; with one that has no positions yet, the frame and
    // the period label still appear.
    if (!data_.record()) return;
    DrawFrame();
    // Must come before the label and the dates, which are both measured in the canvas's current
    // font.
    canvas_.SetFont(FontOf(ThemeFont::kDateAxis));
    DrawPeriodLabel();
    if (data_.position_count() == 0) return;

    DrawDates();
    // With an arbitrage partner the main pane gets no background, so three panes have theirs drawn
    // in 1 and 2 only.
    for (int pane = data_.partner() ? 1 : 0; pane < layout_.pane_count(); ++pane) {
      Head(pane).DrawBackgrounds(canvas_, PlotOf(pane), model_.ShownReach(pane));
    }
    if (look_.zone) DrawZone(*look_.zone);
    if (!data_.weights().empty()) DrawWeightMarks();
    if (look_.day_separator) DrawDaySeparator();
    DrawMainPane();
    for (int pane = 1; pane < layout_.pane_count(); ++pane) DrawSubChart(pane);
  }

 private:
  const CVxIndex2& Head(int pane) const { return model_.panes().Head(pane); }

  // Plots from the model do not carry the look's smoothing choice. Panes and overlays both pass
  // through here, so that they are smoothed alike.
  IndicatorPlot Dressed(IndicatorPlot plot) const {
    plot.smoothing_allowed = look_.smoothing_allowed;
    return plot;
  }
  IndicatorPlot PlotOf(int pane) const { return Dressed(model_.PlotOf(pane)); }

  void DrawFrame() {
    using enum KLineTitleLine::PanelPlace;
    const Color color = ThemeColors[ThemeColor::kFrame];
    const Rect& chart = layout_.chart();
    const Rect plots = layout_.Plots();
    canvas_.Line(chart.left, plots.top, chart.right, plots.top, color);
    for (int pane = 0; pane < layout_.pane_count(); ++pane) {
      const int y = layout_.Pane(pane).bottom;
      canvas_.Line(chart.left, y, chart.right, y, color);
    }
    if (layout_.axis_side() != AxisSide::kNone) {
      // The line between plots and axis runs on to the chart's bottom and so also closes off the
      // date row.
      const int x = layout_.axis_side() == AxisSide::kLeft ? plots.left : plots.right;
      canvas_.Line(x, plots.top, x, chart.bottom, color);
    }
    if (look_.panel != kHidden) {
      // At the right it is drawn one pixel inside the edge, at the left on the edge itself.
      const int x = look_.panel == kLeft ? chart.left : chart.right - 1;
      canvas_.Line(x, chart.top, x, chart.bottom, color);
    }
  }

  void DrawPeriodLabel() {
    if (layout_.axis_side() == AxisSide::kNone) return;
    const QString text = KLinePeriodText(data_.cycle());
    const Rect dates = layout_.Dates();
    // At the left the text ends at the margin, so its width counts: dates beginning at 60 and a
    // text 30 wide give 60 - 4 - 30 = 26. Without an axis there is no room for it, and the label
    // is left out.
    const int x = layout_.axis_side() == AxisSide::kRight
                      ? dates.right + kPeriodLabelMargin
                      : dates.left - kPeriodLabelMargin - canvas_.TextWidth(text);
    canvas_.Text(x, dates.top + 2, text, ThemeColors[ThemeColor::kChartText]);
  }

  void DrawDates() {
    for (const DateLabel& label : DateLabelsOf(model_, canvas_.font())) {
      canvas_.Text(label.left, layout_.Dates().top + 2, label.text,
                   ThemeColors[ThemeColor::kChartText]);
    }
  }

  // Both ends must be found on the time axis. The margins take 26 + 15 = 41 pixels, so a pane of
  // that height or less shows no zone.
  void DrawZone(TimeRange zone) {
    const int first = FindTimeInArray(data_.time_axis(), zone.from);
    const int last = FindTimeInArray(data_.time_axis(), zone.to);
    const Rect& pane = layout_.Pane(0);
    const Rect band(model_.XOf(first), pane.top + kZoneTopMargin, model_.XOf(last),
                    pane.bottom - kZoneBottomMargin);
    if (first < 0 || last < 0 || band.Height() <= 0) return;

    // The zone may reach past the bars that show; the clip keeps fill and borders within the plot
    // until the function returns.
    const Canvas::Clip clip(canvas_, layout_.Plot(0));
    QColor tint =
        ToQColor(IsDark(ThemeColors[ThemeColor::kBackground]) ? Color::kBlue : Color::kYellow);
    // 85 of 255 is a third, so what lies beneath still shows through.
    tint.setAlpha(kZoneOpacity);
    // Leaves the first column to the dotted border. A zone of a single bar has no width, so its
    // two borders coincide and there is nothing to fill.
    if (band.Width() > 1) canvas_.painter().fillRect(QRect(band.Adjusted(1, 0, 0, 0)), tint);
    for (const int x : {band.left, band.right}) {
      canvas_.Line(x, band.top, x, band.bottom,
                   Pen(ThemeColors[ThemeColor::kFigure], 1, LineStyle::kDot));
    }
  }

  void DrawWeightMarks() {
    const KLineViewport& viewport = model_.viewport();
    const int base = layout_.Plot(0).bottom;
    for (int at = viewport.FirstVisibleBar(); at <= viewport.LastVisibleBar(); ++at) {
      // The time covered by this one position: on a weekly chart, for instance, a weight on a day
      // within the week marks that week's bar.
      const TimeRange range =
          RangeOfPositions(data_.time_axis(), at, at, data_.cycle().IsDayBased());
      if (!data_.weights().HasWeightInRange(range)) continue;
      // Seven columns, and 7 / 2 = 3, so they run from x - 3 to x + 3 with the tallest, 6 pixels
      // high, in the bar's middle.
      int x = model_.XOf(at) - static_cast<int>(std::size(kWeightMarkColumns)) / 2;
      for (const int height : kWeightMarkColumns) {
        canvas_.Line(x, base, x, base - height, ThemeColors[ThemeColor::kLevel]);
        ++x;
      }
    }
  }

  void DrawDaySeparator() {
    const std::optional<int> position = FirstPositionOfToday(model_);
    if (!position) return;
    // LeftOf counts from the left edge of the plots, so that edge is added.
    const int x = layout_.Plots().left + model_.viewport().LeftOf(*position);
    canvas_.Line(x, layout_.Pane(0).top, x, layout_.Pane(0).bottom,
                 Pen(ThemeColors[ThemeColor::kFrame], 1, LineStyle::kDot));
  }

  // Overlaid instruments come first, so that the chart's own bars cover them. Each overlay is
  // drawn with its own plot, while the axis follows that of the main pane.
  void DrawMainPane() {
    const IndicatorPlot plot = PlotOf(0);
    const auto base = model_.percentage_axis ? std::optional(PercentageBase(plot)) : std::nullopt;
    // Without a percentage axis there is no base to test, and the axis is always drawn.
    if (!base || std::abs(*base) > kLeastPercentageBase) DrawAxis(0, plot, base);
    for (const KLineOverlay& overlay : data_.overlays()) {
      // An arbitrage partner has no indicator, and so nothing of its own to draw.
      if (!overlay.indicator) continue;
      overlay.indicator->DrawOutputs(canvas_, Dressed(model_.PlotOf(overlay)), ChainReach::kAlone);
    }
    Head(0).DrawInfoTexts(canvas_, plot.rect);
    Head(0).DrawOutputs(canvas_, plot, model_.ShownReach(0));
  }

  // The open of the first bar that shows.
  double PercentageBase(const IndicatorPlot& plot) const {
    // Positions at which this instrument has no bar are skipped. If no bar shows at all, the
    // lowest value of the plot's range serves as the base.
    for (int at = plot.first; at <= model_.viewport().LastVisibleBar(); ++at) {
      const int bar = data_.BarAt(at, data_.bars());
      if (bar >= 0) return data_.prices().Value(*data_.record(), data_.bars()[bar].open);
    }
    return plot.range.min;
  }

  void DrawSubChart(int pane) {
    const CVxIndex2& head = Head(pane);
    const IndicatorPlot plot = PlotOf(pane);
    // A pane squeezed to nothing gets neither a message nor an axis.
    if (layout_.InnerPlot(pane).IsEmpty()) return;
    // Tested before the point count, so that an indicator without points because of its period
    // gives that reason.
    if (!head.SupportsPeriod(data_.period())) {
      CVxIndex2::DrawPaneMessage(canvas_, plot.rect, u"本指标不适用于此K线周期");
    } else if (head.PointCount() == 0) {
      CVxIndex2::DrawPaneMessage(canvas_, plot.rect, u"指标没有可显示的内容");
    } else {
      head.DrawInfoTexts(canvas_, plot.rect);
      DrawAxis(pane, plot, std::nullopt);
      head.DrawOutputs(canvas_, plot, ChainReach::kChain);
    }
  }

  void DrawAxis(int pane, const IndicatorPlot& plot, std::optional<double> percentage_base) {
    // The second value is true for an axis at the left and also for none; only the right side
    // makes it false.
    CVxIndex2::DrawValueAxis(
        canvas_, plot,
        {layout_.Axis(pane), layout_.axis_side() != AxisSide::kRight, percentage_base});
  }

  PlotCanvas canvas_;
  const KLineModel& model_;
  const KLineData& data_;
  const KLineLayout& layout_;
  const KLineLook& look_;
};

}  // namespace

void RenderKLineChart(QImage& image, const KLineModel& model, const KLineLook& look) {
  KLineRenderer(image, model, look).Render();
}

}  // namespace vexa
