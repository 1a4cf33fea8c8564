/*
 * Keeps a chart's line list, running gesture, hover marks and snap mark in step with the bars the
 * chart shows, and paints them. Painting, hit testing and changes first call FollowChart, which
 * reloads once the chart has turned to another owner. Edits go through Change, which ends the
 * gesture, because stored indices would no longer fit, hands the edit to the list and then signals
 * LinesChanged. A reload that meets an open dialog waits in reload_pending_ until that dialog has
 * closed.
 */
#include "drawing/control/drawn_lines.h"

#include "drawing/control/line_tools.h"
#include "drawing/paint/line_painter.h"
#include "platform/os/prompt.h"
#include "views/records/view_attr.h"

namespace vexa {

DrawnLines::DrawnLines(LineChart& chart) : chart_(chart) {
  connect(&list_, &LineList::Outdated, this, &DrawnLines::LoadLines);
  // Releasing the tool button counts as a change of tool too, so it also ends a gesture.
  connect(&LineTools::Current(), &LineTools::ToolChanged, this, &DrawnLines::EndGesture);
  // RunLineDialog posts this after each dialog. It loads only if LoadLines had to put a reload
  // off.
  mailbox_.On(Msg::kReloadDrawnLines, [this] {
    if (reload_pending_) LoadLines();
  });
}

std::optional<PackedDateTime> DrawnLines::FirstNeededBar() const {
  std::optional<PackedDateTime> first;
  // Until the list has followed the chart, its stamps belong to another owner's bars.
  if (chart_.ShownLineOwner() != list_.owner()) return first;
  for (const TLine& line : lines()) {
    if (!line.visible || line.info().Has(DrawingKindInfo::kLevel)) continue;
    for (const LineAnchor& anchor : line.anchors) {
      first = std::min(first.value_or(anchor.stamp), anchor.stamp);
    }
  }
  return first;
}

void DrawnLines::LoadLines() {
  // The rejected dialog still holds a line. The load happens on the posted message, when dialog_
  // is null again and this line clears the flag.
  reload_pending_ = !dialog_.isNull();
  if (reload_pending_) return dialog_->reject();
  const LineOwner owner = chart_.ShownLineOwner();
  // New data need not cost the user a line that is half placed.
  if (owner != list_.owner() || !gesture_ || !gesture_->placing()) EndGesture();
  // These are indices into the list that is about to be replaced, and a gesture that goes on
  // placing has skipped EndGesture.
  hovered_.clear();
  list_.Load(owner);
  chart_.LineSurface().update();
  Q_EMIT LinesChanged();
}

void DrawnLines::PaintLines(Canvas& canvas) {
  FollowChart();
  if (reload_pending_ || (lines().empty() && !gesture_ && !snap_mark_)) return;
  // Built once for each paint, not once for each line. A line may lie in several panes and is then
  // painted in each.
  std::array<std::optional<CLineContext>, kMaxChartWindows> contexts;
  for (size_t pane = 0; pane < contexts.size(); ++pane) contexts[pane] = ContextOf(pane);
  const auto paint = [&](const TLine& line, bool handles) {
    for (const std::optional<CLineContext>& context : contexts) {
      if (!context || !line.LiesIn(*context)) continue;
      if (const auto shape = LayOutLine(line, *context)) PaintDrawnLine(canvas, *shape, handles);
    }
  };
  for (size_t index = 0; index < lines().size(); ++index) {
    // The gesture holds the moved copy, painted last with its handles, so the stored one is left
    // out.
    if (gesture_ && !gesture_->placing() && index == moved_) continue;
    paint(lines()[index], std::ranges::count(hovered_, index, &Hit::index) > 0);
  }
  if (gesture_) paint(gesture_->line(), !gesture_->placing());
  // Snapping works on pane 0 alone, so the mark needs no other context.
  if (!snap_mark_ || !contexts[0]) return;
  if (const auto center = contexts[0]->ToPixel(*snap_mark_)) PaintSnapMark(canvas, *center);
}

bool DrawnLines::DeleteHeldLine() {
  // Keys and quotes move the lines under a pointer at rest.
  if (!hovered_.empty()) Hover(hover_point_);
  // Judged after Hover, which may reload the list and so end the gesture.
  const bool moving = gesture_ && !gesture_->placing();
  // A pointer on a line's body does not hold the line; the first hit must be an anchor.
  if (!moving && (hovered_.empty() || hovered_.front().code == kLineBodyHit)) return false;
  Replace(list_.owner(), lines()[moving ? moved_ : hovered_.front().index], std::nullopt);
  return true;
}

void DrawnLines::DeleteAllLines(const QString& question) {
  // Taken before the question, so the answer applies to the lines that were asked about even if
  // the chart turns meanwhile.
  const LineOwner owner = chart_.ShownLineOwner();
  const QPointer alive(this);
  if (!Confirm(question) || !alive) return;
  Change(owner, [this](std::vector<TLine>& lines) {
    std::erase_if(lines, [this](const TLine& line) { return !IsWithHiddenFormula(line); });
  });
}

void DrawnLines::HideAllLines() {
  const LineOwner owner = chart_.ShownLineOwner();
  const QPointer alive(this);
  if (Confirm("是否隐藏当前页面的所有画线？  ") && alive) SetAllVisible(owner, false);
}

void DrawnLines::ShowAllLines() { SetAllVisible(chart_.ShownLineOwner(), true); }

void DrawnLines::LeaveFormulas(const std::vector<int>& shown) {
  Change(chart_.ShownLineOwner(), [&shown](std::vector<TLine>& lines) {
    for (TLine& line : lines) {
      // With shown = {0, 7, 9}, a line in pane 2 without a formula gets 9. Lines in pane 0, or in
      // pane 3 and beyond, stay as they are.
      const bool in_sub_chart = line.pane > 0 && line.pane < std::ssize(shown);
      if (line.formula == 0 && in_sub_chart) line.formula = shown[line.pane];
    }
  });
}

void DrawnLines::FollowChart() {
  // While a reload is pending nothing happens here, or each paint and mouse move would reject the
  // dialog again.
  if (!reload_pending_ && chart_.ShownLineOwner() != list_.owner()) LoadLines();
}

std::optional<CLineContext> DrawnLines::ContextOf(int pane) const {
  CLineContext context{.pane = pane};
  if (!chart_.BuildLineContext(context, pane) || context.empty()) return std::nullopt;
  return context;
}

std::optional<CLineContext> DrawnLines::ContextOf(const TLine& line) const {
  for (size_t pane = 0; pane < kMaxChartWindows; ++pane) {
    const std::optional<CLineContext> context = ContextOf(static_cast<int>(pane));
    if (context && line.LiesIn(*context)) return context;
  }
  return std::nullopt;
}

// The user does not see it, and means no such line when he says all.
bool DrawnLines::IsWithHiddenFormula(const TLine& line) const {
  // Formula 0 means that the line belongs to its pane, so it never counts as hidden, even if the
  // chart lacks that pane.
  return line.formula != 0 && !ContextOf(line);
}

std::optional<CLineContext> DrawnLines::ContextAt(QPoint point) const {
  for (size_t pane = 0; pane < kMaxChartWindows; ++pane) {
    const std::optional<CLineContext> context = ContextOf(pane);
    if (context && context->Holds(point)) return context;
  }
  return std::nullopt;
}

std::optional<CLineContext> DrawnLines::ContextOfGesture() const {
  const std::optional<CLineContext> context = ContextOf(gesture_pane_);
  // Needs a gesture. The pane may have turned to another formula since the gesture began.
  return context && gesture_->line().LiesIn(*context) ? context : std::nullopt;
}

std::vector<DrawnLines::Hit> DrawnLines::HitsAt(QPoint point) {
  FollowChart();
  std::vector<Hit> hits;
  const std::optional<CLineContext> context = lines().empty() ? std::nullopt : ContextAt(point);
  if (!context || reload_pending_) return hits;
  for (size_t index = 0; index < lines().size(); ++index) {
    if (!lines()[index].LiesIn(*context)) continue;
    const std::optional<LineShape> shape = LayOutLine(lines()[index], *context);
    const int code = shape ? shape->HitTest(point) : kLineMissed;
    // Hits keep the list's order, so front() is the earliest of the lines under the point, and
    // callers act on that one.
    if (code != kLineMissed) hits.push_back({index, code});
  }
  return hits;
}

void DrawnLines::EndGesture() {
  // Tested before the resets, which wipe out the reason to repaint.
  if (gesture_ || snap_mark_ || !hovered_.empty()) chart_.LineSurface().update();
  gesture_.reset();
  snap_mark_.reset();
  hovered_.clear();
}

void DrawnLines::Change(const LineOwner& owner, const LineEdit& edit) {
  FollowChart();
  EndGesture();
  chart_.LineSurface().update();
  // A failed save opens a message box, and this object may be gone when it closes.
  const QPointer alive(this);
  list_.Change(owner, edit);
  if (alive) Q_EMIT LinesChanged();
}

void DrawnLines::Replace(const LineOwner& owner, const TLine& line,
                         std::optional<TLine> replacement) {
  // Both arguments may be the list's own.
  Change(LineOwner(owner), [line, &replacement](std::vector<TLine>& lines) {
    // Found by value, since the edit may run on the stored lines, where an index could mean
    // another line. Of two equal lines the first is changed; if none is left, nothing happens.
    const auto found = std::ranges::find(lines, line);
    if (found == lines.end()) return;
    if (replacement) {
      *found = *replacement;
    } else {
      lines.erase(found);
    }
  });
}

void DrawnLines::SetAllVisible(const LineOwner& owner, bool visible) {
  Change(owner, [this, visible](std::vector<TLine>& lines) {
    for (TLine& line : lines) {
      if (!IsWithHiddenFormula(line)) line.visible = visible;
    }
  });
}

}  // namespace vexa
