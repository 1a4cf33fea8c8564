#include "tradewindow/frame/drag_bar.h"

#include <QMouseEvent>

#include "platform/gui/paint/canvas.h"

namespace vexa {

DragBar::DragBar(const char* name, std::function<Color()> color, QWidget* parent)
    : QWidget(parent), color_(std::move(color)) {
  setObjectName(name);
}

bool DragBar::eventFilter(QObject*, QEvent* event) {
  constexpr int kReach = 6;
  if (!isVisible() || !event->isSinglePointEvent()) return false;
  const bool is_press =
      event->type() == QEvent::MouseButtonPress || event->type() == QEvent::MouseButtonDblClick;
  if (is_press) grip_.reset();
  const QPointF at = mapFromGlobal(static_cast<QSinglePointEvent*>(event)->globalPosition());
  const double past = width() > height() ? at.y() : at.x();
  return (grip_ || (is_press && past >= -kReach)) && QWidget::event(event);
}

void DragBar::paintEvent(QPaintEvent*) { Canvas(this).Fill(rect(), color_()); }

void DragBar::resizeEvent(QResizeEvent*) {
  setCursor(width() > height() ? Qt::SplitVCursor : Qt::SplitHCursor);
}

void DragBar::mousePressEvent(QMouseEvent* event) {
  if (event->button() == Qt::LeftButton) grip_ = mapFromGlobal(event->globalPosition()).toPoint();
}

void DragBar::mouseMoveEvent(QMouseEvent* event) {
  if (grip_) Q_EMIT Dragged(event->globalPosition().toPoint() - *grip_);
}

void DragBar::mouseReleaseEvent(QMouseEvent*) {
  if (std::exchange(grip_, std::nullopt)) Q_EMIT Dropped();
}

}  // namespace vexa
