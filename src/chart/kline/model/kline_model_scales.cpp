// Where the model's values lie in its panes, and what lies at a point.
#include "chart/kline/model/kline_model.h"

namespace vexa {
namespace {

constexpr ScaleRange kScaleOfNothing{0, 0.0001};

// A share of the plot's height, but no less than the marks of the highest and lowest price need.
struct PriceMargin {
  // `height` must be above 0. At 200 pixels the top gets 7 / 200 = 0.035 rather than 0.02; above
  // 350 pixels the share is the larger.
  double ShareOf(int height) const { return std::max(share, static_cast<double>(pixels) / height); }

  double share;
  int pixels;
};
constexpr PriceMargin kMarginAtTop{0.02, 7};
constexpr PriceMargin kMarginAtBottom{0.03, 14};

// Widens the range so that the values fill only the part between the margins. For 10 to 20 on 200
// pixels the margins are 0.035 above and 0.07 below, the span becomes 10 / 0.895 = 11.17, and the
// result is about 9.22 to 20.39.
ScaleRange WithPriceMargins(ScaleRange range, const IndicatorPlot& plot) {
  const int height = std::max(plot.rect.Height(), 1);
  // `above` belongs to the highest value, which lies at the bottom when reversed, so the margins
  // change places.
  const double above = (plot.reversed ? kMarginAtBottom : kMarginAtTop).ShareOf(height);
  const double below = (plot.reversed ? kMarginAtTop : kMarginAtBottom).ShareOf(height);
  // At 20 pixels 7 / 20 + 14 / 20 is over 1, and the division above would turn the range round.
  if (above + below >= 1) return range;
  const double span = range.Span() / (1 - above - below);
  return {range.min - below * span, range.max + above * span};
}

// Nothing when none of its bars shows: that must not stretch a scale which others share.
std::optional<ScaleRange> ShownRange(const CVxIndex2& index, const IndicatorPlot& plot,
                                     ChainReach reach) {
  const auto shown = plot.time_axis.subspan(plot.first);
  const size_t count = std::min<size_t>(shown.size(), plot.count);
  if (index.PointCount() == 0 || count == 0) return std::nullopt;
  // An index among the bars is not a position on the time axis, so the two are compared by time.
  // An overlay may end before the first shown time, or begin after the last.
  const size_t bar = FirstBarFrom(plot.bars, shown.front());
  if (bar == plot.bars.size() || plot.bars[bar].time.value() > shown[count - 1].value()) {
    return std::nullopt;
  }
  return index.GetValueRange(plot, reach);
}

}  // namespace

// The direction is set before each range, because PlotOf hands it on and the main pane's margins
// depend on it.
void KLineModel::Rescale() {
  const bool sub_reversed = reversed && kReverseSub.IsOn();
  scales_[0].reversed = reversed;
  RescaleMainPane();
  for (int pane = 1; pane < panes_.count(); ++pane) {
    scales_[pane].reversed = sub_reversed;
    scales_[pane].range = panes_.Head(pane).GetValueRange(PlotOf(pane), ChainReach::kChain);
  }
}

void KLineModel::RescaleMainPane() {
  const IndicatorPlot plot = PlotOf(0);
  const auto with_margins = [&plot](const std::optional<ScaleRange>& range) {
    return range ? WithPriceMargins(*range, plot) : kScaleOfNothing;
  };
  std::optional<ScaleRange> main = ShownRange(panes_.Head(0), plot, ShownReach(0));
  for (KLineOverlay& overlay : data_.overlays()) {
    if (!overlay.indicator) continue;
    const auto own = ShownRange(*overlay.indicator, PlotOf(overlay), ChainReach::kAlone);
    overlay.range = with_margins(own);
    // Joined without margins, which are added once at the end. An overlay with a relative axis
    // leaves the main scale alone.
    if (own && !overlay.relative_axis) main = own->United(main.value_or(*own));
  }
  scales_[0].range = with_margins(main);
}

IndicatorPlot KLineModel::PlotOf(int pane) const {
  // The arbitrage figures follow the partner's bars, as in CalculatePriceChart.
  const KLineOverlay* partner = pane == 0 ? data_.partner() : nullptr;
  return {.rect = layout_.Plot(pane),
          .first = viewport_.FirstVisibleBar(),
          .count = viewport_.SlotCount(),
          .time_axis = data_.time_axis(),
          .bars = partner ? partner->bars() : data_.bars(),
          .decimals = data_.MainPaneDecimals(),
          .bar_width = viewport_.BarWidth(),
          .gap = viewport_.BarGap(),
          .range = scales_[pane].range,
          .reversed = scales_[pane].reversed};
}

IndicatorPlot KLineModel::OwnPricePlot(int pane) const {
  IndicatorPlot plot = PlotOf(pane);
  if (pane != 0 || data_.ShowsRatio()) return plot;
  // Only the range is divided, so a price keeps its y: with a factor of 2, a range of 10 to 20
  // becomes 5 to 10. A ratio has no unit to undo.
  plot.range.min /= data_.prices().factor();
  plot.range.max /= data_.prices().factor();
  return plot;
}

IndicatorPlot KLineModel::PlotOf(const KLineOverlay& overlay) const {
  IndicatorPlot plot = PlotOf(0);
  plot.bars = overlay.bars();
  const IDS* record = GetNameRecord(overlay.stock);
  // A converted price is in the chart's unit, and keeps the chart's decimals.
  if (record && overlay.price_factor == 1) plot.decimals = record->decimals;
  if (overlay.relative_axis) plot.range = overlay.range;
  return plot;
}

ChainReach KLineModel::ShownReach(int pane) const {
  return pane == 0 && !data_.overlays().empty() ? ChainReach::kAlone : ChainReach::kChain;
}

std::optional<SelectedIndicator> KLineModel::FindSelected() const {
  for (const KLineOverlay& overlay : data_.overlays()) {
    if (overlay.indicator && overlay.indicator->selected) {
      return SelectedIndicator{.index = overlay.indicator.get(), .overlay = overlay.stock};
    }
  }
  for (int pane = 0; pane < panes_.count(); ++pane) {
    for (CVxIndex2* index : panes_.Chain(pane)) {
      if (index->selected) return SelectedIndicator{index, pane, index == &panes_.Head(pane), {}};
    }
  }
  return std::nullopt;
}

bool KLineModel::SelectIndicatorAt(int pane, QPoint point) {
  CVxIndex2* found = FindIndicatorAt(pane, point);
  // Clearing comes before the new mark, so that a second click on the same indicator leaves it
  // selected.
  const bool had_one = ClearSelection();
  if (found) found->selected = true;
  return had_one || found;
}

bool KLineModel::ClearSelection() {
  const auto selected = FindSelected();
  if (selected) selected->index->selected = false;
  return selected.has_value();
}

CVxIndex2* KLineModel::FindIndicatorAt(int pane, QPoint point) const {
  const bool in_legend = point.y() < layout_.InnerPlot(pane).top;
  if (pane == 0) {
    for (const KLineOverlay& overlay : data_.overlays()) {
      // A partner has no indicator of its own, so its title stands for the main chart.
      CVxIndex2* index = overlay.indicator ? overlay.indicator.get() : &panes_.Head(0);
      if (in_legend ? overlay.title_rect.Contains(point)
                    : overlay.indicator && index->HitTest(point, PlotOf(overlay))) {
        return index;
      }
    }
  }
  for (CVxIndex2* index : panes_.Chain(pane)) {
    if (in_legend ? index->title_rect.Contains(point) : index->HitTest(point, PlotOf(pane))) {
      return index;
    }
    // The add-ons are hidden then, and must not be found.
    if (ShownReach(pane) == ChainReach::kAlone) break;
  }
  return nullptr;
}

}  // namespace vexa
