/*
 * Turns condition orders into a task to run, the bytes of their file and lines for the trade log,
 * and builds them from the broker's messages and from that file. No state is kept between calls.
 * Local and broker orders share one struct, and the kind decides which fields count: for kAtTime
 * the trigger price holds the bits of a time, so the kind is looked at before that field is read.
 * Records are written as they lie in memory, which makes the struct's layout the file format.
 */
#include "tradesession/conditions/condition_order.h"

#include <bit>

#include "platform/os/format.h"
#include "tradesession/log/trade_time.h"

namespace vexa {
namespace {

using ConditionFileMagic = std::array<char, 6>;
constexpr ConditionFileMagic kConditionMagic = {'V', 'X', 'C', 'O', '0', '4'};

constexpr int kDaysThatFinishedOnesAreKept = 30;

// One row serves both the strict and the inclusive trigger, so the converted order no longer tells
// which of them the broker uses.
struct ServerTrigger {
  TriggerCondition strict;
  TriggerCondition inclusive;
  PriceSource source;
  ConditionKind kind;
};

constexpr ServerTrigger kServerTriggers[] = {
    {TriggerCondition::kLastAbove, TriggerCondition::kLastAtOrAbove, PriceSource::kLast,
     ConditionKind::kServerRising},
    {TriggerCondition::kLastBelow, TriggerCondition::kLastAtOrBelow, PriceSource::kLast,
     ConditionKind::kServerFalling},
    {TriggerCondition::kAskAbove, TriggerCondition::kAskAtOrAbove, PriceSource::kAsk,
     ConditionKind::kServerRising},
    {TriggerCondition::kAskBelow, TriggerCondition::kAskAtOrBelow, PriceSource::kAsk,
     ConditionKind::kServerFalling},
    {TriggerCondition::kBidAbove, TriggerCondition::kBidAtOrAbove, PriceSource::kBid,
     ConditionKind::kServerRising},
    {TriggerCondition::kBidBelow, TriggerCondition::kBidAtOrBelow, PriceSource::kBid,
     ConditionKind::kServerFalling},
};

// Of a message that begins with "[HH:MM:SS]".
CTime32 FiringTimeOf(const ServerConditionOrder& posted) {
  // The opening bracket is at 0 and HH:MM:SS fills 1 to 8, so the closing one must be at 9. Any
  // other message gives an empty time.
  constexpr size_t kClosingBracket = 9;
  const GbkView message = posted.status_message;
  if (!message.StartsWith("[") || message.Find(']') != kClosingBracket) return {};
  return ParseTradeTime(posted.insert_date, message.Mid(1));
}

// Older files combine the states as bits.
ConditionState OneStateOf(ConditionState stored) {
  // The first bit found in this order wins: 5, fired and paused, becomes kFired, and 9 becomes
  // kExpired. 0 and 16 have none of the four bits and come back unchanged.
  for (const ConditionState state : {ConditionState::kFired, ConditionState::kFiredByHand,
                                     ConditionState::kExpired, ConditionState::kPaused}) {
    if (CodeOf(stored) & CodeOf(state)) return state;
  }
  return stored;
}

QString DescribeTrigger(const ConditionOrder& order, int decimals) {
  if (order.WatchesPrice()) {
    return Format("(%s) %s %.*f", PriceSourceName(order.price_source),
                  order.kind == ConditionKind::kRising ? ">=" : "<=", decimals,
                  order.trigger_price);
  }
  if (order.kind == ConditionKind::kAtOpening) return "(开盘时)";
  if (order.kind != ConditionKind::kAtTime) return "(预设)";
  const DateTimeFields time = order.TriggerTime().ToFields();
  return Format("(%02u:%02u:%02u)", time.hour, time.minute, time.second);
}

Gbk TimeLogFields(CTime32 time) {
  const DateTimeFields at = time.ToFields();
  return FormatGbk("%u|%u|%u|%u|%u|%u", at.year, at.month, at.day, at.hour, at.minute, at.second);
}

}  // namespace

// The time sits in the low 32 bits of the double, carried over as bits and not as a number. Read
// as a price it is a vanishing fraction, and a real price read here gives a meaningless time.
CTime32 ConditionOrder::TriggerTime() const {
  return CTime32(static_cast<uint32_t>(std::bit_cast<uint64_t>(trigger_price)));
}

void ConditionOrder::SetTriggerTime(CTime32 time) {
  trigger_price = std::bit_cast<double>(uint64_t{time.value()});
}

ConditionOrder ConvertServerConditionOrder(const ServerConditionOrder& posted) {
  const bool limited = posted.price_type == OrderPriceType::kLimit;
  // kServerOther stays when no row of the table matches. Each result thus has a broker kind, which
  // keeps its key apart from those of local orders.
  ConditionOrder order{
      .exchange_id = posted.exchange_id,
      .instrument_id = posted.instrument_id,
      .direction = posted.direction,
      .offset = posted.offset,
      .hedge = posted.hedge,
      .kind = ConditionKind::kServerOther,
      .price_mode = limited ? TaskPriceKind::kFixed : TaskPriceKind::kMarket,
      .number = posted.order_number,
      .volume = posted.volume,
      .valid_until = posted.time_condition == TimeCondition::kGoodForDay ? posted.trading_day : 0,
      .trigger_price = posted.trigger_price,
      .order_price = limited ? posted.limit_price : 0,
      .created = ParseTradeTime(posted.insert_date, posted.insert_time),
      .server_order_id = posted.order_sys_id,
      .server_message = posted.status_message};
  for (const ServerTrigger& trigger : kServerTriggers) {
    if (posted.trigger != trigger.strict && posted.trigger != trigger.inclusive) continue;
    order.price_source = trigger.source;
    order.kind = trigger.kind;
  }
  if (posted.status == OrderStatus::kCancelled) order.state = ConditionState::kCancelled;
  if (posted.status == OrderStatus::kTouched) {
    order.state = ConditionState::kFired;
    order.fired_at = FiringTimeOf(posted);
  }
  return order;
}

OrderScript TaskOfCondition(const ConditionOrder& order, const CContractInfo& contract) {
  using enum TaskPriceKind;
  const TaskPriceKind mode = order.price_mode;
  const int decimals = contract.GetPriceDecimals();
  const bool never_watched = mode == kFixed || mode == kAnyOrLimitUp || mode == kAnyOrLimitDown;
  OrderScript task{
      .instrument_id = order.instrument_id,
      .direction = order.direction,
      .offset = order.offset,
      .hedge = order.hedge,
      .volume = order.volume,
      .cause = FiredCondition{.number = order.number, .re_input = order.reorder != 0},
      .description = Format("条件单: %s%s", order.instrument_id, DescribeTrigger(order, decimals)),
      .price_kind = mode,
      .time_out = never_watched || order.time_out < 1 ? OrderScript::kNotWatched : order.time_out};
  if (mode == kFixed) task.price = order.order_price;
  // Here the task's price is a distance, not a price: 3 ticks of 0.2 give 0.6. The remaining
  // modes, apart from kFixed, leave it at its default.
  if (mode == kOpposite || mode == kQueue || mode == kLast) {
    task.price = order.price_adjustment * contract.price_tick;
  }
  // Filled by position, in another order than the fields of ConditionOrder, where take_profit
  // comes before trailing_distance. All three are doubles, so a swap would still compile.
  const OrderStops stops{order.stop_loss, order.trailing_distance, order.take_profit};
  if (order.offset == OffsetFlag::kOpen) task.stops = stops;
  if (stops.IsSet()) {
    task.description += Format(", 止损 %.*f 浮动 %.*f 止盈 %.*f", decimals, stops.stop_loss,
                               decimals, stops.trailing_distance, decimals, stops.take_profit);
  }
  return task;
}

// Without local orders the result is still the six magic bytes, which IsConditionFile accepts.
Bytes EncodeConditionFile(std::span<const ConditionOrder> orders) {
  Bytes content;
  AppendRecord(content, kConditionMagic);
  for (const ConditionOrder& order : orders) {
    if (!order.IsOnServer()) AppendRecord(content, order);
  }
  return content;
}

bool IsConditionFile(ByteView content) {
  // Read takes the magic off the view, so it must come before the size test: with two orders, 438
  // bytes become 432, a multiple of 216.
  return content.Read<ConditionFileMagic>() == kConditionMagic &&
         content.size() % sizeof(ConditionOrder) == 0;
}

std::vector<ConditionOrder> DecodeConditionFile(ByteView content, int32_t trading_day) {
  if (content.Read<ConditionFileMagic>() != kConditionMagic) return {};
  const DateTimeFields oldest = DaysBefore(trading_day, kDaysThatFinishedOnesAreKept);
  std::vector<ConditionOrder> orders;
  for (ConditionOrder order : content.ReadUpTo<ConditionOrder>()) {
    order.state = OneStateOf(order.state);
    // The age counts from the creation, not from the firing. This stands before the expiry below,
    // so an old order that expires only now is still listed, marked as such, and a later load
    // drops it.
    if (order.IsOnServer() || (order.IsFinished() && order.created.ToFields() < oldest)) continue;
    if (!order.IsFinished() && order.valid_until != 0 && order.valid_until < trading_day) {
      order.state = ConditionState::kExpired;
    }
    orders.push_back(order);
  }
  return orders;
}

// Each order gives the same number of fields, with 0 for what does not apply to it, so that
// positions in the line hold. The unary plus turns small codes into integers; direction and offset
// are written as characters.
Gbk ConditionLogFields(const ConditionOrder& order, int fourteenth) {
  const bool by_price = order.WatchesPrice();
  const bool timed = order.kind == ConditionKind::kAtTime;
  const bool adjusted =
      order.price_mode == TaskPriceKind::kOpposite || order.price_mode == TaskPriceKind::kQueue;
  return FormatGbk(
      "%s|%i|%i|%i|%.3f|%i|%i|%i|%.3f|%c|%c|%i|%i|%i|%.3f|%.3f|%.3f|%i|%i|%i|%s",
      order.instrument_id, +CodeOf(order.kind), by_price ? +CodeOf(order.price_source) : 0,
      by_price ? +order.confirmations : 0, by_price ? order.trigger_price : 0,
      timed ? order.TriggerTime().ToFields().ToHms() : 0, +CodeOf(order.price_mode),
      adjusted ? order.price_adjustment : 0,
      order.price_mode == TaskPriceKind::kFixed ? order.order_price : 0, CodeOf(order.direction),
      CodeOf(order.offset), order.volume, order.valid_until, fourteenth, order.stop_loss,
      order.trailing_distance, order.take_profit, adjusted ? order.time_out : 0,
      adjusted && order.reorder ? 1 : 0, adjusted ? +order.spare : 0, TimeLogFields(order.created));
}

void LogConditionOrders(const TradeLog& log, std::span<const ConditionOrder> orders) {
  // Backwards, because the list runs roughly from the oldest to the newest.
  for (auto order = orders.rbegin(); order != orders.rend(); ++order) {
    if (order->IsOnServer()) continue;
    log.WriteTradeLog(TradeLogCode::kConditions,
                      FormatGbk("%s|%i|%s|", ConditionLogFields(*order, CodeOf(order->state)),
                                order->number, TimeLogFields(order->fired_at)));
  }
  // An empty entry follows the list, even when no order in it is local.
  log.WriteTradeLog(TradeLogCode::kConditions, {});
}

}  // namespace vexa
