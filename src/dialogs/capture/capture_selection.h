// The rectangle that the user draws on the frozen screen, and then adjusts by its edges.
#pragma once

#include "platform/gui/paint/rect.h"

namespace vexa {

class CaptureSelection {
 public:
  // These follow the left button.
  void Press(QPoint point);
  void Drag(QPoint point);
  void Release(QPoint point);
  // Notes the edge under the pointer, which the next drag will move, and gives the pointer's shape.
  Qt::CursorShape PickEdge(QPoint point);

  // False until the first rubber band has been released.
  bool shown() const { return shown_; }
  // All four of its edges are lines of the outline; the picture lies between them.
  const Rect& outline() const { return outline_; }
  Rect Inside() const { return outline_.Adjusted(1, 1, 0, 0); }

 private:
  using Edge = int Rect::*;

  static bool IsHorizontal(Edge edge) { return edge == &Rect::top || edge == &Rect::bottom; }
  Edge EdgeAt(QPoint point) const;
  void NormaliseRect();

  Rect outline_;
  bool shown_ = false;
  Edge grabbed_edge_ = &Rect::top;
  QPoint pressed_at_;
  // The hand wobbles in a double click, so a press away from the edges has to travel first.
  bool dragging_ = false;
};

}  // namespace vexa
