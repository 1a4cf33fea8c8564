// The life of orders, from their number to their last fill, and the pushes that tell of it.
//
// Orders meet the book that the terminal sees, and do not move it. What rests meets each later
// book too, and each later trade that reaches its price.
#pragma once

#include "sim/broker/office.h"

namespace vexa {

struct PlacedOrder {
  // 0 after a refusal.
  int32_t number = 0;
  BrokerRefusal refusal;
};

class OrderDesk {
 public:
  static constexpr int32_t kAllLots = INT32_MAX;

  explicit OrderDesk(BrokerOffice& office) : office_(office) {}

  // Both steps below at once. Without an origin, it is as from another terminal.
  PlacedOrder Place(BrokerAccount& account, const OrderRequest& order, OrderName origin = {});
  // Checks and numbers it. Nothing is pushed yet, so that the answer can go first.
  PlacedOrder Accept(BrokerAccount& account, const OrderRequest& order, OrderName origin);
  // One of these three follows. The exchange takes it; has yet to answer; refuses it.
  void Submit(int32_t number);
  void Withhold(int32_t number);
  void Reject(int32_t number, const Gbk& reason);

  // 0 when the account has no such order.
  int32_t NumberOf(const BrokerAccount& account, const gateway::CancelOrder& request) const;
  // On the user's request, which the exchange's phase can forbid.
  BrokerRefusal TakeCancel(int32_t number);
  // By the broker or the exchange itself, at any time.
  BrokerRefusal Cancel(int32_t number, const Gbk& message = "已撤单");
  void OnQuote(const SimInstrument& instrument);
  // Cancels what is working, and forgets the day's orders.
  void EndDay();

  // For tests. Those that take a number do nothing, and answer false, where it does not apply.

  // While off, nothing fills but by Fill, and market orders rest too.
  void SetMatching(bool on);
  // Has what works meet the present books.
  void MatchAll();
  // An order that the exchange's phase or limits forbid gets its number first, and then the
  // refusal.
  void RefuseAfterNumber(bool on) { refuses_after_number_ = on; }
  // Larger fills come in parts.
  void SetLargestFill(int32_t lots) { largest_fill_ = lots; }
  // Whatever the book. Without a price: at its limit, or a market order at the last price.
  bool Fill(int32_t number, int32_t lots = kAllLots, double price = 0);
  // The exchange answers a withheld order after all.
  bool GiveExchangeId(int32_t number);
  // Pushes the order as it is, and its last fill, once more.
  bool RepeatPush(int32_t number);
  // Pushes an earlier state that can be told from a new one: one with fewer lots filled, or an
  // unfinished one of an order that is finished.
  bool PushStale(int32_t number);

 private:
  struct Found {
    bool IsWorking() const {
      return order && account->working.contains(order->record.order_number);
    }

    BrokerAccount* account = nullptr;
    BrokerOrder* order = nullptr;
  };

  Found Find(int32_t number) const;
  std::vector<Found> AllWorking() const;
  void Match(Found found);
  void MeetBook(Found found);
  void Execute(Found found, int32_t lots, double price);
  void Change(Found found, OrderStatus status, const Gbk& message);

  BrokerOffice& office_;
  bool matching_ = true;
  bool refuses_after_number_ = false;
  int32_t largest_fill_ = kAllLots;
};

}  // namespace vexa
