/*
 * Turns keys and mouse events into moves of the cross-hair, or of the chart under it. The arrows
 * mean different things by mode: among ticks they scroll and zoom, otherwise Up and Down change
 * which days are recalled. Every change of the cross-hair goes through SetCursor, which asks for a
 * repaint of the old and the new readout. It knows the old one from the region that Paint noted
 * down last.
 */
#include "trend/trend_input.h"

#include <algorithm>

#include "chart/trade/trade_lines.h"
#include "trend/trend_chart.h"
#include "views/view_settings.h"

namespace vexa {
namespace {

// So many trades stay in sight when the chart moves by a screen.
constexpr int kTradesKeptInSight = 5;

}  // namespace

bool TrendInput::OnKey(VirtualKey key, Qt::KeyboardModifiers modifiers) {
  switch (key) {
    case VirtualKey::kLeft:
    case VirtualKey::kRight:
      OnSideKey(key == VirtualKey::kRight ? +1 : -1, modifiers);
      return true;
    case VirtualKey::kUp:
    case VirtualKey::kDown:
      OnUprightKey(key == VirtualKey::kUp ? +1 : -1, modifiers);
      return true;
    case VirtualKey::kReturn:
      OnEnter();
      return true;
    case VirtualKey::kEscape:
      return OnEscape();
    default:
      return false;
  }
}

// With Ctrl or Shift it does something in tick mode alone, but OnKey reports the key as taken
// either way.
void TrendInput::OnSideKey(int step, Qt::KeyboardModifiers modifiers) {
  if (!(modifiers & (Qt::ControlModifier | Qt::ShiftModifier))) return StepCursor(step);
  if (!chart_.attr().InTickMode()) return;
  const int screen = chart_.ticks().Capacity(chart_.GetChartRect().Width());
  // With room for 80 trades, Ctrl moves by 75 and Shift by 40; with both held, Ctrl wins. Room for
  // 5 or fewer would give Ctrl a step of 0 or backwards, hence the minimum of 1 below.
  const int trades = modifiers & Qt::ControlModifier ? screen - kTradesKeptInSight : screen / 2;
  chart_.ScrollTicks(step * std::max(trades, 1));
}

void TrendInput::OnUprightKey(int step, Qt::KeyboardModifiers modifiers) {
  if (chart_.attr().InTickMode()) return chart_.SetTickZoom(chart_.ticks().zoom() + step);
  if (modifiers & Qt::ShiftModifier) return chart_.Recall(chart_.days().DayBeside(step));
  // Overlays show over today alone, until the user ends them.
  if (!chart_.days().overlays().empty()) return;
  RecallRange range = chart_.days().range();
  // From 5 days, Up goes to 4 and Down to 6.
  range.days -= step;
  chart_.Recall(range);
}

void TrendInput::KeepMinute(int slots_added) {
  if (!cursor_) return;
  TrendCursor same_minute = *cursor_;
  // A cross-hair at slot 300 goes to 60 when 240 slots in front of it are gone. If its own day
  // went, it stops at slot 0.
  same_minute.slot = std::max(same_minute.slot + slots_added, 0);
  SetCursor(same_minute);
}

void TrendInput::OnEnter() {
  if (!chart_.HasProperty(kEnterDoesNotCycleProperty)) {
    return chart_.PostToPage(Msg::kShowKLineChart);
  }
  // A step of 0 merely brings the cross-hair up, as there is none to move.
  cursor_ ? HideCursor() : StepCursor(0);
}

// Each press ends one thing only: the cross-hair, then the overlays, then the recalled days. With
// none of them left, the key goes on to the base.
bool TrendInput::OnEscape() {
  // The usual number of days has come along to a look, which ends first.
  const bool looks = chart_.days().ShowsToday() && chart_.covered();
  if (cursor_ && chart_.HasTrendData()) {
    HideCursor();
  } else if (!chart_.days().overlays().empty()) {
    chart_.EndOverlays();
  } else if (chart_.days().recalled() && !looks) {
    chart_.Recall({});
  } else {
    return false;
  }
  return true;
}

// It comes up on the last point. At either end of the trades, the chart moves under it.
void TrendInput::StepCursor(int step) {
  const TrendPlot& plot = chart_.scene().plot();
  if (plot.empty()) return;
  if (!cursor_) return SetCursor(TrendCursor{plot.LastSlot()});
  // The mouse can leave the cross-hair on a slot without a point, so the step starts from the
  // nearest one that has one.
  const int slot = plot.NearestSlot(cursor_->slot);
  const int next = plot.SlotBeside(slot, step);
  // An unchanged slot means that the plot ends here, and only ticks have more to scroll to.
  if (next == slot && chart_.attr().InTickMode()) chart_.ScrollTicks(step);
  SetCursor(TrendCursor{next});
}

// The mouse moves a cross-hair that is already up; only a double click brings one up.
void TrendInput::OnMouseMove(QPoint at) {
  if (!cursor_) return;
  const TrendScene& scene = chart_.scene();
  if (!scene.layout().Plot().Contains(at)) return OnLeave();
  SetCursor(TrendCursor{scene.SlotAt(at.x()), at.y()});
}

void TrendInput::OnDoubleClick(QPoint at) {
  const TrendScene& scene = chart_.scene();
  if (cursor_) return HideCursor();
  if (scene.plot().empty() || !scene.layout().Plot().Contains(at)) return;
  SetCursor(TrendCursor{scene.SlotAt(at.x()), at.y()});
}

void TrendInput::OnLeave() {
  // The slot stays, so that the arrow keys go on from there.
  if (cursor_) SetCursor(TrendCursor{cursor_->slot, cursor_->y, false});
}

void TrendInput::SetCursor(const std::optional<TrendCursor>& cursor) {
  // The new cursor is in place before Readout is asked below, so that gives the new region, while
  // `painted_` is still the old one.
  if (std::exchange(cursor_, cursor) == cursor) return;
  chart_.surface().update(painted_ + Readout().Region());
}

TrendReadout TrendInput::Readout() const { return {chart_.scene(), cursor_}; }

void TrendInput::Paint(Canvas& canvas) {
  const TrendReadout readout = Readout();
  readout.Paint(canvas);
  painted_ = readout.Region();
}

}  // namespace vexa
