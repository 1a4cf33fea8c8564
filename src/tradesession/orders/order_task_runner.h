// Places the orders of quick closes, reverses, stops and conditions, and sees each through: it
// cancels what is unfilled after a time-out, places the rest again, and writes down every step. It
// never waits for the broker, so that tasks which start together also leave together.
//
// Where no order comes of a stop, its lots get it back. A condition that has fired by itself is
// tried again for a while. Anything else fails at once.
#pragma once

#include <set>

#include <QStringList>

#include "tradesession/orders/order_script.h"
#include "tradesession/orders/order_service.h"
#include "tradesession/stops/fired_stops.h"

namespace vexa {

// A task as its order leaves, with the lots that it still wants.
struct SentTask {
  int id = 0;
  const OrderScript& script;
};

// Its steps move the tasks about, so none may begin within another. Observers hear of changes to
// tasks only after the step; what they hear earlier, such as a stop's return, must start none.
class OrderTaskRunner {
 public:
  // kFailed lasts until the user has seen it: tasks that run meanwhile neither clear nor hide it.
  // A stop that is tried again does not count, as long as no order has come of it.
  enum class State { kIdle, kRunning, kFailed };

  OrderTaskRunner(const TradeContext& context, const ContractTable& contracts,
                  const TradeBook& book, OrderService& orders, FiredStops& fired)
      : context_(context), contracts_(contracts), book_(book), orders_(orders), fired_(fired) {}

  State state() const;
  size_t task_count() const;
  // How many have ever started. One that is tried again is not another.
  int started_count() const { return started_count_; }
  int failure_count() const { return failure_count_; }
  // It only grows, until tasks start from kIdle or the user dismisses it.
  const QStringList& log() const { return lines_; }
  // The lots that stops have set out to close and have not closed yet. Nothing else watches them.
  LotCounts LotsOfFiredStops() const;

  // False, with nothing queued, when the session takes no orders by hand.
  bool StartByHand(std::span<const OrderScript> scripts);
  // Back to kIdle. Tasks that still run are given up; their orders stay with the broker.
  void Dismiss();
  // Whose order is leaving right now. Nothing for all orders but those of tasks.
  std::optional<SentTask> sending() const {
    return sending_ ? std::optional<SentTask>({sending_->id, *sending_}) : std::nullopt;
  }
  // Whether it is still in the queue.
  bool Runs(int task_id) const { return std::ranges::count(tasks_, task_id, &Task::id) > 0; }

  // The rest is for the session's own parts.

  void StartOrderTasks(std::span<const OrderScript> scripts);
  // Some have waited for it.
  void OnLinkUp() { CheckOrderTaskTimeouts(); }
  void UpdateTaskOrderStatus(const CVexaOrderField& order);
  // By fills. What waits to close them ends with them, and leaves new lots alone.
  void OnLotsClosed(const PositionKey& position);
  // Whether a task waits for that order.
  bool HasPlaced(int order_number) const { return PlaceOfOrder(order_number).has_value(); }
  // Whether the order is a task's.
  bool HandleTaskCancelFailure(int order_number, const QString& refusal);
  void CheckOrderTaskTimeouts();
  // Whether the order is of a stop or a condition, whose refusals are dealt with here.
  bool TakesRefusalOf(int order_number) const { return own_orders_.contains(order_number); }
  // At the end of the session. Tells of the failures that the user has not seen yet, too.
  void EndUnfinishedTasks();

 private:
  enum class Stage { kQueued, kNumberAwaited, kPlaced };
  struct Failure {
    QString why;
    // For the task log, after "错误: ", and for the trade log.
    QString line;
    QString record;
  };
  // Its volume is what is still to be filled, in one order or in several.
  struct Task : OrderScript {
    // Those that no order has gone out for, or only one that is over.
    int WaitingLots() const { return volume - (stage == Stage::kQueued ? 0 : order_volume); }

