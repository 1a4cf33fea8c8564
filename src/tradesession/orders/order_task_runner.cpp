// The queue, and placing its tasks.
#include "tradesession/orders/order_task_runner.h"

#include <ranges>

#include "core/price_text.h"
#include "platform/os/clock.h"
#include "platform/os/format.h"
#include "tradesession/book/trade_texts.h"

namespace vexa {
namespace {

UnfinishedWork::Condition WithoutOrder(const OrderScript& task, int lots,
                                       const OrderName& order = {}) {
  return {task.condition()->number, Format("%s，%i手没有下单", task.description, lots), order};
}

}  // namespace

OrderTaskRunner::OrderTaskRunner(const TradeContext& context, const ContractTable& contracts,
                                 const TradeBook& book, OrderService& orders, FiredStops& fired)
    : context_(context), contracts_(contracts), book_(book), orders_(orders), fired_(fired) {
  orders.TellOfEndedTasks(std::bind_front(&OrderTaskRunner::EndTasks, this));
}

OrderTaskRunner::State OrderTaskRunner::state() const {
  if (task_count() > 0) return State::kRunning;
  return failure_count_ > 0 ? State::kFailed : State::kIdle;
}

size_t OrderTaskRunner::task_count() const {
  return std::ranges::count_if(tasks_, [](const OrderTask& task) { return task.count > 0; });
}

bool OrderTaskRunner::HasRunFor(std::chrono::milliseconds time, int known) const {
  return std::ranges::any_of(tasks_, [&](const OrderTask& task) {
    return task.count > known && TickCount() - task.counted_at >= time.count();
  });
}

bool OrderTaskRunner::RunsByHand(int known) const {
  return std::ranges::any_of(
      tasks_, [&](const OrderTask& task) { return task.count > known && task.IsQuick(); });
}

void OrderTaskRunner::Count(OrderTask& task) {
  task.count = ++started_count_;
  task.counted_at = TickCount();
}

bool OrderTaskRunner::IsOpen(const TaskOrder& order) const {
  using enum TaskOrder::State;
  if (order.state == kUnanswered || order.state == kOver) return false;
  // Its number can come ahead of the first report.
  const CVexaOrderField* report = book_.FindOrder(order.number);
  return !report || IsOrderWorking(*report);
}

std::vector<std::pair<const OrderTask*, const TaskOrder*>> OrderTaskRunner::OpenOrdersOfStops()
    const {
  std::vector<std::pair<const OrderTask*, const TaskOrder*>> open;
  for (const auto* tasks : {&tasks_, &ended_tasks_}) {
    for (const OrderTask& task : *tasks) {
      for (const TaskOrder& order : task.orders) {
        if (task.stop() && IsOpen(order)) open.emplace_back(&task, &order);
      }
    }
  }
  return open;
}

LotCounts OrderTaskRunner::WaitingLotsOfStops() const {
  LotCounts lots;
  for (const OrderTask& task : tasks_) {
    if (task.stop()) AddLots(lots, PositionKey::AffectedBy(task), task.volume);
  }
  return lots;
}

LotCounts OrderTaskRunner::LotsOfFiredStops() const {
  LotCounts lots = WaitingLotsOfStops();
  for (const auto& [task, order] : OpenOrdersOfStops()) {
    AddLots(lots, PositionKey::AffectedBy(*task), UnfilledLotsOf(*order));
  }
  return lots;
}

std::vector<UnfinishedWork::Condition> OrderTaskRunner::ConditionsWithoutOrder() const {
  std::vector<UnfinishedWork::Condition> conditions;
  for (const OrderTask& task : tasks_) {
    if (!task.condition()) continue;
    if (task.volume > 0) conditions.push_back(WithoutOrder(task, task.volume));
    const bool awaits_number =
        task.FollowsOrder() && task.orders.back().state == TaskOrder::State::kSent;
    if (!awaits_number) continue;
    conditions.push_back(WithoutOrder(task, task.orders.back().lots, task.orders.back().name));
  }
  return conditions;
}

void OrderTaskRunner::KeepForNextLogin(std::span<const OrderScript> fired) {
  UnfinishedWork work{.conditions = ConditionsWithoutOrder()};
  for (const auto& [position, lots] : WaitingLotsOfStops()) work.stops[position].lots = lots;
  const auto add = [&work](const OrderScript& task, int lots, const OrderName& order) {
    UnfinishedWork::Close& close = work.stops[PositionKey::AffectedBy(task)];
    close.lots = AddLots(close.lots, lots);
    close.orders.push_back(order);
  };
  for (const auto& [task, order] : OpenOrdersOfStops()) {
    add(*task, UnfilledLotsOf(*order), order->name);
  }
  for (int ahead = 0; const OrderScript& script : fired) {
    const OrderName order = context_.gateway.TradeNameAhead(ahead++);
    if (script.condition()) work.conditions.push_back(WithoutOrder(script, script.volume, order));
    if (script.stop()) add(script, script.volume, order);
  }
  fired_.KeepForNextLogin(work);
}

void OrderTaskRunner::TellOfClosedLots() const {
  LotCounts closed;
  for (const auto* tasks : {&tasks_, &ended_tasks_}) {
    for (const OrderTask& task : *tasks) {
      if (!task.stop()) continue;
      for (const TaskOrder& order : task.orders) {
        AddLots(closed, PositionKey::AffectedBy(task), book_.FilledLots(order.number));
      }
    }
  }
  QStringList lines;
  for (const auto& [position, lots] : closed) {
    if (lots < 1) continue;
    lines += DescribePositionTask(position, Format("的止损止盈已触发，%i手已平仓", lots));
  }
  if (lines.isEmpty()) return;
  context_.events.Notify("交易已结束，以下持仓此前已由止损止盈平仓：\r\n\r\n" + lines.join("\r\n"),
                         "提示", PromptIcon::kInformation);
}

void OrderTaskRunner::EndUnfinishedTasks(bool is_exit) {
  fired_.TellWhatLasts(true);
  fired_.TellNow();
  QStringList lines = failures_;
  for (OrderTask& task : tasks_) {
    const bool is_back =
        task.stop() && fired_.GiveBack(task, std::exchange(task.volume, 0), {}, false);
    lines += (is_back ? "没有完成，已恢复止损止盈：" : "没有完成：") + task.description;
    if (task.reopens > 0) lines += "没有完成：" + task.Reopening().description;
  }
  for (const auto& [position, lots] : LotsOfFiredStops()) {
    if (lots < 1) continue;
    lines += DescribePositionTask(position, Format("的止损止盈已触发，%i手还未平仓", lots));
  }
  // A notice would go with the program.
  if (is_exit) return KeepForNextLogin();
  tasks_.clear();
  fired_.KeepForNextLogin({});
  if (lines.isEmpty()) return;
  context_.events.Notify(
      "交易已结束，以下任务不再执行，请检查持仓和委托：\r\n\r\n" + lines.join("\r\n"), "警告",
      PromptIcon::kWarning);
}

std::optional<int> OrderTaskRunner::QuickOrderIn(GbkView code) const {
  for (const OrderTask& task : tasks_) {
    if (!task.IsQuick() || task.IsGivenUp() || task.instrument_id != code) continue;
    return task.FollowsOrder() ? task.orders.back().number : 0;
  }
  return orders_.QuickOrderIn(code);
}

bool OrderTaskRunner::StartByHand(std::span<const OrderScript> scripts) {
  if (!context_.state.TakesOrdersByHand()) return false;
  TakeLotsFor(scripts);
  for (const OrderScript& script : scripts) {
    if (IsClosing(script.offset)) orders_.EndOpenings(script.instrument_id);
  }
  StartOrderTasks(scripts);
  return true;
}

void OrderTaskRunner::TakeLotsFor(std::span<const OrderScript> scripts) {
  if (!context_.state.link_up) return;  // They will only fail.
  LotCounts wanted;
  for (const OrderScript& script : scripts) {
    if (IsClosing(script.offset)) AddLots(wanted, PositionKey::AffectedBy(script), script.volume);
  }
  for (const auto& [key, lots] : wanted) {
    const InvestorPosition_Lite* position = book_.FindPosition(key);
    int left = (position ? position->ClosableVolume() : 0) - lots;
    for (OrderTask& task : tasks_) {
      const bool closes = task.IsQuick() && IsClosing(task.offset);
      if (!closes || PositionKey::AffectedBy(task) != key) continue;
      task.volume = std::clamp(left, 0, task.volume);
      left -= task.volume;
    }
  }
}

void OrderTaskRunner::StartOrderTasks(std::span<const OrderScript> scripts) {
  if (scripts.empty()) return;
  if (state() == State::kIdle) lines_.clear();
  for (const OrderScript& script : scripts) {
    OrderTask& task = tasks_.emplace_back(OrderTask{script, ++last_id_, context_.state.link_up});
    if (task.reopens > 0) ++last_id_;  // Kept for what it opens.
    if (task.FiredByItself()) fired_codes_ += script.instrument_id.ToQString();
    if (!fired_.IsTriedAgain(script)) Count(task);
  }
  RunOrderTasks();
  TellOfChange();
}

void OrderTaskRunner::Dismiss() {
  if (state() == State::kRunning) {
    context_.log.WriteTradeLog(TradeLogCode::kTaskEvent, "0||1|用户中止了所有任务");
    // Their orders stay, but are the user's: a refusal brings back neither stop nor task. Only what
    // he had ended before still cancels its own.
    QStringList left;
    std::erase_if(tasks_, [&](const OrderTask& task) {
      if (task.IsGivenUp()) return false;
      if (task.stop()) fired_.Settle(task);
      const int lots = task.FollowsOrder() ? UnfilledLotsOf(task.orders.back()) : 0;
      if (lots > 0) left += OrderTermsText(task.instrument_id, task.direction, task.offset, lots);
      return true;
    });
    std::erase_if(ended_tasks_, [](const OrderTask& task) { return !task.stop(); });
    const QString text = "已中止，以下委托仍然有效，不需要时请撤单：\r\n\r\n" + left.join("\r\n");
    if (!left.isEmpty()) context_.events.Notify(text, "提示", PromptIcon::kInformation);
  }
  failure_count_ = counted_failures_ = 0;
  lines_.clear();
  failures_.clear();
  TellOfChange();
}

bool OrderTaskRunner::MayConditionOrderAgain(int number) const {
  return std::ranges::any_of(tasks_, [number](const OrderTask& task) {
    return task.IsOf(number) &&
           (!task.FollowsOrder() || task.volume > 0 || task.condition()->re_input);
  });
}

void OrderTaskRunner::GiveUpCondition(int number) {
  const auto is_of_it = [number](const OrderTask& task) { return task.IsOf(number); };
  std::erase_if(ended_tasks_, is_of_it);
  for (OrderTask& task : tasks_ | std::views::filter(is_of_it)) {
    auto& cause = std::get<FiredCondition>(task.cause);
    cause.by_itself = cause.re_input = false;
    if (task.FollowsOrder()) task.volume = 0;
  }
  const size_t dropped = std::erase_if(tasks_, [&](const OrderTask& task) {
    if (!task.IsOf(number) || task.FollowsOrder()) return false;
    AddLine(Format("条件单已删除，[%s]不再下单。", task.description));
    Record(task, kInformation, "条件单已删除，不再下单");
    return true;
  });
  if (dropped == 0) return;
  RunOrderTasks();
  TellOfChange();
}

void OrderTaskRunner::RunOrderTasks() {
  for (OrderTask& task : tasks_) {
    if (IsDue(task)) Place(task);
  }
  const auto is_over = [](const OrderTask& task) { return task.phase == TaskPhase::kOver; };
  for (const OrderTask& task : tasks_ | std::views::filter(is_over)) {
    if (task.FiredByItself() && !task.orders.empty()) ended_tasks_.push_back(task);
  }
  std::erase_if(tasks_, is_over);
  if (tasks_.empty()) Conclude();
}

// Earlier failures that the user has not dismissed yet have been counted at their own end.
void OrderTaskRunner::Conclude() {
  const int failures = failure_count_ - std::exchange(counted_failures_, failure_count_);
  if (failures == 0) {
    return context_.log.WriteTradeLog(TradeLogCode::kTaskEvent, "0||0|所有任务均已结束");
  }
  lines_.append(QString());
  AddLine(Format("所有任务均已结束，其中 %i 个任务失败。", failures));
  context_.log.WriteTradeLog(TradeLogCode::kTaskEvent,
                             FormatGbk("0||1|所有任务均已结束，其中%i个任务失败", failures));
}

void OrderTaskRunner::Place(OrderTask& task) {
  task.phase = TaskPhase::kWantsOrder;
  if (task.IsGivenUp()) return Finish(task);
  if (!FitToPosition(task)) return GoWithoutLots(task);
  if (OpensTooLate(task)) {
    const QString why = "交易服务器断开过久，不再开仓";
    return Fail(task, Format("%s，[%s]无法完成。", why, task.description), why);
  }
  Record(task, kInformation, task.description);
  const CContractInfo* contract = contracts_.FindTradableContract(task.instrument_id);
  if (!contract) {
    return GoWithoutOrder(task,
                          {"合约不可交易", Format("合约不可交易，[%s]无法完成。", task.description),
                           "因合约不可交易而撤销"},
                          true);
  }
  lines_.append(QString());
  AddLine(task.description + "。");

  const QuotePrices quote = QuotePrices::Of(*contract);
  const bool queues_at_limit = LimitToQueueAt(task, quote, context_.settings).has_value();
  if (queues_at_limit) TellOfLimit(task);
  const auto price = PriceOfTask(task, quote, contract->price_tick, context_.settings);
  if (const auto* missing = std::get_if<MissingQuote>(&price)) {
    const QString why = MissingQuoteText(*missing);
    return GoWithoutOrder(
        task, {why, why + "，任务无法完成。", QString(why).remove(u' ') + "，任务无法完成"}, false);
  }
  Send(task, *contract, std::get<OrderPrice>(price));
  task.orders.back().queues_at_limit = queues_at_limit;
}

// A condition closes what there is. Since its first order the lots of another task may have been
// closed in another way, and those of a stop may have gone to a task that has waited longer. The
// lots that are still held keep their stop.
bool OrderTaskRunner::FitToPosition(OrderTask& task) {
  const bool is_first_by_hand = task.IsQuick() && task.orders.empty();
  if (!IsClosing(task.offset) || is_first_by_hand) return task.volume > 0;
  const InvestorPosition_Lite* position = book_.FindPosition(PositionKey::AffectedBy(task));
  const int held = position ? position->volume : 0;
  const int closable = position ? position->ClosableVolume() : 0;
  if (task.stop()) {
    // No fill has closed these.
    fired_.TellOfEnd(task, task.volume - held, "柜台的持仓列表中已没有这些持仓");
    const int taken = std::min(task.volume, held) - closable;
    if (taken > 0) fired_.GiveBack(task, taken, {}, false);
  }
  if (task.condition()) {
    if (closable < 1) return false;
    TellOfLockedLots(task, std::min(task.volume, held) - closable, closable);
  }
  task.volume = std::min(task.volume, closable);
  if (task.volume < 1) AddLine(Format("可平数量为 0，[%s]不再下单。", task.description));
  return task.volume > 0;
}

void OrderTaskRunner::TellOfLockedLots(const OrderTask& task, int locked, int closable) const {
  if (locked < 1 || !task.orders.empty()) return;
  context_.events.Notify(Format("条件单只平 %d手，另外 %d手已有平仓委托：\r\n\r\n%s", closable,
                                locked, task.description),
                         "警告", PromptIcon::kWarning);
}

// A condition that waits for a position would close one that it was never meant for.
void OrderTaskRunner::GoWithoutLots(OrderTask& task) {
  if (!task.condition() || task.filled > 0) return Finish(task);
  const bool is_held = task.volume > 0 && book_.FindPosition(PositionKey::AffectedBy(task));
  const QString why = is_held ? "持仓已有平仓委托，可平数量为 0" : "没有可平的持仓";
  const TaskFailure failure{why, Format("%s，[%s]无法完成。", why, task.description), why};
  is_held ? GoWithoutOrder(task, failure, false) : Fail(task, failure.line, failure.record);
}

void OrderTaskRunner::TellOfLimit(const OrderTask& task) {
  const bool buys = task.direction == TradeDirection::kBuy;
  AddLine(buys ? "警告: 没有卖盘，可能为涨停状态。使用买一价下单（可能无法成交）。"
               : "警告: 没有买盘，可能为跌停状态。使用卖一价下单（可能无法成交）。");
  Record(task, kWarning, buys ? "涨停状态，使用涨停价下单" : "跌停状态，使用跌停价下单");
}

void OrderTaskRunner::Send(OrderTask& task, const CContractInfo& contract, OrderPrice price) {
  const int most = price.is_market() ? contract.max_market_volume : contract.max_limit_volume;
  const int lots = most > 0 ? std::min(task.volume, most) : task.volume;
  AddLine(Format("自动下单: %s %s %s %i手 价格: %s，%s。", contract.instrument_id,
                 TradeDirectionName(task.direction), OffsetFlagName(task.offset), lots,
                 PriceText(price.value), HedgeFlagName(task.hedge)));
  context_.log.WriteTradeLog(
      TradeLogCode::kOrderRequest,
      FormatGbk("%s|%c|%c|%c|%.4f|%i|自动|%d|%.4f", contract.instrument_id, CodeOf(task.direction),
                CodeOf(task.offset), CodeOf(task.hedge), price.value, lots,
                int{CodeOf(task.price_kind)}, task.price));
  sending_ = &task;
  const OrderTicket ticket{.instrument_id = task.instrument_id,
                           .direction = task.direction,
                           .offset = task.offset,
                           .hedge = task.hedge,
                           .price = price,
                           .volume = lots,
                           .stops = task.stops,
                           .is_quick = task.IsQuick()};
  const OrderName name = orders_.InsertUnwaited(
      contract, ticket, [this, id = task.id, what = task.description](auto& outcome) {
        Runs(id) ? OnOutcome(id, outcome) : TellOfGivenUp(what, outcome);
      });
  sending_ = nullptr;
  task.orders.push_back({.name = name, .lots = lots, .at_any_price = price.is_market()});
  task.volume -= lots;
  task.phase = TaskPhase::kFollowsOrder;
}

void OrderTaskRunner::OnOutcome(int id, const OrderOutcome& outcome) {
  OrderTask& task = *std::ranges::find(tasks_, id, &OrderTask::id);
  TaskOrder& order = task.orders.back();
  if (outcome.ok()) {
    OnPlaced(task, outcome.order_number);
  } else if (outcome.fate == RequestFate::kNotSent && task.started_online && task.IsQuick()) {
    AddLine(outcome.text.ToQString() + "恢复后重新下单。");
    PutBack(task, order.lots);
  } else {
    const bool fixed = task.price_kind == TaskPriceKind::kFixed;
    const QString why = outcome.text.ToQString();
    const TaskFailure failure{why,
                              Format("%s[%s]无法完成。%s", fixed ? "下单出错，" : "",
                                     task.description, RefusalText(outcome)),
                              why};
    if (outcome.fate_unknown()) {
      using enum TaskOrder::State;
      order.state = task.stop() ? kUnanswered : kOver;
      if (task.stop()) fired_.Settle(task);
      LeaveStop(task, order.lots, why + "，柜台没有应答");
      Fail(task, failure.line, failure.record);
    } else {
      PutBack(task, order.lots);
      GoWithoutOrder(task, failure, outcome.fate == RequestFate::kRefused);
    }
  }
  RunOrderTasks();
  TellOfChange();
}

// The user counts on the order that his task has left to the broker.
void OrderTaskRunner::TellOfGivenUp(const QString& task, const OrderOutcome& outcome) const {
  if (outcome.ok()) return;
  context_.events.Notify(
      Format("已中止的任务[%s]%s，请检查持仓和委托：\r\n%s", task,
             outcome.fate_unknown() ? "没有得到应答" : "没有下单", RefusalText(outcome)),
      "警告", PromptIcon::kWarning);
}

void OrderTaskRunner::OnPlaced(OrderTask& task, int order_number) {
  TaskOrder& order = task.orders.back();
  order.number = order_number;
  order.state = TaskOrder::State::kAccepted;
  order.placed_at = TickCount();
  if (task.reopens > 0) orders_.OnPlacedToTurn(order_number);
  if (IsWatched(task)) return AddLine(Format("下单完毕，委托号-%i。", order_number));
  // What is opened behind a close waits until the exchange has taken that.
  if (task.reopens < 1) FinishUnwatched(task);
}

bool OrderTaskRunner::IsWatched(const OrderTask& task) const {
  const bool has_time_out = task.price_kind != TaskPriceKind::kFixed &&
                            !task.orders.back().queues_at_limit &&
                            task.GetTimeOut(context_.settings) > 0;
  return has_time_out || task.IsGivenUp();
}

void OrderTaskRunner::FinishUnwatched(OrderTask& task) {
  const TaskOrder& order = task.orders.back();
  const bool fixed = task.price_kind == TaskPriceKind::kFixed || order.queues_at_limit;
  AddLine(Format("完成: 下单完毕%s，委托号-%i。", fixed ? "" : "（不保证成交）", order.number));
  FinishFilled(task);
}

void OrderTaskRunner::GoWithoutOrder(OrderTask& task, const TaskFailure& failure, bool refused) {
  const QString why = failure.why.isEmpty() ? "下单失败" : failure.why;
  if (task.stop()) {
    Record(task, kWarning, failure.record);
    task.phase = TaskPhase::kOver;
    const bool is_back = fired_.GiveBack(task, std::exchange(task.volume, 0), why, refused);
    return AddLine(Format("警告: [%s]没有下单%s：%s", task.description,
                          is_back ? "，止损止盈继续有效" : "", why));
  }
  if (!task.FiredByItself() || IsOverdue(task)) return Fail(task, failure.line, failure.record);
  AddLine(Format("警告: [%s]没有下单，稍后再试：%s", task.description, why));
  Record(task, kWarning, failure.record);
  TaskRetries& retries = task.retries;
  if (retries.told_line.isEmpty()) {
    TellOfRetries(task, why);
    retries.told_line = failure.line;
  }
  retries.pause.Begin(TradedToday(contracts_.StockOf(task.instrument_id)));
  retries.lacks_something = !refused;
  retries.failure = failure;
}

void OrderTaskRunner::TellOfRetries(const OrderTask& task, const QString& why) const {
  const QString event = Format("%s，%i手没有下单：%s", task.description, task.volume, why);
  const QString outlook = Format("%i分钟内会继续尝试，请检查持仓和委托。  ", kRetryMinutes);
  context_.events.Notify(event + "\r\n\r\n" + outlook, "警告", PromptIcon::kWarning);
}

void OrderTaskRunner::EndPauses(const std::function<bool(const OrderTask&)>& picks) {
  bool any = false;
  for (OrderTask& task : tasks_) {
    if (task.FollowsOrder() || !task.retries.pause.has_begun() || !picks(task)) continue;
    task.retries.pause.End();
    any = true;
  }
  if (!any) return;
  RunOrderTasks();
  TellOfChange();
}

void OrderTaskRunner::OnTraded(GbkView code, double traded) {
  EndPauses([&](const OrderTask& task) {
    return task.instrument_id.view() == code && task.retries.pause.EndsWithTrade(traded);
  });
}

void OrderTaskRunner::OnExchangeOpened(GbkView exchange_id) {
  EndPauses([&](const OrderTask& task) {
    const CContractInfo* contract = contracts_.FindTradableContract(task.instrument_id);
    return contract && contract->exchange_id.view() == exchange_id;
  });
}

void OrderTaskRunner::LeaveStop(OrderTask& task, int unfilled, const QString& why) {
  if (!task.stop()) return;
  fired_.TellOfEnd(task, unfilled, why);
  fired_.GiveBack(task, std::exchange(task.volume, 0), why, true);
}

void OrderTaskRunner::PutBack(OrderTask& task, int lots) {
  task.orders.back().state = TaskOrder::State::kOver;
  task.volume = AddLots(task.volume, lots);
  task.phase = TaskPhase::kWantsOrder;
}

void OrderTaskRunner::FinishFilled(OrderTask& task) {
  task.filled = AddLots(task.filled, task.orders.back().lots);
  if (task.volume < 1) return Finish(task);
  task.phase = TaskPhase::kWantsOrder;
}

void OrderTaskRunner::Finish(OrderTask& task) {
  task.phase = TaskPhase::kOver;
  const int closed = LotsClosedSince(task);
  if (closed < 1) DropReopening(task);
  if (task.reopens < 1) return;
  // What it opens comes of the same press, and is as old.
  const OrderTask opening{task.Reopening(), task.id + 1, task.started_online, task.count,
                          task.counted_at};
  const auto place = std::ranges::find(tasks_, task.id, &OrderTask::id);
  OpenOnly(*tasks_.insert(std::next(place), opening), closed);
}

void OrderTaskRunner::OpenOnly(OrderTask& opening, int closed) {
  const int missing = opening.volume - closed;
  if (missing < 1) return;
  opening.volume = closed;
  const QString line = Format("[%s]只开仓 %i手，另外 %i手还没有平仓，之后平仓也不再开仓。",
                              opening.description, closed, missing);
  AddLine("警告: " + line);
  Record(opening, kWarning, Format("%i手还没有平仓，不再开仓", missing));
  context_.events.Notify(line + "请检查持仓和委托。  ", "警告", PromptIcon::kWarning);
}

// A report of its own orders can come ahead of their fills.
int OrderTaskRunner::LotsClosedSince(const OrderTask& closing) const {
  int lots = AddLots(closing.closed_since, closing.filled);
  for (const TaskOrder& order : closing.orders) lots -= book_.FilledLots(order.number);
  return lots;
}

void OrderTaskRunner::Fail(OrderTask& task, const QString& line, const QString& record) {
  const QString text = "错误: " + line;
  task.retries.told_line == line ? AddLine(text) : AddFailure(text);
  Record(task, kError, record);
  ++failure_count_;
  DropReopening(task);
  task.phase = TaskPhase::kOver;
}

void OrderTaskRunner::DropReopening(OrderTask& task) {
  if (task.reopens < 1) return;
  const OrderScript opening = task.Reopening();
  task.reopens = 0;
  AddFailure(Format("由于前一任务未能完成，[%s]已被撤销。", opening.description));
  Record(opening, kInformation, opening.description);
  Record(opening, kError, "因前置任务未完成而撤销");
}

// Orders that leave do not wait for the disk.
void OrderTaskRunner::TellOfChange() {
  KeepForNextLogin();
  context_.events.Tell(&TradeObserver::OnTasksChanged);
}

void OrderTaskRunner::AddLine(const QString& text) {
  const CalendarTime now = ChinaNow();
  lines_.append(Format("<%u-%02u-%02u %02u:%02u:%02u.%03u> %s", now.year, now.month, now.day,
                       now.hour, now.minute, now.second, now.millisecond, text));
}

void OrderTaskRunner::AddFailure(const QString& text) {
  AddLine(text);
  failures_.append(lines_.back());
}

void OrderTaskRunner::Record(const OrderScript& task, Severity severity,
                             const QString& text) const {
  context_.log.WriteTradeLog(
      TradeLogCode::kTaskEvent,
      FormatGbk("0|%i|%i|%s", static_cast<int>(task.cause.index()), +severity, text));
}

}  // namespace vexa
