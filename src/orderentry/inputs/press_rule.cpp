#include "orderentry/inputs/press_rule.h"

#include <QAbstractButton>
#include <QApplication>
#include <QMouseEvent>

#include "orderentry/inputs/input_watch.h"
#include "platform/gui/keys.h"
#include "platform/os/clock.h"

namespace vexa {
namespace {

// One that is held presses once.
bool PressesButton(const QKeyEvent& key) {
  return !key.isAutoRepeat() &&
         (key.key() == Qt::Key_Space || ToVirtualKey(key) == VirtualKey::kReturn);
}

}  // namespace

bool PressMeaning::GoesOnFrom(const PressMeaning& last) const {
  return !last.only_once && !only_once && direction == last.direction &&
         (closes > 0) == (last.closes > 0) && (opens > 0) == (last.opens > 0);
}

PressRule::PressRule(QAbstractButton& button, Meaning meaning)
    : QObject(&button), button_(button), meaning_(std::move(meaning)) {
  button.installEventFilter(this);
  connect(&InputWatch::Get(), &InputWatch::InputComes, this, &PressRule::OnInputComes);
}

void PressRule::OnPointerPutHere() { pointer_put_at_ = TickCount(); }

void PressRule::OnInputComes(const QMouseEvent* press) {
  shown_ = button_.isVisible() ? std::optional(MeaningNow()) : std::nullopt;
  // Also where a page covered the button, which then hears of no pointer that leaves.
  if (press && !button_.rect().contains(button_.mapFromGlobal(press->globalPosition().toPoint()))) {
    last_.reset();
    pressed_at_.reset();
  }
}

bool PressRule::eventFilter(QObject*, QEvent* event) {
  switch (event->type()) {
    case QEvent::Leave:
      // When a page covers the button for a moment, the pointer has not moved.
      if (!button_.isVisible()) {
        was_covered_ = true;
        return false;
      }
      pressed_at_.reset();
      [[fallthrough]];
    case QEvent::WindowDeactivate:
      last_.reset();
      return false;
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
      return !TakePress(*static_cast<QInputEvent*>(event));
    case QEvent::KeyPress: {
      const auto& key = *static_cast<QKeyEvent*>(event);
      return PressesButton(key) && !TakePress(key);
    }
    case QEvent::MouseButtonRelease:
    case QEvent::KeyRelease:
      TakeRelease();
      return false;
    default:
      return false;
  }
}

// Qt takes the third press of a quick series for a new one, and has none of keys.
bool PressRule::Continues(const QInputEvent& press) const {
  const uint64_t interval = QApplication::doubleClickInterval() * (was_covered_ ? 2 : 1);
  return press.type() == QEvent::MouseButtonDblClick ||
         (pressed_at_ && press.timestamp() - *pressed_at_ < interval);
}

// Whether the press was aimed at something else: what the button stood for before the press took
// the keyboard from a field, or what lay under the pointer.
bool PressRule::IsUnseen(const PressMeaning& now) const {
  const auto series = static_cast<uint32_t>(QApplication::doubleClickInterval());
  return (shown_ && *shown_ != now) || now.has_just_turned || InputWatch::Get().has_lost() ||
         (pointer_put_at_ && TickCount() - *pointer_put_at_ < series);
}

bool PressRule::TakePress(const QInputEvent& press) {
  const PressMeaning now = MeaningNow();
  const bool continues = Continues(press);
  pressed_at_ = press.timestamp();
  was_covered_ = false;
  if (!continues) last_ = IsUnseen(now) ? std::nullopt : std::optional(now);
  if (!last_) {
    // A click has just given the button the keyboard, and the next Enter would order. So does the
    // second half of a double click on a box, or on a volume that lay over the button.
    if (press.isPointerEvent()) button_.clearFocus();
    InputWatch::Get().Lose();
    return false;
  }
  const bool acts = !continues || now.GoesOnFrom(*last_);
  if (acts) held_ = now;
  return acts;
}

// What is reported under a held button may turn a close into an open.
void PressRule::TakeRelease() {
  const std::optional<PressMeaning> held = std::exchange(held_, std::nullopt);
  if (held && *held != MeaningNow()) button_.setDown(false);
}

}  // namespace vexa
