#include "dialogs/capture/capture_selection.h"

#include <cstdlib>
#include <utility>

namespace vexa {
namespace {

constexpr int kEdgeReach = 4;
constexpr int kWobble = 8;

}  // namespace

void CaptureSelection::Press(QPoint point) {
  pressed_at_ = point;
  dragging_ = !shown_ || EdgeAt(point);
  if (!shown_) outline_ = {point, {0, 0}};
}

void CaptureSelection::Drag(QPoint point) {
  dragging_ = dragging_ || (point - pressed_at_).manhattanLength() > kWobble;
  if (!dragging_) return;
  if (shown_) {
    outline_.*grabbed_edge_ = IsHorizontal(grabbed_edge_) ? point.y() : point.x();
  } else {
    outline_ = {pressed_at_.x(), pressed_at_.y(), point.x(), point.y()};
  }
  NormaliseRect();
}

void CaptureSelection::Release(QPoint point) {
  Drag(point);
  shown_ = shown_ || point != pressed_at_;
}

Qt::CursorShape CaptureSelection::PickEdge(QPoint point) {
  if (!shown_) return Qt::CrossCursor;
  const Edge edge = EdgeAt(point);
  if (!edge) return Inside().Contains(point) ? Qt::SizeAllCursor : Qt::CrossCursor;
  grabbed_edge_ = edge;
  return IsHorizontal(edge) ? Qt::SizeVerCursor : Qt::SizeHorCursor;
}

CaptureSelection::Edge CaptureSelection::EdgeAt(QPoint point) const {
  const bool between_sides = outline_.left < point.x() && point.x() < outline_.right;
  const bool between_ends = outline_.top < point.y() && point.y() < outline_.bottom;
  for (const Edge edge : {&Rect::top, &Rect::bottom, &Rect::left, &Rect::right}) {
    const bool along = IsHorizontal(edge) ? between_sides : between_ends;
    const int across = IsHorizontal(edge) ? point.y() : point.x();
    if (along && std::abs(across - outline_.*edge) <= kEdgeReach) return edge;
  }
  return nullptr;
}

// An edge that is dragged past the opposite one becomes that one, and stays in the hand.
void CaptureSelection::NormaliseRect() {
  constexpr std::pair<Edge, Edge> kOpposites[] = {{&Rect::left, &Rect::right},
                                                  {&Rect::top, &Rect::bottom}};
  for (const auto& [low, high] : kOpposites) {
    if (outline_.*low <= outline_.*high) continue;
    std::swap(outline_.*low, outline_.*high);
    if (shown_) grabbed_edge_ = grabbed_edge_ == low ? high : low;
  }
}

}  // namespace vexa
