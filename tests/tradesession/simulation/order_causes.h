// Finds the one cause of every order that a session sends.
#pragma once

#include <deque>
#include <map>

#include "platform/os/clock.h"
#include "tradesession/trade_session.h"

namespace vexa {

// Lots that have left a position's stops for an order.
struct FiredStop {
  bool operator==(const FiredStop&) const = default;

  PositionKey position;
  StopOrder entry;
};

struct ExpectedOrder {
  OrderTicket ticket;
  // A task's may be cancelled and placed again; its limit is its own affair.
  bool of_task = false;
  // Of a condition that has fired by itself, which is tried again.
  bool repeats = false;
  // It is the close of a reverse.
  bool reopens = false;
  // For the lots that it opens.
  double stop_loss = 0;
};

class OrderCauses {
 public:
  // For the step that is about to be taken, in their order.
  void Expect(const ExpectedOrder& order) { expected_.push_back(order); }
  // It cannot be priced yet.
  void ExpectLater(const ExpectedOrder& order);
  void ExpectNoneLeft();
  // `total` counts what has filled; 0 leaves the volume. An earlier wish that is still under way
  // stands where this one is silent.
  void WishReplacement(int number, std::optional<double> price, int total, bool under_way);
  // The user has cancelled the order by hand, or knows that it stays.
  void DropWish(int number);
  // Every order that was cancelled for a new one has been followed by it.
  void ExpectWishesMet(const TradeBook& book) const;
  // Nothing follows from the orders of a session that has ended.
  void EndSession() {
    sent_.clear();
    placed_.clear();
    unanswered_.clear();
    unsent_.clear();
    refused_.clear();
    cut_lots_.clear();
  }
  // Nothing follows from the orders of tasks that are over, either, unless the exchange refuses
  // them.
  void EndTasks() {
    for (auto& [number, placed] : placed_) {
      const auto may_come_back = [](const Cause& cause) { return cause.repeats || cause.stop; };
      if (std::ranges::none_of(placed.causes, may_come_back)) placed.causes.clear();
    }
    std::erase_if(unsent_, [](const Placed& order) { return order.causes.front().of_task; });
  }
  void OnOrderReported(const CVexaOrderField& order);

  // `pushed` is the order whose push is being delivered, if any, and `stop` one that can have
  // fired.
  void Explain(const OrderRequest& order, const OrderName& name, const TradeBook& book, int pushed,
               const std::optional<FiredStop>& stop);
  void OnOutcome(const OrderOutcome& outcome);

  struct LostOrder {
    FiredStop stop;
    bool refused = false;
    // It may have been another order.
    bool in_doubt = false;
  };
  // The stops of which no order has come after all, since the last call.
  std::vector<LostOrder> TakeLostOrders() { return std::exchange(lost_, {}); }
  // Whether one of them, or one that has fired, may be another order's.
  bool TakeDoubt() { return std::exchange(in_doubt_, false); }
  // The lots that were cancelled and that their stop's task has not placed again, since the last
  // call or so far. It may give them back, too.
  int TakeLotsAdrift(const PositionKey& position, const TradeBook& book);

  // The contract, if the order is a stop's.
  std::optional<Gbk> ContractOfStop(const OrderName& name) const;
  bool ArmsStop(int number) const { return stop_losses_.contains(number); }
  // Of its causes, only some would.
  bool MayArmStop(int number) const { return unclear_.contains(number); }
  // Those that the broker has taken, or may have.
  size_t sent_count() const { return sent_count_; }

 private:
  struct Cause {
    bool operator==(const Cause&) const = default;

    bool of_task = false;
    bool reopens = false;
    double stop_loss = 0;
    bool repeats = false;
    bool replaces = false;
    // By the task's earlier orders.
    int filled_before = 0;
    std::optional<FiredStop> stop = {};
  };
  struct Placed {
    bool MayBeOfStopOf(const PositionKey& position) const;

    // Where several fit, only the terminal knows which it is.
    std::vector<Cause> causes;
    uint32_t sent_at = 0;
    OrderRequest order = {};
    std::optional<std::pair<std::optional<double>, int>> replacement = {};
    // Something has followed from it or from another.
    bool may_be_replaced = false;
  };

  void OnNumber(int number, const Placed& placed);
  void OnNoOrder(const Placed& placed, bool refused);
  // Those of a stop's order that are still held, but do not go out again with the rest.
  void NoteCutLots(const OrderRequest& rest, const TradeBook& book, int source);
  std::vector<Placed>::iterator FindUnsent(const OrderRequest& order);
  // What `order` is if it takes the place of `earlier`, of which `ended` is the last report.
  std::optional<Cause> ReplacementOf(const Placed& earlier, const CVexaOrderField& ended,
                                     const OrderRequest& order) const;
  // What it is if it follows from `cause`.
  static std::optional<Cause> SequelOf(const Cause& cause, const CVexaOrderField& ended,
                                       const OrderRequest& order, bool is_due);
  // What is left of an order's stop-loss once it has been moved.
  double StopLossAfterMove(const CVexaOrderField& moved, std::optional<double> price) const;
  // Also answers the orders from which it may follow.
  std::vector<int> FindCauses(const OrderRequest& order, const TradeBook& book, int pushed,
                              std::vector<Cause>& causes) const;

  std::deque<ExpectedOrder> expected_;
  std::vector<std::pair<OrderName, Placed>> sent_;
  // By number, until something has followed from it.
  std::map<int, Placed> placed_;
  std::map<int, double> stop_losses_;
  std::set<int> unclear_;
  // Those that may yet turn up.
  std::vector<std::pair<OrderName, Placed>> unanswered_;
  // Those that met a dead link, and are due once it is back.
  std::vector<Placed> unsent_;
  // Conditions' orders that may come again, with as many lots as are free by then.
  std::vector<Placed> refused_;
  std::vector<LostOrder> lost_;
  std::map<PositionKey, int> cut_lots_;
  bool in_doubt_ = false;
  size_t sent_count_ = 0;
};

}  // namespace vexa
