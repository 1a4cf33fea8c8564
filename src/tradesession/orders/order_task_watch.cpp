// Seeing a task's order through.
#include <ranges>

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

bool OrderTaskRunner::IsDue(const OrderTask& task) const {
  if (task.FollowsOrder() || task.phase == TaskPhase::kOver) return false;
  if (task.IsGivenUp() || (task.volume < 1 && !LeavesLotsToOthers(task))) return true;
  if (task.started_online && !context_.state.link_up) return false;
  const TaskRetries& retries = task.retries;
  if (retries.pause.has_begun()) {
    const bool may_try = retries.lacks_something ? HasPriceAndLots(task) : retries.pause.IsOver();
    return may_try && IsReached(task);
  }
  return task.phase == TaskPhase::kWantsOrder ||
         SecondsHavePassed(task.orders.back().placed_at, task.GetTimeOut(context_.settings));
}

bool OrderTaskRunner::LeavesLotsToOthers(const OrderTask& task) const {
  return task.phase == TaskPhase::kAwaitsTimeOut && task.reopens > 0 &&
         book_.FindPosition(PositionKey::AffectedBy(task));
}

bool OrderTaskRunner::IsReached(const OrderScript& task) const {
  if (!task.condition() || !task.condition()->trigger) return true;
  const CContractInfo* contract = contracts_.FindTradableContract(task.instrument_id);
  const auto prices = contract ? TriggerPrices::Of(*contract) : std::nullopt;
  return prices && prices->Reached(*task.condition()->trigger);
}

bool OrderTaskRunner::HasPriceAndLots(const OrderScript& task) const {
  const CContractInfo* contract = contracts_.FindTradableContract(task.instrument_id);
  if (!contract) return true;  // Its next try tells.
  const auto price =
      PriceOfTask(task, QuotePrices::Of(*contract), contract->price_tick, context_.settings);
  const InvestorPosition_Lite* position = book_.FindPosition(PositionKey::AffectedBy(task));
  const bool has_lots = !IsClosing(task.offset) || !position || position->ClosableVolume() > 0;
  return has_lots && std::holds_alternative<OrderPrice>(price);
}

bool OrderTaskRunner::IsOverdue(const OrderTask& task) const {
  return SecondsHavePassed(task.started_at, 60 * kRetryMinutes);
}

// What the user has pressed before a long break was for the market of then.
bool OrderTaskRunner::OpensTooLate(const OrderTask& task) const {
  return task.IsQuick() && !IsClosing(task.offset) && task.id <= last_before_break_;
}

// What a condition orders by itself is no earlier wish of his.
bool OrderTaskRunner::EndTasks(const OrderService::OrderTest& picks) {
  QStringList ended;
  const auto ends = [&](const OrderScript& task) {
    const CVexaOrderField order{.instrument_id = task.instrument_id,
                                .direction = task.direction,
                                .offset = task.offset,
                                .hedge = task.hedge};
    if (!picks(order)) return false;
    AddLine(Format("此后已平仓、反向开仓或撤单，[%s]不再下单。", task.description));
    Record(task, kInformation, "此后已平仓、反向开仓或撤单，不再下单");
    ended += task.description;
    return true;
  };
  for (OrderTask& task : tasks_) {
    if (task.FiredByItself() || task.IsGivenUp()) continue;
    if (ends(task)) {
      const CVexaOrderField* order =
          task.FollowsOrder() ? book_.FindOrder(task.orders.back().number) : nullptr;
      task.filled_at_end = order ? book_.FilledLots(order->order_number) : 0;
      task.count = 0;
      task.volume = 0;
    }
    if (task.reopens > 0 && ends(task.Reopening())) task.reopens = 0;
  }
  if (ended.isEmpty()) return false;
  context_.events.Notify(
      "此后已平仓、反向开仓或撤单，以下任务不再下单：\r\n\r\n" + ended.join("\r\n"), "提示",
      PromptIcon::kInformation);
  for (OrderTask& task : tasks_) {
    if (task.IsGivenUp()) CheckTimeout(task);
  }
  RunOrderTasks();
  TellOfChange();
  return true;
}

void OrderTaskRunner::TellOfLateFills(const OrderTask& task, const CVexaOrderField& order) const {
  if (IsClosing(task.offset)) return;
  const int lots = order.traded_volume - task.filled_at_end.value_or(order.traded_volume);
  if (lots < 1) return;
  context_.events.Notify(Format("[%s]在撤单前又成交 %d手，请检查持仓。  ", task.description, lots),
                         "警告", PromptIcon::kWarning);
}

