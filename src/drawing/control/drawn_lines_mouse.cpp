// A line is placed or moved by clicks or by a drag.
#include "drawing/control/drawn_lines.h"
#include "drawing/control/line_tools.h"
#include "indicator/chart_math.h"
#include "platform/os/format.h"
#include "platform/os/prompt.h"
#include "ui/window/press_note.h"

namespace vexa {
namespace {

constexpr int kMostTipDecimals = 4;

// Null when the kind may be drawn there.
const char* RegressionRefusal(DrawingKind kind, int pane, const LineChart& chart) {
  if (!IsRegression(kind)) return nullptr;
  if (pane != 0) return "线性回归带和回归通道只能在主图上绘制。  ";
  if (chart.AllowsRegression()) return nullptr;
  return "线性回归带和回归通道只能在非商品叠加状态下的 K 线、BAR 线和宝塔线上绘制。  ";
}

}  // namespace

bool DrawnLines::LineMouseDown(QPoint point) {
  FollowChart();
  // Tested after FollowChart, which may have ended the gesture. A running gesture takes every
  // press as its next click.
  if (!gesture_) return LineTools::Current().kind() ? BeginLine(point) : PickUpLine(point);
  PlaceLineAnchor(point, true);
  return true;
}

bool DrawnLines::LineMouseUp(QPoint point) {
  FollowChart();
  if (!gesture_) return false;
  // Brings the gesture to the release point before it is asked whether it was dragged.
  DragLine(point);
  // A press and release on the spot leave the line hanging on the pointer until the next press
  // sets it down. After a drag, this release sets it down. The flag is cleared in both cases.
  const bool ends_drag = std::exchange(picking_up_, false) && gesture_->dragged();
  if (gesture_->placing() || ends_drag) PlaceLineAnchor(point, false);
  return true;
}

bool DrawnLines::LineDoubleClick(QPoint point) {
  const std::vector<Hit> hits = HitsAt(point);
  // Qt sends a double click in place of the second press, so with a drawing tool it must count as
  // a press.
  if (LineTools::Current().kind()) return LineMouseDown(point);
  // Searches all hits, so a text line can be opened even when another line comes first.
  const auto text = std::ranges::find(hits, DrawingKind::kText,
                                      [this](Hit hit) { return lines()[hit.index].kind; });
  if (text == hits.end()) return gesture_ ? LineMouseDown(point) : !hits.empty();
  // The first of the two clicks has picked it up.
  EndGesture();
  const LineOwner owner = list_.owner();
  const TLine line = lines()[text->index];
  if (auto edited = EditTextLine(line, OnReload::kCloses)) Replace(owner, line, std::move(edited));
  return true;
}

LineCursor DrawnLines::LineMouseMove(QPoint point) {
  FollowChart();
  if (gesture_) return DragLine(point);
  return LineTools::Current().kind() ? AimTool(point) : Hover(point);
}

void DrawnLines::LineMouseLeave() {
  // Without a gesture this clears just the hover and snap marks. A running gesture outlives the
  // pointer's leaving.
  if (!gesture_) EndGesture();
}

bool DrawnLines::ShowLineHoverTip(QPoint point) {
  const std::vector<Hit> hits = HitsAt(point);
  if (gesture_ || hits.empty()) return false;
  const TLine& line = lines()[hits.front().index];
  // HitsAt finds lines only inside a pane, so the context exists here.
  const CLineContext context = *ContextAt(point);
  // Sub-charts take their decimals from the top of their range, kept within 0 to 4. The value
  // shown is the one at the pointer's height, not an anchor's.
  const int decimals = line.pane == 0
                           ? context.decimals
                           : std::clamp(CountDecimals(context.range.max), 0, kMostTipDecimals);
  chart_.ShowToolTipAt(point, Format("%s（点击右键修改属性）\r\n%.*f", line.info().name, decimals,
                                     context.PriceAt(point.y()) * context.price_factor));
  return true;
}

LinePointer DrawnLines::PointerAt(QPoint point, int pane) const {
  return {point, LineTools::Current().snap && pane == 0};
}

bool DrawnLines::BeginLine(QPoint point) {
  const std::optional<CLineContext> context = ContextAt(point);
  // False leaves the press to the chart. A refused regression below returns true instead, since
  // the user has been answered.
  if (!context || list_.owner().empty() || lines().size() >= kMaxDrawnLines) return false;
  const DrawingKind kind = LineTools::Current().kind()->kind;
  if (const char* refusal = RegressionRefusal(kind, context->pane, chart_)) {
    ShowInformation(refusal);
    return true;
  }
  TLine blank = *CreateLine(static_cast<int>(kind));
  // LiesIn needs both to find the line's pane again, so they are set before the first anchor is
  // placed.
  blank.pane = context->pane;
  blank.formula = context->formula;
  gesture_.emplace(std::move(blank));
  gesture_pane_ = context->pane;
  PlaceLineAnchor(point, true);
  return true;
}

bool DrawnLines::PickUpLine(QPoint point) {
  const std::vector<Hit> hits = HitsAt(point);
  if (hits.empty()) return false;
  const auto [index, code] = hits.front();
  // Read before ReleaseToolButton, which resets the tool to kNone.
  const LineTool tool = LineTools::Current().tool();
  if (tool == LineTool::kNone) {
    chart_.HideDataWindow();
    gesture_.emplace(lines()[index], code, point);
    gesture_pane_ = ContextAt(point)->pane;
    // Stays valid for the whole move, as LoadLines and Change both end a moving gesture before the
    // list changes.
    moved_ = index;
    picking_up_ = true;
    chart_.LineSurface().update();
    return true;
  }
  LineTools::Current().ReleaseToolButton();
  TLine hidden = lines()[index];
  hidden.visible = false;
  Replace(list_.owner(), lines()[index],
          tool == LineTool::kHide ? std::optional(hidden) : std::nullopt);
  return true;
}

void DrawnLines::PlaceLineAnchor(QPoint point, bool pressed) {
  const std::optional<CLineContext> context = ContextOfGesture();
  if (!context) return EndGesture();
  const LineGesture::Outcome outcome =
      gesture_->Click(*context, PointerAt(point, context->pane), pressed);
  chart_.LineSurface().update();
  if (outcome == LineGesture::Outcome::kDone) {
    // A copy, because FinishLine and Replace both destroy gesture_ while they still need its
    // lines.
    const LineGesture done = *gesture_;
    return done.placing() ? FinishLine(done.line())
                          : Replace(list_.owner(), *done.original(), done.line());
  }
  if (outcome == LineGesture::Outcome::kRefused &&
      context->IsOnEarlierDay(context->ClampToChart(point).x())) {
    TellHeldBack(chart_.LineSurface(), "分时图只能在当日画线");
  }
  // A line that was dragged to where it cannot be goes back.
  const bool drag_is_over = !pressed && !gesture_->placing();
  // A gesture whose first anchor was refused is dropped. A refused press during a move keeps the
  // line in hand, so the user can try elsewhere.
  if (!gesture_->begun() || drag_is_over) EndGesture();
}

void DrawnLines::FinishLine(TLine line) {
  // Kept from before the text dialog, during which the chart may turn to another owner.
  const LineOwner owner = list_.owner();
  const QPointer alive(this);
  LineTools::Current().ReleaseToolButton();
  if (line.kind == DrawingKind::kText) {
    line.color = ContrastToChart();
    // The new line is not in the list yet, so a reload cannot outdate it and need not close the
    // dialog. Cancelling stores nothing.
    std::optional<TLine> written = EditTextLine(line, OnReload::kStaysOpen);
    if (!written) return;
    line = std::move(*written);
  }
  Change(owner, [&line](std::vector<TLine>& lines) { lines.push_back(line); });
  if (alive) Q_EMIT LineDrawn();
}

LineCursor DrawnLines::DragLine(QPoint point) {
  if (const std::optional<CLineContext> context = ContextOfGesture()) {
    gesture_->TrackMouse(*context, PointerAt(point, context->pane));
    // A line that moves as a whole has no single anchor to snap.
    if (!gesture_->moves_whole()) MarkLineAnchor(*context, context->ClampToChart(point));
    chart_.LineSurface().update();
  }
  if (gesture_->placing()) return LineCursor::kCross;
  return gesture_->moves_whole() ? LineCursor::kHolding : LineCursor::kAnchor;
}

LineCursor DrawnLines::AimTool(QPoint point) {
  const std::optional<CLineContext> context = ContextAt(point);
  if (!context) {
    // Outside the panes no anchor can be placed, so the old snap mark must go.
    EndGesture();
    return LineCursor::kNone;
  }
  MarkLineAnchor(*context, point);
  const DrawingKindInfo& kind = *LineTools::Current().kind();
  // Only a hint while aiming; BeginLine does the refusing.
  if (context->pane != 0 && IsRegression(kind.kind)) {
    chart_.ShowToolTipAt(point, Format("不可在副图上画%s", kind.name));
  }
  return LineCursor::kCross;
}

LineCursor DrawnLines::Hover(QPoint point) {
  // Kept so that DeleteHeldLine can look again when the lines have moved under a resting pointer.
  hover_point_ = point;
  const std::vector<Hit> before = std::exchange(hovered_, HitsAt(point));
  // Handles depend on which lines are hovered, not on which part, so moving from body to anchor
  // needs no repaint.
  if (!std::ranges::equal(before, hovered_, {}, &Hit::index, &Hit::index)) {
    chart_.LineSurface().update();
  }
  if (hovered_.empty()) return LineCursor::kNone;
  if (LineTools::Current().tool() == LineTool::kDelete) return LineCursor::kRubber;
  if (LineTools::Current().tool() == LineTool::kHide) return LineCursor::kHide;
  return hovered_.front().code == kLineBodyHit ? LineCursor::kHand : LineCursor::kAnchor;
}

void DrawnLines::MarkLineAnchor(const CLineContext& context, QPoint point) {
  // With snapping off, or in a sub-chart, the mark becomes empty, which also removes an earlier
  // one.
  const auto mark = PointerAt(point, context.pane).snap ? context.SnapToBar(point) : std::nullopt;
  if (std::exchange(snap_mark_, mark) != mark) chart_.LineSurface().update();
}

}  // namespace vexa
