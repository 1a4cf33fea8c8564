#include "orderentry/inputs/quick_series.h"

#include <QAbstractButton>
#include <QApplication>
#include <QMessageBox>
#include <QMouseEvent>

#include "orderentry/inputs/input_watch.h"
#include "platform/gui/keys.h"
#include "platform/os/clock.h"
#include "tradesession/session/trade_session.h"

namespace vexa {
namespace {

using std::chrono::milliseconds;

constexpr milliseconds kWhileHeld{3000};
constexpr milliseconds kOnceGone{1000};
constexpr milliseconds kLook{50};
// A press that was made in time may be on its way.
constexpr milliseconds kForThePress{150};

QPoint SpotOf(const QInputEvent& press) {
  return static_cast<const QMouseEvent&>(press).globalPosition().toPoint();
}

bool LiesIn(const QWidget& widget, const QInputEvent& press) {
  return widget.rect().contains(widget.mapFromGlobal(SpotOf(press)));
}

}  // namespace

QuickSeries& QuickSeries::Get() {
  static QPointer<QuickSeries> series;
  if (!series) series = new QuickSeries(qApp);
  return *series;
}

QuickSeries::QuickSeries(QObject* parent) : QObject(parent) {
  connect(&InputWatch::Get(), &InputWatch::InputGoesOn, this, &QuickSeries::OnInput);
  connect(&clock_, &QTimer::timeout, this, [this] { EndIfOver(); });
}

void QuickSeries::AddControl(QWidget& widget) {
  std::erase(controls_, nullptr);
  controls_.emplace_back(&widget);
}

const QuickSeries::Start& QuickSeries::TakePress(QWidget& widget, int control,
                                                 const QInputEvent& press,
                                                 const std::function<Start()>& begin) {
  const bool goes_on = widget_ == &widget && control_ == control && !is_cut_;
  // Its first half has gone to a box, or to what lay there before.
  const bool lacks_first =
      press.type() == QEvent::MouseButtonDblClick && (!goes_on || has_clicked_box_);
  const bool is_for_another = new_meaning_ && !new_meaning_->IsRunning();
  if (!goes_on || lacks_first || is_for_another) {
    order_.reset();
    new_meaning_.reset();
    widget_ = &widget;
    control_ = control;
    key_ = 0;
    is_cut_ = false;
    start_ = lacks_first ? Start() : begin();
  }
  has_clicked_box_ = false;
  made_at_ = press.timestamp();
  taken_at_ = TickCount();
  busy_until_.reset();
  clock_.start(kLook);
  return start_;
}

void QuickSeries::OnNewMeaning(const QWidget& place) {
  if (widget_ && place.isAncestorOf(widget_)) new_meaning_.emplace().Begin();
}

void QuickSeries::Act(const std::function<std::optional<Order>()>& work) {
  const bool is_of_series = widget_ && !is_cut_;
  const uint32_t begun_at = TickCount();
  ++acts_;
  const std::optional<Order> order = work();
  --acts_;
  if (TickCount() != begun_at) busy_until_ = TickCount();
  if (order) unfinished_.Begin();
  if (is_of_series && widget_ && !order_) order_ = order;
}

std::optional<milliseconds> QuickSeries::LongestPause() {
  const auto* button = qobject_cast<const QAbstractButton*>(widget_.data());
  const bool is_held = button && button->isDown();
  if (acts_ > 0 || is_held) return std::nullopt;
  const milliseconds quick(QApplication::doubleClickInterval());
  if (!order_ || is_cut_) return quick;
  const TradeAccount* account = order_->session->account();
  if (!account) return quick;
  if (account->orders().AwaitsAnswer(order_->position.instrument_id)) return std::nullopt;
  const Rest rest = order_->rest;
  const bool is_for_lots = rest != Rest::kClose || order_->lots > 0;
  const bool has_lots = is_for_lots && account->book().FindPosition(order_->position);
  const bool runs = account->tasks().RunsByHand(order_->earlier_tasks);
  if (has_lots || (rest == Rest::kNothing && runs)) unfinished_.Begin();
  switch (rest) {
    case Rest::kAnew:
      return quick;
    case Rest::kClose:
      // Others may have closed the rest long after the last press.
      return unfinished_.IsRunning(kOnceGone) ? kWhileHeld : kOnceGone;
    case Rest::kSamePosition:
      return kWhileHeld;
    case Rest::kSelectedPosition:
      // Presses that find it gone must not keep the series going.
      return unfinished_.IsRunning(kWhileHeld) ? kWhileHeld : quick;
    case Rest::kNothing:
      // A press may be meant to make sure of what has only just been done.
      if (unfinished_.IsRunning(kOnceGone)) return kWhileHeld;
      return unfinished_.IsRunning(kWhileHeld) ? kOnceGone : quick;
  }
  return quick;
}

void QuickSeries::EndIfOver(const QInputEvent* input) {
  if (!widget_) return End(true);
  const std::optional<milliseconds> longest = LongestPause();
  if (!longest) {
    busy_until_ = TickCount();
    return;
  }
  const auto has_passed = [&](uint32_t since, milliseconds time) {
    return TickCount() - since >= time.count();
  };
  if (busy_until_ && !has_passed(*busy_until_, *longest)) return;
  // An input's own time does not count how long it has waited for the program.
  const bool is_over =
      input ? input->timestamp() - made_at_ >= static_cast<uint64_t>(longest->count())
            : has_passed(taken_at_, *longest + kForThePress);
  if (is_over) End(true);
}

void QuickSeries::End(bool by_time, const QWidget* place) {
  clock_.stop();
  widget_ = nullptr;
  order_.reset();
  start_ = {};
  is_cut_ = false;
  new_meaning_.reset();
  for (const Task& task : std::exchange(tasks_, {})) {
    if (!task.owner) continue;
    const auto* owner = qobject_cast<const QWidget*>(task.owner.data());
    const bool is_there = owner && owner->isAncestorOf(place);
    task.run(by_time ? Over::kByTime : is_there ? Over::kByInputThere : Over::kByInputElsewhere);
  }
}

bool QuickSeries::IsAnswerToBox(const QInputEvent& input) const {
  if (!input.isPointerEvent()) return !widget_->isActiveWindow();
  const QWidget* modal = QApplication::activeModalWidget();
  if (modal) return !modal->isAncestorOf(widget_);
  const QWidget* met = QApplication::widgetAt(SpotOf(input));
  return met && qobject_cast<const QMessageBox*>(met->window());
}

bool QuickSeries::IsOnControl(const QInputEvent& press) const {
  return std::ranges::any_of(controls_, [&](const QPointer<QWidget>& control) {
    return control && control->isVisible() && LiesIn(*control, press);
  });
}

void QuickSeries::OnInput(const QInputEvent& input) {
  const bool is_press = input.isPointerEvent();
  if (!widget_) return;
  const bool is_answer = IsAnswerToBox(input);
  has_clicked_box_ = is_press && is_answer;
  if (is_answer) return;
  if (is_press) {
    // A page may cover it for a moment.
    if (LiesIn(*widget_, input)) return;
    is_cut_ = true;
    if (!IsOnControl(input)) End(false, QApplication::widgetAt(SpotOf(input)));
    return;
  }
  const auto& key = static_cast<const QKeyEvent&>(input);
  if (key_ != 0 && key.key() == key_) return;
  const bool presses = key.key() == Qt::Key_Space || ToVirtualKey(key) == VirtualKey::kReturn;
  const QWidget* focus = QApplication::focusWidget();
  if (!presses || focus != widget_) End(false, focus);
}

void QuickSeries::WhenOver(QObject& owner, std::function<void(Over)> task) {
  DropTask(owner);
  if (!widget_) return task(Over::kAtOnce);
  tasks_.push_back({&owner, std::move(task)});
}

void QuickSeries::DropTask(const QObject& owner) {
  std::erase_if(tasks_, [&](const Task& task) { return task.owner == &owner; });
}

}  // namespace vexa
