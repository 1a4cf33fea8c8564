/*
 * Radio buttons that report only the gain of the check, and a variant painted as a push button,
 * whose caption a connected slot may draw.
 */
#include "ui/controls/buttons/xp_radio_button.h"

#include <QMetaMethod>
#include <QStyleOptionButton>

#include "ui/style/button_look.h"

namespace vexa {

TXPRadioButton::TXPRadioButton(QWidget* parent) : QRadioButton(parent) {
  setAttribute(Qt::WA_Hover);
  // A change within a group toggles two buttons; the one that loses its check stays silent.
  connect(this, &QRadioButton::toggled, this, [this](bool checked) {
    if (checked) Q_EMIT OnClick();
  });
}

QSize TXPPushRadioButton::sizeHint() const {
  QStyleOptionButton option;
  initStyleOption(&option);
  // Measured as a push button, without room for a radio mark. The flag keeps the `&` of a shortcut
  // out of the width.
  return style()->sizeFromContents(QStyle::CT_PushButton, &option,
                                   fontMetrics().size(Qt::TextShowMnemonic, text()), this);
}

void TXPPushRadioButton::paintEvent(QPaintEvent*) {
  Canvas canvas(this);
  // A disabled one looks disabled even while it is checked.
  PaintButton(canvas, size(), isEnabled() && isChecked() ? Look::kPressed : LookOf(*this),
              BackdropOf(this));
  canvas.SetFont(Font(font()));
  if (!isSignalConnected(QMetaMethod::fromSignal(&TXPPushRadioButton::OnDrawCaption))) {
    return PaintButtonCaption(canvas, size(), text(), CaptionColorOf(*this));
  }
  if (const Rect rect = ButtonCaptionRect(size()); !rect.IsEmpty()) {
    Q_EMIT OnDrawCaption(canvas, rect);
  }
}

}  // namespace vexa
