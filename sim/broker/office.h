// What the broker's desks share: the listed contracts, the accounts, the clock and the numbering.
#pragma once

#include "sim/broker/account.h"
#include "sim/broker/exchange_phases.h"

namespace vexa {

// Why a request is not carried out, in words for the user.
using BrokerRefusal = std::optional<Gbk>;

struct BrokerOffice {
  BrokerOffice(SimWorld& world, int32_t first_order_number);

  // By the world's clock. A trading day begins with the auction before Shanghai's night session.
  int32_t DueTradingDay() const;
  // In Beijing.
  int32_t Date() const;
  Gbk Time() const;
  // They all have one width, so that they sort as texts.
  Gbk NextTradeId();

  SimWorld& world;
  BrokerContracts contracts{world};
  ExchangePhases phases;
  BrokerAccounts accounts;
  int32_t trading_day = DueTradingDay();
  // Orders and conditions share the numbers.
  int32_t next_order_number;
  int64_t next_trade_id = next_order_number;
};

}  // namespace vexa
