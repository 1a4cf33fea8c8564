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
  canvas.SetFont(Font(u"宋体", -Font().CharHeight(), kFontUnderline));
  canvas.Text(rect(), text(), isEnabled() ? Color::kBlue : kDisabledText, kTextVCenter);
}

}  // namespace vexa
