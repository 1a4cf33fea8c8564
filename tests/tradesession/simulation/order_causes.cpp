#include "order_causes.h"

#include <gtest/gtest.h>

namespace vexa {
namespace {

auto TermsOf(const auto& order) {
  return std::tuple(Gbk(order.instrument_id.view()), order.direction, order.offset, order.hedge);
}

bool IsOrderByHand(const OrderRequest& order, const ExpectedOrder& expected) {
  const OrderTicket& ticket = expected.ticket;
  return !expected.of_task && TermsOf(order) == TermsOf(ticket) && order.volume == ticket.volume &&
         order.price_type == ticket.price.type && SamePrice(order.price, ticket.price.value);
}

bool IsTaskOf(const OrderScript& task, const ExpectedOrder& expected) {
  // A condition closes what there is.
  const int volume = expected.ticket.volume;
  const bool fits =
      IsClosing(task.offset) && task.condition() ? task.volume <= volume : task.volume == volume;
  return expected.of_task && TermsOf(task) == TermsOf(expected.ticket) && fits &&
         task.stops.stop_loss == expected.stop_loss;
}

bool IsCloseFor(const OrderTicket& opening, const OrderRequest& order) {
  return !IsClosing(opening.offset) && IsClosing(order.offset) &&
         SameContract(order.instrument_id, opening.instrument_id) &&
         order.direction == opening.direction && order.hedge == opening.hedge;
}

constexpr uint32_t kShortestPause = 1000;
// For the answer to a close.
constexpr int kLongestWait = 10'000;

}  // namespace

void OrderCauses::ExpectNoneLeft() {
  EXPECT_EQ(std::exchange(expected_, {}).size(), 0u) << "an order was not sent";
}

void OrderCauses::AllowWait() {
  if (expected_.empty()) return;
  const OrderTicket& ticket = expected_.back().ticket;
  const bool behind_unsent = std::ranges::any_of(
      unsent_, [&](const Placed& close) { return IsCloseFor(ticket, close.order); });
  // Of one that is lost, the session has yet to be sure.
  const bool behind_lost = HasCloseFor(ticket, unanswered_);
  if (!HasToWait(expected_.back()) && !behind_unsent && !behind_lost) return;
  waiting_.push_back(expected_.back());
  expected_.pop_back();
}

bool OrderCauses::HasCloseFor(const OrderTicket& opening, const SentOrders& orders) {
  return std::ranges::any_of(orders, [&](const auto& sent) {
    return sent.second.task == 0 && IsCloseFor(opening, sent.second.order);
  });
}

bool OrderCauses::HasToWait(const ExpectedOrder& opening) const {
  return HasCloseFor(opening.ticket, sent_) || std::ranges::any_of(placed_, [&](const auto& entry) {
           const Placed& close = entry.second;
           const auto known_for = static_cast<int32_t>(opening.pressed_at - close.numbered_at);
           return close.task == 0 && close.may_be_refused && known_for < kLongestWait &&
                  IsCloseFor(opening.ticket, close.order);
         });
}

void OrderCauses::WishReplacement(int number, std::optional<double> price, int total,
                                  bool under_way) {
  auto& wish = placed_[number].wish;
  if (!wish || !under_way) wish.emplace();
  auto& [wished_price, wished_total] = *wish;
  if (price) wished_price = price;
  if (total > 0) wished_total = total;
}

void OrderCauses::DropWish(int number) {
  const auto placed = placed_.find(number);
  if (placed != placed_.end()) placed->second.wish.reset();
}

void OrderCauses::ExpectWishesMet(const TradeBook& book) const {
  for (const auto& [number, placed] : placed_) {
    const CVexaOrderField* order = book.FindOrder(number);
    const bool gone = order && order->status == OrderStatus::kCancelled;
    if (!gone || !placed.wish || placed.may_be_replaced) continue;
    const int total = placed.wish->second;
    EXPECT_LE(total > 0 ? total - order->traded_volume : PendingVolume(*order), 0)
        << "nothing has replaced order " << number;
  }
}

void OrderCauses::EndSession() {
  // Their lots are nobody's by now.
  for (const auto& [name, placed] : given_up_) std::erase(orders_of_stops_, name);
  awaited_.clear();
  tasks_.clear();
  sent_.clear();
  placed_.clear();
  unanswered_.clear();
  waiting_.clear();
  given_up_.clear();
  unsent_.clear();
  lost_.clear();
  deleted_conditions_.clear();
}

void OrderCauses::EndTasks(const OrderTaskRunner& tasks) {
  awaited_.clear();
  for (auto& [id, task] : tasks_) task.is_over |= task.repeats || tasks.Runs(id);
}

void OrderCauses::EndTaskOf(int number, bool is_over) {
  const auto placed = placed_.find(number);
  if (placed != placed_.end() && placed->second.task != 0) {
    tasks_[placed->second.task].is_over = is_over;
  }
}

void OrderCauses::LeaveRestingOrders(const OrderTaskRunner& tasks) {
  for (auto& [id, task] : tasks_) task.only_rests |= task.at_fixed_price && !tasks.Runs(id);
}

void OrderCauses::EndOpenings(const Picks& picks) {
  std::erase_if(waiting_, [&](const ExpectedOrder& order) {
    return picks(order.ticket.instrument_id, order.ticket.direction);
  });
  EndOpeningTasks(picks);
}

void OrderCauses::EndOpeningTasks(const Picks& picks, bool closes_too) {
  for (auto& [id, task] : tasks_) {
    // After 中止 its order is the user's.
    const bool may_open = !task.stop && !task.repeats && !task.is_over && !task.only_rests;
    if (!may_open || !picks(task.first.instrument_id, task.first.direction)) continue;
    task.reopens = false;
    if (closes_too || !IsClosing(task.first.offset)) task.is_over = task.is_unwanted = true;
  }
}

bool OrderCauses::HasQuickAction(GbkView code, const OrderTaskRunner& tasks) const {
  return std::ranges::any_of(tasks_, [&](const auto& entry) {
    const auto& [id, task] = entry;
    const bool is_quick = !task.stop && !task.of_condition && !task.is_over;
    return is_quick && SameContract(task.first.instrument_id, code) && tasks.Runs(id);
  });
}

bool OrderCauses::IsUnwanted(int number) const {
  const auto placed = placed_.find(number);
  return placed != placed_.end() && placed->second.task != 0 &&
         tasks_.at(placed->second.task).is_unwanted;
}

void OrderCauses::Explain(const OrderRequest& order, const OrderName& name,
                          const TradeAccount& account,
                          const std::function<bool(const OrderScript&)>& may_fire) {
  Placed placed{order};
  std::erase_if(waiting_, [](const ExpectedOrder& expected) {
    return TickCount() - expected.pressed_at > kLongestWait;
  });
  if (const OrderTask* task = account.tasks().sending()) {
    ExplainTask(*task, account.book(), may_fire, placed);
    if (task->stop()) orders_of_stops_.push_back(name);
  } else if (!expected_.empty() && IsOrderByHand(order, expected_.front())) {
    const PositionKey against{order.instrument_id, SideClosedBy(order.direction), order.hedge};
    EXPECT_FALSE(HasToWait(expected_.front()) && account.book().FindPosition(against))
        << "it overtakes a close";
    expected_.pop_front();
  } else if (const auto waiting = std::ranges::find_if(
                 waiting_, [&](const auto& expected) { return IsOrderByHand(order, expected); });
             waiting != waiting_.end()) {
    EXPECT_FALSE(HasToWait(*waiting)) << "it does not wait";
    waiting_.erase(waiting);
  } else {
    EXPECT_TRUE(ExplainReplacement(account.book(), placed))
        << "an order of " << order.volume << " lots has no cause";
  }
  ++sent_count_;
  if (placed.stop_loss != 0) sent_stop_losses_.emplace_back(name, placed.stop_loss);
  sent_.emplace_back(name, placed);
}

void OrderCauses::ExplainTask(const OrderTask& sent, const TradeBook& book,
                              const std::function<bool(const OrderScript&)>& may_fire,
                              Placed& placed) {
  const auto [known, is_new] = tasks_.try_emplace(sent.id);
  Task& task = known->second;
  if (is_new) {
    task.first = placed.order;
    task.lots = sent.volume;
    const FiredStop* stop = sent.stop();
    EXPECT_TRUE(stop ? may_fire(sent) : BeginTask(sent, book, task))
        << "a task of " << task.lots << " lots has no cause";
    if (stop) task.stop = {PositionKey::AffectedBy(placed.order), stop->entry};
  }
  const FiredCondition* condition = sent.condition();
  EXPECT_FALSE(condition && deleted_conditions_.contains(condition->number))
      << "a deleted condition orders";
  EXPECT_FALSE(task.is_over) << "the user has ended this task";
  EXPECT_EQ(TermsOf(placed.order), TermsOf(task.first));
  EXPECT_LE(LotsInOrders(sent.id, book) + placed.order.volume, task.lots)
      << "a task sends more than its lots";
  const int wanted = LotsInOrders(sent.id, book) + sent.volume;
  // Without a time-out, only what did not fit into the last order follows.
  const int given_up = std::max(std::exchange(task.lots_wanted, wanted) - wanted, 0);
  for (const auto& [number, earlier] : placed_) {
    const bool is_last = earlier.task == sent.id && earlier.place_in_task == task.order_count;
    const CVexaOrderField* order = is_last ? book.FindOrder(number) : nullptr;
    if (!order || order->status != OrderStatus::kCancelled) continue;
    if (PendingVolume(*order) <= given_up) continue;
    EXPECT_GE(TickCount() - task.last_sent, kShortestPause) << "a rest does not wait";
  }
  task.last_sent = TickCount();
  placed.task = sent.id;
  placed.place_in_task = ++task.order_count;
  placed.lots_in_hand = sent.volume;
  placed.stop_loss = sent.stops.stop_loss;
}

bool OrderCauses::BeginTask(const OrderTask& sent, const TradeBook& book, Task& task) {
  task.of_condition = sent.condition() != nullptr;
  task.at_fixed_price = sent.price_kind == TaskPriceKind::kFixed;
  // The other half of a reverse. Something else may order the same.
  const auto closing = tasks_.find(sent.id - 1);
  if (closing != tasks_.end() && closing->second.reopens) {
    OrderRequest opening = closing->second.first;
    opening.offset = OffsetFlag::kOpen;
    const int closed =
        LotsInOrders(sent.id - 1, book) - closing->second.filled + closing->second.closed_since;
    return TermsOf(sent) == TermsOf(opening) && sent.volume <= closed;
  }
  if (!expected_.empty() && IsTaskOf(sent, expected_.front())) {
    task.repeats = expected_.front().repeats;
    task.reopens = expected_.front().reopens;
    expected_.pop_front();
    return true;
  }
  const auto awaited = std::ranges::find_if(
      awaited_, [&](const ExpectedOrder& later) { return IsTaskOf(sent, later); });
  if (awaited == awaited_.end()) return false;
  task.repeats = true;
  awaited_.erase(awaited);
  return true;
}

int OrderCauses::LotsInOrders(int task, const TradeBook& book) const {
  int lots = 0;
  for (const auto& [number, placed] : placed_) {
    if (placed.task != task) continue;
    const CVexaOrderField* order = book.FindOrder(number);
    lots += order && !IsOrderWorking(*order) ? order->traded_volume : placed.order.volume;
  }
  for (const auto* orders : {&sent_, &unanswered_, &given_up_}) {
    for (const auto& [name, placed] : *orders)
      lots += placed.task == task ? placed.order.volume : 0;
  }
  return lots;
}

bool OrderCauses::ExplainReplacement(const TradeBook& book, Placed& placed) {
  placed.replaces = true;
  const OrderRequest& order = placed.order;
  const auto unsent = std::ranges::find_if(unsent_, [&](const Placed& earlier) {
    return TermsOf(order) == TermsOf(earlier.order) && order.volume == earlier.order.volume &&
           SamePrice(order.price, earlier.order.price);
  });
  if (unsent != unsent_.end()) {
    placed = *unsent;
    unsent_.erase(unsent);
    return true;
  }
  std::vector<Placed*> sources;
  for (auto& [number, earlier] : placed_) {
    const CVexaOrderField* ended = book.FindOrder(number);
    if (!earlier.wish || !ended || ended->status != OrderStatus::kCancelled) continue;
    const auto& [price, total] = *earlier.wish;
    const int volume = total > 0 ? total - ended->traded_volume : PendingVolume(*ended);
    if (TermsOf(order) != TermsOf(*ended) || order.volume != volume ||
        !SamePrice(order.price, price.value_or(ended->limit_price))) {
      continue;
    }
    const double stop_loss = StopLossAfterMove(*ended, price);
    placed.stop_loss_unclear |= !sources.empty() && stop_loss != placed.stop_loss;
    placed.stop_loss = stop_loss;
    sources.push_back(&earlier);
  }
  for (Placed* source : sources) source->may_be_replaced = true;
  if (sources.size() == 1) sources[0]->wish.reset();
  return !sources.empty();
}

double OrderCauses::StopLossAfterMove(const CVexaOrderField& moved,
                                      std::optional<double> price) const {
  const auto known = stop_losses_.find(moved.order_number);
  if (known == stop_losses_.end()) return 0;
  const bool passed = price && SignOf(moved.direction) * (*price - known->second) < kPriceTolerance;
  return passed ? 0 : known->second;
}

std::optional<Gbk> OrderCauses::ContractOfStop(const OrderName& name) const {
  const auto found = std::ranges::find(sent_, name, &std::pair<OrderName, Placed>::first);
  if (found == sent_.end()) return std::nullopt;
  const auto task = tasks_.find(found->second.task);
  if (task == tasks_.end() || !task->second.stop) return std::nullopt;
  return found->second.order.instrument_id.view();
}

std::set<Gbk> OrderCauses::ContractsWithoutAnswer() const {
  std::set<Gbk> codes;
  for (const auto& [name, placed] : sent_) codes.insert(placed.order.instrument_id.view());
  return codes;
}

bool OrderCauses::IsOfStop(int number) const {
  const auto placed = placed_.find(number);
  return placed != placed_.end() && placed->second.task != 0 &&
         tasks_.at(placed->second.task).stop.has_value();
}

bool OrderCauses::WasOfStop(const CVexaOrderField& order) const {
  const OrderName name{order.order_ref, order.front_id, order.session_id};
  return std::ranges::count(orders_of_stops_, name) > 0;
}

void OrderCauses::OnOutcome(const OrderOutcome& outcome) {
  const auto found = std::ranges::find(sent_, outcome.name, &std::pair<OrderName, Placed>::first);
  ASSERT_NE(found, sent_.end());
  const Placed placed = found->second;
  sent_.erase(found);
  if (outcome.ok()) return OnNumber(outcome.order_number, placed);
  if (outcome.fate_unknown()) {
    unanswered_.emplace_back(outcome.name, placed);
    return;
  }
  --sent_count_;
  OnNoOrder(placed, outcome.fate == RequestFate::kRefused);
  if (outcome.fate == RequestFate::kNotSent && placed.replaces) unsent_.push_back(placed);
}

void OrderCauses::OnOrdersListed() {
  given_up_.insert(given_up_.end(), unanswered_.begin(), unanswered_.end());
  unanswered_.clear();
}

void OrderCauses::OnLinkReplaced() {
  for (const auto& [name, placed] : std::exchange(unanswered_, {})) {
    --sent_count_;
    OnNoOrder(placed, false);
    if (placed.replaces) unsent_.push_back(placed);
  }
}

void OrderCauses::OnOrderReported(const CVexaOrderField& order, const TradeAccount& account) {
  const OrderName name{order.order_ref, order.front_id, order.session_id};
  for (const auto& [sent, stop_loss] : sent_stop_losses_) {
    if (sent == name) stop_losses_.try_emplace(order.order_number, stop_loss);
  }
  for (auto* orders : {&unanswered_, &given_up_}) {
    const auto found = std::ranges::find(*orders, name, &std::pair<OrderName, Placed>::first);
    if (found == orders->end()) continue;
    OnNumber(order.order_number, found->second);
    orders->erase(found);
  }
  const auto placed = placed_.find(order.order_number);
  if (placed == placed_.end()) return;
  FollowClose(order, placed->second);
  if (order.submit_status != SubmitStatus::kInsertRejected) return;
  const Placed refused = placed->second;
  placed_.erase(placed);
  // A task that still follows it sends another by itself.
  if (refused.task != 0 && tasks_[refused.task].repeats && !tasks_[refused.task].is_over &&
      !account.tasks().HasPlaced(order.order_number)) {
    const OrderRequest& sent = refused.order;
    awaited_.push_back({.ticket = {sent.instrument_id, sent.direction, sent.offset, sent.hedge,
                                   OrderPrice(), sent.volume},
                        .of_task = true,
                        .stop_loss = refused.stop_loss});
  }
  OnNoOrder(refused, true);
}

void OrderCauses::FollowClose(const CVexaOrderField& order, Placed& placed) {
  if (order.order_sys_id.empty() && IsOrderWorking(order)) return;
  const bool was_open = std::exchange(placed.may_be_refused, false);
  if (was_open && order.order_sys_id.empty() && placed.task == 0) DropWaitingFor(placed.order);
}

void OrderCauses::DropWaitingFor(const OrderRequest& close) {
  std::erase_if(waiting_,
                [&](const ExpectedOrder& order) { return IsCloseFor(order.ticket, close); });
}

void OrderCauses::OnNumber(int number, const Placed& placed) {
  placed_[number] = placed;
  placed_[number].numbered_at = TickCount();
  if (placed.stop_loss != 0) stop_losses_[number] = placed.stop_loss;
  if (placed.stop_loss_unclear) unclear_.insert(number);
}

void OrderCauses::OnNoOrder(const Placed& placed, bool refused) {
  if (placed.task == 0) DropWaitingFor(placed.order);
  if (placed.task == 0 || tasks_[placed.task].is_over || !tasks_[placed.task].stop) return;
  lost_.emplace_back(placed, refused);
}

std::vector<OrderCauses::LostOrder> OrderCauses::TakeLostOrders(const TradeAccount& account,
                                                                bool tasks_know) {
  std::vector<LostOrder> lost;
  for (const auto& [placed, refused] : std::exchange(lost_, {})) {
    Task& task = tasks_[placed.task];
    // With the last of its orders, a task gives up all that it has left. But nobody may have been
    // to watch that one, and then the rest still waits.
    const bool gives_up = placed.place_in_task == task.order_count &&
                          !(tasks_know && account.tasks().Runs(placed.task));
    // What an earlier one has left does not come back with it.
    const int lots = gives_up ? std::min(task.lots - LotsInOrders(placed.task, account.book()),
                                         placed.lots_in_hand)
                              : placed.order.volume;
    task.lots -= lots;
    lost.push_back({*task.stop, refused});
    lost.back().stop.entry.volume = lots;
  }
  return lost;
}

int OrderCauses::OrdersOfStops(const PositionKey& position) const {
  return static_cast<int>(std::ranges::count_if(placed_, [&](const auto& placed) {
    return IsOfStop(placed.first) && PositionKey::AffectedBy(placed.second.order) == position;
  }));
}

int OrderCauses::OpenLotsOfStops(const PositionKey& position, const TradeBook& book) const {
  int lots = 0;
  for (const auto& [id, task] : tasks_) {
    const bool closes_it = task.stop && task.stop->position == position;
    if (closes_it) lots += LotsInOrders(id, book) - task.filled;
  }
  for (const auto& [name, placed] : given_up_) {
    const bool closes_it = placed.task != 0 && tasks_.at(placed.task).stop &&
                           PositionKey::AffectedBy(placed.order) == position;
    lots -= closes_it ? placed.order.volume : 0;
  }
  return lots;
}

void OrderCauses::OnFill(const Trade_Lite& fill, int held, const TradeBook& book) {
  const auto placed = placed_.find(fill.order_number);
  if (placed != placed_.end() && placed->second.task != 0) {
    tasks_[placed->second.task].filled += fill.volume;
  }
  if (!IsClosing(fill.offset)) return;
  const PositionKey position = PositionKey::AffectedBy(fill);
  // A stop has no more to order than the orders of all leave.
  const int without_order = std::max(held - OpenLotsOfStops(position, book), 0);
  for (auto& [id, task] : tasks_) {
    const bool closes_it =
        IsClosing(task.first.offset) && PositionKey::AffectedBy(task.first) == position;
    if (closes_it) task.closed_since += fill.volume;
    if (closes_it && !task.of_condition) task.lots = std::min(task.lots, task.filled + held);
    if (closes_it && task.stop) {
      task.lots = std::min(task.lots, LotsInOrders(id, book) + without_order);
    }
  }
}

int OrderCauses::LotsAdrift(const PositionKey& position, const TradeBook& book) const {
  int lots = 0;
  for (const auto& [id, task] : tasks_) {
    if (!task.stop || task.stop->position != position || task.is_over) continue;
    lots += std::max(task.lots - LotsInOrders(id, book), 0);
  }
  return lots;
}

int OrderCauses::LotsAwaited(const PositionKey& position, const TradeBook& book) const {
  int lots = 0;
  for (const auto& [number, placed] : placed_) {
    const bool is_of_it = IsOfStop(number) && PositionKey::AffectedBy(placed.order) == position;
    const CVexaOrderField* order = is_of_it ? book.FindOrder(number) : nullptr;
    if (!order || IsOrderWorking(*order)) continue;
    lots += order->traded_volume;
    for (const size_t place : book.FillsOfOrder(number)) lots -= book.fills()[place].volume;
  }
  return lots;
}

void OrderCauses::DropOldLots(const TradeAccount& account) {
  for (auto& [id, task] : tasks_) {
    const bool runs = account.tasks().Runs(id);
    task.lots = std::min(task.lots, runs ? task.lots_wanted : LotsInOrders(id, account.book()));
  }
}

bool OrderCauses::TakeEndByUser(const PositionKey& position, const TradeAccount& account) {
  bool any = false;
  for (auto& [number, placed] : placed_) {
    const bool is_of_it = IsOfStop(number) && PositionKey::AffectedBy(placed.order) == position;
    const CVexaOrderField* order = is_of_it ? account.book().FindOrder(number) : nullptr;
    if (!order || IsOrderWorking(*order) || std::exchange(placed.end_seen, true)) continue;
    any |= placed.wish || placed.may_be_replaced || account.orders().IsCancelledByHand(number);
  }
  return any;
}

}  // namespace vexa
