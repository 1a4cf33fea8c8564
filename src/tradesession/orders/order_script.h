// An order that the terminal places by itself, and how it is priced from the live quote.
#pragma once

#include "tradesession/context/position_key.h"
#include "tradesession/orders/order_price.h"
#include "tradesession/settings/trade_settings.h"
#include "tradesession/stops/stop_files.h"
#include "tradesession/stops/trigger_prices.h"

namespace vexa {

// A condition order stores the same numbers. Those from 7 on all mean any price.
enum class TaskPriceKind : uint8_t {
  kOppositeBySetting = 0,
  kOpposite = 1,
  kFixed = 2,
  kQueue = 3,
  kLast = 4,
  // The limit that an order would cross the whole market to reach is any price to it: the upper one
  // to a buy, the lower one to a sell. At the other one it rests.
  kAnyOrLimitUp = 5,
  kAnyOrLimitDown = 6,
  kMarket = 7,
};

constexpr TaskPriceKind AnyPriceKind(TradeDirection direction) {
  return direction == TradeDirection::kBuy ? TaskPriceKind::kAnyOrLimitUp
                                           : TaskPriceKind::kAnyOrLimitDown;
}
constexpr bool RestsAtLimit(TaskPriceKind kind, TradeDirection direction) {
  return direction == TradeDirection::kBuy ? kind == TaskPriceKind::kAnyOrLimitDown
                                           : kind == TaskPriceKind::kAnyOrLimitUp;
}

struct ByHand {};
struct FiredStop {
  // As it was in its list.
  StopOrder entry;
};
struct FiredCondition {
  int number = 0;
  // Whether what is cancelled at the time-out is placed again.
  bool re_input = false;
  // Not by the user's hand, so a refusal is not its end.
  bool by_itself = false;
  // It is then tried again only while this is reached.
  std::optional<PriceTrigger> trigger = {};
};
// What has caused a task. The trade log writes the index.
using TaskCause = std::variant<ByHand, FiredStop, FiredCondition>;

struct OrderScript {
  static constexpr int kNotWatched = -1;

  const FiredStop* stop() const { return std::get_if<FiredStop>(&cause); }
  const FiredCondition* condition() const { return std::get_if<FiredCondition>(&cause); }

  int GetPriceOffset(const TradeSettings& settings) const;
  // Its own, or else the setting. It is not watched if that is below 1.
  int GetTimeOut(const TradeSettings& settings) const;
  bool GetReInputOrder(const TradeSettings& settings) const;
  bool GetActionOnLimit(const TradeSettings& settings) const;
  // What a reverse opens once its close is over.
  OrderScript Reopening() const;

  ContractCode instrument_id;
  TradeDirection direction = TradeDirection::kBuy;
  OffsetFlag offset = OffsetFlag::kOpen;
  HedgeFlag hedge = HedgeFlag::kSpeculation;
  int volume = 0;
  TaskCause cause;
  QString description;
  TaskPriceKind price_kind = TaskPriceKind::kOppositeBySetting;
  // The fixed price, or how far beyond the quoted one the order goes.
  double price = 0;
  // In seconds, after which what is unfilled is cancelled; 0 leaves it to the settings.
  int time_out = 0;
  // A reverse: so many lots it then opens the same way, but no more than have been closed since.
  int reopens = 0;
  // For the lots that it opens.
  OrderStops stops;
};

// "对 rb2605(买,投) " and the action.
QString DescribePositionTask(const PositionKey& position, const QString& action);

// Why a task cannot be priced.
enum class MissingQuote { kBid, kAsk, kLast, kLimitUp, kLimitDown };
QString MissingQuoteText(MissingQuote missing);

// The day's limit, if the market is locked there against the order: nobody is on the other side,
// and the order can only join the queue. Stops do, and other tasks if their setting says so.
std::optional<double> LimitToQueueAt(const OrderScript& task, const QuotePrices& quote,
                                     const TradeSettings& settings);

// A price that is worked out from the quote stays within the day's limits.
std::variant<OrderPrice, MissingQuote> PriceOfTask(const OrderScript& task,
                                                   const QuotePrices& quote, double tick,
                                                   const TradeSettings& settings);

}  // namespace vexa
