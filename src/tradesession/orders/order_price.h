// What an order is priced at: the kinds that a user can choose, and their prices in a quote.
#pragma once

#include <QString>

#include "tradesession/contracts/contract_info.h"

namespace vexa {

// The numbers are stored, in the settings and in condition orders.
enum class PriceKind : uint8_t {
  kOpposite = 1,
  kTyped = 2,
  kQueue = 3,
  kLast = 4,
  kLimitUp = 5,
  kLimitDown = 6,
  kMarket = 7,
  // The exchanges' own types, which are never offered.
  kFirstExchangeType = 8,
  kLastExchangeType = 13,
  kOppositePlusOne = 14,
  kOppositePlusTwo = 15,
};

// A number that is no kind counts as kOpposite.
PriceKind PriceKindOfCode(int code);
// Empty for kTyped.
QString GetPriceTypeName(PriceKind kind);
// kOpposite for a text that is no name.
PriceKind ParsePriceTypeName(const QString& text);

// Only Market() makes a market order: a limit that has come out as 0 is refused, never sent.
struct OrderPrice {
  static constexpr OrderPrice Market() { return {OrderPriceType::kAnyPrice, 0}; }
  static constexpr OrderPrice Limit(double price) { return {OrderPriceType::kLimit, price}; }

  bool is_market() const { return type == OrderPriceType::kAnyPrice; }
  // Whether it may go to the broker.
  bool IsValid() const;
  bool operator==(const OrderPrice&) const = default;

  OrderPriceType type = OrderPriceType::kLimit;
  double value = 0;
};

// 0 for what the quote lacks.
struct QuotePrices {
  static QuotePrices Of(const CContractInfo& contract);

  double last = 0;
  double bid = 0;
  double ask = 0;
  double limit_up = 0;
  double limit_down = 0;
  double prev_close = 0;
};

struct PriceRule {
  // Towards the other side, for the opposite, the queue and the last price.
  int adjust_ticks = 0;
  // The previous close stands in for a missing price; for a bid or an ask only if both are missing.
  bool use_last_close = false;
};

// 0 when the quote lacks it or the adjustment leaves nothing, and for the typed and market kinds.
double PriceOfKind(PriceKind kind, TradeDirection direction, const QuotePrices& quote, double tick,
                   PriceRule rule = {});
inline double PriceOfKind(PriceKind kind, TradeDirection direction, const CContractInfo& contract,
                          PriceRule rule = {}) {
  return PriceOfKind(kind, direction, QuotePrices::Of(contract), contract.price_tick, rule);
}

// What the user is told when that gave 0, or the typed text was no price.
QString MissingPriceText(PriceKind kind, TradeDirection direction);
QString OffTickPriceText(const CContractInfo& contract);

}  // namespace vexa
