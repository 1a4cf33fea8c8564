/*
 * A check box that Qt paints until pictures are set. From then on it draws the picture for its
 * check and look, and the caption beside it.
 */
#include "ui/controls/buttons/xp_check_box.h"

#include "ui/controls/buttons/xp_button.h"
#include "ui/controls/focus_events.h"
#include "ui/style/indicator_look.h"

namespace vexa {

TXPCheckBox::TXPCheckBox(QWidget* parent) : QCheckBox(parent) {
  setAttribute(Qt::WA_Hover);
  FocusEvents::Forward(this);
  connect(this, &QCheckBox::toggled, this, &TXPCheckBox::OnClick);
}

void TXPCheckBox::SetImages(ImageList images) {
  images_ = std::move(images);
  update();
}

void TXPCheckBox::SetImage(bool checked, Look look, int index) {
  // ImageOf gives a reference into the table, so this writes the entry itself.
  ImageOf(checked, look) = index;
  update();
}

void TXPCheckBox::keyPressEvent(QKeyEvent* event) {
  if (!LeavesArrow(*this, *event)) QCheckBox::keyPressEvent(event);
}

void TXPCheckBox::paintEvent(QPaintEvent* event) {
  if (images_.Count() == 0) return QCheckBox::paintEvent(event);
  Canvas canvas(this);
  // Indexes start at 0, so a state that was given none shows the first picture.
  images_.Draw(canvas, {}, ImageOf(isChecked(), CheckBoxLook(LookOf(*this), hasFocus())));
  canvas.SetFont(Font(font()));
  PaintCheckBoxCaption(canvas, size(), text(), CaptionColorOf(*this));
}

}  // namespace vexa
