#include "orderentry/inputs/order_press.h"

#include <QAbstractButton>
#include <QApplication>
#include <QMouseEvent>
#include <QTimer>

#include "orderentry/inputs/input_watch.h"
#include "orderentry/inputs/uncovered_press.h"
#include "platform/gui/keys.h"
#include "platform/gui/modal.h"
#include "platform/os/clock.h"
#include "tradesession/session/trade_session.h"
#include "ui/window/press_note.h"
#include "ui/window/user_watch.h"

namespace vexa {
namespace {

constexpr char kElsewhere[] = "合约或持仓已变，操作未执行";
constexpr char kGrey[] = "该按键当前不可用，操作未执行";
constexpr char kNoAnswerYet[] = "已发出，等待柜台应答";
constexpr char kOnlyClicked[] = "按键未下单，用 Tab 键移开再移回此按钮后才可用";

// One that is held presses once.
bool PressesButton(const QKeyEvent& key) {
  return !key.isAutoRepeat() &&
         (key.key() == Qt::Key_Space || ToVirtualKey(key) == VirtualKey::kReturn);
}

bool ChoosesPage(const QInputEvent& input) {
  const int key = static_cast<const QKeyEvent&>(input).key();
  return key >= Qt::Key_F1 && key <= Qt::Key_F35;
}

bool StillApplies(const LotCounts& met, const LotCounts& now) {
  if (met.empty()) return now.empty();
  return std::ranges::any_of(met, [&](const auto& one) { return now.contains(one.first); });
}

}  // namespace

OrderPress::OrderPress(QAbstractButton& button, const TradeSession& session, Target target,
                       Action action)
    : QObject(&button),
      button_(button),
      session_(session),
      target_(std::move(target)),
      action_(std::move(action)) {
  button.installEventFilter(this);
  connect(&button, &QAbstractButton::clicked, this, &OrderPress::Act);
  connect(&InputWatch::Get(), &InputWatch::InputComes, this, &OrderPress::OnInputComes);
}

void OrderPress::PressByKey(const QKeyEvent& key) {
  if (TakePress(key)) button_.click();
}

void OrderPress::OnPointerPutHere() { pointer_put_at_ = TickCount(); }

void OrderPress::OnInputComes(const QInputEvent& input) {
  shown_ = button_.isVisible() ? std::optional(target_()) : std::nullopt;
  // A double click comes as a press first.
  const bool is_same = std::exchange(last_input_at_, input.timestamp()) == input.timestamp();
  if (input.isPointerEvent() && !is_same) has_first_click_ = std::exchange(has_click_, false);
  // Whoever clicks, types elsewhere, such as a password, or turns to another page, means that with
  // the next Enter. In a dialog he answers it, and comes back.
  const bool turns_away = input.isPointerEvent() || !button_.hasFocus() || ChoosesPage(input);
  if (turns_away && !QApplication::activeModalWidget()) takes_keys_ = false;
}

bool OrderPress::eventFilter(QObject*, QEvent* event) {
  // The next Enter would ask the same again, and so would the rest of a double click.
  if (event->type() == QuestionTakenBack::kType) takes_keys_ = has_click_ = false;
  switch (event->type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
      return !TakePress(*static_cast<QInputEvent*>(event));
    case QEvent::FocusIn: {
      const Qt::FocusReason reason = static_cast<QFocusEvent*>(event)->reason();
      if (reason == Qt::TabFocusReason || reason == Qt::BacktabFocusReason) takes_keys_ = true;
      return false;
    }
    case QEvent::KeyPress: {
      const auto& key = *static_cast<QKeyEvent*>(event);
      // The next one after a field that the program has closed is still meant for the field.
      return PressesButton(key) && (!UserIsAt(button_) || !TakesKeys() || !TakePress(key));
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

// A click brings the keyboard along, though the next Enter is as likely meant for a question or for
// the chart.
bool OrderPress::TakesKeys() const {
  if (takes_keys_) return true;
  TellHeldBack(button_, kOnlyClicked);
  return false;
}

// The first half of a double click may have gone to a box, or to what lay over the button.
bool OrderPress::IsMeantForButton(const QInputEvent& press) const {
  const auto quick = static_cast<uint32_t>(QApplication::doubleClickInterval());
  if (pointer_put_at_ && TickCount() - *pointer_put_at_ < quick) return false;
  return press.type() != QEvent::MouseButtonDblClick || has_first_click_ || has_click_;
}

// With a question he would still see what it orders.
bool OrderPress::IsUncovered(const QInputEvent& press) const {
  return press.isPointerEvent() && !has_first_click_ && session_.settings().express_order &&
         IsHeldBackAsUncovered(button_, static_cast<const QMouseEvent&>(press));
}

// It may have been aimed at what the button stood for before it took the keyboard from a field.
bool OrderPress::TakePress(const QInputEvent& press) {
  pressed_.reset();
  pressed_by_key_ = !press.isPointerEvent();
  was_disabled_ = false;
  const LotCounts now = target_();
  if (IsUncovered(press)) return false;
  const bool is_meant = IsMeantForButton(press);
  has_click_ = is_meant && press.isPointerEvent();
  if (is_meant && StillApplies(shown_.value_or(now), now)) {
    pressed_ = now;
    return true;
  }
  if (is_meant) TellHeldBack(button_, kElsewhere);
  return false;
}

void OrderPress::OnDisabled() {
  was_disabled_ = true;
  if (!pressed_ || !pressed_by_key_) return;
  // The button has lost the keyboard, and hears of no release.
  pressed_.reset();
  TellHeldBack(button_, kElsewhere);
}

void OrderPress::TakeRelease() {
  if (!pressed_) return;
  // Even if that was for a moment, Qt has let go of it.
  if (was_disabled_ && button_.isEnabled()) button_.setDown(true);
  const bool has_left = button_.isEnabled() && !button_.isDown();
  const bool still_applies = StillApplies(*pressed_, target_());
  if (!has_left && still_applies && button_.isEnabled()) return;
  pressed_.reset();
  button_.setDown(false);
  if (!has_left) TellHeldBack(button_, still_applies ? kGrey : kElsewhere);
}

// A key of another control can press it, too.
void OrderPress::Act() {
  const LotCounts met = std::exchange(pressed_, std::nullopt).value_or(target_());
  const QPointer<OrderPress> alive(this);
  action_(met);
  if (alive) TellOfWait(met);
}

void OrderPress::TellOfWait(const LotCounts& met) const {
  constexpr std::chrono::milliseconds kPatience{500};
  const auto waits = [&session = session_, id = session_.id(), met] {
    const TradeAccount* account = session.id() == id ? session.account() : nullptr;
    return account && std::ranges::any_of(met, [&](const auto& one) {
             return account->orders().AwaitsAnswer(one.first.instrument_id);
           });
  };
  if (!waits()) return;
  QTimer::singleShot(kPatience, &button_, [&button = button_, waits] {
    if (waits()) TellWhile(button, kNoAnswerYet, waits);
  });
}

}  // namespace vexa
