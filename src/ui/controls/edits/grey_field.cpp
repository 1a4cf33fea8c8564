/*
 * Catches a left press on a disabled field at the window, calls choose_, and lets the press go on,
 * so that it lands on the field if choose_ has enabled it.
 */
#include "ui/controls/edits/grey_field.h"

#include <QApplication>
#include <QMouseEvent>
#include <QWindow>

namespace vexa {

// The window's press comes before Qt looks for a widget that can take it.
GreyField::GreyField(QWidget* field, std::function<void()> choose)
    : QObject(field), field_(*field), choose_(std::move(choose)) {
  qApp->installEventFilter(this);
}

bool GreyField::eventFilter(QObject* watched, QEvent* event) {
  if (event->type() != QEvent::MouseButtonPress || field_.isEnabled()) return false;
  const QWidget& window = *field_.window();
  if (watched != window.windowHandle() || QApplication::activePopupWidget()) return false;
  const auto& press = *static_cast<QMouseEvent*>(event);
  const QWidget* hit = window.childAt(press.position().toPoint());
  if (press.button() != Qt::LeftButton || (hit != &field_ && !field_.isAncestorOf(hit)))
    return false;
  choose_();
  // The field is still grey and cannot take the keyboard, so the widget that has it gives it up.
  if (!field_.isEnabled() && window.focusWidget()) window.focusWidget()->clearFocus();
  return false;
}

}  // namespace vexa
