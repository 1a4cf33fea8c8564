// The only sender of orders and cancels. It logs them, and has their refusals shown as notices.
//
// It waits for no answer: an order counts as placed once it has left. What the user asks for is
// refused, without a word, before the session is armed and while it is locked. A call that may ask
// a question may return with the account gone.
#pragma once

#include <limits>
#include <map>
#include <set>

#include "tradesession/book/trade_book.h"
#include "tradesession/contracts/contract_table.h"
#include "tradesession/orders/old_prices.h"
#include "tradesession/orders/order_ticket.h"
#include "tradesession/stops/refresh_sequence.h"

namespace vexa {

// Shows a question with Yes and No, and tells whether to go on.
using OrderQuestion = std::function<bool(const Prompt&)>;
bool AskByPrompt(const Prompt& question);

// Why an order failed, in the user's words.
QString RefusalText(const OrderOutcome& outcome);

// What a run of cancels has done.
struct CancelReport {
  bool found_any() const { return sent > 0 || ended_tasks; }

  int sent = 0;
  // Whether any had more to order.
  bool ended_tasks = false;
  // Those that were no longer working.
  int skipped = 0;
  TradeResult failure = TradeResult::kOk;
};

class OrderService {
 public:
  OrderService(const TradeContext& context, const ContractTable& contracts, TradeBook& book,
               RefreshSequence& refresh, OrderStopFile& order_stops)
      : context_(context),
        contracts_(contracts),
        book_(book),
        refresh_(refresh),
        order_stops_(order_stops) {}

  // The panels' road: they check, confirm in their own words and send. The day's limits are the
  // broker's business. False if the order cannot even leave. A refusal comes as a notice. Lots that
  // are opened against a position wait until the exchange has taken the closes of it that are on
  // their way, and stay unsent, which the user is told, if it takes one of them not or too late.
  OrderError CheckOrder(GbkView code, OrderPrice price, int volume) const;
  bool SendOrder(const OrderTicket& ticket);
  // The ticket's offset and volume give way to each leg's. Stops at the first that cannot leave.
  bool SendOrderLegs(OrderTicket ticket, const std::vector<OrderLeg>& legs);

  // The road of the trade window's entry: prices the ticket and, unless orders are express, asks.
  bool PlaceManualOrder(const ManualTicket& ticket, const OrderQuestion& ask = AskByPrompt);
  // Closes what it can and opens the rest, whatever the ticket's offset; asks for each leg.
  bool PlaceAutoOffsetOrder(ManualTicket ticket, const OrderQuestion& ask = AskByPrompt);

  // Both roads ask there before an order takes its price from a quote.
  const OldPrices& old_prices() const { return old_prices_; }
  OldPrices& old_prices() { return old_prices_; }

  // By this terminal's user, and not by a stop, a condition or another terminal.
  bool IsByHand(int order_number) const { return by_hand_.contains(order_number); }
  // Whether he has only just sent it, and sees what it does.
  bool IsJustSent(int order_number) const;
  // Whether it is the closing one of a 反手.
  bool Turns(int order_number) const { return turning_.contains(order_number); }
  // A quick action's order that may still fill there, or has within a second; 0 if it is
  // unanswered.
  std::optional<int> QuickOrderIn(GbkView code) const;
  // The user goes on pressing in that second, which begins anew.
  void ProlongPauseAfter(int order_number);
  // Whether an order of that contract has no answer or, by hand, no report. It may wait to be sent.
  bool AwaitsAnswer(GbkView code) const;

  // These two stop at the first cancel that cannot be sent; the filter's goes on. All but the first
  // also mean orders that the broker has not reported yet: those are cancelled as soon as he does.
  CancelReport CancelOrders(std::span<const int> order_numbers);
  CancelReport CancelAllOrders();
  CancelReport CancelOrders(const OrderFilter& filter);
  // How often he has called one of the last two, but for orders at one price. Whoever still holds
  // back an order of before then drops it.
  int sweep_count() const { return sweep_count_; }

