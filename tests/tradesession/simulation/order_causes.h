// Holds every order that a session sends against its one cause: the user's press, his change of an
// earlier order, or a task. Which task it is, the session says.
#pragma once

#include <deque>
#include <map>

#include "platform/os/clock.h"
#include "tradesession/session/trade_session.h"

namespace vexa {

// Lots that have left a position's stops for an order.
struct FiredLots {
  PositionKey position;
  StopOrder entry;
};

struct ExpectedOrder {
  OrderTicket ticket;
  // A task's may go in parts, and be cancelled and placed again. Its limit is its own affair.
  bool of_task = false;
  // Of a condition that has fired by itself, which is tried again.
  bool repeats = false;
  // It is the close of a reverse.
  bool reopens = false;
  // For the lots that it opens.
  double stop_loss = 0;
  uint32_t pressed_at = TickCount();
};

class OrderCauses {
 public:
  // For the step that is about to be taken, in their order.
  void Expect(const ExpectedOrder& order) { expected_.push_back(order); }
  // It cannot be priced yet.
  void ExpectLater(const ExpectedOrder& order) { awaited_.push_back(order); }
  void ExpectNoneLeft();
  // By hand, and after the press. Lots that are opened against a position wait until the exchange
  // has taken the closes of it, and for nothing else.
  void AllowWait();
  // Nothing comes of those that wait.
  void DropWaiting() { waiting_.clear(); }
  // `total` counts what has filled; 0 leaves the volume. An earlier wish that is still under way
  // stands where this one is silent.
  void WishReplacement(int number, std::optional<double> price, int total, bool under_way);
  // The user has cancelled the order by hand, or knows that it stays.
  void DropWish(int number);
  // Every order that was cancelled for a new one has been followed by it.
  void ExpectWishesMet(const TradeBook& book) const;
  // Nothing follows from the orders of a session that has ended.
  void EndSession();

  // The user gives up all that runs, or the task of this order. Nothing more comes of them.
  void EndTasks(const OrderTaskRunner& tasks);
  void EndTaskOf(int number, bool is_over = true);
  // Tasks at a fixed price end with their last order, which rests as one by hand does.
  void LeaveRestingOrders(const OrderTaskRunner& tasks);
  using Picks = std::function<bool(GbkView code, TradeDirection direction)>;
  // He is about to close lots at the market. Whatever he has had opened before that this picks
  // opens nothing more, and its orders do not stay.
  void EndOpenings(const Picks& picks);
  // He is about to open lots there, or to cancel all: that ends only his tasks, and also the
  // closes.
  void EndOpeningTasks(const Picks& picks, bool closes_too = false);
  bool IsUnwanted(int number) const;
  // Whether what he has begun there by one press still runs, and he has not ended it.
  bool HasQuickAction(GbkView code, const OrderTaskRunner& tasks) const;
  // The user has deleted it while it waited for its order. Its number may be given out again.
  void EndCondition(int number) { deleted_conditions_.insert(number); }
  void ForgetCondition(int number) { deleted_conditions_.erase(number); }

  // `may_fire` tells whether a stop can have fired for this order.
  void Explain(const OrderRequest& order, const OrderName& name, const TradeAccount& account,
               const std::function<bool(const OrderScript&)>& may_fire);
  void OnOutcome(const OrderOutcome& outcome);
  void OnOrderReported(const CVexaOrderField& order, const TradeAccount& account);
  // The session now gives up the orders without an answer that the list lacks.
  void OnOrdersListed();
  // The broker has never taken those that no report has named.
  void OnLinkReplaced();
  // After it, so many lots are held.
  void OnFill(const Trade_Lite& fill, int held, const TradeBook& book);

  struct LostOrder {
    FiredLots stop;
    bool refused = false;
  };
  // The stops of which no order has come after all, since the last call. Their tasks may be about
  // to hear of it.
  std::vector<LostOrder> TakeLostOrders(const TradeAccount& account, bool tasks_know = true);
  // Lots that have left their stop, and have no order now.
  int LotsAdrift(const PositionKey& position, const TradeBook& book) const;
  // Those that orders of stops have closed, as the fills will tell.
  int LotsAwaited(const PositionKey& position, const TradeBook& book) const;
  // After a step: what tasks no longer want has no stop, or has got it back by now.
  void DropOldLots(const TradeAccount& account);
  // Whether the user has cancelled or moved an order of that position's stops, since the last call.
  bool TakeEndByUser(const PositionKey& position, const TradeAccount& account);

