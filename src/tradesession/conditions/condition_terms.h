// What a user enters for a condition order, and the record or the request that it comes to.
#pragma once

#include "tradegw/requests.h"
#include "tradesession/conditions/condition_order.h"

namespace vexa {

enum class ConditionWay { kLocalPrice, kServerPrice, kTime, kPreset };

struct ConditionTrigger {
  static constexpr int kUsualConfirmations = 2;
  static constexpr int kMostConfirmations = 6;

  ConditionWay way = ConditionWay::kLocalPrice;
  PriceSource source = PriceSource::kLast;
  int confirmations = kUsualConfirmations;
  bool falling = false;
  double price = 0;
  CTime32 time{};
};

// What the other choices leave no room for, such as the stops of a close, is ignored.
struct ConditionTerms {
  bool IsForServer() const { return trigger.way == ConditionWay::kServerPrice; }

  Gbk code;
  TradeDirection direction = TradeDirection::kBuy;
  OffsetFlag offset = OffsetFlag::kOpen;
  ConditionTrigger trigger = {};
  // A number, or the name of a kind.
  QString price_text;
  int volume = 1;
  bool for_today = false;
  // In seconds; 0 for none.
  int time_out = 0;
  bool reorder = true;
  double stop_loss = 0;
  double trailing_distance = 0;
  double take_profit = 0;
};

// Of a local order. One that waits for the opening shows as a preset one, which it is in effect.
ConditionTerms TermsOfCondition(const ConditionOrder& order, int decimals);
// Without hedge flag, number and creation time. A price text that is none gives a fixed price of 0.
ConditionOrder ConditionOfTerms(const ConditionTerms& terms, const CContractInfo& contract,
                                int32_t trading_day);
ConditionOrderRequest RequestOfCondition(const ConditionOrder& order,
                                         const CContractInfo& contract);

}  // namespace vexa
