/*
 * Turns key presses on the chart into changes of its viewport, its cross-hair or its mode. Press
 * picks an action by key and modifiers, and scrolling and cursor steps first ask CanMove, so that
 * a busy or empty chart stays as it is. Scrolling changes the viewport and asks for a redraw.
 * Cursor steps end in PlaceCursor, which writes the cursor state shared with the mouse handler and
 * then moves the system pointer to match.
 */
#include "chart/kline/input/kline_keys.h"

#include <QCursor>

#include "chart/kline/kline_chart.h"
#include "views/panes/view_switching.h"
#include "views/view_settings.h"

namespace vexa {
namespace {

// So many bars stay in sight when the chart scrolls by a page.
constexpr int kPageOverlap = 5;

}  // namespace

KLineKeys::KLineKeys(TTechForm& view)
    : view_(view),
      model_(view.model()),
      viewport_(view.model().viewport()),
      cursor_(view.chart_cursor()) {}

// A key with an action here counts as handled even when nothing could move; Escape alone reports
// whether it found something to close.
bool KLineKeys::Press(VirtualKey key, Qt::KeyboardModifiers modifiers) {
  using enum VirtualKey;
  const bool modified = modifiers & (Qt::ControlModifier | Qt::ShiftModifier);
  if (key == kEscape) return Escape();
  if (key == kReturn) {
    Enter();
  } else if (key == kDelete) {
    view_.commands().Run(KLineAction::kDeleteIndicator);
  } else if (key == kUp || key == kDown) {
    Zoom(key == kUp ? +1 : -1);
  } else if (key == kLeft || key == kRight) {
    const int direction = key == kRight ? +1 : -1;
    // Ctrl scrolls by a page, Shift alone by half of one.
    modified ? Scroll(direction, modifiers & Qt::ControlModifier) : StepCursor(direction);
  } else if (key == kHome || key == kEnd) {
    JumpToEnd(key == kEnd, modified);
  } else {
    return false;
  }
  return true;
}

bool KLineKeys::CanMove() const { return !cursor_.IsBusy() && viewport_.VisibleBarCount() > 0; }

// The day's trend needs a day-based cycle and a bar under the cursor. Otherwise the key returns to
// the quote list, or toggles the cross-hair where a property rules that return out.
void KLineKeys::Enter() {
  const std::optional<int> position = cursor_.CursorBar(model_);
  if (CanMove() && position && model_.data().cycle().IsDayBased()) {
    ShowTrendOfDay(view_, model_.data().time_axis()[*position]);
  } else if (!view_.HasProperty(kEnterDoesNotCycleProperty)) {
    view_.ReturnToQuoteList();
  } else if (CanMove()) {
    cursor_.cross_hair = !cursor_.cross_hair;
    view_.PresentChart();
  }
}

bool KLineKeys::Escape() {
  if (cursor_.cross_hair) {
    view_.HideDataWindow();
  } else if (!model_.overlays().empty()) {
    view_.commands().RemoveOverlays();
  } else {
    return false;
  }
  return true;
}

void KLineKeys::Zoom(int step) {
  const int level = viewport_.zoom_level();
  if (model_.data().position_count() > 0) viewport_.SetZoomLevel(level + step);
  // The level is read back, so a step that left it unchanged costs no redraw.
  if (viewport_.zoom_level() == level) return;
  if (step < 0) viewport_.ScrollTo(viewport_.FirstVisibleBar());
  view_.RedrawChart();
}

void KLineKeys::Scroll(int direction, bool by_page) {
  if (!CanMove()) return;
  const int slots = viewport_.SlotCount();
  // With 100 slots a page moves 95 bars and half a page 50. The floor of 1 matters on a narrow
  // chart, where 4 slots would give a page of -1.
  const int step = std::max(by_page ? slots - kPageOverlap : slots / 2, 1);
  const int first = viewport_.FirstVisibleBar() + direction * step;
  direction < 0 ? viewport_.PinAt(first) : viewport_.ScrollTo(first);
  view_.RedrawChart();
}

void KLineKeys::StepCursor(int direction) {
  if (!CanMove()) return;
  const std::optional<int> from = cursor_.CursorBar(model_);
  if (!from) return PlaceCursor(viewport_.LastVisibleBar());

  // Among bars that share a pixel, a step goes on to the next pixel.
  const int newest = model_.data().position_count() - 1;
  int to = *from + direction;
  while (model_.XOf(to) == model_.XOf(*from)) to += direction;
  // A step right from the newest bar, say 99, gives 100 and is brought back to 99.
  to = std::clamp(to, 0, newest);

  const int first = viewport_.FirstVisibleBar();
  const bool past_newest = *from == newest && direction > 0;
  past_newest ? viewport_.FollowNewest() : viewport_.Reveal(to);
  if (viewport_.FirstVisibleBar() != first) view_.RedrawChart();
  PlaceCursor(to);
}

void KLineKeys::JumpToEnd(bool right, bool of_history) {
  // Without of_history the cross-hair goes to an edge of what shows; with it the chart scrolls and
  // the cross-hair is not placed anew.
  if (!cursor_.cross_hair || !CanMove()) return;
  if (!of_history)
    return PlaceCursor(right ? viewport_.LastVisibleBar() : viewport_.FirstVisibleBar());
  right ? viewport_.FollowNewest() : viewport_.PinAt(0);
  view_.RedrawChart();
}

// The pointer follows where the desktop lets it be moved; the cross-hair does not depend on that.
void KLineKeys::PlaceCursor(int position) {
  // CursorY reads the plot's scale, which must first fit the bars now in view.
  model_.Rescale();
  cursor_.point = QPoint(model_.XOf(position), CursorY(position));
  // Bars can share a pixel, so the exact position is kept beside the point.
  cursor_.aimed_position = position;
  cursor_.cross_hair = true;
  view_.PresentChart();
  view_.SetChartCursor(Qt::CrossCursor);
  // The point is stored before this move, so a mouse event for the same spot finds it unchanged,
  // and KLineMouse::Move returns before it clears aimed_position.
  QCursor::setPos(view_.surface().mapToGlobal(*cursor_.point));
}

// On the close, or on the spread of an arbitrage chart.
int KLineKeys::CursorY(int position) const {
  const IndicatorPlot plot = model_.PlotOf(0);
  const Rect plots = model_.layout().Plots();
  const int bar = model_.data().BarAt(position, plot.bars);
  const IDS* record = model_.data().record();
  // Where the position has no bar, the cross-hair keeps its height if it lies within the plots, or
  // else takes the middle of the main plot.
  if (bar < 0 || !record) {
    return cursor_.point && plots.Contains(*cursor_.point) ? cursor_.point->y()
                                                           : plot.rect.Center().y();
  }
  const double value = model_.data().partner()
                           ? model_.panes().Head(0).lines()[0].GetValue(0, bar)
                           : model_.data().prices().Value(*record, plot.bars[bar].close);
  return std::max(std::min(plot.Scale().Y(value), plot.rect.bottom), plots.top);
}

}  // namespace vexa