void OrderTaskRunner::FollowBreak() {
  constexpr int kLongestBreakSeconds = 10;
  if (sleep_.TakeSleep()) last_before_break_ = last_id_;
  if (context_.state.link_up) return link_lost_at_.reset();
  if (!link_lost_at_) link_lost_at_ = TickCount();
  if (SecondsHavePassed(*link_lost_at_, kLongestBreakSeconds)) last_before_break_ = last_id_;
}

OrderTask* OrderTaskRunner::FollowerOf(int order_number) {
  const auto found = std::ranges::find_if(
      tasks_, [order_number](const OrderTask& task) { return task.Follows(order_number); });
  return found != tasks_.end() ? &*found : nullptr;
}

OrderTask* OrderTaskRunner::OwnerOf(int order_number) {
  for (auto* tasks : {&tasks_, &ended_tasks_}) {
    for (OrderTask& task : *tasks) {
      if (task.FiredByItself() && task.Find(order_number)) return &task;
    }
  }
  return nullptr;
}

void OrderTaskRunner::UpdateTaskOrderStatus(const CVexaOrderField& order) {
  ClaimUnanswered(order);
  const State before = state();
  bool changed = HearOfOwnOrder(order);
  if (OrderTask* task = FollowerOf(order.order_number)) changed |= FollowOrder(*task, order);
  if (changed) RunOrderTasks();
  if (changed || state() != before) TellOfChange();
}

void OrderTaskRunner::ClaimUnanswered(const CVexaOrderField& order) {
  const OrderName name{order.order_ref, order.front_id, order.session_id};
  for (OrderTask& task : ended_tasks_) {
    for (TaskOrder& placed : task.orders) {
      if (placed.state != TaskOrder::State::kUnanswered || placed.name != name) continue;
      placed.number = order.order_number;
      placed.state = TaskOrder::State::kAccepted;
    }
  }
}

int OrderTaskRunner::LotsInOrders(const PositionKey& key, const OrderTask& asking) const {
  int lots = 0;
  for (const auto* tasks : {&tasks_, &ended_tasks_}) {
    for (const OrderTask& task : *tasks) {
      const bool counts = task.stop() || &task == &asking;
      if (!counts || PositionKey::AffectedBy(task) != key) continue;
      for (const TaskOrder& order : task.orders) {
        const bool may_fill =
            order.state != TaskOrder::State::kUnanswered && order.state != TaskOrder::State::kOver;
        if (may_fill) lots = AddLots(lots, UnfilledLotsOf(order));
      }
    }
  }
  return lots;
}

void OrderTaskRunner::OnLotsClosed(const PositionKey& key, int lots) {
  const InvestorPosition_Lite* position = book_.FindPosition(key);
  const int held = position ? position->volume : 0;
  const auto closes_it = [&key](const OrderTask& task) {
    return IsClosing(task.offset) && PositionKey::AffectedBy(task) == key;
  };
  bool any_stop = false;
  for (auto* tasks : {&tasks_, &ended_tasks_}) {
    for (OrderTask& task : *tasks | std::views::filter(closes_it)) {
      any_stop |= task.stop() != nullptr;
      task.closed_since = AddLots(task.closed_since, lots);
      for (TaskOrder& order : task.orders) {
        order.lots = std::min(order.lots, AddLots(held, book_.FilledLots(order.number)));
      }
    }
  }
  bool changed = false;
  for (OrderTask& task : tasks_) {
    if (closes_it(task)) {
      // A condition closes what is there, whoever else was to do so.
      const int spoken_for = task.condition() ? 0 : LotsInOrders(key, task);
      task.volume = std::min(task.volume, std::max(held - spoken_for, 0));
    }
    if (task.FollowsOrder() || task.volume > 0 || LeavesLotsToOthers(task)) continue;
    AddLine(Format("持仓已平，[%s]不再下单。", task.description));
    GoWithoutLots(task);
    changed = true;
  }
  if (changed) {
    RunOrderTasks();
    return TellOfChange();
  }
  // The next login tells by the lots that are held how many of theirs have been closed since.
  if (any_stop) KeepForNextLogin();
}

bool OrderTaskRunner::IsEndedByUser(int order_number) const {
  return orders_.IsCancelledByHand(order_number) || orders_.IsOrderBeingModified(order_number);
}

