#include "tradewindow/frame/drag_bar.h"

#include <QMouseEvent>

#include "platform/gui/paint/canvas.h"

namespace vexa {

DragBar::DragBar(const char* name, std::function<Color()> color, QWidget* parent)
    : QWidget(parent), color_(std::move(color)) {
  setObjectName(name);
}

void DragBar::paintEvent(QPaintEvent*) { Canvas(this).Fill(rect(), color_()); }

void DragBar::resizeEvent(QResizeEvent*) {
  setCursor(width() > height() ? Qt::SplitVCursor : Qt::SplitHCursor);
}

void DragBar::mousePressEvent(QMouseEvent* event) {
  if (event->button() == Qt::LeftButton) grip_ = event->pos();
}

void DragBar::mouseMoveEvent(QMouseEvent* event) {
  if (grip_) Q_EMIT Dragged(event->globalPosition().toPoint() - *grip_);
}

void DragBar::mouseReleaseEvent(QMouseEvent*) {
  if (std::exchange(grip_, std::nullopt)) Q_EMIT Dropped();
}

}  // namespace vexa
