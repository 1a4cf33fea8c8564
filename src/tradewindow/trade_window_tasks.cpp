// The page of the order tasks, which shows by itself when there are new ones.
#include <QAbstractButton>
#include <QApplication>
#include <QStackedWidget>

#include "platform/os/unasked.h"
#include "tradewindow/frame/page_navigator.h"
#include "tradewindow/pages/task_page.h"
#include "tradewindow/pages/work_page.h"
#include "tradewindow/trade_window.h"
#include "ui/window/keyboard.h"
#include "ui/window/press_note.h"

namespace vexa {
namespace {

constexpr std::chrono::seconds kPause(3);
// Most tasks are done sooner, and need no page over what the user is about to click.
constexpr std::chrono::milliseconds kWorthAPage(3000);
constexpr std::chrono::milliseconds kLookAtTasks(500);

}  // namespace

void TradeWindow::ShowWaitingTasks(std::chrono::milliseconds idle) {
  if (!IsFunctionPage(page_) || page_ == TradePage::kTasks) return;
  if (!HasNewTasks() || !TasksMayShow(idle)) return;
  OpenTaskPage();
  tasks_->OnCameUncalled();
  OnTasksChanged();
}

void TradeWindow::CheckTasks() {
  ShowWaitingTasks({});
  const TradeAccount* account = session().account();
  const bool any_out_of_sight =
      account && account->tasks().task_count() > 0 && page_ != TradePage::kTasks;
  if (any_out_of_sight) return;
  task_check_.stop();
  if (account) LeaveEndedTasks();
}

bool TradeWindow::HasNewTasks() const {
  const OrderTaskRunner& tasks = session().account()->tasks();
  return tasks.HasRunFor(kWorthAPage, known_tasks_) || HasFailedUnseen();
}

bool TradeWindow::HasFailedUnseen() const {
  const TradeAccount* account = session().account();
  return account && account->tasks().failure_count() > known_failures_;
}

// The order entry stays beside the tasks, but the lists and the other pages do not. Running tasks
// wait until the user has left what a click or a key is for there, a failure only until he pauses.
bool TradeWindow::TasksMayShow(std::chrono::milliseconds idle) const {
  const QWidget* focus = HoldsKeyboard(*pages_) ? window()->focusWidget() : nullptr;
  const bool takes_keys = focus && focus->isVisible() &&
                          (IsTextField(*focus) || qobject_cast<const QAbstractButton*>(focus)) &&
                          !(work_->ShowsEntry() && work_->entry()->isAncestorOf(focus));
  if (IsListPage(page_) && !takes_keys && !work_->HasPointerOnLists()) return true;
  return HasFailedUnseen() && idle >= kPause;
}

// Whoever turns to another list after a quick close wants to see that.
void TradeWindow::LeaveTasksAside() {
  const OrderTaskRunner& tasks = session().account()->tasks();
  if (tasks.RunsByHand(known_tasks_)) known_tasks_ = tasks.started_count();
}

void TradeWindow::OpenTaskPage() {
  page_after_tasks_ = page_ == TradePage::kPositions ? page_ : TradePage::kTrade;
  focus_before_tasks_ = HoldsKeyboard(*this) ? window()->focusWidget() : nullptr;
  SetPage(TradePage::kTasks);
}

// Where the user does not see their page: it is behind the lock, or he is in another program.
void TradeWindow::TellOfFailures() const {
  const QStringList failures = session().account()->tasks().TakeFailures();
  if (failures.isEmpty()) return;
  ShowUnasked("以下任务没有完成，请检查持仓和委托：\r\n\r\n" + failures.join("\r\n"), "警告",
              PromptIcon::kWarning);
}

void TradeWindow::OnTasksChanged() {
  const OrderTaskRunner& tasks = session().account()->tasks();
  const bool is_seen =
      !session().locked() && QApplication::applicationState() == Qt::ApplicationActive;
  if (!is_seen) TellOfFailures();
  known_failures_ = std::min(known_failures_, tasks.failure_count());
  navigator_->OfferTasks(tasks.state() != OrderTaskRunner::State::kIdle);
  if (page_ != TradePage::kTasks) {
    if (HasFailedUnseen()) ShowWaitingTasks({});
    const auto waits = [this] { return IsListPage(page_) && HasFailedUnseen(); };
    if (waits()) TellWhile(*work_, "有任务没有完成，稍停即显示原因", waits);
    if (tasks.task_count() > 0 && !task_check_.isActive()) task_check_.start(kLookAtTasks);
    return;
  }
  // What has failed must not do so out of sight.
  if (HasFailedUnseen()) return Q_EMIT ShowWanted();
  LeaveEndedTasks();
}

// A click on what the user reads there must not press what lies under it.
void TradeWindow::LeaveEndedTasks() {
  const OrderTaskRunner& tasks = session().account()->tasks();
  if (page_ != TradePage::kTasks || tasks.task_count() > 0 || HasFailedUnseen()) return;
  const bool may_read = !tasks.log().isEmpty() && tasks_->underMouse();
  may_read ? task_check_.start(kLookAtTasks) : LeaveTasksFor(page_after_tasks_);
}

void TradeWindow::LeaveTasksFor(TradePage page) {
  OrderTaskRunner& tasks = session().account()->tasks();
  // What ends by itself may yet come back: the exchange can still refuse its order.
  if (tasks.task_count() > 0) known_tasks_ = tasks.started_count();
  known_failures_ = tasks.failure_count();
  tasks.TakeFailures();
  const QPointer<QWidget> focus = std::exchange(focus_before_tasks_, nullptr);
  const bool had_keyboard = HoldsKeyboard(*tasks_);
  SetPage(page);
  if (!had_keyboard || !IsListPage(page)) return;
  // Not into the order entry, where the digits of a date that a failure cut into would be orders.
  (focus && focus->isVisible() ? *focus : WidgetOf(page)).setFocus();
}

}  // namespace vexa