bool OrderTaskRunner::TakesRefusalOf(int order_number) const {
  return const_cast<OrderTaskRunner*>(this)->OwnerOf(order_number) != nullptr;
}

bool OrderTaskRunner::HearOfOwnOrder(const CVexaOrderField& report) {
  using enum TaskOrder::State;
  OrderTask* task = OwnerOf(report.order_number);
  TaskOrder* order = task ? task->Find(report.order_number) : nullptr;
  if (!order || order->state == kOver) return false;
  if (report.submit_status == SubmitStatus::kInsertRejected) {
    order->state = kOver;
    OnRefused(*task, report, order->lots);
    return true;
  }
  const bool is_followed = task->Follows(report.order_number);
  const bool has_answer = IsTakenByExchange(report) || !IsOrderWorking(report);
  if (has_answer && order->state < kTaken) {
    order->state = kTaken;
    OnTaken(*task, is_followed);
  }
  if (task->stop() && !IsOrderWorking(report) && orders_.IsSweptAway(report.order_number)) {
    // Those that had no order yet end with it.
    const int waiting = is_followed ? task->volume : 0;
    fired_.OnSweptAway(*task, AddLots(PendingVolume(report), waiting));
  }
  if (report.status != OrderStatus::kCancelled) return false;
  order->state = kOver;
  if (!task->stop()) return false;
  // Nobody watches it any more.
  if (!is_followed && !IsEndedByUser(report.order_number)) {
    fired_.TellOfEnd(*task, PendingVolume(report), report.status_message.ToQString());
  }
  KeepForNextLogin();
  return false;
}

void OrderTaskRunner::OnTaken(OrderTask& task, bool is_followed) {
  if (is_followed && task.count == 0) Count(task);
  if (task.stop()) fired_.Settle(task);
  if (is_followed) task.retries = {};
}

void OrderTaskRunner::OnRefused(const OrderTask& owner, const CVexaOrderField& report, int lots) {
  OrderTask* task = FollowerOf(report.order_number);
  if (task) {
    PutBack(*task, lots);
  } else {
    // Its task has gone on without it. Another order of that one may be on its way.
    task = &tasks_.emplace_back(owner);
    task->id = ++last_id_;
    task->phase = TaskPhase::kWantsOrder;
    task->orders.clear();
    task->filled = 0;
    task->volume = lots;
  }
  const QString why = report.status_message.ToQString();
  GoWithoutOrder(*task, {why, Format("[%s]无法完成。%s", task->description, why), why}, true);
}

bool OrderTaskRunner::FollowOrder(OrderTask& task, const CVexaOrderField& order) {
  if (!IsOrderWorking(order)) TellOfLateFills(task, order);
  if (!IsWatched(task) && task.reopens > 0 && IsTakenByExchange(order)) {
    FinishUnwatched(task);
  } else if (order.status == OrderStatus::kAllTraded) {
    OnAllTraded(task, order.order_number);
  } else if (order.status == OrderStatus::kCancelled) {
    OnCancelled(task, order);
  } else if (order.status == OrderStatus::kNoTradeNotQueueing ||
             order.status == OrderStatus::kPartTradedNotQueueing) {
    LeaveStop(task, PendingVolume(order), "委托被系统挂起");
    Fail(task, Format("委托 %i 被系统挂起，[%s]无法完成。", order.order_number, task.description),
         "委托被系统挂起，任务失败");
  } else {
    if (task.IsGivenUp()) CheckTimeout(task);
    return task.phase == TaskPhase::kOver;
  }
  return true;
}

void OrderTaskRunner::OnAllTraded(OrderTask& task, int order_number) {
  AddLine(Format("委托 %i 已全部成交。", order_number));
  Record(task, kInformation, "全部成交");
  // Whoever has cancelled it wants no further part of a large task, nor what was to follow it.
  if (orders_.IsCancelledByHand(order_number)) {
    task.volume = 0;
    DropReopening(task);
  }
  FinishFilled(task);
}

