// The bar between two widgets. It only reports the drag; its owner moves things.
#pragma once

#include <functional>

#include <QWidget>

#include "platform/os/color.h"

namespace vexa {

class DragBar : public QWidget {
  Q_OBJECT

 public:
  static constexpr int kThickness = 3;

  DragBar(const char* name, std::function<Color()> color, QWidget* parent = nullptr);

  // For the widget above or left of it, whose edge there drags the bar as well.
  bool eventFilter(QObject* before, QEvent* event) override;

 Q_SIGNALS:
  // Where its top left corner would now lie on the screen.
  void Dragged(QPoint corner);
  void Dropped();

 protected:
  void paintEvent(QPaintEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;

 private:
  std::function<Color()> color_;
  std::optional<QPoint> grip_;
};

}  // namespace vexa
