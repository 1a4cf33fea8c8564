#include "orderentry/inputs/press_rule.h"

#include <QAbstractButton>
#include <QApplication>
#include <QMouseEvent>
#include <QPointer>

#include "orderentry/inputs/input_watch.h"
#include "platform/gui/keys.h"
#include "platform/os/clock.h"
#include "platform/os/format.h"
#include "ui/window/press_note.h"
#include "ui/window/user_watch.h"

namespace vexa {
namespace {

constexpr char kElsewhere[] = "合约或持仓已变，操作未执行";
constexpr char kRepeated[] = "重复操作未执行";

// One that is held presses once.
bool PressesButton(const QKeyEvent& key) {
  return !key.isAutoRepeat() &&
         (key.key() == Qt::Key_Space || ToVirtualKey(key) == VirtualKey::kReturn);
}

// Whether there is still a position to act on, whatever has come beside it.
bool StillApplies(const OpeningLimits& met, const OpeningLimits& now) {
  if (met.empty()) return now.empty();
  return std::ranges::any_of(met, [&](const auto& limit) { return now.contains(limit.first); });
}

OpeningLimits LeastOf(OpeningLimits one, const OpeningLimits& other) {
  for (auto& [position, lots] : one) lots = std::min(lots, LimitFor(position, other));
  return one;
}

}  // namespace

OpeningLimits ShownIn(const PressMeaning& meaning) {
  OpeningLimits limits;
  for (const auto& [position, opening] : meaning) limits[position] = opening.shown;
  return limits;
}

void TellOfLimits(QWidget& place, const PressMeaning& meaning, const OpeningLimits& limits) {
  int held_back = 0;
  for (const auto& [position, opening] : meaning) {
    held_back += std::max(opening.lots - LimitFor(position, limits), 0);
  }
  if (held_back > 0) TellHeldBack(place, Format("持仓有变，%d手未开仓", held_back));
}

PressRule::PressRule(QAbstractButton& button, Meaning meaning, Action action)
    : QObject(&button), button_(button), meaning_(std::move(meaning)), action_(std::move(action)) {
  button.installEventFilter(this);
  connect(&button, &QAbstractButton::clicked, this, &PressRule::Act);
  connect(&InputWatch::Get(), &InputWatch::InputComes, this, &PressRule::OnInputComes);
}

void PressRule::OnPointerPutHere() { pointer_put_at_ = TickCount(); }

void PressRule::OnInputComes(const QInputEvent& input) {
  const auto* press = input.isPointerEvent() ? static_cast<const QMouseEvent*>(&input) : nullptr;
  shown_ = button_.isVisible() ? std::optional(ShownIn(meaning_())) : std::nullopt;
  // Also where a page covered the button, which then hears of no pointer that leaves.
  if (press && !button_.rect().contains(button_.mapFromGlobal(press->globalPosition().toPoint()))) {
    EndSeries();
    pressed_at_.reset();
    return;
  }
  // What a page over the button has caught is one of its quick series all the same, and so is a key
  // that answers a box, be it the button's question or what has become of its order.
  const bool goes_elsewhere =
      press ? !button_.isVisible() : pressed_by_key_ && !button_.isActiveWindow();
  if (pressed_at_ && goes_elsewhere) pressed_at_ = input.timestamp();
}

void PressRule::EndSeries() {
  series_.reset();
  void_because_.clear();
}

bool PressRule::eventFilter(QObject*, QEvent* event) {
  switch (event->type()) {
    case QEvent::Leave:
      // When a page covers the button for a moment, the pointer has not moved.
      if (!button_.isVisible() || pressed_by_key_) return false;
      pressed_at_.reset();
      [[fallthrough]];
    case QEvent::WindowDeactivate:
      if (!pressed_by_key_) EndSeries();
      return false;
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
      return !TakePress(*static_cast<QInputEvent*>(event));
    case QEvent::KeyPress: {
      const auto& key = *static_cast<QKeyEvent*>(event);
      // The next one after a field that the program has closed is still meant for the field.
      return PressesButton(key) && (!UserIsAt(button_) || !TakePress(key));
    }
    case QEvent::EnabledChange:
      if (!button_.isEnabled()) OnDisabled();
      return false;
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
  const uint64_t interval = QApplication::doubleClickInterval();
  return press.type() == QEvent::MouseButtonDblClick ||
         (pressed_at_ && press.timestamp() - *pressed_at_ < interval);
}

// The press may have been aimed at what the button stood for before it took the keyboard from a
// field, or at what lay under the pointer.
void PressRule::BeginSeries(const OpeningLimits& now) {
  EndSeries();
  const auto series = static_cast<uint32_t>(QApplication::doubleClickInterval());
  if (pointer_put_at_ && TickCount() - *pointer_put_at_ < series) return;
  const OpeningLimits& shown = shown_ ? *shown_ : now;
  if (!StillApplies(shown, now)) {
    void_because_ = kElsewhere;
  } else {
    series_ = {LeastOf(shown, now)};
  }
}

bool PressRule::TakePress(const QInputEvent& press) {
  const OpeningLimits now = ShownIn(meaning_());
  if (!Continues(press)) BeginSeries(now);
  pressed_at_ = press.timestamp();
  pressed_by_key_ = !press.isPointerEvent();
  pressed_.reset();
  was_disabled_ = false;
  if (!series_) {
    // A click has just given the button the keyboard, and the next Enter would order. So does the
    // second half of a double click on a box, or on a volume that lay over the button.
    if (press.isPointerEvent()) button_.clearFocus();
    if (!void_because_.isEmpty()) TellHeldBack(button_, void_because_);
    return false;
  }
  if (series_->is_done || !StillApplies(series_->limits, now)) {
    TellHeldBack(button_, series_->is_done ? kRepeated : kElsewhere);
    return false;
  }
  pressed_ = series_->limits;
  return true;
}

void PressRule::OnDisabled() {
  was_disabled_ = true;
  if (!pressed_ || !pressed_by_key_) return;
  // The button has lost the keyboard, and hears of no release.
  pressed_.reset();
  TellHeldBack(button_, kElsewhere);
}

void PressRule::TakeRelease() {
  if (!pressed_) return;
  // Even if that was for a moment, Qt has let go of it.
  if (was_disabled_ && button_.isEnabled()) button_.setDown(true);
  const bool has_left = button_.isEnabled() && !button_.isDown();
  const bool still_applies = button_.isEnabled() && StillApplies(*pressed_, ShownIn(meaning_()));
  if (!has_left && still_applies) return;
  pressed_.reset();
  button_.setDown(false);
  if (!has_left) TellHeldBack(button_, kElsewhere);
}

void PressRule::Act() {
  const PressMeaning now = meaning_();
  const OpeningLimits limits = std::exchange(pressed_, std::nullopt).value_or(ShownIn(now));
  TellOfLimits(button_, now, limits);
  const QPointer<PressRule> alive(this);
  const bool is_done = action_(limits);
  if (alive && series_) series_->is_done |= is_done;
}

}  // namespace vexa
