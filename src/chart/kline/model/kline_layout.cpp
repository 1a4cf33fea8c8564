/*
 * Divides the height between the title line and the dates among the panes by their shares. The
 * shares are what lasts: StackPanes turns them into rows again whenever the area, the count or the
 * shares change. A dragged divider goes the other way, moving the rows first and then measuring
 * the shares from them, so that the next stacking gives the same rows.
 */
#include "chart/kline/model/kline_layout.h"

#include <algorithm>
#include <numeric>

namespace vexa {
namespace {

// By the number of panes.
constexpr struct {
  // With three panes the main one gets 0.6, the middle one 0.16 and the last what is left, 0.24.
  // With two there is no middle one, hence the 0.
  double main;
  double sub;
} kUsualShares[] = {{1, 0}, {0.7, 0}, {0.6, 0.16}, {0.52, 0.16}, {0.44, 0.14}, {0.4, 0.12}};

constexpr int kLeastDraggedHeight = 32;
// A divider is taken this near to its row.
constexpr int kDividerReach = 1;
// So that a share which was measured from a height gives that height again, stored as a float too.
constexpr double kHeightSlack = 1e-3;

}  // namespace

void KLineLayout::Arrange(const Rect& chart, AxisSide side) {
  chart_ = chart;
  side_ = side;
  StackPanes();
}

void KLineLayout::SetPanes(int count, std::span<const float> ratios) {
  // The last share is not read, as it follows from the others. `count` must be from 1 to 6, the
  // rows of kUsualShares.
  const auto given = ratios.first(std::min<size_t>(ratios.size(), count - 1));
  const bool sound = !given.empty() && given.front() > 0 && std::ranges::min(given) >= 0 &&
                     std::accumulate(given.begin(), given.end(), 0.0) <= 1 + kHeightSlack;
  ratios_.assign(count, kUsualShares[count - 1].sub);
  ratios_.front() = kUsualShares[count - 1].main;
  if (sound) std::ranges::copy(given, ratios_.begin());
  // Too few shares leave usual ones in between, which may pass 1 together: 0.9 and 0.16 would give
  // the last pane -0.06, so it gets 0.
  ratios_.back() = std::max(1 - std::accumulate(ratios_.begin(), ratios_.end() - 1, 0.0), 0.0);
  ratios_before_enlarging_.reset();
  StackPanes();
}

// An enlarged layout ends here: the panes that it hides would stay without height for good.
void KLineLayout::RemovePane(int pane) {
  if (ratios_before_enlarging_) ToggleEnlarged(0);
  ratios_.front() += ratios_[pane];
  ratios_.erase(ratios_.begin() + pane);
  StackPanes();
}

double KLineLayout::GetPaneRatio(int pane) const {
  if (pane >= pane_count()) return 0;
  return ratios_before_enlarging_ ? (*ratios_before_enlarging_)[pane] : ratios_[pane];
}

void KLineLayout::ToggleEnlarged(int y) {
  if (ratios_before_enlarging_) {
    // A drag made while enlarged ends here, as MoveDivider changes only ratios_.
    ratios_ = *std::exchange(ratios_before_enlarging_, std::nullopt);
  } else {
    ratios_before_enlarging_ = ratios_;
    for (int pane = 1; pane < pane_count(); ++pane) {
      ratios_[pane] = panes_[pane].top < y && y < panes_[pane].bottom ? 1 - ratios_.front() : 0;
    }
  }
  StackPanes();
}

std::optional<int> KLineLayout::DividerAt(QPoint point) const {
  const std::optional<int> pane = PaneAt(point);
  if (!pane || !Plots().Contains(point)) return std::nullopt;
  // Rows 199 to 201 all belong to a divider at row 200.
  if (*pane > 0 && point.y() <= panes_[*pane].top + kDividerReach) return pane;
  const bool at_bottom = point.y() >= panes_[*pane].bottom - kDividerReach;
  return at_bottom && *pane + 1 < pane_count() ? std::optional(*pane + 1) : std::nullopt;
}

int KLineLayout::ClampDivider(int divider, int y) const {
  const int bottom = panes_[divider].bottom;
  // Two panes from 100 to 150 cannot both have 32 rows. Both limits become 132 then, since
  // std::clamp must not get a lower limit above the upper one.
  const int highest = std::min(panes_[divider - 1].top + kLeastDraggedHeight, bottom);
  return std::clamp(y, highest, std::max(bottom - kLeastDraggedHeight, highest));
}

void KLineLayout::MoveDivider(int divider, int y) {
  panes_[divider - 1].bottom = panes_[divider].top = ClampDivider(divider, y);
  CapturePaneRatios();
}

std::optional<int> KLineLayout::PaneAt(QPoint point) const {
  for (int pane = 0; pane < pane_count(); ++pane) {
    if (panes_[pane].Contains(point)) return pane;
  }
  return std::nullopt;
}

Rect KLineLayout::Plot(int pane) const {
  return {Plots().left, panes_[pane].top, Plots().right, panes_[pane].bottom - kFootHeight};
}

Rect KLineLayout::Axis(int pane) const {
  const Rect plot = Plot(pane);
  // Without an axis the second form applies, and is empty because the plots begin at the chart's
  // left edge.
  return side_ == AxisSide::kRight ? Rect(plot.right, plot.top, chart_.right, plot.bottom)
                                   : Rect(chart_.left, plot.top, plot.left, plot.bottom);
}

Rect KLineLayout::Plots() const {
  return chart_.Adjusted(side_ == AxisSide::kLeft ? kAxisWidth : 0, kTitleHeight,
                         side_ == AxisSide::kRight ? -kAxisWidth : 0, -kDatesHeight);
}

Rect KLineLayout::Dates() const {
  return {Plots().left, Plots().bottom, Plots().right, chart_.bottom};
}

void KLineLayout::StackPanes() {
  const int height = std::max(Plots().Height(), 0);
  const int floor = Plots().top + height;
  panes_.clear();
  int top = Plots().top;
  for (const double ratio : ratios_) {
    // A share of 0.7 stored as a float is slightly less, and of 500 rows would be cut to 349
    // without the slack.
    const int bottom = std::min(top + static_cast<int>(height * ratio + kHeightSlack), floor);
    panes_.emplace_back(chart_.left, std::exchange(top, bottom), chart_.right, bottom);
  }
  // The last pane takes the rows that rounding down has left over.
  panes_.back().bottom = floor;
}

void KLineLayout::CapturePaneRatios() {
  const int height = panes_.back().bottom - panes_.front().top;
  if (height == 0) return;
  for (int pane = 0; pane < pane_count(); ++pane) {
    ratios_[pane] = static_cast<double>(panes_[pane].Height()) / height;
  }
}

}  // namespace vexa
