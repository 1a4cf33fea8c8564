// Places the orders of quick closes, reverses, stops and conditions, and sees each through: it
// cancels what is unfilled after a time-out, places the rest again, and writes down every step.
#pragma once

#include <QStringList>

#include "tradesession/orders/order_script.h"
#include "tradesession/orders/order_service.h"

namespace vexa {

// Observers hear of a step only when it is over, so nothing enters the runner in the middle of one.
class OrderTaskRunner {
 public:
  // kFailed lasts until the user has seen it: tasks that run meanwhile neither clear nor hide it.
  enum class State { kIdle, kRunning, kFailed };

  OrderTaskRunner(const TradeContext& context, const ContractTable& contracts,
                  const TradeBook& book, OrderService& orders)
      : context_(context), contracts_(contracts), book_(book), orders_(orders) {}

  State state() const;
  size_t task_count() const { return tasks_.size(); }
  int failure_count() const { return failure_count_; }
  // It only grows, until tasks start from kIdle or the user dismisses it.
  const QStringList& log() const { return lines_; }

  // False, with nothing queued, when the session takes no orders by hand.
  bool StartByHand(std::span<const OrderScript> scripts);
  // Back to kIdle. Tasks that still run are given up; their orders stay with the broker.
  void Dismiss();

  // The rest is for the session's own parts.

  void StartOrderTasks(std::span<const OrderScript> scripts);
  void UpdateTaskOrderStatus(const CVexaOrderField& order);
  // Whether the order is a task's.
  bool HandleTaskCancelFailure(int order_number, const QString& refusal);
  void CheckOrderTaskTimeouts();

 private:
  struct Task : OrderScript {
    // 0 until it is placed.
    int order_number = 0;
    uint32_t placed_at = 0;
    bool cancel_sent = false;
    // By its earlier orders.
    int filled = 0;
  };
  // After kEnded the task has left the queue, and the next one has its place.
  enum class Step { kGoesOn, kEnded };
  enum Severity { kInformation, kWarning, kError };

  void RunOrderTasks();
  void Conclude();
  Step Place(size_t place);
  void FallBackOnLimitPrice(Task& task, const QuotePrices& quote);
  Step Send(size_t place, const CContractInfo& contract, OrderPrice price);
  void OnOwnCancel(size_t place, const CVexaOrderField& order);
  Step CheckTimeout(size_t place, const CVexaOrderField& order);
  Step CancelAtTimeout(size_t place, const CVexaOrderField& order, int seconds);

  Step Finish(size_t place);
  // With the task log's line, after "错误: ", and the trade log's text.
  Step Fail(size_t place, const QString& line, const QString& record);
  void DropIfChained(size_t place);
  std::optional<size_t> PlaceOfOrder(int order_number) const;

  void AddLine(const QString& text);
  void Record(const Task& task, Severity severity, const QString& text) const;

  const TradeContext& context_;
  const ContractTable& contracts_;
  const TradeBook& book_;
  OrderService& orders_;

  std::vector<Task> tasks_;
  int failure_count_ = 0;
  QStringList lines_;
};

}  // namespace vexa
