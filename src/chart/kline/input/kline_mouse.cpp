/*
 * Handles the mouse on the chart by way of one drag state in the shared cursor. Press decides from
 * the place of the click which drag begins, Move updates that drag or else the cross-hair and
 * pointer shape, and Release takes a copy, clears the state and applies the result. Dates scroll
 * while they are dragged, whereas a divider or a zone takes effect on release. Hover shows the tip
 * of a weight mark, and Move hides it once the pointer has gone far enough.
 */
#include "chart/kline/input/kline_mouse.h"

#include <QMouseEvent>

#include "chart/kline/input/kline_menus.h"
#include "chart/kline/kline_chart.h"

namespace vexa {
namespace {

// A narrower rubber band was meant as a click.
constexpr int kFewestZonePositions = 5;
// In pixels, around the pointer.
constexpr int kKLineTipReach = 3;
// In pixels up from the bottom of the main plot.
constexpr int kWeightMarkHeight = 6;

// Right and bottom lie outside the bounds: with x from 10 to 110, a pointer at 200 becomes 109.
// The lower limit is applied last, so an empty rect gives its left and top.
QPoint ClampedTo(const Rect& bounds, QPoint at) {
  return {std::max(std::min(at.x(), bounds.right - 1), bounds.left),
          std::max(std::min(at.y(), bounds.bottom - 1), bounds.top)};
}

}  // namespace

KLineMouse::KLineMouse(TTechForm& view)
    : view_(view), model_(view.model()), cursor_(view.chart_cursor()) {}

// The first match wins: title buttons, then dates, dividers and panes.
void KLineMouse::Press(const QMouseEvent& event) {
  if (event.button() != Qt::LeftButton) return;
  const QPoint at = event.pos();
  const KLineLayout& layout = model_.layout();
  if (const Rect button = view_.title_line().overlay_button(); button.Contains(at)) {
    PopupOverlayMenu(view_, view_.surface().mapToGlobal(QPoint(button.left, button.bottom)));
  } else if (view_.title_line().options_button().Contains(at)) {
    view_.PostToPage(Msg::kShowOptionBoard);
  } else if (layout.Dates().Contains(at)) {
    cursor_.drag = AxisDrag{static_cast<double>(at.x())};
  } else if (const std::optional<int> divider = layout.DividerAt(at)) {
    // The drag starts at the pane's present top, which Release compares with to tell whether the
    // divider has moved.
    cursor_.drag = DividerDrag{*divider, layout.Pane(*divider).top};
  } else if (const std::optional<int> pane = layout.PaneAt(at)) {
    PressInPane(*pane, at);
  }
  view_.PresentChart();
}

void KLineMouse::Move(const QMouseEvent& event) {
  const QPoint at = event.pos();
  if (tip_point_ && !Rect(*tip_point_, QSize(1, 1)).Inset(-kKLineTipReach).Contains(at)) {
    tip_point_.reset();
    TDrawView::HideToolTip();
  }
  // A menu may have taken the release.
  if (!(event.buttons() & Qt::LeftButton)) CancelDrag();
  // The keys move the pointer to where they have put the cross-hair.
  const std::optional<QPoint> before = std::exchange(cursor_.point, at);
  if (before == at) return;
  // The hand has moved the pointer, so the bar that the keys aimed at no longer holds.
  cursor_.aimed_position.reset();

  if (auto* divider = std::get_if<DividerDrag>(&cursor_.drag)) {
    // The number of panes may have fallen since the press.
    if (divider->divider >= model_.layout().pane_count()) return CancelDrag();
    divider->y = model_.layout().ClampDivider(divider->divider, at.y());
  } else if (auto* dates = std::get_if<AxisDrag>(&cursor_.drag)) {
    DragDates(*dates, at.x());
  } else if (auto* zone = std::get_if<ZoneDrag>(&cursor_.drag)) {
    zone->corner = ClampedTo(zone->bounds, at);
  } else {
    view_.SetChartCursor(ShapeAt(at));
    // With no drag under way, repainting around the old and new pointer is enough.
    return view_.PresentCursor(before);
  }
  view_.PresentChart();
}

void KLineMouse::Release(const QMouseEvent& event) {
  if (event.button() != Qt::LeftButton) return;
  // Copied first, because CancelDrag clears it.
  const auto drag = cursor_.drag;
  CancelDrag();
  const KLineLayout& layout = model_.layout();
  if (const auto* zone = std::get_if<ZoneDrag>(&drag)) return FinishZone(*zone);
  const auto* moved = std::get_if<DividerDrag>(&drag);
  if (moved && moved->divider < layout.pane_count() &&
      moved->y != layout.Pane(moved->divider).top) {
    model_.MoveDivider(moved->divider, moved->y);
    view_.RedrawChart();
  }
}

void KLineMouse::DoubleClick(const QMouseEvent& event) {
  if (event.button() != Qt::LeftButton || model_.data().position_count() == 0) return;
  // Outside the panes PaneAt gives no value, which does not equal 0, so such a click also goes to
  // ToggleEnlarged.
  if (model_.layout().PaneAt(event.pos()) == 0) {
    cursor_.cross_hair = !cursor_.cross_hair;
    cursor_.point = event.pos();
    view_.PresentChart();
  } else {
    model_.ToggleEnlarged(event.pos().y());
    view_.RedrawChart();
  }
}

void KLineMouse::Hover(QPoint at) {
  const QString text = view_.bar_list_shown() ? QString() : WeightTextAt(at);
  if (text.isEmpty()) return TDrawView::HideToolTip();
  tip_point_ = at;
  view_.ShowToolTipAt(at, text);
}

void KLineMouse::Leave() {
  cursor_.point.reset();
  view_.PresentChart();
}

void KLineMouse::CancelDrag() {
  // Curves are not smoothed while the dates are dragged.
  if (cursor_.Dragging<AxisDrag>()) view_.RedrawChart();
  if (!cursor_.Dragging<std::monostate>()) view_.PresentChart();
  // Cleared last, since both tests above read it.
  cursor_.drag = {};
}

void KLineMouse::PressInPane(int pane, QPoint at) {
  if (pane != 0) model_.SelectPane(pane);
  const KLineLayout& layout = model_.layout();
  if (!layout.Plots().Contains(at)) return;
  if (model_.SelectIndicatorAt(pane, at)) view_.RedrawChart();
  const Rect plot = layout.InnerPlot(pane);
  // A press above the inner plot may select an indicator but starts no band.
  if (at.y() >= plot.top) cursor_.drag = ZoneDrag{plot, at, at};
}

void KLineMouse::DragDates(AxisDrag& drag, int x) {
  KLineViewport& viewport = model_.viewport();
  // Whole bars are scrolled and the remainder stays in the anchor. With a pitch of 2.5, a move
  // from 100 to 108 gives 3 steps and an anchor of 107.5, so slow drags lose nothing. Dragging
  // right brings older bars in.
  const int steps = static_cast<int>((x - drag.anchor_x) / viewport.Pitch());
  if (steps == 0) return;
  drag.anchor_x += steps * viewport.Pitch();
  const int first = viewport.FirstVisibleBar();
  viewport.ScrollTo(first - steps);
  if (viewport.FirstVisibleBar() != first) view_.RedrawChart();
}

void KLineMouse::FinishZone(const ZoneDrag& zone) {
  const int left = std::min(zone.start.x(), zone.corner.x());
  const int right = std::max(zone.start.x(), zone.corner.x());
  // At a pitch of 2.5, a band 10 pixels wide spans 4 positions and is dropped as a click; 13
  // pixels give 5 and go on.
  const int count = static_cast<int>((right - left) / model_.viewport().Pitch());
  const auto axis = model_.data().time_axis();
  if (count < kFewestZonePositions || axis.empty()) return;
  const auto time_at = [&](int x) {
    return axis[std::min<size_t>(model_.PositionAt(x), axis.size() - 1)];
  };
  // Kept as times, because positions shift when older bars are loaded in front.
  const TimeRange range{time_at(left), time_at(right)};

  // The band stays in sight under the menu.
  cursor_.drag = zone;
  // A band drawn exactly level zooms without asking.
  const ZoneChoice choice =
      zone.start.y() == zone.corner.y()
          ? ZoneChoice::kZoom
          : AskWhatToDoWithZone(view_, view_.surface().mapToGlobal(zone.corner));
  CancelDrag();
  if (choice == ZoneChoice::kStatistics) view_.commands().ShowZoneStatistics(range);
  if (choice != ZoneChoice::kZoom) return;
  // Older bars may have come under the menu.
  model_.viewport().ZoomTo(model_.data().PositionFrom(range.from), count);
  view_.RedrawChart();
}

Qt::CursorShape KLineMouse::ShapeAt(QPoint at) const {
  if (model_.layout().Dates().Contains(at)) return Qt::SizeHorCursor;
  return model_.layout().DividerAt(at) ? Qt::SizeVerCursor : Qt::ArrowCursor;
}

QString KLineMouse::WeightTextAt(QPoint at) const {
  const KLineData& data = model_.data();
  const int above_base = model_.layout().Plot(0).bottom - at.y();
  const int position = model_.PositionAt(at.x());
  if (above_base < 0 || above_base >= kWeightMarkHeight || position >= data.position_count() ||
      !data.record()) {
    return {};
  }
  // The reach is turned into positions: at a pitch of 0.5, 3 pixels cover 6 positions on each
  // side, and at a pitch of 4 just the one under the pointer.
  const int reach = static_cast<int>(kKLineTipReach / model_.viewport().Pitch());
  const TimeRange range = RangeOfPositions(data.time_axis(), std::max(position - reach, 0),
                                           std::min(position + reach, data.position_count() - 1),
                                           data.cycle().IsDayBased());
  return data.weights().FormatWeightText(range, *data.record());
}

}  // namespace vexa
