#include "ui/style/look.h"

#include <QAbstractButton>

#include "platform/gui/paint/canvas.h"
#include "ui/controls/panels.h"

namespace vexa {
namespace {

Look FirstMatch(bool enabled, bool pressed, bool hot) {
  if (!enabled) return Look::kDisabled;
  if (pressed) return Look::kPressed;
  return hot ? Look::kHot : Look::kNormal;
}

Color WindowColorOf(const QWidget& widget) {
  return ToColor(widget.palette().color(QPalette::Window));
}

void SetEnabledColor(QWidget& widget, std::initializer_list<QPalette::ColorRole> roles,
                     Color color) {
  QPalette palette = widget.palette();
  for (const QPalette::ColorRole role : roles) {
    palette.setColor(QPalette::Active, role, ToQColor(color));
    palette.setColor(QPalette::Inactive, role, ToQColor(color));
  }
  widget.setPalette(palette);
}

}  // namespace

Look LookOf(QStyle::State state) {
  return FirstMatch(state & QStyle::State_Enabled, state & QStyle::State_Sunken,
                    state & QStyle::State_MouseOver);
}

Look LookOf(const QAbstractButton& button) {
  return FirstMatch(button.isEnabled(), button.isDown(), button.underMouse());
}

Color BackdropOf(const QWidget* widget) {
  if (!widget) return Color::kButtonFace;
  const QWidget* under = widget->isWindow() ? widget : widget->parentWidget();
  // Plain containers are see-through.
  for (; !under->isWindow(); under = under->parentWidget()) {
    if (const auto* panel = qobject_cast<const TPanel*>(under)) return panel->BackColor();
    if (under->autoFillBackground()) break;
    if (WindowColorOf(*under) != WindowColorOf(*under->parentWidget())) break;
  }
  return WindowColorOf(*under);
}

Color CaptionColorOf(const QAbstractButton& button) {
  if (!button.isEnabled()) return kDisabledText;
  return ToColor(button.palette().color(QPalette::ButtonText));
}

void SetTextColor(QWidget& widget, Color color) {
  SetEnabledColor(widget, {QPalette::WindowText, QPalette::ButtonText, QPalette::Text}, color);
}

void SetFieldColor(QWidget& widget, Color color) {
  SetEnabledColor(widget, {QPalette::Base}, color);
}

void SetBackground(QWidget& widget, Color color) {
  QPalette palette = widget.palette();
  palette.setColor(QPalette::Window, ToQColor(color));
  widget.setPalette(palette);
  widget.setAutoFillBackground(true);
}

}  // namespace vexa
