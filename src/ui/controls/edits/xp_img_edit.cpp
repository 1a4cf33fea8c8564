/*
 * Draws the picture for the field's present state and lets the line edit paint its text over it.
 * The frame is off and the base colour transparent, as they would cover the picture.
 */
#include "ui/controls/edits/xp_img_edit.h"

#include "platform/gui/paint/canvas.h"

namespace vexa {

TXPImgEdit::TXPImgEdit(QWidget* parent) : TXPEdit(parent) {
  setFrame(false);
  setAlignment(Qt::AlignLeft | Qt::AlignTop);
  // Has Qt repaint the field when the mouse enters or leaves, without which the hover picture
  // would come late.
  setAttribute(Qt::WA_Hover);
  QPalette see_through = palette();
  see_through.setColor(QPalette::Base, Qt::transparent);
  setPalette(see_through);
  connect(this, &TXPEdit::OnExit, this, &QLineEdit::deselect);
}

void TXPImgEdit::SetImages(ImageList images) {
  images_ = std::move(images);
  updateGeometry();
  update();
}

void TXPImgEdit::SetClientRectTop(int top) {
  constexpr int kLineEditsOwnMargin = 1;
  // A top of 5 sets a margin of 4.
  setTextMargins(textMargins().left(), top - kLineEditsOwnMargin, 0, 0);
}

void TXPImgEdit::SetImage(int& slot, int index) {
  slot = index;
  update();
}

void TXPImgEdit::SetColor(QPalette::ColorRole role, Color color) {
  QPalette changed = palette();
  changed.setColor(role, ToQColor(color));
  setPalette(changed);
}

int TXPImgEdit::CurrentImage() const {
  if (!isEnabled()) return disable_image_;
  if (hasFocus()) return editing_image_;
  return underMouse() ? hover_image_ : normal_image_;
}

void TXPImgEdit::paintEvent(QPaintEvent* event) {
  if (images_.Count() == 0) return;
  {
    // The canvas must be gone before the line edit paints, as Qt allows one painter at a time on a
    // widget.
    Canvas canvas(this);
    images_.Draw(canvas, {}, CurrentImage());
  }
  TXPEdit::paintEvent(event);
}

}  // namespace vexa
