#pragma once

#include "marketdata/market/market_table.h"
#include "marketdata/market/served_tables.h"

namespace vexa {

// As a server would send what the market holds.
inline ServedTables TablesOf(const TMarketData& market) {
  ServedTables tables{.names = {market.instruments().begin(), market.instruments().end()}};
  for (size_t i = 0; i < market.ext_names().size(); ++i) {
    tables.ext_names.push_back({tables.names[i].code, market.ext_names()[i]});
  }
  return tables;
}

}  // namespace vexa
