// Radio buttons. Checking one clears the others of its parent, or of its button group.
#pragma once

#include <QRadioButton>

#include "platform/gui/paint/canvas.h"

namespace vexa {

class TXPRadioButton : public QRadioButton {
  Q_OBJECT

 public:
  explicit TXPRadioButton(QWidget* parent = nullptr);

 Q_SIGNALS:
  // It has become the checked one, whether by the user or from code.
  void OnClick();
};

// One that looks like a push button, and stays down while it is checked.
class TXPPushRadioButton : public TXPRadioButton {
  Q_OBJECT

 public:
  using TXPRadioButton::TXPRadioButton;

  QSize sizeHint() const override;

 Q_SIGNALS:
  // While connected, it draws the caption in place of the button.
  void OnDrawCaption(Canvas& canvas, const Rect& rect);

 protected:
  void paintEvent(QPaintEvent* event) override;
  bool hitButton(const QPoint& point) const override { return rect().contains(point); }
};

}  // namespace vexa