  // Once the user closes in a contract, nothing more is opened of what he has asked for before. An
  // order that only rests, as a take-profit does, does not count; and by 自动, what orders by hand
  // have yet to open the same way stays. Once he opens, his tasks open nothing more on the other
  // side; and once he cancels all, they order nothing more. His orders and cancels above see to it;
  // call it for a close that has found no lots, or only those of other orders.
  void EndOpenings(GbkView code);
  void EndAllOpenings() {
    EndOpenings([](const CVexaOrderField&) { return true; });
  }
  // `order` is one as it would be reported.
  using OrderTest = std::function<bool(const CVexaOrderField& order)>;
  // How the tasks hear of it. They answer whether any has ended.
  void TellOfEndedTasks(std::function<bool(const OrderTest& picks)> told) {
    end_tasks_ = std::move(told);
  }

  // Why the next one would not cancel the order. What can only be refused must not cost a position
  // its close. In doubt it goes out.
  OrderError CheckChange(int order_number, std::optional<double> price, int total = 0) const;
  // Cancels the order, and places it again once the broker reports it cancelled. `total` counts the
  // lots that it has filled, so that no fill on the way is ordered twice. What is not given stays
  // as it is, or as an earlier change that is still under way wants it. The stops that the order is
  // to arm go with it.
  OrderError ModifyOrder(int order_number, std::optional<double> price, int total = 0,
                         const OrderQuestion& ask = AskByPrompt);
  bool IsOrderBeingModified(int order_number) const { return changes_.contains(order_number); }
  // Those that the filter picks and that are not there yet. True when there was any. The first
  // error is shown, and ends it.
  bool MoveOrders(const OrderFilter& filter, double price, const OrderQuestion& ask = AskByPrompt);

  // Conditions that the broker holds. They come back as pushes.
  TradeResult InsertServerCondition(const ConditionOrderRequest& request);
  TradeResult CancelServerCondition(const CancelConditionRequest& request);

  // The rest is for the session's own parts, and does not mind the lock.

  // `told` hears of the outcome later, ahead of all else about the order. After a refusal the text
  // is the broker's without its technical tail. When the order's fate is unknown a refresh has
  // tried to tell it, and the caller must not send it again. The name is empty if it has not left.
  OrderName InsertUnwaited(const CContractInfo& contract, const OrderTicket& ticket,
                           std::function<void(const OrderOutcome&)> told);
  void OnOrderOutcome(const OrderOutcome& outcome);
  void OnPlacedToTurn(int order_number) { turning_.insert(order_number); }
  TradeResult CancelOneOrder(const CVexaOrderField& order, GbkView remark);
  // The broker has told of it, perhaps for the first time.
  void OnOrderReported(const CVexaOrderField& order);
  // It was working until now.
  void OnOrderEnded(const CVexaOrderField& order);
  // Orders without an answer that are not in the list did not get there.
  void OnOrdersListed();
  // Call it every second, and when the link is back.
  void SendWhatWaits();
  void OnLocked() {
    DropOpenings([](auto&) { return true; }, "交易已锁定");
  }
  // Those that no report has named were never taken.
  void OnLinkReplaced();
  void OnConditionRejected(const OrderOutcome& outcome);
  void OnConditionCancelFailed(RequestFate fate, const QString& why);
  void DropChange(int order_number);
  // His cancel or change of the order has not left, and so was not asked for. False without one.
  bool TakeBackCancelByHand(int order_number);
  // A line for each order without an answer, and for each change without its new order.
  QStringList UnfinishedOrders() const;
  // At the end of the session.
  void TellOfUnfinishedOrders() const;
  // Whether this terminal's user has asked for its cancel. The order may work on all the same.
  bool IsCancelledByHand(int order_number) const { return cancelled_.contains(order_number); }
  // Whether he has done so along with others, and may not have meant that one.
  bool IsSweptAway(int order_number) const {
    return IsCancelledByHand(order_number) && swept_.contains(order_number);
  }
  // Of a refusal that has come for the order.
  TradeNotice::Focus FocusAfterRefusal(int order_number) const;
  // The broker has given an order its number, and the exchange has turned it down.
  void OnOrderRejected(int order_number, GbkView text) const;

 private:
  struct Change {
    std::optional<double> price = {};
    int total = 0;
  };
  // An order by hand that the broker has not reported yet. It is a new one, or stands in for a
  // cancelled one.
  struct OnItsWay {
    // The cancelled one as it was, or the new one with a negative number of ours.
    CVexaOrderField order;
    OrderTicket ticket;
    // The position that its lots are opened against.
    std::optional<PositionKey> against = {};
    uint32_t pressed_at = 0;
    bool is_sent = false;
    // The user has cancelled it since.
    bool is_unwanted = false;
    // Once it has one.
    int order_number = 0;

