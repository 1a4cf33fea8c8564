#include "ui/window/keyboard.h"

#include <memory>

#include <QApplication>
#include <QComboBox>
#include <QDialog>
#include <QKeyEvent>
#include <QLineEdit>

namespace vexa {
namespace {

// With the containers that hand their keyboard to it. They have places of their own, and one that
// was left behind would lead back.
QWidget* WholeOf(QWidget* control) {
  while (control && control->parentWidget() && control->parentWidget()->focusProxy() == control) {
    control = control->parentWidget();
  }
  return control;
}

bool IsTabStop(const QWidget& widget) {
  return (widget.focusPolicy() & Qt::TabFocus) && !widget.focusProxy() && widget.isVisible() &&
         widget.isEnabled();
}

bool IsTypedInto(const QWidget* focus) {
  return focus && (IsTextField(*focus) || qobject_cast<const QComboBox*>(focus) ||
                   qobject_cast<const QDialog*>(focus->window()));
}

}  // namespace

bool IsTextField(const QWidget& widget) {
  const auto* edit = qobject_cast<const QLineEdit*>(&widget);
  return edit ? !edit->isReadOnly() : widget.testAttribute(Qt::WA_InputMethodEnabled);
}

bool HoldsKeyboard(const QWidget& widget) {
  return widget.isAncestorOf(widget.window()->focusWidget());
}

bool KeyboardIsInUse() {
  return QApplication::activeModalWidget() || QApplication::activePopupWidget() ||
         IsTypedInto(QApplication::focusWidget());
}

void MoveKeyboard(QWidget& control) { control.setFocus(Qt::TabFocusReason); }

void TypeInto(QWidget& field, const QKeyEvent& key) {
  MoveKeyboard(field);
  QApplication::sendEvent(&field, std::unique_ptr<QEvent>(key.clone()).get());
}

void TabWithin(QWidget& area, bool next) {
  const auto step = next ? &QWidget::nextInFocusChain : &QWidget::previousInFocusChain;
  QWidget* const start = area.focusWidget() ? area.focusWidget() : &area;
  for (QWidget* widget = (start->*step)(); widget != start; widget = (widget->*step)()) {
    if (!area.isAncestorOf(widget) || !IsTabStop(*widget)) continue;
    widget->setFocus(next ? Qt::TabFocusReason : Qt::BacktabFocusReason);
    break;
  }
}

void PutInTabOrder(std::span<QWidget* const> controls) {
  for (size_t i = 1; i < controls.size(); ++i) {
    QWidget::setTabOrder(controls[i - 1], WholeOf(controls[i]));
  }
}

}  // namespace vexa
