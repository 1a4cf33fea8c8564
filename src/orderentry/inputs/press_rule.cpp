#include "orderentry/inputs/press_rule.h"

#include <QAbstractButton>
#include <QApplication>
#include <QInputEvent>

#include "orderentry/inputs/input_watch.h"
#include "platform/gui/keys.h"
#include "platform/os/clock.h"
#include "platform/os/format.h"
#include "tradesession/session/trade_session.h"
#include "ui/window/press_note.h"
#include "ui/window/user_watch.h"

namespace vexa {
namespace {

constexpr char kElsewhere[] = "合约或持仓已变，操作未执行";
constexpr char kGrey[] = "该按键当前不可用，操作未执行";
constexpr char kGone[] = "该持仓已平，操作未执行";
constexpr char kSelectedIsGone[] = "该持仓已平，请先选中持仓";
constexpr char kRepeated[] = "重复操作未执行，稍停再按";
constexpr char kNoAnswerYet[] = "已发出，等待柜台应答";
constexpr char kOnlyClicked[] = "按键未下单，按 Tab 键选中按钮后才可用";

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

void TellOfLimits(QWidget& place, const PressMeaning& meaning, const OpeningLimits& limits) {
  int held_back = 0;
  for (const auto& [position, opening] : meaning) {
    held_back += std::max(opening.lots - LimitFor(position, limits), 0);
  }
  if (held_back > 0) TellHeldBack(place, Format("持仓有变，%d手未开仓", held_back));
}

void TellOfWait(QWidget& place, const QuickSeries::Order& order) {
  constexpr std::chrono::milliseconds kPatience{500};
  const auto waits = [session = order.session, id = order.session->id(),
                      code = order.position.instrument_id] {
    const TradeAccount* account = session->Resume(id);
    return account && account->orders().AwaitsAnswer(code);
  };
  QTimer::singleShot(kPatience, &place, [&place, waits] {
    if (waits()) TellWhile(place, kNoAnswerYet, waits);
  });
}

}  // namespace

OpeningLimits ShownIn(const PressMeaning& meaning) {
  OpeningLimits limits;
  for (const auto& [position, opening] : meaning) limits[position] = opening.shown;
  return limits;
}

void ActInSeries(QWidget& place, const PressMeaning& now, const OpeningLimits& limits,
                 const PressAction& action) {
  QuickSeries& series = QuickSeries::Get();
  PressTerms terms{limits};
  using enum QuickSeries::Rest;
  const bool closes_again = series.rest() == kClose;
  const bool was_selected = series.rest() == kSelectedPosition;
  if (closes_again || was_selected || series.rest() == kSamePosition) {
    const auto has_lots = [&](const auto& one) {
      return limits.contains(one.first) && one.second.closable > 0;
    };
    if (std::ranges::none_of(now, has_lots)) {
      const auto only_closes = [](const auto& one) { return one.second.only_closes; };
      const char* why = std::ranges::any_of(now, only_closes) ? kNothingToClose : kNothingLeft;
      if (closes_again) return TellHeldBack(place, why);
      return TellHeldBack(place, was_selected ? kSelectedIsGone : kGone);
    }
  }
  closes_again ? void(terms.lots = series.lots()) : TellOfLimits(place, now, limits);
  const QPointer<QWidget> alive(&place);
  series.Act([&] {
    const std::optional<QuickSeries::Order> order = action(terms);
    if (alive && order) TellOfWait(place, *order);
    return order;
  });
}

PressRule::PressRule(QAbstractButton& button, const TradeSession& session, Meaning meaning,
                     PressAction action)
    : QObject(&button),
      button_(button),
      session_(session),
      meaning_(std::move(meaning)),
      action_(std::move(action)) {
  button.installEventFilter(this);
  QuickSeries::Get().AddControl(button);
  connect(&button, &QAbstractButton::clicked, this, &PressRule::Act);
  connect(&InputWatch::Get(), &InputWatch::InputComes, this, &PressRule::OnInputComes);
}

void PressRule::PressByKey(const QKeyEvent& key) {
  const bool acts = TakePress(key);
  QuickSeries::Get().NoteKey(key.key());
  if (acts) button_.click();
}

void PressRule::OnPointerPutHere() { pointer_put_at_ = TickCount(); }

void PressRule::OnInputComes(const QInputEvent& input) {
  QuickSeries::Get().EndIfOver(&input);
  shown_ = button_.isVisible() ? std::optional(ShownIn(meaning_())) : std::nullopt;
}

bool PressRule::eventFilter(QObject*, QEvent* event) {
  switch (event->type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
      was_clicked_ = true;
      return !TakePress(*static_cast<QInputEvent*>(event));
    case QEvent::FocusIn: {
      const Qt::FocusReason reason = static_cast<QFocusEvent*>(event)->reason();
      if (reason == Qt::TabFocusReason || reason == Qt::BacktabFocusReason) was_clicked_ = false;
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

// The press may have been aimed at what the button stood for before it took the keyboard from a
// field, or at what lay under the pointer.
QuickSeries::Start PressRule::Begin() const {
  const auto quick = static_cast<uint32_t>(QApplication::doubleClickInterval());
  if (pointer_put_at_ && TickCount() - *pointer_put_at_ < quick) return {};
  const OpeningLimits now = ShownIn(meaning_());
  const OpeningLimits& shown = shown_ ? *shown_ : now;
  if (!StillApplies(shown, now)) return {.void_because = kElsewhere};
  return {LeastOf(shown, now)};
}

// A click brings the keyboard along, though the next Enter is as likely meant for a question or for
// the chart. Without a question of its own, it would order.
bool PressRule::TakesKeys() const {
  if (!was_clicked_ || !session_.settings().express_order) return true;
  TellHeldBack(button_, kOnlyClicked);
  return false;
}

bool PressRule::TakePress(const QInputEvent& press) {
  const QuickSeries& series = QuickSeries::Get();
  const auto& [limits, void_because] =
      QuickSeries::Get().TakePress(button_, 0, press, [this] { return Begin(); });
  pressed_.reset();
  pressed_by_key_ = !press.isPointerEvent();
  was_disabled_ = false;
  if (!limits) {
    // A click has just given the button the keyboard, and the next Enter would order. So does the
    // second half of a double click on a box, or on a volume that lay over the button.
    if (press.isPointerEvent()) button_.clearFocus();
    if (!void_because.isEmpty()) TellHeldBack(button_, void_because);
    return false;
  }
  const bool is_done = series.rest() == QuickSeries::Rest::kNothing;
  if (is_done || !StillApplies(*limits, ShownIn(meaning_()))) {
    const bool was_selected = series.rest() == QuickSeries::Rest::kSelectedPosition;
    TellHeldBack(button_, is_done ? kRepeated : was_selected ? kSelectedIsGone : kElsewhere);
    return false;
  }
  pressed_ = limits;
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
  const bool still_applies = StillApplies(*pressed_, ShownIn(meaning_()));
  if (!has_left && still_applies && button_.isEnabled()) return;
  pressed_.reset();
  button_.setDown(false);
  if (!has_left) TellHeldBack(button_, still_applies ? kGrey : kElsewhere);
}

// A key of another control can press it, too, which is no press of its series.
void PressRule::Act() {
  const PressMeaning now = meaning_();
  if (const auto limits = std::exchange(pressed_, std::nullopt)) {
    ActInSeries(button_, now, *limits, action_);
  } else {
    action_({ShownIn(now)});
  }
}

}  // namespace vexa
