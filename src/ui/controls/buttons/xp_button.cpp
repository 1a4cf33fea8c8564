/*
 * A push button that works out its look from its state, then paints either the picture for that
 * look or the built-in face, and the caption on top. A connected OnDrawCaption takes the caption
 * over. Enter becomes a click, and a click may close the dialog around the button with its modal
 * result.
 */
#include "ui/controls/buttons/xp_button.h"

#include <QDialog>
#include <QKeyEvent>
#include <QMetaMethod>

#include "platform/gui/keys.h"
#include "platform/gui/paint/image.h"
#include "ui/controls/focus_events.h"
#include "ui/style/button_look.h"

namespace vexa {

bool LeavesArrow(const QWidget& button, QKeyEvent& key) {
  // Qt numbers Left, Up, Right and Down in a row, so the range holds just these four.
  const bool is_arrow = key.key() >= Qt::Key_Left && key.key() <= Qt::Key_Down;
  if (!is_arrow || qobject_cast<QDialog*>(button.window())) return false;
  key.ignore();
  return true;
}

TXPButton::TXPButton(QWidget* parent) : QPushButton(parent) {
  // Or a dialog would make its first button the default one.
  setAutoDefault(false);
  setAttribute(Qt::WA_Hover);
  FocusEvents::Forward(this);
  connect(this, &QPushButton::clicked, this, &TXPButton::AnswerDialog);
}

void TXPButton::SetImages(const ImageList& images) {
  // Emptied first, so that an empty list brings the built-in look back.
  images_ = {};
  for (int i = 0; i < images.Count(); ++i) images_.Add(Masked(images.Image(i), Color::kWhite));
  // The size hint follows the pictures.
  updateGeometry();
  update();
}

void TXPButton::SetImage(int& slot, int index) {
  slot = index;
  update();
}

void TXPButton::SetFaceColor(Color color) {
  face_color_ = color;
  update();
}

QSize TXPButton::sizeHint() const { return HasImages() ? images_.Size() : QPushButton::sizeHint(); }

Look TXPButton::CurrentLook() const {
  const Look look = LookOf(*this);
  if (look != Look::kNormal) return look;
  // Pictures get no focus mark in paintEvent, so the hover picture shows the focus instead.
  if (HasImages() && hasFocus()) return Look::kHot;
  return isDefault() ? Look::kDefault : Look::kNormal;
}

int TXPButton::ImageOf(Look look) const {
  switch (look) {
    case Look::kHot:
      return hover_image_;
    case Look::kPressed:
      return down_image_;
    case Look::kDisabled:
      return disable_image_;
    // The default button has no picture of its own and shares the normal one.
    default:
      return normal_image_;
  }
}

void TXPButton::paintEvent(QPaintEvent*) {
  Canvas canvas(this);
  if (HasImages()) {
    images_.Draw(canvas, {}, ImageOf(CurrentLook()));
  } else {
    PaintButton(canvas, size(), CurrentLook(), BackdropOf(this), face_color_);
  }
  DrawCaption(canvas);
  if (!HasImages() && (isDown() || hasFocus())) PaintButtonFocus(canvas, size());
}

void TXPButton::DrawCaption(Canvas& canvas) {
  const Rect rect = ButtonCaptionRect(size());
  // A button too small for a caption does not raise the signal either.
  if (rect.IsEmpty()) return;
  canvas.SetFont(Font(font()));
  if (isSignalConnected(QMetaMethod::fromSignal(&TXPButton::OnDrawCaption))) {
    Q_EMIT OnDrawCaption(canvas, rect);
  } else {
    PaintButtonCaption(canvas, size(), text(), CaptionColorOf(*this));
  }
}

void TXPButton::keyPressEvent(QKeyEvent* event) {
  if (LeavesArrow(*this, *event)) return;
  if (ToVirtualKey(*event) != VirtualKey::kReturn) return QPushButton::keyPressEvent(event);
  // A held key presses once: many of these buttons send orders.
  if (!event->isAutoRepeat()) click();
}

// Connected in the constructor, it runs before the slots that owners connect to `clicked`, so the
// dialog has its result by then. With kNone the dialog stays open.
void TXPButton::AnswerDialog() {
  auto* dialog = qobject_cast<QDialog*>(window());
  if (!dialog) return;
  if (modal_result_ == ModalResult::kOk) dialog->accept();
  if (modal_result_ == ModalResult::kCancel) dialog->reject();
}

}  // namespace vexa
