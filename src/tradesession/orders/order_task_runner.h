// Places the orders of quick closes, reverses, stops and conditions, and sees each through: it
// cancels what is unfilled after a time-out, places the rest again, and writes down every step. It
// never waits for the broker, so that tasks which start together also leave together.
//
// Where no order comes of a stop, its lots get it back. A condition that has fired by itself is
// tried again for a while. Anything else fails at once.
#pragma once

#include <list>
#include <set>

#include <QStringList>

#include "platform/os/sleep_watch.h"
#include "tradesession/orders/fired_stops.h"
#include "tradesession/orders/order_script.h"
#include "tradesession/orders/order_service.h"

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
                  const TradeBook& book, OrderService& orders, FiredStops& fired);

  State state() const;
  size_t task_count() const;
  // How many have ever started. One that is tried again is not another.
  int started_count() const { return started_count_; }
  // Whether any has run for so long, apart from the first `known` ones.
  bool HasRunFor(std::chrono::milliseconds time, int known) const;
  // Whether any of no stop and no condition runs, apart from those.
  bool RunsByHand(int known) const;
  int failure_count() const { return failure_count_; }
  // The contracts whose stops and conditions have fired by themselves since the last call.
  QStringList TakeFired() { return std::exchange(fired_codes_, {}); }
  // What the user has neither been told of nor dismissed, with what else it has ended. Whoever
  // takes it tells him, or knows that he has seen it.
  QStringList TakeFailures() { return std::exchange(failures_, {}); }
  // It only grows, until tasks start from kIdle or the user dismisses it.
  const QStringList& log() const { return lines_; }
  // The lots that stops have set out to close and have not closed yet. Nothing else watches them.
  LotCounts LotsOfFiredStops() const;
  // Those of them that no order has gone out for, or only one that is over.
  LotCounts WaitingLotsOfStops() const;
  std::vector<UnfinishedWork::Condition> ConditionsWithoutOrder() const;
  // Whether the condition of that number has fired, and may yet place another order: the first has
  // been refused, or is to be placed again at its time-out.
  bool MayConditionOrderAgain(int number) const;

  // The order that a quick action waits for in that contract, or 0. Nothing once it is done or the
  // user has given it up. Until then no other one opens lots there.
  std::optional<int> QuickOrderIn(GbkView code) const;
  // False, with nothing queued, when that is so, or when the session takes no orders by hand.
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

  // Should the program die, that names what is under way. Call it with what has fired before its
  // list is saved without it.
  void KeepForNextLogin(std::span<const OrderScript> fired = {});
  void StartOrderTasks(std::span<const OrderScript> scripts);
  // The user has deleted it. What is at the broker is seen through, but a refusal is its end.
  void GiveUpCondition(int number);
  // Some have waited for it.
  void OnLinkUp() { CheckOrderTaskTimeouts(); }
  // These two end the pauses of what was refused while the market was at rest. `traded` is the
  // contract's volume of the day.
  void OnTraded(GbkView code, double traded);
  void OnExchangeOpened(GbkView exchange_id);
  void UpdateTaskOrderStatus(const CVexaOrderField& order);
  // By fills. What waits to close them ends with them, and leaves new lots alone.
  void OnLotsClosed(const PositionKey& position, int lots);
  // Whether a task waits for that order.
  bool HasPlaced(int order_number) const {
    return std::ranges::any_of(tasks_, [&](auto& task) { return task.Follows(order_number); });
  }
  // Whether the user has ended that task, which cancels the order.
  bool IsGivenUp(int order_number) const {
    return std::ranges::any_of(
        tasks_, [&](const Task& task) { return task.Follows(order_number) && task.IsGivenUp(); });
  }
  // Whether the order is a task's.
  bool HandleTaskCancelFailure(int order_number, const QString& refusal);
  void CheckOrderTaskTimeouts();
  // Whether the order is of a stop or a condition, whose refusals are dealt with here.
  bool TakesRefusalOf(int order_number) const;
  // When the broker has ended the session: the lists that show what stops have closed go with it.
  void TellOfClosedLots() const;
  // At the end of the session. Tells of the failures that the user has not seen yet, too. When the
  // program ends with it, the next login tells.
  void EndUnfinishedTasks(bool is_exit);

 private:
  struct PlacedOrder {
    enum class State {
      kSent,
      // Nor will it be answered, but it may yet turn up.
      kUnanswered,
      // It has its number.
      kAccepted,
      // By the exchange, which can refuse it no more.
      kTaken,
      kOver
    };

    OrderName name;
    int lots = 0;
    State state = State::kSent;
    int number = 0;
    uint32_t placed_at = 0;
    bool at_any_price = false;
    bool queues_at_limit = false;
    bool cancel_sent = false;
    // Nobody else looks after it, and the user knows that it is still unfilled.
    bool is_told_of = false;
    RetryPause pause_after_cancel = {};
  };
  struct Failure {
    QString why;
    // For the task log, after "错误: ", and for the trade log.
    QString line;
    QString record;
  };
  // Of a condition that has fired by itself, until the exchange has taken its order.
  struct Retries {
    RetryPause pause = {};
    // It has not been refused, but had no price or no lots, and goes out as soon as it has.
    bool lacks_something = false;
    // What it will have failed of if it cannot be placed in time.
    Failure failure = {};
    // Of its first refusal, which a notice has told of. If it ends with the same, that is no news.
    QString told_line = {};
  };
  enum class Phase {
    // Its next order leaves as soon as it may.
    kReady,
    // It sees its last order through first.
    kFollowsOrder,
    // The market has left some of its last order, which is not placed again before the time-out.
    kAwaitsTimeOut,
    // It leaves the queue with the end of this step.
    kOver
  };
  // Its volume is what is in no order yet, or no more.
  struct Task : OrderScript {
    // A quick action, of the user's own hand.
    bool IsQuick() const { return std::holds_alternative<ByHand>(cause); }
    // A stop, or a condition that he has not fired.
    bool FiredByItself() const { return stop() || (condition() && condition()->by_itself); }
    bool IsOf(int condition_number) const {
      return condition() && condition()->number == condition_number;
    }
    bool FollowsOrder() const { return phase == Phase::kFollowsOrder; }
    bool IsGivenUp() const { return filled_at_end.has_value(); }
    bool Follows(int order_number) const;
    // Null for one that it has not placed.
    PlacedOrder* Find(int order_number);

    int id = 0;
    // It then sees a lost link through. Otherwise its order fails at once, under the user's eyes.
    bool started_online = true;
    // Which one it is among those that have started, and since when. 0 for a retry or an ended one.
    int count = 0;
    uint32_t counted_at = 0;
    Phase phase = Phase::kReady;
    std::vector<PlacedOrder> orders = {};
    int filled = 0;
    // Of the position that it closes, by whatever orders, as far as their fills have come.
    int closed_since = 0;
    uint32_t started_at = TickCount();
    // Of its last order, when the user ended this by what he has chosen since. Its order may fill
    // until it is cancelled.
    std::optional<int> filled_at_end = {};
    Retries retries = {};
  };
  enum Severity { kInformation, kWarning, kError };

  static constexpr int kRetryMinutes = 2;

  // Whether it may yet fill.
  bool IsOpen(const PlacedOrder& order) const;
  std::vector<std::pair<const Task*, const PlacedOrder*>> OpenOrdersOfStops() const;
  void Count(Task& task);
  void RunOrderTasks();
  bool IsDue(const Task& task) const;
  // Others are closing the rest. What a reverse opens waits for them as long as it would have for
  // the next order.
  bool LeavesLotsToOthers(const Task& task) const;
  bool IsReached(const OrderScript& task) const;
  bool HasPriceAndLots(const OrderScript& task) const;
  bool IsOverdue(const Task& task) const;
  bool OpensTooLate(const Task& task) const;
  // What these close, earlier quick actions place no more orders for.
  void TakeLotsFor(std::span<const OrderScript> scripts);
  // Those that the user has started. Answers whether there were any.
  bool EndTasks(const OrderService::OrderTest& picks);
  void TellOfLateFills(const Task& task, const CVexaOrderField& order) const;
  void FollowBreak();
  void Conclude();
  void Place(Task& task);
  // False when there is nothing for it to close.
  bool FitToPosition(Task& task);
  // A condition closes fewer lots than are held, as another order is to close the others.
  void TellOfLockedLots(const Task& task, int locked, int closable) const;
  // There is nothing that it may close now.
  void GoWithoutLots(Task& task);
  // So many lots of its last order have not been filled.
  void PutBack(Task& task, int lots);
  void TellOfLimit(const Task& task);
  void Send(Task& task, const CContractInfo& contract, OrderPrice price);
  void OnOutcome(int id, const OrderOutcome& outcome);
  void TellOfGivenUp(const QString& task, const OrderOutcome& outcome) const;
  // There is no order for what is left of the task.
  void GoWithoutOrder(Task& task, const Failure& failure, bool refused);
  void TellOfRetries(const Task& task, const QString& why) const;
  void EndPauses(const std::function<bool(const Task&)>& picks);
  // The order has left so many lots of a stop, and nobody will place them again. Those that had
  // none get it back.
  void LeaveStop(Task& task, int unfilled, const QString& why);
  bool IsEndedByUser(int order_number) const;
  void ClaimUnanswered(const CVexaOrderField& order);
  // Of a stop or a condition that has fired by itself. True when the exchange has refused it.
  bool HearOfOwnOrder(const CVexaOrderField& report);
  void OnTaken(Task& task, bool is_followed);
  void OnRefused(const Task& owner, const CVexaOrderField& report, int lots);
  // False when that says nothing to its task.
  bool FollowOrder(Task& task, const CVexaOrderField& order);
  void OnPlaced(Task& task, int order_number);
  // Whether it sees its order through. Cancelled at a time-out, some would lose their place in the
  // queue.
  bool IsWatched(const Task& task) const;
  void FinishUnwatched(Task& task);
  void OnAllTraded(Task& task, int order_number);
  void OnCancelled(Task& task, const CVexaOrderField& order);
  void OnRestCancelled(Task& task, const CVexaOrderField& order);
  void CheckTimeout(Task& task);
  void TellOfUnfilledStops();
  void CheckOrderTimeout(Task& task, const CVexaOrderField& order);
  void CancelAtTimeout(Task& task, const CVexaOrderField& order, int seconds);
  void CancelLater(Task& task, const QString& refusal);

  // Its latest order has filled, or counts as if it had. What did not fit into that one follows.
  void FinishFilled(Task& task);
  // A reverse goes on with what it opens: no more lots than have been closed since it began.
  void Finish(Task& task);
  // Other orders may yet close the lots that are missing, so the user is told.
  void OpenOnly(Task& opening, int closed);
  void Fail(Task& task, const QString& line, const QString& record);
  void DropReopening(Task& task);
  Task* FollowerOf(int order_number);
  // Of a stop or a condition that has fired by itself. Null for any other.
  Task* OwnerOf(int order_number);
  int LotsClosedSince(const Task& closing) const;
  int UnfilledLotsOf(const PlacedOrder& order) const {
    return std::max(order.lots - book_.FilledLots(order.number), 0);
  }
  // That orders of stops, or this task's own, are closing already.
  int LotsInOrders(const PositionKey& position, const Task& asking) const;

  void TellOfChange();
  void AddLine(const QString& text);
  void AddFailure(const QString& text);
  void Record(const OrderScript& task, Severity severity, const QString& text) const;

  const TradeContext& context_;
  const ContractTable& contracts_;
  const TradeBook& book_;
  OrderService& orders_;
  FiredStops& fired_;

  std::list<Task> tasks_;
  // Stops, and conditions that have fired by themselves. Their orders may yet be refused.
  std::list<Task> ended_tasks_;
  int last_id_ = 0;
  std::optional<uint32_t> link_lost_at_;
  SleepWatch sleep_;
  // The last task that has come before the end of a long break.
  int last_before_break_ = 0;
  const Task* sending_ = nullptr;
  // The orders whose cancels it has sent.
  std::set<int> cancelled_;
  QStringList fired_codes_;
  int started_count_ = 0;
  int failure_count_ = 0;
  int counted_failures_ = 0;
  QStringList lines_;
  // Those of them that tell of failures, until they are taken.
  QStringList failures_;
};

}  // namespace vexa