    bool is_new() const { return order.order_number < 0; }
    // As it will be reported while it works.
    CVexaOrderField AsOrder() const;
  };
  // A close by hand that has its number, and that the exchange has not taken yet.
  struct NumberedClose {
    PositionKey position;
    uint32_t numbered_at = 0;
  };
  struct QuickOrder {
    ContractCode instrument_id;
    int filled = 0;
    uint32_t pause_since = 0;
  };
  struct Unanswered {
    OrderName name;
    OrderTicket ticket;
    std::function<void(const OrderOutcome&)> told;
    // Once no answer can come any more.
    std::optional<OrderOutcome> lost = {};
  };

  OrderError CheckContract(GbkView code) const;
  void EndOpenings(const OrderTest& picks);
  // Answers whether any task has ended.
  bool EndUnsent(const OrderTest& picks);
  static bool MayFillNow(const OrderTicket& ticket, const CContractInfo& contract);
  std::optional<OrderPrice> PriceManualOrder(const ManualTicket& ticket,
                                             const CContractInfo& contract) const;
  void TellOfRefusal(const OrderTicket& ticket, const OrderOutcome& outcome,
                     uint32_t pressed_at) const;
  void EndLostOrders();
  void NoteIfClose(const OrderTicket& ticket, const OrderName& name);
  static bool CanBeCancelled(const CVexaOrderField* order);
  std::vector<int> OrdersToSweep(const std::function<bool(const CVexaOrderField&)>& picks);
  void CancelByHand(int order_number, CancelReport& report);
  TradeResult CancelByHand(const CVexaOrderField& order);
  OrderError CheckLimits(const CContractInfo& contract, double price) const;
  // What the order may come to, with all that it has filled. Nothing if that cannot be told.
  std::optional<int> MostLotsOf(const CVexaOrderField& close) const;
  OrderStops StopsOfReplacement(const CVexaOrderField& cancelled, const Change& change) const;

  // These are in orders_on_their_way.cpp.
  bool HasToWait(const OnItsWay& one) const;
  void OnOutcomeByHand(int id, const OrderOutcome& outcome);
  void OnReportedByHand(const CVexaOrderField& order);
  void FollowClose(const CVexaOrderField& report);
  void OnCloseFailed(const PositionKey& position);
  void CancelOnItsWay(int id);
  // Those that wait to be sent.
  void DropOpenings(const std::function<bool(const OnItsWay&)>& picks, const char* why);
  void TellOfFailedChange(const CVexaOrderField& cancelled, const OrderOutcome& outcome) const;
  // Of the cancelled order or the one in its place, which have the same terms.
  void ReportLostReplacement(const CVexaOrderField& order, const QString& refusal) const;
  // Does what follows from an outcome, and answers it as the caller may have it.
  OrderOutcome Conclude(OrderOutcome outcome, const OrderStops& stops);
  void KeepStops(int order_number, const OrderStops& stops);
  void LogOutcome(const OrderOutcome& outcome) const;
  // The reports will tell what became of it.
  void RefreshSoon();

  const TradeContext& context_;
  const ContractTable& contracts_;
  TradeBook& book_;
  RefreshSequence& refresh_;
  OldPrices old_prices_{context_.quotes};
  // By the number of the order that is being cancelled.
  std::map<int, Change> changes_;
  // By the number of `order`: the new ones first, as they came.
  std::map<int, OnItsWay> on_their_way_;
  int last_new_order_ = std::numeric_limits<int>::min();
  // By number.
  std::map<int, NumberedClose> numbered_closes_;
  // By hand.
  int failed_closes_ = 0;
  // The numbers of orders that stand in for cancelled ones.
  std::set<int> replacements_;
  std::set<int> cancelled_;
  std::set<int> swept_;
  int sweep_count_ = 0;
  std::function<bool(const OrderTest&)> end_tasks_;
  // Since when they have their numbers.
  std::map<int, uint32_t> by_hand_;
  std::set<int> turning_;
  // By number.
  std::map<int, QuickOrder> quick_;
  // When the user has last sent, changed or cancelled the order of that number.
  std::map<int, uint32_t> pressed_at_;
  // When he has last sent or cancelled a condition.
  uint32_t condition_pressed_at_ = 0;
  std::vector<Unanswered> unanswered_;
  OrderStopFile& order_stops_;
};

}  // namespace vexa