    int id = 0;
    // It then sees a lost link through. Otherwise its order fails at once, under the user's eyes.
    bool started_online = true;
    Stage stage = Stage::kQueued;
    // These are of its latest order.
    OrderName order_name;
    int order_number = 0;
    int order_volume = 0;
    uint32_t placed_at = 0;
    bool at_any_price = false;
    bool queues_at_limit = false;
    bool cancel_sent = false;
    // The market has left some of it, which is not placed again before the time-out.
    bool pauses = false;
    int filled = 0;
    uint32_t started_at = TickCount();
    RetryPause pause_after_refusal = {};
    RetryPause pause_after_cancel = {};
    // What it will have failed of if it cannot be placed in time.
    Failure failure = {};
  };
  // Of a stop or a condition that has fired by itself.
  struct OwnOrder {
    // As it was placed; for the lots of this order.
    Task task;
    bool is_taken = false;
    bool is_over = false;
  };
  // After kEnded the task has left the queue, and the next one has its place.
  enum class Step { kGoesOn, kEnded };
  enum Severity { kInformation, kWarning, kError };

  // Of stops, those with lots that are yet to be closed.
  std::vector<const Task*> UnclosedStops() const;
  void KeepForNextLogin();
  void RunOrderTasks();
  bool IsDue(size_t place) const;
  bool IsReached(const OrderScript& task) const;
  bool IsOverdue(const Task& task) const;
  void Conclude();
  Step Place(size_t place);
  // False when nothing is left of it.
  bool FitToPosition(Task& task);
  void PutBack(Task& task);
  void TellOfLimit(const Task& task);
  void Send(Task& task, const CContractInfo& contract, OrderPrice price);
  void OnOutcome(int id, const OrderOutcome& outcome);
  // There is no order for what is left of the task.
  Step GoWithoutOrder(size_t place, const Failure& failure, bool refused);
  // The task's order has left so many lots of a stop, and nobody will place them again.
  void LeaveStop(const Task& task, int unfilled, const QString& why);
  bool IsEndedByUser(int order_number) const;
  void ClaimUnanswered(const CVexaOrderField& order);
  // True when the exchange has refused it.
  bool HearOfOwnOrder(const CVexaOrderField& order);
  // By the exchange.
  void OnTaken(const Task& taken, std::optional<size_t> place);
  // False when that says nothing to its task.
  bool FollowOrder(size_t place, const CVexaOrderField& order);
  void OnPlaced(size_t place, int order_number);
  void OnRestCancelled(size_t place, const CVexaOrderField& order);
  Step CheckTimeout(size_t place);
  Step CheckOrderTimeout(size_t place, const CVexaOrderField& order);
  void CancelAtTimeout(Task& task, const CVexaOrderField& order, int seconds);
  void CancelLater(Task& task, const QString& refusal);

  Step Finish(size_t place);
  // Its latest order has filled, or counts as if it had. What did not fit into that one follows.
  Step FinishFilled(size_t place);
  // The chained task gets no more lots than this one has filled.
  Step FinishWithoutRest(size_t place);
  Step Fail(size_t place, const QString& line, const QString& record);
  void DropIfChained(size_t place);
  std::optional<size_t> PlaceOfOrder(int order_number) const;
  int FilledLotsOf(int order_number) const;
  // That orders of stops are closing already, but for this one.
  int LotsInOtherOrders(const PositionKey& position, int order_number) const;

  void TellOfChange();
  void AddLine(const QString& text);
  void AddFailure(const QString& text);
  void Record(const Task& task, Severity severity, const QString& text) const;

  const TradeContext& context_;
  const ContractTable& contracts_;
  const TradeBook& book_;
  OrderService& orders_;
  FiredStops& fired_;

  std::vector<Task> tasks_;
  int last_id_ = 0;
  const Task* sending_ = nullptr;
  // The orders whose cancels it has sent.
  std::set<int> cancelled_;
  // By number, whether or not a task still sees them through.
  std::map<int, OwnOrder> own_orders_;
  // Of stops, without an answer. They may yet turn up. Each has the lots of that order alone.
  std::vector<std::pair<OrderName, Task>> unanswered_;
  int started_count_ = 0;
  int failure_count_ = 0;
  int counted_failures_ = 0;
  QStringList lines_;
  // Those of them that tell of the failures.
  QStringList failures_;
};

}  // namespace vexa
