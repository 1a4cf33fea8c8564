// Trading hours that some instruments once had.
#pragma once

#include <algorithm>
#include <vector>

#include "marketdata/market/stock_type.h"
#include "marketdata/user_market/user_market_rule.h"

namespace vexa {

struct HisInfoData {
  bool Matches(STKPTR stock) const {
    return std::ranges::any_of(rules, [&](const auto& rule) { return rule.Matches(stock); });
  }
  bool HasSessions() const { return sessions.session_count > 0; }

  // The first date on which they no longer applied, as YYYY-MM-DD.
  Gbk expire_date;
  std::vector<CUserMarketRule> rules = {};
  // Only the sessions and their total are set.
  StockTypeInfo sessions = {};
};

}  // namespace vexa
