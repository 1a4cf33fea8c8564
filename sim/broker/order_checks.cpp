/*
 * Judges an order in three independent steps: its own terms, the state of the exchange, and the
 * account's money and lots. A check returns its first refusal, or nothing if the order passes, and
 * changes no state. LargestOrder turns the last step round and looks for the volume that would
 * still pass.
 */
#include "sim/broker/order_checks.h"

#include <cmath>

namespace vexa {
namespace {

// Measured in ticks, not in money.
constexpr double kTickTolerance = 1e-6;

template <typename Code>
bool IsOneOf(Code code, std::initializer_list<Code> known) {
  return std::ranges::find(known, code) != known.end();
}

bool HasKnownCodes(const OrderRequest& order) {
  using enum HedgeFlag;
  return IsOneOf(order.direction, {TradeDirection::kBuy, TradeDirection::kSell}) &&
         IsOneOf(order.offset, {OffsetFlag::kOpen, OffsetFlag::kClose, OffsetFlag::kCloseToday}) &&
         IsOneOf(order.hedge, {kSpeculation, kArbitrage, kHedge}) &&
         IsOneOf(order.price_type, {OrderPriceType::kAnyPrice, OrderPriceType::kLimit});
}

bool IsOnTick(double price, double tick) {
  const double ticks = price / tick;
  // Division is inexact: 0.3 / 0.1 gives slightly less than 3 and still passes, while 0.25 / 0.1
  // gives 2.5 and fails. Zero and negative prices round to less than one tick and fail too.
  return std::round(ticks) >= 1 && std::abs(ticks - std::round(ticks)) < kTickTolerance;
}

bool IsBeyondLimits(const BrokerContract& contract, double price) {
  const SimQuote& quote = contract.Quote();
  // Half a tick absorbs rounding without letting the next price through. With a tick of 1 and an
  // upper limit of 3500, 3500 passes and 3501 is above 3500.5. An upper limit of zero turns the
  // check off.
  const double slack = contract.terms.price_tick / 2;
  return quote.limit_up != 0 && (price > contract.PriceOf(quote.limit_up) + slack ||
                                 price < contract.PriceOf(quote.limit_down) - slack);
}

}  // namespace

BrokerRefusal CheckOrderTerms(const BrokerContract* contract, const OrderRequest& order) {
  if (!contract || !EqualsIgnoringCase(order.exchange_id, contract->terms.exchange_id)) {
    return "合约不存在";
  }
  // Comes before the price type is used, so whatever is not kLimit below is a market order.
  if (!HasKnownCodes(order)) return "委托字段有误";
  const BrokerInstrument& terms = contract->terms;
  const bool limited = order.price_type == OrderPriceType::kLimit;
  const int32_t largest = limited ? terms.max_limit_volume : terms.max_market_volume;
  if (order.volume < 1 || order.volume > largest) return "委托数量不合法";
  if (limited && !IsOnTick(order.price, terms.price_tick)) return "价格不是最小变动价位的整数倍";
  return std::nullopt;
}

BrokerRefusal CheckAtExchange(const BrokerOffice& office, const BrokerContract& contract,
                              OrderPriceType type, double price) {
  const gateway::ExchangePhase phase = office.phases.Of(contract);
  const bool limited = type == OrderPriceType::kLimit;
  if (!TakesOrders(phase)) return "当前不在交易时间";
  // An auction that takes orders takes limit orders only, so a market order has to wait for
  // continuous trading.
  if (!limited && phase != gateway::ExchangePhase::kContinuous) return "集合竞价不接受市价单";
  if (limited && IsBeyondLimits(contract, price)) return "价格超出涨跌停板";
  return std::nullopt;
}

BrokerRefusal CheckMeans(const BrokerAccount& account, const BrokerContract& contract,
                         const OrderRequest& order) {
  if (order.offset != OffsetFlag::kOpen) {
    // Closing needs lots and no money. The key names the side that is held, which follows from
    // direction and offset together.
    const HoldingKey key{&contract, SideTradedBy(order.direction, order.offset), order.hedge};
    if (order.volume > account.ClosableLots(key)) return "超过可平仓数量";
  } else if (contract.CostToOpen(order.direction, FreezingPriceOf(contract, order), order.volume) >
             account.Available(contract.currency)) {
    return "资金不足";
  }
  return std::nullopt;
}

double FreezingPriceOf(const BrokerContract& contract, const OrderRequest& order) {
  // A market order brings no price of its own to reckon with, so the mark price stands in.
  return order.price_type == OrderPriceType::kLimit ? order.price : contract.MarkPrice();
}

int32_t LargestOrder(const BrokerAccount& account, const BrokerContract& contract,
                     const MaxVolumeRequest& request) {
  if (request.offset != OffsetFlag::kOpen) {
    return account.ClosableLots(
        {&contract, SideTradedBy(request.direction, request.offset), request.hedge});
  }
  const double available = account.Available(contract.currency);
  const double price = contract.MarkPrice();
  // Counts down from the limit order maximum until the cost fits. With 12000 available and 5000 a
  // lot, it stops at 2; if not even one lot can be paid for, the result is 0.
  int32_t lots = contract.terms.max_limit_volume;
  while (lots > 0 && contract.CostToOpen(request.direction, price, lots) > available) --lots;
  return lots;
}

}  // namespace vexa
