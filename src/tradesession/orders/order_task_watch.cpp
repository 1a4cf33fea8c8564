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
  if (task.pause_after_refusal.has_begun()) {
    return task.pause_after_refusal.IsOver() && IsReached(task);
  }
  return !task.pauses || SecondsHavePassed(task.placed_at, task.GetTimeOut(context_.settings));
}

bool OrderTaskRunner::IsReached(const OrderScript& task) const {
  if (!task.condition() || !task.condition()->trigger) return true;
  const CContractInfo* contract = contracts_.FindTradableContract(task.instrument_id);
  const auto prices = contract ? TriggerPrices::Of(*contract) : std::nullopt;
  return prices && prices->Reached(*task.condition()->trigger);
}

bool OrderTaskRunner::IsOverdue(const Task& task) const {
  constexpr int kLongestRetrySeconds = 120;
  return SecondsHavePassed(task.started_at, kLongestRetrySeconds);
}

std::optional<size_t> OrderTaskRunner::PlaceOfOrder(int order_number) const {
  const auto found = std::ranges::find(tasks_, order_number, &Task::order_number);
  if (order_number == 0 || found == tasks_.end()) return std::nullopt;
  return found - tasks_.begin();
}

void OrderTaskRunner::UpdateTaskOrderStatus(const CVexaOrderField& order) {
  ClaimUnanswered(order);
  const State before = state();
  bool changed = HearOfOwnOrder(order);
  const std::optional<size_t> place = PlaceOfOrder(order.order_number);
  if (place) changed |= FollowOrder(*place, order);
  if (changed) RunOrderTasks();
  if (before != State::kRunning && state() == State::kRunning) {
    context_.events.Tell(&TradeObserver::OnTasksStarted);
    changed = true;
  }
  if (changed) TellOfChange();
}

void OrderTaskRunner::ClaimUnanswered(const CVexaOrderField& order) {
  const OrderName name{order.order_ref, order.front_id, order.session_id};
  const auto found = std::ranges::find(unanswered_, name, &std::pair<OrderName, Task>::first);
  if (found == unanswered_.end()) return;
  found->second.order_number = order.order_number;
  own_orders_[order.order_number] = {found->second};
  unanswered_.erase(found);
}

int OrderTaskRunner::LotsInOtherOrders(const PositionKey& key, int order_number) const {
  int lots = 0;
  for (const auto& [number, own] : own_orders_) {
    const bool closes = own.task.stop() && PositionKey::AffectedBy(own.task) == key;
    if (!closes || own.is_over || number == order_number) continue;
    lots += std::max(own.task.volume - FilledLotsOf(number), 0);
  }
  return lots;
}

void OrderTaskRunner::OnLotsClosed(const PositionKey& key) {
  const InvestorPosition_Lite* position = book_.FindPosition(key);
  const int held = position ? position->volume : 0;
  // Conditions close whatever is there when they fire.
  const auto cut = [&](Task& task, int order_number, int left) {
    const bool closes = IsClosing(task.offset) && PositionKey::AffectedBy(task) == key;
    if (!closes || task.condition()) return;
    task.volume = std::min(task.volume, left + FilledLotsOf(order_number));
  };
  for (auto& [number, own] : own_orders_) cut(own.task, number, held);
  for (auto& [name, task] : unanswered_) cut(task, 0, held);
  bool changed = false;
  for (size_t place = 0; place < tasks_.size();) {
    Task& task = tasks_[place];
    cut(task, task.order_number, held - LotsInOtherOrders(key, task.order_number));
    if (task.stage != Stage::kQueued || task.volume > 0) {
      ++place;
      continue;
    }
    AddLine(Format("持仓已平，[%s]不再下单。", task.description));
    FinishWithoutRest(place);
    changed = true;
  }
  if (changed) {
    RunOrderTasks();
    return TellOfChange();
  }
  // The next login tells by the lots that are held how many of these have been closed since.
  if (!UnclosedStops().empty()) KeepForNextLogin();
}

bool OrderTaskRunner::IsEndedByUser(int order_number) const {
  return orders_.IsCancelledByHand(order_number) || orders_.IsOrderBeingModified(order_number);
}

