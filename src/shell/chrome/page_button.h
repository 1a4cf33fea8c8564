// A button of the page bar: a tab while the bar runs down the side, else a plain caption.
#pragma once

#include <QAbstractButton>

#include "platform/gui/paint/rect.h"
#include "platform/os/color.h"

namespace vexa {

class Canvas;

class PageButton : public QAbstractButton {
 public:
  enum class Kind { kPlain, kWithArrow };

  PageButton(QWidget* parent, Kind kind);

  // It stands for the open page. A click alone does not change that.
  bool IsCurrent() const { return current_; }
  void SetCurrent(bool current);

  bool IsUpright() const { return width() < height(); }
  bool ArrowWasPressed() const { return arrow_pressed_; }

 protected:
  void paintEvent(QPaintEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;

 private:
  void PaintUpright(Canvas& canvas, bool hot, Color text_color) const;
  void PaintFlat(Canvas& canvas, bool hot, Color text_color) const;

  const Kind kind_;
  bool current_ = false;
  bool arrow_pressed_ = false;
};

}  // namespace vexa
