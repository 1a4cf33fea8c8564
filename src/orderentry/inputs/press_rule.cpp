#include "orderentry/inputs/press_rule.h"

#include <QAbstractButton>
#include <QApplication>
#include <QMouseEvent>

namespace vexa {

PressRule::PressRule(QAbstractButton& button, Meaning meaning)
    : QObject(&button), button_(button), meaning_(std::move(meaning)) {
  button.installEventFilter(this);
}

bool PressRule::eventFilter(QObject*, QEvent* event) {
  switch (event->type()) {
    case QEvent::Leave:
      // When a page covers the button for a moment, the pointer has not moved.
      if (!button_.isVisible()) {
        was_covered_ = true;
        return false;
      }
      [[fallthrough]];
    case QEvent::WindowDeactivate:
      last_.reset();
      return false;
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
      return !TakePress(*static_cast<QMouseEvent*>(event));
    default:
      return false;
  }
}

// Qt takes the third press of a quick series for a new one.
bool PressRule::Continues(const QMouseEvent& press) const {
  const uint64_t interval = QApplication::doubleClickInterval() * (was_covered_ ? 2 : 1);
  return press.type() == QEvent::MouseButtonDblClick ||
         (last_ && press.timestamp() - pressed_at_ < interval);
}

bool PressRule::TakePress(const QMouseEvent& press) {
  const PressMeaning now = meaning_ ? meaning_() : PressMeaning();
  const bool continues = Continues(press);
  pressed_at_ = press.timestamp();
  was_covered_ = false;
  if (!continues) {
    last_ = now;
    return true;
  }
  // A double click on a box, or on a volume that lay over the button, closes that with its first
  // press. The second has just given the button the keyboard, and the next Enter would order.
  if (!last_) button_.clearFocus();
  return last_ && !last_->only_once && last_ == now;
}

}  // namespace vexa
