/*
 * Prices the orders that the terminal places by itself and settles which settings apply to them. A
 * task's own values come first where it has them; otherwise a fired stop reads its own group of
 * settings and other tasks read the general one. PriceOfTask first asks LimitToQueueAt whether the
 * market is locked against the order, then goes by the kind of price. It returns either a price to
 * send or the part of the quote that is missing, which MissingQuoteText puts into words.
 */
#include "tradesession/orders/order_script.h"

#include "platform/os/format.h"
#include "tradesession/book/trade_texts.h"

namespace vexa {
namespace {

// The floor is at least one tick, even without a lower limit. With a tick of 1, a sell worked out
// as -2 becomes 1. An upper limit of 0 sets no cap.
double WithinLimits(double price, const QuotePrices& quote, double tick) {
  const double lowest = std::max(quote.limit_down, tick);
  return std::max(quote.limit_up > 0 ? std::min(price, quote.limit_up) : price, lowest);
}

}  // namespace

int OrderScript::GetPriceOffset(const TradeSettings& settings) const {
  return stop() ? settings.price_offset_s : settings.price_offset;
}

// Any value but 0 is the task's own, so kNotWatched, which is -1, also overrides the settings.
int OrderScript::GetTimeOut(const TradeSettings& settings) const {
  if (time_out != 0) return time_out;
  return stop() ? settings.time_out_s : settings.time_out;
}

bool OrderScript::GetReInputOrder(const TradeSettings& settings) const {
  if (condition()) return condition()->re_input;
  return stop() ? settings.re_input_order_s : settings.re_input_order;
}

bool OrderScript::GetActionOnLimit(const TradeSettings& settings) const {
  return stop() ? settings.action_on_limit_s : settings.action_on_limit;
}

// The direction stays: a sell that closed a long position goes on to open a short one. Moving the
// count out of reopens leaves 0 there, so the opening does not reopen in its turn. The description
// is made from the close, because the copy's offset has already changed.
OrderScript OrderScript::Reopening() const {
  OrderScript opening = *this;
  opening.offset = OffsetFlag::kOpen;
  opening.volume = std::exchange(opening.reopens, 0);
  opening.description =
      DescribePositionTask(PositionKey::AffectedBy(*this), "快捷反手（反向开仓）");
  return opening;
}

QString DescribePositionTask(const PositionKey& position, const QString& action) {
  return Format("对 %s(%s,%s) %s", position.instrument_id, PositionSideName(position.direction),
                HedgeFlagShortName(position.hedge), action);
}

QString MissingQuoteText(MissingQuote missing) {
  switch (missing) {
    case MissingQuote::kBid:
      return "没有买盘";
    case MissingQuote::kAsk:
      return "没有卖盘";
    case MissingQuote::kLast:
      return "最新价为 0";
    case MissingQuote::kLimitUp:
      return "涨停价为 0";
    case MissingQuote::kLimitDown:
      return "跌停价为 0";
  }
  return {};
}

std::optional<double> LimitToQueueAt(const OrderScript& task, const QuotePrices& quote,
                                     const TradeSettings& settings) {
  if (!task.stop() && !task.GetActionOnLimit(settings)) return std::nullopt;
  if (RestsAtLimit(task.price_kind, task.direction)) return std::nullopt;
  const bool buys = task.direction == TradeDirection::kBuy;
  const double limit = buys ? quote.limit_up : quote.limit_down;
  // Locked means that the other side is empty and the best price on the order's own side is the
  // limit. For a buy with an upper limit of 110, that is an ask of 0 and a bid of 110.
  const bool is_locked = limit != 0 && (buys ? quote.ask : quote.bid) == 0 &&
                         SamePrice(buys ? quote.bid : quote.ask, limit);
  return is_locked ? std::optional(limit) : std::nullopt;
}

std::variant<OrderPrice, MissingQuote> PriceOfTask(const OrderScript& task,
                                                   const QuotePrices& quote, double tick,
                                                   const TradeSettings& settings) {
  // Comes before the kinds, so in a locked market even a fixed price gives way to the limit.
  if (const auto limit = LimitToQueueAt(task, quote, settings)) return OrderPrice::Limit(*limit);
  if (task.price_kind == TaskPriceKind::kFixed) return OrderPrice::Limit(task.price);
  if (RestsAtLimit(task.price_kind, task.direction)) {
    const bool sells = task.direction == TradeDirection::kSell;
    const double limit = sells ? quote.limit_up : quote.limit_down;
    if (limit == 0) return sells ? MissingQuote::kLimitUp : MissingQuote::kLimitDown;
    return OrderPrice::Limit(limit);
  }
  const bool buys = task.direction == TradeDirection::kBuy;
  // Relies on the order of the enum: the limits and everything from kMarket on lie above kLast.
  // The limits at which an order rests have been dealt with above.
  if (task.price_kind > TaskPriceKind::kLast) {
    // What finds nobody is cancelled at once, and nothing would watch the lots.
    const bool finds_nobody = (buys ? quote.ask : quote.bid) == 0;
    if (!task.stop() || !finds_nobody) return OrderPrice::Market();
    return buys ? MissingQuote::kAsk : MissingQuote::kBid;
  }

  // A buy takes the ask and a sell the bid; for kQueue it is the other way round.
  const bool at_ask = buys != (task.price_kind == TaskPriceKind::kQueue);
  const auto [quoted, missing] = task.price_kind == TaskPriceKind::kLast
                                     ? std::pair(quote.last, MissingQuote::kLast)
                                 : at_ask ? std::pair(quote.ask, MissingQuote::kAsk)
                                          : std::pair(quote.bid, MissingQuote::kBid);
  const bool by_setting = task.price_kind == TaskPriceKind::kOppositeBySetting;
  // What the user orders by one press goes out all the same.
  if (quoted == 0 && by_setting && std::holds_alternative<ByHand>(task.cause)) {
    return OrderPrice::Market();
  }
  if (quoted == 0) return missing;
  // The setting counts ticks, while the task's own value is already a distance in price. A buy by
  // setting with an ask of 3500, a tick of 1 and an offset of 2 goes out at 3502, if the limit
  // allows it.
  const double beyond = by_setting ? task.GetPriceOffset(settings) * tick : task.price;
  return OrderPrice::Limit(WithinLimits(quoted + SignOf(task.direction) * beyond, quote, tick));
}

}  // namespace vexa
