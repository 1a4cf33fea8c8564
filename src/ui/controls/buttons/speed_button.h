// A flat button with a glyph, which never takes the keyboard.
#pragma once

#include <functional>

#include <QAbstractButton>

#include "platform/gui/paint/canvas.h"

namespace vexa {

class TSpeedButton : public QAbstractButton {
  Q_OBJECT

 public:
  using GlyphPainter = std::function<void(Canvas&, const Rect&)>;

  explicit TSpeedButton(GlyphPainter glyph, QWidget* parent = nullptr);

  // In a group other than 0 it stays down until it is pressed again, or until a sibling of the same
  // group goes down.
  void SetGroupIndex(int group);

 protected:
  void paintEvent(QPaintEvent* event) override;

 private:
  void ReleaseOthers();

  GlyphPainter glyph_;
  int group_ = 0;
};

}  // namespace vexa
