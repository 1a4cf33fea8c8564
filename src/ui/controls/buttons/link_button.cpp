/*
 * Paints a clickable text with a line under it, blue while enabled, and takes its width from the
 * text.
 */
#include "ui/controls/buttons/link_button.h"

#include "platform/gui/paint/canvas.h"
#include "ui/style/look.h"

namespace vexa {

LinkButton::LinkButton(const char* name, const QString& text) {
  setObjectName(name);
  setText(text);
  setCursor(Qt::PointingHandCursor);
  setFocusPolicy(Qt::NoFocus);
  setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
}

QSize LinkButton::sizeHint() const { return {Font().Width(text()), kFieldHeight}; }

void LinkButton::paintEvent(QPaintEvent*) {
  Canvas canvas(this);
  const Color ink = isEnabled() ? Color::kBlue : kDisabledText;
  // Centred text of 14 rows in a height of 20 ends at row 17, (20 + 14) / 2.
  const int underline = (height() + canvas.TextHeight()) / 2;
  canvas.Text(rect(), text(), ink, kTextVCenter);
  canvas.Line(0, underline, canvas.TextWidth(text()), underline, ink);
}

}  // namespace vexa
