// An order script under way: how far it has come, and what has become of its orders.
#pragma once

#include "tradesession/orders/order_script.h"
#include "tradesession/orders/retry_pause.h"

namespace vexa {

enum class TaskPhase {
  // Its next order leaves as soon as it may.
  kWantsOrder,
  // It sees its last order through first.
  kFollowsOrder,
  // The market has left some of its last order, which is not placed again before the time-out.
  kAwaitsTimeOut,
  // It leaves the queue with the end of this step.
  kOver
};

struct TaskOrder {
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

struct TaskFailure {
  QString why;
  // For the task log, after "错误: ", and for the trade log.
  QString line;
  QString record;
};

// Of a condition that has fired by itself, until the exchange has taken its order.
struct TaskRetries {
  RetryPause pause = {};
  // It has not been refused, but had no price or no lots, and goes out as soon as it has.
  bool lacks_something = false;
  // What it will have failed of if it cannot be placed in time.
  TaskFailure failure = {};
  // Of its first refusal, which a notice has told of. If it ends with the same, that is no news.
  QString told_line = {};
};

// Its volume is what is in no order yet, or no more.
struct OrderTask : OrderScript {
  // A quick action, of the user's own hand.
  bool IsQuick() const { return std::holds_alternative<ByHand>(cause); }
  // A stop, or a condition that he has not fired.
  bool FiredByItself() const { return stop() || (condition() && condition()->by_itself); }
  bool IsOf(int condition_number) const {
    return condition() && condition()->number == condition_number;
  }
  bool IsGivenUp() const { return filled_at_end.has_value(); }
  bool FollowsOrder() const { return phase == TaskPhase::kFollowsOrder; }
  bool Follows(int order_number) const {
    return FollowsOrder() && order_number != 0 && orders.back().number == order_number;
  }
  // Null for one that it has not placed.
  TaskOrder* Find(int order_number) {
    const auto found = std::ranges::find(orders, order_number, &TaskOrder::number);
    return found != orders.end() ? &*found : nullptr;
  }

  int id = 0;
  // It then sees a lost link through. Otherwise its order fails at once, under the user's eyes.
  bool started_online = true;
  // Which one it is among those that have started, and since when. 0 for a retry or an ended one.
  int count = 0;
  uint32_t counted_at = 0;
  uint32_t started_at = TickCount();
  TaskPhase phase = TaskPhase::kWantsOrder;
  std::vector<TaskOrder> orders = {};
  int filled = 0;
  // Of the position that it closes, by whatever orders, as far as their fills have come.
  int closed_since = 0;
  // Of its last order, when the user ended this by what he has chosen since. Its order may fill
  // until it is cancelled.
  std::optional<int> filled_at_end = {};
  TaskRetries retries = {};
};

}  // namespace vexa