bool OrderTaskRunner::HearOfOwnOrder(const CVexaOrderField& order) {
  const auto found = own_orders_.find(order.order_number);
  if (found == own_orders_.end() || found->second.is_over) return false;
  OwnOrder& own = found->second;
  std::optional<size_t> place = PlaceOfOrder(order.order_number);
  own.is_over = order.status == OrderStatus::kCancelled;
  if (order.submit_status != SubmitStatus::kInsertRejected) {
    const bool is_known_to_exchange = !order.order_sys_id.empty() || !IsOrderWorking(order);
    if (is_known_to_exchange && !std::exchange(own.is_taken, true)) OnTaken(own.task, place);
    // Nobody watches it any more.
    if (own.is_over && !place && own.task.stop() && !IsEndedByUser(order.order_number)) {
      fired_.TellOfEnd(own.task, PendingVolume(order), order.status_message.ToQString());
    }
    if (own.is_over && own.task.stop()) KeepForNextLogin();
    return false;
  }
  own.is_over = true;
  if (!place) {
    // It has left the queue, as nobody was to watch its order.
    place = tasks_.size();
    tasks_.push_back(own.task);
    // Another order of the same task may be on its way.
    tasks_.back().id = ++last_id_;
  }
  const QString why = order.status_message.ToQString();
  const QString line = Format("[%s]无法完成。%s", tasks_[*place].description, why);
  GoWithoutOrder(*place, {why, line, why}, true);
  return true;
}

void OrderTaskRunner::OnTaken(const Task& taken, std::optional<size_t> place) {
  if (place && fired_.IsTriedAgain(taken)) ++started_count_;
  if (taken.stop()) fired_.Settle(taken);
  if (place) tasks_[*place].pause_after_refusal = {};
}

bool OrderTaskRunner::FollowOrder(size_t place, const CVexaOrderField& order) {
  const Task& task = tasks_[place];
  const int number = order.order_number;
  // What does not fill at once at any price is cancelled, unless the order was refused.
  const bool left_by_market =
      task.at_any_price && order.submit_status != SubmitStatus::kInsertRejected;
  // An order that the user is moving comes back by that way, and must not come back twice. One that
  // he has cancelled does not come back at all.
  const bool by_user = IsEndedByUser(number);
  const bool has_rest =
      order.status == OrderStatus::kCancelled && (task.cancel_sent || left_by_market) && !by_user;
  if (order.status == OrderStatus::kAllTraded || (has_rest && PendingVolume(order) == 0)) {
    AddLine(Format("委托 %i 已全部成交。", number));
    Record(task, kInformation, "全部成交");
    // Whoever has cancelled it wants no further part of a large task, either.
    if (orders_.IsCancelledByHand(number)) tasks_[place].volume = task.order_volume;
    FinishFilled(place);
  } else if (has_rest) {
    OnRestCancelled(place, order);
  } else if (order.status == OrderStatus::kCancelled) {
    const QString why = order.status_message.ToQString();
    AddLine(why);
    Record(task, kError, why);
    // The lots of a moved order go with it. Those that had none yet are nobody's.
    if (!orders_.IsCancelledByHand(number)) {
      LeaveStop(task, by_user ? 0 : PendingVolume(order), why);
    }
    Fail(place, Format("委托 %i 被系统撤销，[%s]无法完成。", number, task.description),
         "委托被系统撤销，任务失败");
  } else if (order.status == OrderStatus::kNoTradeNotQueueing ||
             order.status == OrderStatus::kPartTradedNotQueueing) {
    LeaveStop(task, PendingVolume(order), "委托被系统挂起");
    Fail(place, Format("委托 %i 被系统挂起，[%s]无法完成。", number, task.description),
         "委托被系统挂起，任务失败");
  } else {
    return false;
  }
  return true;
}

