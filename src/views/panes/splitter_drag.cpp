#include "views/panes/splitter_drag.h"

#include "platform/gui/paint/canvas.h"

namespace vexa {

TTranspWnd::TTranspWnd(QWidget& page) : QWidget(&page) {
  setAttribute(Qt::WA_TransparentForMouseEvents);
  setGeometry(page.rect());
  show();
}

void TTranspWnd::SetGuide(const Rect& guide) {
  update(guide_);
  guide_ = guide;
  update(guide_);
}

void TTranspWnd::paintEvent(QPaintEvent*) { Canvas(this).Invert(guide_); }

SplitterDrag::SplitterDrag(QWidget& page, PaneTree& tree, PaneEdge edge, QPoint start)
    : tree_(tree),
      split_(edge.node->parent),
      side_(edge.side),
      span_(edge.node->rect),
      position_(Along(start)),
      overlay_(page) {
  ShowGuide();
}

void SplitterDrag::MoveTo(QPoint point) {
  const int distance = Along(point) - position_;
  if (!split_) {
    const bool inwards = IsFirst(side_) ? distance > 0 : distance < 0;
    if (!inwards) return;
    split_ = tree_.Split(tree_.top(), side_, 0).parent;
  }
  position_ += tree_.MoveBorder(*split_, distance);
  ShowGuide();
}

void SplitterDrag::ShowGuide() {
  const int from = position_ - 1;
  const int to = position_ + 2;
  overlay_.SetGuide(IsSideways(side_) ? Rect(from, span_.top, to, span_.bottom)
                                      : Rect(span_.left, from, span_.right, to));
}

}  // namespace vexa
