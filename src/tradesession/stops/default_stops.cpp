/*
 * Turns a contract's automatic stop settings for one direction into prices around a fill, by
 * percentages for options and by ticks for the rest. Loss and profit share one calculation and
 * differ in the sign of the distance. Ask the Has functions first, because the price functions
 * give a price for a distance of 0 as well.
 */
#include "tradesession/stops/default_stops.h"

#include "tradesession/context/position_key.h"
#include "tradesession/context/trade_numbers.h"

namespace vexa {
namespace {

const AutoStop& AutoStopOf(TradeDirection direction, const CContractInfo& contract) {
  return contract.auto_stops[direction == TradeDirection::kBuy ? ProductDefaults::kLong
                                                               : ProductDefaults::kShort];
}

// Both distances are signed, with a gain above 0.
double PriceAtDistance(TradeDirection direction, double price, const CContractInfo& contract,
                       double ticks, double percent) {
  const int sign = SignOf(direction);
  if (!contract.is_option) return price + sign * ticks * contract.price_tick;
  // Bought at 100 with a tick of 1, a gain of 2.5 percent is 102.5 and becomes 103; a loss comes
  // in as -2.5, is 97.5 and becomes 98.
  const double exact = (1 + sign * percent * 0.01) * price;
  return sign > 0 ? CeilToTick(exact, contract.price_tick)
                  : FloorToTick(exact, contract.price_tick);
}

}  // namespace

bool HasDefaultStopLoss(TradeDirection direction, const CContractInfo& contract) {
  const AutoStop& stop = AutoStopOf(direction, contract);
  return contract.is_option ? stop.stop_loss_percent != 0 : stop.stop_loss_ticks != 0;
}

bool HasDefaultTakeProfit(TradeDirection direction, const CContractInfo& contract) {
  const AutoStop& stop = AutoStopOf(direction, contract);
  return contract.is_option ? stop.take_profit_percent != 0 : stop.take_profit_ticks != 0;
}

double DefaultStopLossPrice(TradeDirection direction, double price, const CContractInfo& contract) {
  const AutoStop& stop = AutoStopOf(direction, contract);
  const double wanted = PriceAtDistance(direction, price, contract, -1.0 * stop.stop_loss_ticks,
                                        -stop.stop_loss_percent);
  const int sign = SignOf(direction);
  // Rounding can bring the stop back to the fill: bought at 10 with a tick of 1, a 3 percent loss
  // is 9.7, which rounds up to 10, and this limit makes it 9.
  const double nearest = price - sign * contract.price_tick;
  return sign > 0 ? std::min(wanted, nearest) : std::max(wanted, nearest);
}

double DefaultTakeProfitPrice(TradeDirection direction, double price,
                              const CContractInfo& contract) {
  const AutoStop& stop = AutoStopOf(direction, contract);
  return PriceAtDistance(direction, price, contract, stop.take_profit_ticks,
                         stop.take_profit_percent);
}

double DefaultTrailingDistance(TradeDirection direction, const CContractInfo& contract) {
  // Counted in ticks for options too.
  return AutoStopOf(direction, contract).trailing_ticks * contract.price_tick;
}

}  // namespace vexa