  // Of orders that the broker may yet take.
  std::set<Gbk> ContractsWithoutAnswer() const;
  // The contract, if the order is a stop's.
  std::optional<Gbk> ContractOfStop(const OrderName& name) const;
  bool IsOfStop(int number) const;
  // In this session or, until ForgetEarlierStops, in one before it.
  bool WasOfStop(const CVexaOrderField& order) const;
  // How many the broker has taken.
  int OrdersOfStops(const PositionKey& position) const;
  void ForgetEarlierStops() { orders_of_stops_.clear(); }
  bool ArmsStop(int number) const { return stop_losses_.contains(number); }
  // It has replaced one of several orders, of which only some would.
  bool MayArmStop(int number) const { return unclear_.contains(number); }
  // Those that the broker has taken, or may have.
  size_t sent_count() const { return sent_count_; }

 private:
  struct Task {
    OrderRequest first;
    // That its orders may have filled in all.
    int lots = 0;
    // As of its last order. The others have their stop again.
    int lots_wanted = 0;
    int filled = 0;
    // Of the position that it closes, by anybody.
    int closed_since = 0;
    int order_count = 0;
    uint32_t last_sent = 0;
    bool of_condition = false;
    bool at_fixed_price = false;
    // Its orders are the user's by now.
    bool only_rests = false;
    // A refusal is not its end.
    bool repeats = false;
    // The next task may open what it closes.
    bool reopens = false;
    // By the user.
    bool is_over = false;
    bool is_unwanted = false;
    std::optional<FiredLots> stop = {};
  };
  struct Placed {
    OrderRequest order;
    // 0 for an order of none. Its orders are counted from 1.
    int task = 0;
    int place_in_task = 0;
    // With what its task had left.
    int lots_in_hand = 0;
    double stop_loss = 0;
    bool stop_loss_unclear = false;
    bool replaces = false;
    std::optional<std::pair<std::optional<double>, int>> wish = {};
    // Another order may be what has replaced it.
    bool may_be_replaced = false;
    bool end_seen = false;
    uint32_t numbered_at = 0;
    // The exchange has yet to take it.
    bool may_be_refused = true;
  };

  void ExplainTask(const OrderTask& sent, const TradeBook& book,
                   const std::function<bool(const OrderScript&)>& may_fire, Placed& placed);
  // Whether the task has a cause. Those of stops are the caller's.
  bool BeginTask(const OrderTask& sent, const TradeBook& book, Task& task);
  // Whether it replaces an order that was cancelled for it.
  bool ExplainReplacement(const TradeBook& book, Placed& placed);
  double StopLossAfterMove(const CVexaOrderField& moved, std::optional<double> price) const;
  // What its orders have filled, and may still fill.
  int LotsInOrders(int task, const TradeBook& book) const;
  // What orders of its stops may still fill.
  int OpenLotsOfStops(const PositionKey& position, const TradeBook& book) const;
  // By hand.
  using SentOrders = std::vector<std::pair<OrderName, Placed>>;
  static bool HasCloseFor(const OrderTicket& opening, const SentOrders& orders);
  // Whether a close that has come before it may yet be refused.
  bool HasToWait(const ExpectedOrder& opening) const;
  void FollowClose(const CVexaOrderField& order, Placed& placed);
  void DropWaitingFor(const OrderRequest& close);
  void OnNumber(int number, const Placed& placed);
  void OnNoOrder(const Placed& placed, bool refused);

  std::deque<ExpectedOrder> expected_;
  std::vector<ExpectedOrder> waiting_;
  // Of conditions that try again by a new task.
  std::vector<ExpectedOrder> awaited_;
  std::map<int, Task> tasks_;
  std::vector<std::pair<OrderName, Placed>> sent_;
  // By number.
  std::map<int, Placed> placed_;
  // Those that may yet turn up.
  std::vector<std::pair<OrderName, Placed>> unanswered_;
  std::vector<std::pair<OrderName, Placed>> given_up_;
  // Replacements that met a dead link, and are due once it is back.
  std::vector<Placed> unsent_;
  std::map<int, double> stop_losses_;
  // Outlasts every session, which may end before the order has its number.
  std::vector<std::pair<OrderName, double>> sent_stop_losses_;
  std::set<int> unclear_;
  std::set<int> deleted_conditions_;
  // Of stops, and whether it was refused.
  std::vector<std::pair<Placed, bool>> lost_;
  size_t sent_count_ = 0;
  // Outlasts the session.
  std::vector<OrderName> orders_of_stops_;
};

}  // namespace vexa
