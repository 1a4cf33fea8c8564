// The parts of a K-line chart's area: the title line, the panes with their axis, and the dates.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "indicator/value_scale.h"

namespace vexa {

enum class AxisSide { kNone, kLeft, kRight };

class KLineLayout {
 public:
  static constexpr int kTitleHeight = 18;
  static constexpr int kDatesHeight = 16;
  // Values are drawn down to this far above a pane's bottom.
  static constexpr int kFootHeight = 3;
  // The data window lies on the axis, a pixel in.
  static constexpr int kAxisWidth = 61;

  void Arrange(const Rect& chart, AxisSide side);

  int pane_count() const { return static_cast<int>(ratios_.size()); }
  // `ratios` are the shares of the height from the main pane down; the last pane takes the rest.
  // Without them, or with impossible ones, the panes get their usual shares.
  void SetPanes(int count, std::span<const float> ratios = {});
  // The main pane gets its height.
  void RemovePane(int pane);
  // While a pane is enlarged, that of before. 0 for a pane that there is not.
  double GetPaneRatio(int pane) const;
  // Gives the room of all sub-charts to the one at `y`, or shares it out as it was.
  void ToggleEnlarged(int y);

  // A divider has the number of the pane below it.
  std::optional<int> DividerAt(QPoint point) const;
  // Leaves each of its two panes some height.
  int ClampDivider(int divider, int y) const;
  void MoveDivider(int divider, int y);

  const Rect& chart() const { return chart_; }
  AxisSide axis_side() const { return side_; }
  const Rect& Pane(int pane) const { return panes_[pane]; }
  std::optional<int> PaneAt(QPoint point) const;
  // A pane without its axis and its foot; and that without its legend.
  Rect Plot(int pane) const;
  Rect InnerPlot(int pane) const { return Plot(pane).Adjusted(0, kPlotLegendBand, 0, 0); }
  Rect Axis(int pane) const;
  // All the panes without the axis, and the strip below that.
  Rect Plots() const;
  Rect Dates() const;

 private:
  void StackPanes();
  void CapturePaneRatios();

  Rect chart_;
  AxisSide side_ = AxisSide::kLeft;
  std::vector<double> ratios_{1.0};
  std::optional<std::vector<double>> ratios_before_enlarging_;
  std::vector<Rect> panes_{Rect()};
};

}  // namespace vexa