void OrderTaskRunner::OnRestCancelled(size_t place, const CVexaOrderField& order) {
  Task& task = tasks_[place];
  const bool again = task.GetReInputOrder(context_.settings);
  task.pauses = !task.cancel_sent;
  const char* event = task.pauses ? "未能全部成交，剩余部分已被撤销" : "撤单成功";
  const char* sequel = !again ? "，任务完成" : task.pauses ? "，超时后重新下单" : "";
  AddLine(Format("委托 %i %s%s。", order.order_number, event, sequel));
  Record(task, kInformation, event);
  if (!again) LeaveStop(task, PendingVolume(order), task.pauses ? event : "超时撤单");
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
  Task& task = tasks_[*place];
  if (!task.cancel_sent) return false;  // It was the user's own.
  context_.log.WriteTradeLog(TradeLogCode::kCancelFailure, FormatGbk("1|%s", refusal));
  CancelLater(task, refusal);
  TellOfChange();
  return true;
}

void OrderTaskRunner::CheckOrderTaskTimeouts() {
  KeepForNextLogin();
  if (tasks_.empty()) return;
  const qsizetype lines_before = lines_.size();
  for (size_t place = 0; place < tasks_.size();) {
    if (CheckTimeout(place) == Step::kGoesOn) ++place;
  }
  RunOrderTasks();
  if (lines_.size() != lines_before) TellOfChange();
}

OrderTaskRunner::Step OrderTaskRunner::CheckTimeout(size_t place) {
  const Task& task = tasks_[place];
  if (task.pause_after_refusal.has_begun() && task.stage == Stage::kQueued && IsOverdue(task)) {
    return Fail(place, task.failure.line, task.failure.record);
  }
  const bool is_watched = context_.state.link_up && task.order_number != 0 && !task.cancel_sent;
  const CVexaOrderField* order = is_watched ? book_.FindOrder(task.order_number) : nullptr;
  return order ? CheckOrderTimeout(place, *order) : Step::kGoesOn;
}

OrderTaskRunner::Step OrderTaskRunner::CheckOrderTimeout(size_t place,
                                                         const CVexaOrderField& order) {
  Task& task = tasks_[place];
  const int seconds = task.GetTimeOut(context_.settings);
  if (seconds < 1) {
    AddLine(Format("完成: [%s]下单完毕（不保证成交），委托号-%i。", task.description,
                   task.order_number));
    Record(task, kInformation, "下单完毕（不保证成交）");
    return FinishFilled(place);
  }
  if (!SecondsHavePassed(task.placed_at, seconds)) return Step::kGoesOn;
  const bool nameless = order.order_sys_id.empty();
  if (!nameless && IsOrderWorking(order)) {
    if (task.pause_after_cancel.IsOver()) CancelAtTimeout(task, order, seconds);
    return Step::kGoesOn;
  }
  if (SecondsHavePassed(task.placed_at, kCancelGraceSeconds)) {
    const int waited = std::max(seconds, kCancelGraceSeconds);
    LeaveStop(task, PendingVolume(order), Format("%i秒内未能撤单", waited));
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

void OrderTaskRunner::CancelAtTimeout(Task& task, const CVexaOrderField& order, int seconds) {
  if (!task.pause_after_cancel.has_begun()) {
    AddLine(Format("%d 秒内未全部成交，撤单。", seconds));
    Record(task, kInformation, Format("%d秒内未全部成交，撤单", seconds));
  }
  context_.log.WriteTradeLog(TradeLogCode::kCancelRequest, FormatGbk("%i|自动", task.order_number));
  task.cancel_sent = true;
  cancelled_.insert(task.order_number);
  const TradeResult result = orders_.CancelOneOrder(order, "自动撤单"_gbk);
  if (result != TradeResult::kOk) CancelLater(task, QString::number(CodeOf(result)));
}

// As in a break. Until then the order stays where it is.
void OrderTaskRunner::CancelLater(Task& task, const QString& refusal) {
  if (!task.pause_after_cancel.has_begun()) {
    AddLine(Format("警告: 撤单出错，%s，稍后再次撤单。", refusal));
    Record(task, kWarning, "撤单出错，" + refusal);
  }
  task.cancel_sent = false;
  task.pause_after_cancel.Begin();
}

}  // namespace vexa
