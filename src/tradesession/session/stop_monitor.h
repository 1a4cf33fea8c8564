// Tests stops and local condition orders against quotes and the clock, once the session is armed.
// What fires is noted for the next login, and leaves its list and its file; then its order goes to
// the task runner. While the broker cannot be reached nothing fires, and stops only trail.
#pragma once

#include "tradesession/conditions/condition_order_book.h"
#include "tradesession/orders/fired_stops.h"

namespace vexa {

class StopMonitor {
 public:
  StopMonitor(const TradeContext& context, const ContractTable& contracts, TradeBook& book,
              StopStore& stops, FiredStops& fired, ConditionOrderBook& conditions,
              OrderTaskRunner& tasks)
      : context_(context),
        contracts_(contracts),
        book_(book),
        stops_(stops),
        fired_(fired),
        conditions_(conditions),
        tasks_(tasks) {}

  // For every quote of that instrument, which thus costs next to nothing: it only allocates once a
  // price that somebody watches is reached, or a stop trails.
  void MonitorStopsAndConditions(STKPTR stock);
  void CheckTimeConditionOrders();
  // Those that have paused after a refusal, and whatever no quote has tested since it was edited or
  // came with a fill. Call it every second.
  void RetryStops();
  // It has begun to take orders.
  void OnExchangeOpened(GbkView exchange_id);
  // The session is armed, or the link to the broker is back, and for some instruments no quote may
  // come for long.
  void CatchUp();

 private:
  struct Firing;

  bool CanFire() const;
  // What is tested without a new quote goes by one that is live and of the present session.
  bool HasPriceOfNow(STKPTR stock) const;
  void MonitorLive(STKPTR stock);
  void RunStops(InvestorPosition_Lite& position, const TriggerPrices& prices, bool can_fire,
                std::vector<OrderScript>& orders);
  // The lots that leave the entry.
  int Fire(const Firing& firing, std::vector<OrderScript>& orders) const;
  void ReportFiring(const Firing& firing, int volume) const;
  OrderScript TaskOf(const Firing& firing, const CContractInfo& contract, int volume) const;

  const TradeContext& context_;
  const ContractTable& contracts_;
  TradeBook& book_;
  StopStore& stops_;
  FiredStops& fired_;
  ConditionOrderBook& conditions_;
  OrderTaskRunner& tasks_;
};

}  // namespace vexa
