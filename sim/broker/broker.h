// The simulated broker, on the prices of a world. It has no socket, thread or timer: a
// BrokerConnection speaks the protocol for it, and a test can also drive it directly.
//
//   broker.Hold("8801", {.code = "rb2605", .volume = 3, .open_price = 3150});
//   broker.SetBook("rb2605", {{3199, 5}}, {{3200, 1}, {3201, 2}});
//   broker.SetPhase("rb2605", gateway::ExchangePhase::kAuctionMatching);
//   broker.faults().Add<gateway::CancelOrder>({.mishap = BrokerMishap::kFillFirst, .lots = 1});
//   broker.desk().Fill(order_number, 2);
//   broker.links().Drop();
//   broker.Account("8801").Positions();
#pragma once

#include "platform/os/clock.h"
#include "sim/broker/condition_desk.h"
#include "sim/broker/faults.h"
#include "sim/broker/link/broker_links.h"

namespace vexa {

// Lots from before today.
struct PresetPosition {
  Gbk code;
  PositionDirection side = PositionDirection::kLong;
  HedgeFlag hedge = HedgeFlag::kSpeculation;
  int32_t volume = 1;
  double open_price = 0;
};

struct PresetLevel {
  double price = 0;
  uint32_t lots = 0;
};

// It listens to the world's markets for as long as they move.
class SimBroker : private SimMarketListener {
 public:
  SimBroker(SimWorld& world, int32_t first_order_number);

  OrderDesk& desk() { return desk_; }
  ConditionDesk& condition_desk() { return condition_desk_; }
  BrokerFaults& faults() { return faults_; }
  BrokerLinks& links() { return links_; }
  const BrokerContracts& contracts() const { return office_.contracts; }
  // For a login: what a market has listed since the last one is traded from now on.
  void ListNewContracts() { office_.contracts.AddListed(office_.world); }
  int32_t trading_day() const { return office_.trading_day; }
  int32_t next_order_number() const { return office_.next_order_number; }
  // Names the sequence in which the pushes are numbered.
  Gbk Stream() const;
  // Names its books. Another one stands for another broker's.
  Gbk& site() { return site_; }
  std::vector<Gbk>& notices() { return notices_; }
  std::vector<BankAddress>& banks() { return banks_; }

  // Opens it, with funds, if it is new.
  BrokerAccount& Account(const Gbk& id);
  BrokerAccount* FindAccount(const Gbk& id);
  // To every account: a gateway::Text is a trading notice, a MarginCentreToken opens that centre.
  void PushToAll(const gateway::Item& item);
  // Drops the links, which then cannot resume, as after a restart.
  void ForgetPushes();

  // For tests. A code must be listed, and for the last two quoted. Prices are in yuan, dollars or
  // points.

  const BrokerContract& Contract(const Gbk& code) const;
  void Hold(const Gbk& account, const PresetPosition& position);
  // That of a past day, YYYYMMDD, on which nothing was traded and which ended with this balance.
  // Set the account's statement_to_confirm to have the next login ask for the latest.
  void AddStatement(const Gbk& account, int32_t day, double balance = BrokerLedger::kOpeningYuan);
  // The best level first; a side may be empty. It is quoted at once, and holds until the next
  // trade.
  void SetBook(const Gbk& code, const std::vector<PresetLevel>& bids,
               const std::vector<PresetLevel>& asks);
  // A trade in the market, with a new book around it. 0 lots means any number.
  void TradeAt(const Gbk& code, double price, uint32_t lots = 0);
  // Puts all of the contract's exchange into that phase, or back to what the clock says.
  void SetPhase(const Gbk& code, std::optional<gateway::ExchangePhase> phase);

  // Every request that has arrived, whatever became of it.
  std::vector<gateway::Operation>& requests() { return requests_; }
  template <typename Operation>
  std::vector<Operation> Requests() const {
    std::vector<Operation> found;
    for (const gateway::Operation& request : requests_) {
      if (const auto* one = std::get_if<Operation>(&request)) found.push_back(*one);
    }
    return found;
  }

 private:
  void OnQuote(const SimMarket& market, SimInstrument& instrument, Change change) override;
  void OnClock(const SimMarket& market, bool status_changed) override;
  void TellPhase(const SimMarket& market);
  void EndDay();

  BrokerOffice office_;
  OrderDesk desk_{office_};
  ConditionDesk condition_desk_{office_, desk_};
  BrokerFaults faults_;
  BrokerLinks links_;
  int32_t first_order_number_;
  int stream_count_ = 1;
  std::map<const SimMarket*, gateway::ExchangePhase> phases_;
  Gbk site_;
  std::vector<Gbk> notices_;
  std::vector<BankAddress> banks_;
  std::vector<gateway::Operation> requests_;
};

// Where the numbers of a broker that starts at `now` begin, so that those of an earlier run, by
// which a terminal may still keep something, do not come again.
int32_t FirstOrderNumberAt(UtcTime now);

}  // namespace vexa
