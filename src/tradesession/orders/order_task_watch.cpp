// Seeing a task's order through.
#include "platform/os/clock.h"
#include "platform/os/format.h"
#include "tradesession/orders/order_task_runner.h"

namespace vexa {
namespace {

// How long after placing a task waits for an order that cannot be cancelled.
constexpr int kCancelGraceSeconds = 20;

constexpr const char* kAlreadyFilledWordings[] = {"不允许撤销全部成交状态的委托单",
                                                  "委托已全部成交，不可撤单"};

bool SecondsHavePassed(uint32_t since, int seconds) {
  return (TickCount() - since) / 1000 >= static_cast<uint32_t>(std::max(seconds, 0));
}

}  // namespace

bool OrderTaskRunner::IsDue(size_t place) const {
  const Task& task = tasks_[place];
  if (task.stage != Stage::kQueued || (task.chained && place > 0)) return false;
  if (task.started_online && !context_.state.link_up) return false;
  return !task.pauses || SecondsHavePassed(task.placed_at, task.GetTimeOut(context_.settings));
}

std::optional<size_t> OrderTaskRunner::PlaceOfOrder(int order_number) const {
  const auto found = std::ranges::find(tasks_, order_number, &Task::order_number);
  if (order_number == 0 || found == tasks_.end()) return std::nullopt;
  return found - tasks_.begin();
}

void OrderTaskRunner::UpdateTaskOrderStatus(const CVexaOrderField& order) {
  const std::optional<size_t> place = PlaceOfOrder(order.order_number);
  if (!place) return;
  const Task& task = tasks_[*place];
  const int number = order.order_number;
  // What does not fill at once at any price is cancelled, unless the order was refused.
  const bool left_by_market =
      task.at_any_price && order.submit_status != SubmitStatus::kInsertRejected;
  // An order that the user is moving comes back by that way, and must not come back twice. One that
  // he has cancelled does not come back at all.
  const bool has_rest = order.status == OrderStatus::kCancelled &&
                        (task.cancel_sent || left_by_market) &&
                        !orders_.IsOrderBeingModified(number) && !orders_.IsCancelledByHand(number);
  if (order.status == OrderStatus::kAllTraded || (has_rest && PendingVolume(order) == 0)) {
    AddLine(Format("委托 %i 已全部成交。", number));
    Record(task, kInformation, "全部成交");
    FinishFilled(*place);
  } else if (has_rest) {
    OnRestCancelled(*place, order);
  } else if (order.status == OrderStatus::kCancelled) {
    AddLine(order.status_message.ToQString());
    Record(task, kError, order.status_message.ToQString());
    Fail(*place, Format("委托 %i 被系统撤销，[%s]无法完成。", number, task.description),
         "委托被系统撤销，任务失败");
  } else if (order.status == OrderStatus::kNoTradeNotQueueing ||
             order.status == OrderStatus::kPartTradedNotQueueing) {
    Fail(*place, Format("委托 %i 被系统挂起，[%s]无法完成。", number, task.description),
         "委托被系统挂起，任务失败");
  } else {
    return;
  }
  RunOrderTasks();
  context_.events.Tell(&TradeObserver::OnTasksChanged);
}

void OrderTaskRunner::OnRestCancelled(size_t place, const CVexaOrderField& order) {
  Task& task = tasks_[place];
  const bool again = task.GetReInputOrder(context_.settings);
  task.pauses = !task.cancel_sent;
  const char* event = task.pauses ? "未能全部成交，剩余部分已被撤销" : "撤单成功";
  const char* sequel = !again ? "，任务完成" : task.pauses ? "，超时后重新下单" : "";
  AddLine(Format("委托 %i %s%s。", order.order_number, event, sequel));
  Record(task, kInformation, event);
  const int filled = std::max(task.order_volume - PendingVolume(order), 0);
  task.filled += filled;
  task.volume -= filled;
  PutBack(task);
  if (!again) FinishWithoutRest(place);
}

bool OrderTaskRunner::HandleTaskCancelFailure(int order_number, const QString& refusal) {
  const std::optional<size_t> place = PlaceOfOrder(order_number);
  if (!place) {
    // The order's end has crossed the cancel, which is no news.
    const CVexaOrderField* order = book_.FindOrder(order_number);
    return cancelled_.contains(order_number) && order && !IsOrderWorking(*order);
  }
  const auto is_in_it = [&](const char* wording) { return refusal.contains(wording); };
  // Then the order's last push ends the task.
  if (std::ranges::any_of(kAlreadyFilledWordings, is_in_it)) return true;
  context_.log.WriteTradeLog(TradeLogCode::kCancelFailure, FormatGbk("1|%s", refusal));
  Fail(*place, Format("撤单出错，%s，[%s]无法完成。", refusal, tasks_[*place].description),
       "撤单出错，" + refusal);
  RunOrderTasks();
  context_.events.Tell(&TradeObserver::OnTasksChanged);
  return true;
}

void OrderTaskRunner::CheckOrderTaskTimeouts() {
  if (tasks_.empty() || !context_.state.link_up) return;
  const qsizetype lines_before = lines_.size();
  for (size_t place = 0; place < tasks_.size();) {
    const Task& task = tasks_[place];
    const bool watched = task.order_number != 0 && !task.cancel_sent;
    const CVexaOrderField* order = watched ? book_.FindOrder(task.order_number) : nullptr;
    if (!order || CheckTimeout(place, *order) == Step::kGoesOn) ++place;
  }
  RunOrderTasks();
  if (lines_.size() != lines_before) context_.events.Tell(&TradeObserver::OnTasksChanged);
}

OrderTaskRunner::Step OrderTaskRunner::CheckTimeout(size_t place, const CVexaOrderField& order) {
  const Task& task = tasks_[place];
  const int seconds = task.GetTimeOut(context_.settings);
  if (seconds < 1) {
    AddLine(Format("完成: [%s]下单完毕（不保证成交），委托号-%i。", task.description,
                   task.order_number));
    Record(task, kInformation, "下单完毕（不保证成交）");
    return FinishFilled(place);
  }
  if (!SecondsHavePassed(task.placed_at, seconds)) return Step::kGoesOn;
  const bool nameless = order.order_sys_id.empty();
  if (!nameless && IsOrderWorking(order)) return CancelAtTimeout(place, order, seconds);

  if (SecondsHavePassed(task.placed_at, kCancelGraceSeconds)) {
    const int waited = std::max(seconds, kCancelGraceSeconds);
    return Fail(place,
                Format("%s%i 秒内未能撤单。[%s]无法完成。", nameless ? "由于委托号为空，" : "",
                       waited, task.description),
                Format("%s%i秒内未能撤单，任务失败", nameless ? "委托号为空，" : "", waited));
  }
  const char* obstacle = nameless ? "委托号为空，无法撤单" : "委托不可撤销";
  AddLine(Format("异常: %d 秒内未全部成交，但%s。", seconds, obstacle));
  Record(task, kWarning, Format("%i秒内未全部成交，但%s", seconds, obstacle));
  return Step::kGoesOn;
}

OrderTaskRunner::Step OrderTaskRunner::CancelAtTimeout(size_t place, const CVexaOrderField& order,
                                                       int seconds) {
  Task& task = tasks_[place];
  AddLine(Format("%d 秒内未全部成交，撤单。", seconds));
  Record(task, kInformation, Format("%d秒内未全部成交，撤单", seconds));
  context_.log.WriteTradeLog(TradeLogCode::kCancelRequest, FormatGbk("%i|自动", task.order_number));
  const TradeResult result = orders_.CancelOneOrder(order, "自动撤单"_gbk);
  task.cancel_sent = true;
  cancelled_.insert(task.order_number);
  if (result == TradeResult::kOk) return Step::kGoesOn;
  return Fail(place, Format("撤单出错 (%i)，[%s]无法完成。", CodeOf(result), task.description),
              Format("撤单出错，%i", CodeOf(result)));
}

}  // namespace vexa