void OrderTaskRunner::OnCancelled(OrderTask& task, const CVexaOrderField& order) {
  const int number = order.order_number;
  const TaskOrder& placed = task.orders.back();
  // What does not fill at once at any price is cancelled, unless the order was refused.
  const bool left_by_market =
      placed.at_any_price && order.submit_status != SubmitStatus::kInsertRejected;
  // An order that the user is moving comes back by that way, and must not come back twice. One that
  // he has cancelled does not come back at all.
  const bool by_user = IsEndedByUser(number);
  if (task.IsGivenUp() || ((placed.cancel_sent || left_by_market) && !by_user)) {
    return PendingVolume(order) == 0 ? OnAllTraded(task, number) : OnRestCancelled(task, order);
  }
  const QString why = order.status_message.ToQString();
  AddLine(why);
  Record(task, kError, why);
  // The lots of a moved order go with it. Those that had none yet are nobody's.
  if (!orders_.IsCancelledByHand(number)) {
    LeaveStop(task, by_user ? 0 : PendingVolume(order), why);
  }
  Fail(task, Format("委托 %i 被系统撤销，[%s]无法完成。", number, task.description),
       "委托被系统撤销，任务失败");
}

void OrderTaskRunner::OnRestCancelled(OrderTask& task, const CVexaOrderField& order) {
  const bool again = task.GetReInputOrder(context_.settings) && !task.IsGivenUp();
  const bool by_market = !task.orders.back().cancel_sent;
  const char* event = by_market ? "未能全部成交，剩余部分已被撤销" : "撤单成功";
  const char* sequel = !again ? "，任务完成" : by_market ? "，超时后重新下单" : "";
  AddLine(Format("委托 %i %s%s。", order.order_number, event, sequel));
  Record(task, kInformation, event);
  task.filled = AddLots(task.filled, order.traded_volume);
  if (again) {
    PutBack(task, std::max(task.orders.back().lots - order.traded_volume, 0));
    if (by_market) task.phase = TaskPhase::kAwaitsTimeOut;
    return;
  }
  LeaveStop(task, PendingVolume(order), by_market ? event : "超时撤单");
  Finish(task);
}

bool OrderTaskRunner::HandleTaskCancelFailure(int order_number, const QString& refusal) {
  OrderTask* task = FollowerOf(order_number);
  if (!task) {
    // The order's end has crossed the cancel, which is no news.
    const CVexaOrderField* order = book_.FindOrder(order_number);
    return cancelled_.contains(order_number) && order && !IsOrderWorking(*order);
  }
  const auto is_in_it = [&](const char* wording) { return refusal.contains(wording); };
  // Then the order's last push ends the task.
  if (std::ranges::any_of(kAlreadyFilledWordings, is_in_it)) return true;
  if (!task->orders.back().cancel_sent) return false;  // It was the user's own.
  context_.log.WriteTradeLog(TradeLogCode::kCancelFailure, FormatGbk("1|%s", refusal));
  CancelLater(*task, refusal);
  TellOfChange();
  return true;
}

// Nobody else looks after these: at the stop's own price the market may have left them behind, and
// at a limit they queue.
void OrderTaskRunner::TellOfUnfilledStops() {
  const int seconds = context_.settings.time_out_s;
  QStringList resting;
  QStringList queueing;
  for (auto* tasks : {&tasks_, &ended_tasks_}) {
    for (OrderTask& task : *tasks) {
      const bool rests = task.price_kind == TaskPriceKind::kFixed && seconds > 0;
      for (TaskOrder& order : task.orders) {
        const bool queues = order.queues_at_limit;
        const bool is_left = task.stop() && (queues || rests) && order.number != 0 && IsOpen(order);
        if (!is_left || order.is_told_of || !SecondsHavePassed(order.placed_at, seconds)) continue;
        order.is_told_of = true;
        const char* limit = task.direction == TradeDirection::kBuy ? "涨停价" : "跌停价";
        (queues ? queueing : resting) += DescribePositionTask(
            PositionKey::AffectedBy(task),
            Format("的止损止盈委托 %i，%s还有%i手没有成交", order.number,
                   queues ? Format("在%s排队，", limit) : Format("%i秒内", seconds),
                   UnfilledLotsOf(order)));
      }
    }
  }
  const auto tell = [this](const QStringList& lines, const QString& advice) {
    if (lines.isEmpty()) return;
    context_.events.Notify(lines.join("\r\n") + "\r\n\r\n" + advice, "警告", PromptIcon::kWarning);
  };
  tell(resting, "这些委托以止损价或止盈价挂单，不会自动撤单，请检查。  ");
  tell(queueing, "如撤销这些委托，其持仓将没有止损止盈。  ");
}

