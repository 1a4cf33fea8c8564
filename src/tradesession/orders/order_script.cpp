#include "tradesession/orders/order_script.h"

#include "platform/os/format.h"
#include "tradesession/book/trade_texts.h"

namespace vexa {

int OrderScript::GetPriceOffset(const TradeSettings& settings) const {
  return origin == TaskOrigin::kStop ? settings.price_offset_s : settings.price_offset;
}

int OrderScript::GetTimeOut(const TradeSettings& settings) const {
  if (time_out != 0) return time_out;
  return origin == TaskOrigin::kStop ? settings.time_out_s : settings.time_out;
}

bool OrderScript::GetReInputOrder(const TradeSettings& settings) const {
  if (origin == TaskOrigin::kCondition) return re_input;
  return origin == TaskOrigin::kStop ? settings.re_input_order_s : settings.re_input_order;
}

bool OrderScript::GetActionOnLimit(const TradeSettings& settings) const {
  return origin == TaskOrigin::kStop ? settings.action_on_limit_s : settings.action_on_limit;
}

QString DescribePositionTask(const PositionKey& position, const QString& action) {
  return Format("对 %s(%s,%s) %s", position.instrument_id, PositionSideName(position.direction),
                HedgeFlagShortName(position.hedge), action);
}

std::variant<OrderPrice, MissingQuote> PriceOfTask(const OrderScript& task,
                                                   const QuotePrices& quote, double tick,
                                                   const TradeSettings& settings) {
  if (task.price_kind == TaskPriceKind::kFixed) return OrderPrice::Limit(task.price);
  if (RestsAtLimit(task.price_kind, task.direction)) {
    const bool sells = task.direction == TradeDirection::kSell;
    const double limit = sells ? quote.limit_up : quote.limit_down;
    if (limit == 0) return sells ? MissingQuote::kLimitUp : MissingQuote::kLimitDown;
    return OrderPrice::Limit(limit);
  }
  if (task.price_kind > TaskPriceKind::kLast) return OrderPrice::Market();

  const bool at_ask =
      (task.direction == TradeDirection::kBuy) != (task.price_kind == TaskPriceKind::kQueue);
  const auto [quoted, missing] = task.price_kind == TaskPriceKind::kLast
                                     ? std::pair(quote.last, MissingQuote::kLast)
                                 : at_ask ? std::pair(quote.ask, MissingQuote::kAsk)
                                          : std::pair(quote.bid, MissingQuote::kBid);
  if (quoted == 0) return missing;
  const double beyond = task.price_kind == TaskPriceKind::kOppositeBySetting
                            ? task.GetPriceOffset(settings) * tick
                            : task.price;
  return OrderPrice::Limit(quoted + SignOf(task.direction) * beyond);
}

}  // namespace vexa
