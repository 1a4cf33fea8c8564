// The bar at the left edge of a docked widget, by which the user makes that wider or narrower.
#pragma once

#include <optional>

#include <QWidget>

namespace vexa {

class BoardSplitter : public QWidget {
  Q_OBJECT

 public:
  explicit BoardSplitter(QWidget& docked);

 Q_SIGNALS:
  // The drag has ended.
  void Moved();

 protected:
  void paintEvent(QPaintEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;

 private:
  QWidget& docked_;
  // During a drag: where on the screen the pointer would leave the widget no width.
  std::optional<int> far_end_;
};

}  // namespace vexa
