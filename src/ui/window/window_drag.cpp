/*
 * Moves or sizes a window from the pointer's path. Begin notes the window, the zone and the
 * starting state, and MoveTo first offers the drag to the window manager. If that accepts, the
 * drag ends here; otherwise the geometry is worked out anew from the start, so that limits met on
 * the way leave no error behind. A drag is active while the window pointer is set, and so stops by
 * itself when the window is destroyed.
 */
#include "ui/window/window_drag.h"

#include <algorithm>

#include <QWidget>
#include <QWindow>

#include "platform/gui/paint/rect.h"

namespace vexa {
namespace {

struct ZoneTraits {
  HitZone zone;
  Qt::Edges edges;
  Qt::CursorShape cursor;
};

// Every HitZone needs a row, since TraitsOf dereferences what it finds without a check.
constexpr ZoneTraits kZones[] = {
    {HitZone::kClient, {}, Qt::ArrowCursor},
    {HitZone::kCaption, {}, Qt::ArrowCursor},
    {HitZone::kLeft, Qt::LeftEdge, Qt::SizeHorCursor},
    {HitZone::kRight, Qt::RightEdge, Qt::SizeHorCursor},
    {HitZone::kTop, Qt::TopEdge, Qt::SizeVerCursor},
    {HitZone::kBottom, Qt::BottomEdge, Qt::SizeVerCursor},
    {HitZone::kTopLeft, Qt::TopEdge | Qt::LeftEdge, Qt::SizeFDiagCursor},
    {HitZone::kTopRight, Qt::TopEdge | Qt::RightEdge, Qt::SizeBDiagCursor},
    {HitZone::kBottomLeft, Qt::BottomEdge | Qt::LeftEdge, Qt::SizeBDiagCursor},
    {HitZone::kBottomRight, Qt::BottomEdge | Qt::RightEdge, Qt::SizeFDiagCursor},
};

const ZoneTraits& TraitsOf(HitZone zone) {
  return *std::ranges::find(kZones, zone, &ZoneTraits::zone);
}

// Only the pulled edges move, and they stop at the smallest size instead of pushing the opposite
// edge. With left 100, right 300, a smallest width of 120 and a pull of 150, left becomes min(250,
// 180) = 180.
Rect Pulled(Rect rect, Qt::Edges edges, QPoint by, QSize smallest) {
  if (edges & Qt::LeftEdge) rect.left = std::min(rect.left + by.x(), rect.right - smallest.width());
  if (edges & Qt::TopEdge) rect.top = std::min(rect.top + by.y(), rect.bottom - smallest.height());
  if (edges & Qt::RightEdge) {
    rect.right = std::max(rect.right + by.x(), rect.left + smallest.width());
  }
  if (edges & Qt::BottomEdge) {
    rect.bottom = std::max(rect.bottom + by.y(), rect.top + smallest.height());
  }
  return rect;
}

}  // namespace

Qt::CursorShape CursorFor(HitZone zone) { return TraitsOf(zone).cursor; }

void WindowDrag::Begin(QWidget& window, HitZone zone, QPoint pointer, QSize smallest) {
  // Ending here also drops a drag that was still active.
  if (zone == HitZone::kClient || window.isMaximized() || window.isFullScreen()) return End();
  window_ = &window;
  zone_ = zone;
  start_pointer_ = pointer;
  start_geometry_ = window.geometry();
  // The default QSize is invalid, with -1 for both sides; this raises it to the window's minimum
  // and at least one pixel.
  smallest_ = smallest.expandedTo(window.minimumSize()).expandedTo({1, 1});
}

// It snaps to the screen's edges, and on Wayland nobody else may move a window. It knows no limit
// but the window's own minimum.
bool WindowDrag::HandToWindowManager() const {
  QWindow* window = window_->windowHandle();
  // A widget has no handle before its native window exists.
  if (!window) return false;
  if (zone_ == HitZone::kCaption) return window->startSystemMove();
  return smallest_ == window_->minimumSize() && window->startSystemResize(TraitsOf(zone_).edges);
}

void WindowDrag::MoveTo(QPoint pointer) {
  if (!active()) return;
  if (HandToWindowManager()) return End();
  const QPoint by = pointer - start_pointer_;
  window_->setGeometry(zone_ == HitZone::kCaption
                           ? start_geometry_.translated(by)
                           : QRect(Pulled(start_geometry_, TraitsOf(zone_).edges, by, smallest_)));
}

}  // namespace vexa