void OrderTaskRunner::CheckOrderTaskTimeouts() {
  KeepForNextLogin();
  FollowBreak();
  TellOfUnfilledStops();
  fired_.TellWhatLasts();
  if (tasks_.empty()) return;
  const qsizetype lines_before = lines_.size();
  for (OrderTask& task : tasks_) CheckTimeout(task);
  RunOrderTasks();
  if (lines_.size() != lines_before) TellOfChange();
}

void OrderTaskRunner::CheckTimeout(OrderTask& task) {
  const TaskRetries& retries = task.retries;
  if (!task.FollowsOrder()) {
    const bool has_failed = retries.pause.has_begun() && IsOverdue(task);
    if (has_failed) Fail(task, retries.failure.line, retries.failure.record);
    return;
  }
  const TaskOrder& placed = task.orders.back();
  const bool is_watched = context_.state.link_up && !placed.cancel_sent;
  const CVexaOrderField* order = is_watched ? book_.FindOrder(placed.number) : nullptr;
  if (order) CheckOrderTimeout(task, *order);
}

void OrderTaskRunner::CheckOrderTimeout(OrderTask& task, const CVexaOrderField& order) {
  const TaskOrder& placed = task.orders.back();
  const int seconds = task.GetTimeOut(context_.settings);
  const bool may_be_refused = task.reopens > 0 && !IsTakenByExchange(order);
  const bool is_watched = IsWatched(task);
  if (!is_watched && !may_be_refused) {
    AddLine(
        Format("完成: [%s]下单完毕（不保证成交），委托号-%i。", task.description, placed.number));
    Record(task, kInformation, "下单完毕（不保证成交）");
    return FinishFilled(task);
  }
  const int patience = is_watched ? seconds : kCancelGraceSeconds;
  const bool nameless = order.order_sys_id.empty();
  const bool can_cancel = !nameless && IsOrderWorking(order);
  const bool is_unwanted = task.IsGivenUp() && can_cancel && !IsEndedByUser(order.order_number);
  if (!is_unwanted && !SecondsHavePassed(placed.placed_at, patience)) return;
  if (can_cancel) {
    if (placed.pause_after_cancel.IsOver()) CancelAtTimeout(task, order, seconds);
    return;
  }
  if (SecondsHavePassed(placed.placed_at, kCancelGraceSeconds)) {
    const int waited = std::max(seconds, kCancelGraceSeconds);
    LeaveStop(task, PendingVolume(order), Format("%i秒内未能撤单", waited));
    return Fail(task,
                Format("%s%i 秒内未能撤单。[%s]无法完成。", nameless ? "由于委托号为空，" : "",
                       waited, task.description),
                Format("%s%i秒内未能撤单，任务失败", nameless ? "委托号为空，" : "", waited));
  }
  const char* obstacle = nameless ? "委托号为空，无法撤单" : "委托不可撤销";
  AddLine(Format("异常: %d 秒内未全部成交，但%s。", seconds, obstacle));
  Record(task, kWarning, Format("%i秒内未全部成交，但%s", seconds, obstacle));
}

void OrderTaskRunner::CancelAtTimeout(OrderTask& task, const CVexaOrderField& order, int seconds) {
  TaskOrder& placed = task.orders.back();
  if (!placed.pause_after_cancel.has_begun() && !task.IsGivenUp()) {
    AddLine(Format("%d 秒内未全部成交，撤单。", seconds));
    Record(task, kInformation, Format("%d秒内未全部成交，撤单", seconds));
  }
  context_.log.WriteTradeLog(TradeLogCode::kCancelRequest, FormatGbk("%i|自动", placed.number));
  placed.cancel_sent = true;
  cancelled_.insert(placed.number);
  const TradeResult result = orders_.CancelOneOrder(order, "自动撤单"_gbk);
  if (result != TradeResult::kOk) CancelLater(task, QString::number(CodeOf(result)));
}

// As in a break. Until then the order stays where it is.
void OrderTaskRunner::CancelLater(OrderTask& task, const QString& refusal) {
  TaskOrder& placed = task.orders.back();
  if (!placed.pause_after_cancel.has_begun()) {
    AddLine(Format("警告: 撤单出错，%s，稍后再次撤单。", refusal));
    Record(task, kWarning, "撤单出错，" + refusal);
  }
  placed.cancel_sent = false;
  placed.pause_after_cancel.Begin();
}

}  // namespace vexa
