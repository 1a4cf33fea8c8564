// The account's condition orders: the local ones, which it stores and fires, and copies of those
// that the broker holds. Every change is saved, logged and told to the observers.
#pragma once

#include "tradesession/conditions/condition_order.h"
#include "tradesession/orders/order_task_runner.h"

namespace vexa {

class ConditionOrderBook {
 public:
  using Keys = std::span<const ConditionKey>;

  ConditionOrderBook(const TradeContext& context, const ContractTable& contracts,
                     OrderService& service, OrderTaskRunner& tasks)
      : context_(context), contracts_(contracts), service_(service), tasks_(tasks) {}

  // About in the order of their creation.
  std::span<const ConditionOrder> all() const { return orders_; }
  const ConditionOrder* Find(ConditionKey key) const;
  // Whether a local one could fire by itself.
  bool HasArmed() const;

  // These do nothing, and answer false, unless the session takes orders by hand.

  // A local one. It is given its number and its stock.
  std::optional<ConditionKey> Add(ConditionOrder order);
  // One that is armed or paused keeps that state and its number; a finished one is armed anew.
  bool Replace(ConditionKey key, ConditionOrder order);
  // False when none of them could be changed.
  bool SetPaused(Keys keys, bool paused);
  // The broker's are cancelled there, and stay in the list. One that has fired orders no more,
  // but an order that it has by now is seen through.
  void Delete(Keys keys);
  // Whether it has fired, and will place another order if it is not deleted: its last one has been
  // refused, or is placed again at its time-out.
  bool MayOrderAgain(ConditionKey key) const {
    return !key.on_server && tasks_.MayConditionOrderAgain(key.number);
  }
  // False when none of them is local and unfinished. One that is refused has its notice.
  bool FireByHand(Keys keys);

  // In the review before the session is armed, which is of those that could then fire.
  void RemoveReviewed(ConditionKey key);
  void RemoveAllReviewed();

  // The rest is for the session's own parts.

  void LoadConditionOrders();
  // After the contract table was rebuilt.
  void Rebind();
  void StoreServerOrder(const ServerConditionOrder& posted);
  void ReplaceServerOrders(std::span<const ServerConditionOrder> posted);

  bool Watches(STKPTR stock) const { return !by_stock_.PlacesOf(stock).empty(); }
  // These save what they fire, and leave the tasks to the caller.
  void FireReached(STKPTR stock, const TriggerPrices& prices, std::vector<OrderScript>& tasks);
  // Within the minute that follows an order's time, once its quote is live. Later it is only
  // reported.
  std::vector<OrderScript> FireTimed(CTime32 now);
  // The contracts of those whose edit is over. Their price may have been reached meanwhile.
  std::set<ContractCode> TakeEdited() { return std::exchange(edited_, {}); }
  // At the close, as there may be room on the disk by now.
  void SaveUnsaved();

 private:
  friend class ConditionEdit;

  ConditionOrder* FindLocal(ConditionKey key);
  std::optional<CTime32> DueTime(const ConditionOrder& order, CTime32 now) const;
  bool MayFire(const ConditionOrder& order) const;
  bool HasItsPrice(const ConditionOrder& order) const;
  // The order's line for the user; nothing when he knows, or when it has missed nothing.
  std::optional<QString> ReportMissed(ConditionOrder& order, CTime32 due, CTime32 last_look) const;
  void WarnIfUnwatched() const;
  int NextConditionOrderNumber();
  void MarkFired(ConditionOrder& order, ConditionState state);
  OrderScript TriggerConditionOrder(ConditionOrder& order);
  std::optional<OrderScript> TriggerByHand(ConditionOrder& order);
  bool RefuseIfPassed(const ConditionOrder& order, const CContractInfo& contract) const;
  void LogEvent(const Gbk& text) const;
  void SaveConditionOrders();
  void SaveAndTell();
  void WriteFile();
  void ReportFailedSave();
  void Changed();

  const TradeContext& context_;
  const ContractTable& contracts_;
  OrderService& service_;
  OrderTaskRunner& tasks_;

  std::vector<ConditionOrder> orders_;
  StockIndex by_stock_;
  std::vector<ConditionKey> being_edited_;
  std::set<ContractCode> edited_;
  // For times that have come.
  CTime32 last_look_;
  // And the user knows.
  bool unsaved_ = false;
};

// While one lives, that order does not fire by itself; its state, and so its file, is untouched. It
// may outlive the session.
class ConditionEdit {
 public:
  ConditionEdit(ConditionOrderBook& book, ConditionKey key);
  ConditionEdit(const ConditionEdit&) = delete;
  ConditionEdit& operator=(const ConditionEdit&) = delete;
  ~ConditionEdit();

 private:
  ConditionOrderBook& book_;
  Handle life_;
  ConditionKey key_;
};

}  // namespace vexa
