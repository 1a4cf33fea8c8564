// The palette that drops down from a colour panel.
#pragma once

#include <optional>

#include "platform/gui/paint/rect.h"
#include "platform/os/color.h"
#include "ui/window/ewnd.h"

namespace vexa {

struct ColorPicked {
  static constexpr Msg kId = Msg::kColorPicked;
  Color color;
};

class TColorSelectLayer : public EWnd {
  Q_OBJECT

 public:
  explicit TColorSelectLayer(QWidget* owner);

  // Below `anchor`, or where the screen has room. A choice is sent to `notify` as ColorPicked.
  void Popup(const QWidget& anchor, Handle notify, Color current);

  static Rect SwatchRect(int row, int column);

 protected:
  void paintEvent(QPaintEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;

 private:
  Handle notify_ = Handle::kNone;
  Color current_ = Color::kBlack;
  QPoint pointer_;
};

}  // namespace vexa
