// All that the broker keeps of one investor.
#pragma once

#include <functional>

#include "sim/broker/ledger.h"
#include "tradegw/wire/messages.h"

namespace vexa {

struct BrokerOrder {
  int32_t Rest() const { return record.volume - record.traded_volume; }
  HoldingKey Key() const {
    return {contract, SideTradedBy(record.direction, record.offset), record.hedge};
  }

  CVexaOrderField record;
  const BrokerContract* contract = nullptr;
  // What an opening order freezes money at.
  double freezing_price = 0;
  // The day's volume when it last met the market, by which it tells a new trade from a new book.
  double market_volume = 0;
};

struct BrokerCondition {
  ServerConditionOrder record;
  const BrokerContract* contract = nullptr;
};

struct BrokerAccount {
  // Numbers the item, keeps it for a replay, and hands it to the account's connections.
  void Push(gateway::Item item);

  // The lots that no working order is closing.
  int32_t ClosableLots(const HoldingKey& key) const;
  std::vector<CurrencyFunds> Funds() const;
  double Available(GbkView currency) const;
  // Of this trading day, rejected ones too, in the order of their numbers.
  std::vector<CVexaOrderField> Orders() const;
  std::vector<Trade_Lite> Fills() const;
  std::vector<PostedPositionRecord> Positions() const { return ledger.Positions(); }
  std::vector<ServerConditionOrder> Conditions() const;

  Gbk id;
  Gbk investor_name = "模拟客户";
  // The first login sets both.
  std::map<PasswordKind, Gbk> passwords;
  BrokerLedger ledger;
  std::map<int32_t, BrokerOrder> orders;
  // The numbers of those that can still fill.
  std::set<int32_t> working;
  std::map<int32_t, BrokerCondition> conditions;
  // In the order of their days.
  std::vector<SettledPeriod> statements;
  bool statement_to_confirm = false;
  // The first has the number 1.
  std::vector<gateway::Item> pushes;
  std::function<void(const BrokerAccount&, const gateway::Push&)> deliver;
};

using BrokerAccounts = std::map<Gbk, BrokerAccount>;

}  // namespace vexa
