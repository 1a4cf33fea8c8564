/*
 * Resizes the frame and paints its edge from an event filter, so that the frame's own class needs
 * no code for either. The contents margins tie the parts together: they keep the children off the
 * painted ring, and the rectangle inside them decides which zone a point falls in. A change of
 * window state resets the margins, and from then on painting and hit testing agree with them. A
 * left press starts a drag in the zone under it, moves feed the drag, and a release ends it.
 */
#include "shell/frame/frame_border.h"

#include <QMouseEvent>
#include <QWidget>

#include "platform/gui/paint/canvas.h"
#include "ui/skin/skin.h"

namespace vexa {
namespace {

constexpr int kThickness = 3;

// By row and column: before the inside, along it, past it.
constexpr HitZone kZones[3][3] = {
    {HitZone::kTopLeft, HitZone::kTop, HitZone::kTopRight},
    {HitZone::kLeft, HitZone::kClient, HitZone::kRight},
    {HitZone::kBottomLeft, HitZone::kBottom, HitZone::kBottomRight},
};

// Adds two comparisons to get 0, 1 or 2, the index into kZones. `last` is inclusive, as
// QRect::right() and bottom() are. In a frame 640 wide the inside runs from 3 to 636, so x = 2
// gives 0, 3 and 636 give 1, and 637 gives 2.
int BandOf(int position, int first, int last) { return (position >= first) + (position > last); }

}  // namespace

FrameBorder::FrameBorder(QWidget& frame) : frame_(frame) {
  // The larger minimum holds until the window first becomes a normal one, when FollowWindowState
  // lowers it.
  frame.setMinimumSize(kFirstNormalFrame);
  // Without this attribute Qt sends the frame no hover events, and the cursor would not follow the
  // border.
  frame.setAttribute(Qt::WA_Hover);
  frame.setContentsMargins(QMargins() + kThickness);
  frame.installEventFilter(this);
}

bool FrameBorder::eventFilter(QObject*, QEvent* event) {
  switch (event->type()) {
    case QEvent::WindowStateChange:
      FollowWindowState();
      break;
    case QEvent::Paint:
      Paint();
      break;
    // Unlike mouse moves these also come from over the children, which inherit the cursor.
    case QEvent::HoverEnter:
    case QEvent::HoverMove:
      // During a drag the cursor keeps the shape it began with, even when the pointer strays off
      // the border.
      if (!drag_.active()) ShowCursorFor(static_cast<QHoverEvent*>(event)->position().toPoint());
      break;
    case QEvent::MouseButtonPress:
      BeginDrag(*static_cast<QMouseEvent*>(event));
      break;
    case QEvent::MouseMove:
      // Global coordinates, because the frame's own origin shifts while it is resized from the
      // left or the top.
      drag_.MoveTo(static_cast<QMouseEvent*>(event)->globalPosition().toPoint());
      break;
    case QEvent::MouseButtonRelease:
      drag_.End();
      break;
    default:
      break;
  }
  // The filter only watches: with false the frame still gets each event, its own painting
  // included.
  return false;
}

bool FrameBorder::FillsScreen() const { return frame_.isMaximized() || frame_.isFullScreen(); }

void FrameBorder::FollowWindowState() {
  frame_.setContentsMargins(QMargins() + (FillsScreen() ? 0 : kThickness));
  // A minimised or maximised window has other state bits set, so it leaves the minimum as it was.
  if (frame_.windowState() == Qt::WindowNoState) frame_.setMinimumSize(kSmallestFrame);
}

void FrameBorder::Paint() {
  if (FillsScreen()) return;
  const SkinColors& colors = CurrentSkin().colors;
  Canvas canvas(&frame_);
  Rect ring = frame_.rect();
  // Three rings, each one pixel further in than the last, match the kThickness of 3 that the
  // margins keep free. Change the number of colours and the thickness together.
  for (const Color color :
       {colors.window_border_outer, colors.window_border_middle, colors.window_border_inner}) {
    canvas.Frame(ring, color);
    ring = ring.Inset(1);
  }
}

HitZone FrameBorder::ZoneAt(QPoint point) const {
  // Without margins the outermost pixels belong to the contents, so no point may count as an edge.
  if (FillsScreen()) return HitZone::kClient;
  const QRect inside = frame_.contentsRect();
  return kZones[BandOf(point.y(), inside.top(), inside.bottom())]
               [BandOf(point.x(), inside.left(), inside.right())];
}

void FrameBorder::ShowCursorFor(QPoint point) {
  const Qt::CursorShape shape = CursorFor(ZoneAt(point));
  // Hover moves come in quick succession, so the cursor is set only when its shape changes.
  if (frame_.cursor().shape() != shape) frame_.setCursor(shape);
}

void FrameBorder::BeginDrag(const QMouseEvent& press) {
  if (press.button() != Qt::LeftButton) return;
  drag_.Begin(frame_, ZoneAt(press.pos()), press.globalPosition().toPoint());
}

}  // namespace vexa
