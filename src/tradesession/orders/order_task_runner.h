// Places the orders of quick actions, stops and conditions, and sees each through to its end.
//
// It cancels what is unfilled after a time-out, places the rest again, and writes down every step.
// It never waits for the broker, so that tasks which start together also leave together. Where no
// order comes of a stop, its lots get it back. A condition that has fired by itself is tried again
// for a while. Anything else fails at once.
#pragma once

#include <list>
#include <set>

#include <QStringList>

#include "platform/os/sleep_watch.h"
#include "tradesession/orders/fired_stops.h"
#include "tradesession/orders/order_service.h"
#include "tradesession/orders/order_task.h"

namespace vexa {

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
  // Whether a quick action runs, apart from those.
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

  // While a quick action works in that contract, and until a second after its last fill: its order,
  // or 0 if it waits for none. Until then no other one opens lots there.
  std::optional<int> QuickOrderIn(GbkView code) const;
  // False, with nothing queued, when the session takes no orders by hand.
  bool StartByHand(std::span<const OrderScript> scripts);
  // Back to kIdle. Tasks that still run are given up; their orders stay with the broker.
  void Dismiss();
  // Whose order is leaving right now, with the lots that it still wants. Null for any other order.
  const OrderTask* sending() const { return sending_; }
  // Whether it is still in the queue.
  bool Runs(int task_id) const { return std::ranges::count(tasks_, task_id, &OrderTask::id) > 0; }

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
    return std::ranges::any_of(tasks_, [&](const OrderTask& task) {
      return task.Follows(order_number) && task.IsGivenUp();
    });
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
  enum Severity { kInformation, kWarning, kError };

  static constexpr int kRetryMinutes = 2;

  // The queue.
  void Count(OrderTask& task);
  // What these close, earlier quick actions place no more orders for.
  void TakeLotsFor(std::span<const OrderScript> scripts);
  // Those that the user has started. Answers whether there were any.
  bool EndTasks(const OrderService::OrderTest& picks);
  void EndPauses(const std::function<bool(const OrderTask&)>& picks);
  void FollowBreak();
  // The end of each step: places what is due, and lets go of what is over.
  void RunOrderTasks();
  void Conclude();

  // Placing an order.
  bool IsDue(const OrderTask& task) const;
  // Others are closing the rest. What a reverse opens waits for them as long as it would have for
  // the next order.
  bool LeavesLotsToOthers(const OrderTask& task) const;
  bool IsReached(const OrderScript& task) const;
  bool HasPriceAndLots(const OrderScript& task) const;
  bool IsOverdue(const OrderTask& task) const;
  bool OpensTooLate(const OrderTask& task) const;
  void Place(OrderTask& task);
  // False when there is nothing for it to close.
  bool FitToPosition(OrderTask& task);
  // A condition closes fewer lots than are held, as another order is to close the others.
  void TellOfLockedLots(const OrderTask& task, int locked, int closable) const;
  void TellOfLimit(const OrderTask& task);
  void Send(OrderTask& task, const CContractInfo& contract, OrderPrice price);
  void OnOutcome(int id, const OrderOutcome& outcome);
  void OnPlaced(OrderTask& task, int order_number);
  void TellOfGivenUp(const QString& task, const OrderOutcome& outcome) const;
  // There is nothing that it may close now.
  void GoWithoutLots(OrderTask& task);
  // There is no order for what is left of the task.
  void GoWithoutOrder(OrderTask& task, const TaskFailure& failure, bool refused);
  void TellOfRetries(const OrderTask& task, const QString& why) const;

  // Seeing it through.
  OrderTask* FollowerOf(int order_number);
  // Of a stop or a condition that has fired by itself. Null for any other.
  OrderTask* OwnerOf(int order_number);
  void ClaimUnanswered(const CVexaOrderField& order);
  // Of a stop or a condition that has fired by itself. True when the exchange has refused it.
  bool HearOfOwnOrder(const CVexaOrderField& report);
  void OnTaken(OrderTask& task, bool is_followed);
  void OnRefused(const OrderTask& owner, const CVexaOrderField& report, int lots);
  // False when that says nothing to its task.
  bool FollowOrder(OrderTask& task, const CVexaOrderField& order);
  void OnAllTraded(OrderTask& task, int order_number);
  void OnCancelled(OrderTask& task, const CVexaOrderField& order);
  void OnRestCancelled(OrderTask& task, const CVexaOrderField& order);
  void TellOfLateFills(const OrderTask& task, const CVexaOrderField& order) const;
  bool IsEndedByUser(int order_number) const;
  // Whether it sees its order through. Cancelled at a time-out, some would lose their place in the
  // queue.
  bool IsWatched(const OrderTask& task) const;
  void CheckTimeout(OrderTask& task);
  void CheckOrderTimeout(OrderTask& task, const CVexaOrderField& order);
  void CancelAtTimeout(OrderTask& task, const CVexaOrderField& order, int seconds);
  void CancelLater(OrderTask& task, const QString& refusal);
  void TellOfUnfilledStops();

  // What becomes of a task after an order.
  // So many lots of that have not been filled.
  void PutBack(OrderTask& task, int lots);
  // It has left so many lots of a stop, and nobody will place them again. Those that had none get
  // it back.
  void LeaveStop(OrderTask& task, int unfilled, const QString& why);
  void FinishUnwatched(OrderTask& task);
  // It has filled, or counts as if it had. What did not fit into it follows.
  void FinishFilled(OrderTask& task);
  // A reverse goes on with what it opens: no more lots than have been closed since it began.
  void Finish(OrderTask& task);
  // Other orders may yet close the lots that are missing, so the user is told.
  void OpenOnly(OrderTask& opening, int closed);
  void Fail(OrderTask& task, const QString& line, const QString& record);
  void DropReopening(OrderTask& task);

  // Lots.
  // Whether it may yet fill.
  bool IsOpen(const TaskOrder& order) const;
  std::vector<std::pair<const OrderTask*, const TaskOrder*>> OpenOrdersOfStops() const;
  int LotsClosedSince(const OrderTask& closing) const;
  int UnfilledLotsOf(const TaskOrder& order) const {
    return std::max(order.lots - book_.FilledLots(order.number), 0);
  }
  // That orders of stops, or this task's own, are closing already.
  int LotsInOrders(const PositionKey& position, const OrderTask& asking) const;

  void TellOfChange();
  void AddLine(const QString& text);
  void AddFailure(const QString& text);
  void Record(const OrderScript& task, Severity severity, const QString& text) const;

  const TradeContext& context_;
  const ContractTable& contracts_;
  const TradeBook& book_;
  OrderService& orders_;
  FiredStops& fired_;

  std::list<OrderTask> tasks_;
  // Stops, and conditions that have fired by themselves. Their orders may yet be refused.
  std::list<OrderTask> ended_tasks_;
  int last_id_ = 0;
  std::optional<uint32_t> link_lost_at_;
  SleepWatch sleep_;
  // The last task that has come before the end of a long break.
  int last_before_break_ = 0;
  const OrderTask* sending_ = nullptr;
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
