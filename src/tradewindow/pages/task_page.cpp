#include "tradewindow/pages/task_page.h"

#include <QScrollBar>

#include "tradesession/book/trade_texts.h"
#include "ui/controls/edits/xp_memo.h"
#include "ui/layout/dialog.h"
#include "ui/window/press_note.h"

namespace vexa {
namespace {

// What a stop has not placed yet gets neither an order nor its stop back.
QString LotsLeftBare(const OrderTaskRunner& tasks) {
  QStringList lines;
  for (const auto& [position, lots] : tasks.WaitingLotsOfStops()) {
    if (lots > 0) lines += HeldLotsText(position, lots);
  }
  if (lines.isEmpty()) return {};
  return "以下持仓的止损止盈已触发，还没有下单。中止后不再下单，也不再有止损止盈：\r\n\r\n" +
         lines.join("\r\n") + "\r\n\r\n";
}

bool ConfirmAbort(const OrderTaskRunner& tasks) {
  constexpr int kNoButton = 1;
  return ShowPrompt({LotsLeftBare(tasks) + "中止所有的任务吗？  ", "确认", PromptIcon::kQuestion,
                     PromptButtons::kYesNo, kNoButton}) == Answer::kYes;
}

}  // namespace

OrderTaskPage::OrderTaskPage(TradeSession& session)
    : SessionWatcher(session),
      session_(session),
      log_(Make<TXPMemo>("XPRichEdit1")),
      dismiss_(MakeButton("XPButton19", u"确认", this, &OrderTaskPage::Dismiss)) {
  constexpr int kMargin = 4;
  setObjectName("PanelTasks");
  log_->setReadOnly(true);
  log_->setFont(Font(u"宋体", -15).ToQFont());
  // A click leaves the keyboard with what is being typed.
  dismiss_->setFocusPolicy(Qt::TabFocus);
  log_->viewport()->installEventFilter(this);
  SetBackground(*this, Color::kButtonFace);
  SetContent(this, Column({Grow(log_), Row({Stretch(), dismiss_, Stretch()})}), kMargin);
  setFocusProxy(log_);
}

void OrderTaskPage::Dismiss() {
  const Handle id = session_.id();
  const TradeAccount* before = session_.AccountForOrders();
  if (!before) return;
  const bool running = before->tasks().state() == OrderTaskRunner::State::kRunning;
  if (running && !ConfirmAbort(before->tasks())) return;
  TradeAccount* account = session_.Resume(id);
  // A failure that came while the question was open has not been seen yet.
  if (!account || (running && account->tasks().task_count() == 0)) return;
  account->tasks().Dismiss();
}

bool OrderTaskPage::eventFilter(QObject*, QEvent* event) {
  constexpr std::chrono::seconds kTimeToNotice{3};
  // The second half of a double click ends in one, too.
  if (event->type() == QEvent::MouseButtonRelease && came_uncalled_.IsRunning(kTimeToNotice)) {
    TellHeldBack(*log_, "任务页刚刚自动弹出，点击未执行。按 F1 回到交易页");
  }
  return false;
}

void OrderTaskPage::ShowNewest() {
  log_->verticalScrollBar()->setValue(log_->verticalScrollBar()->maximum());
}

void OrderTaskPage::OnTasksChanged() {
  const OrderTaskRunner& tasks = session_.account()->tasks();
  const QStringList& lines = tasks.log();
  // Lines are only added, so that the user can read and copy the earlier ones.
  if (lines.mid(0, shown_.size()) != shown_) OnSessionClosed({});
  for (const QString& line : lines.mid(shown_.size())) log_->appendPlainText(line);
  shown_ = lines;
  dismiss_->setText(tasks.state() == OrderTaskRunner::State::kRunning ? "中止" : "确认");
}

void OrderTaskPage::OnSessionClosed(const QString&) {
  log_->clear();
  shown_.clear();
}

}  // namespace vexa
