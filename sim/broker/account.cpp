/*
 * Works out what an investor can still close or spend, and lists the account's records. The ledger
 * knows only what has filled; what working orders tie up is computed from them on each call.
 * Nothing therefore has to be released when an order ends, as long as its number leaves working.
 */
#include "sim/broker/account.h"

namespace vexa {

// The number is the count after adding, so the first is 1. deliver must be set by then.
void BrokerAccount::Push(gateway::Item item) {
  pushes.push_back(std::move(item));
  deliver(*this, {static_cast<uint32_t>(pushes.size()), pushes.back()});
}

// With 5 lots held and a closing order for 3 of which 1 has filled, 5 - 2 = 3 remain.
int32_t BrokerAccount::ClosableLots(const HoldingKey& key) const {
  int32_t lots = ledger.VolumeOf(key);
  for (const int32_t number : working) {
    const BrokerOrder& order = orders.at(number);
    if (order.record.offset != OffsetFlag::kOpen && order.Key() == key) lots -= order.Rest();
  }
  return lots;
}

std::vector<CurrencyFunds> BrokerAccount::Funds() const {
  std::vector<CurrencyFunds> all = ledger.Funds();
  for (const int32_t number : working) {
    const BrokerOrder& order = orders.at(number);
    if (order.record.offset != OffsetFlag::kOpen) continue;
    FundsInCurrency(all, order.contract->currency).frozen +=
        order.contract->CostToOpen(order.record.direction, order.freezing_price, order.Rest());
  }
  // Frozen money is rounded before it is subtracted, so the two figures shown add up.
  for (CurrencyFunds& funds : all) {
    funds.frozen = RoundedToCents(funds.frozen);
    funds.available = RoundedToCents(funds.available - funds.frozen);
  }
  return all;
}

double BrokerAccount::Available(GbkView currency) const {
  std::vector<CurrencyFunds> all = Funds();
  return FundsInCurrency(all, currency).available;
}

std::vector<CVexaOrderField> BrokerAccount::Orders() const {
  std::vector<CVexaOrderField> records;
  for (const auto& [number, order] : orders) records.push_back(order.record);
  return records;
}

std::vector<Trade_Lite> BrokerAccount::Fills() const {
  std::vector<Trade_Lite> records;
  for (const BookedFill& booked : ledger.fills()) records.push_back(booked.fill);
  return records;
}

std::vector<ServerConditionOrder> BrokerAccount::Conditions() const {
  std::vector<ServerConditionOrder> records;
  for (const auto& [number, condition] : conditions) records.push_back(condition.record);
  return records;
}

}  // namespace vexa
