// One drag of a border between panes. Dragging the page's own edge inwards opens a new pane.
#pragma once

#include <QWidget>

#include "views/panes/pane_tree.h"

namespace vexa {

// Lies over the page while a border is dragged, and shows where it would come to rest.
class TTranspWnd : public QWidget {
 public:
  explicit TTranspWnd(QWidget& page);

  void SetGuide(const Rect& guide);

 protected:
  void paintEvent(QPaintEvent* event) override;

 private:
  Rect guide_;
};

// Changes only the tree; the page places its views when the drag is over. The tree must not change
// otherwise in the meantime.
class SplitterDrag {
 public:
  SplitterDrag(QWidget& page, PaneTree& tree, PaneEdge edge, QPoint start);

  void MoveTo(QPoint point);

 private:
  int Along(QPoint point) const { return IsSideways(side_) ? point.x() : point.y(); }
  void ShowGuide();

  PaneTree& tree_;
  // The node whose children's border moves; null while the page's edge has not left its place.
  PaneNode* split_;
  Side side_;
  Rect span_;
  int position_;
  TTranspWnd overlay_;
};

}  // namespace vexa
