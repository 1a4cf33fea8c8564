/*
 * Converts a condition order between three shapes: the record, the terms a user edits, and the
 * request for the broker. ConditionOfTerms builds the record in a fixed order, trigger first, then
 * price; an order for the server stops there, and a local one goes on to its time-out and stops.
 * RequestOfCondition then turns a record with a server trigger into the request. TermsOfCondition
 * goes the other way, from a local record back to terms. Both directions of the price text read
 * the same table of names, so a name that was shown is understood again.
 */
#include "tradesession/conditions/condition_terms.h"

#include "tradesession/context/price_field.h"
#include "tradesession/orders/order_price.h"

namespace vexa {
namespace {

struct NamedConditionPrice {
  PriceKind name;
  TaskPriceKind mode;
  int ticks = 0;
};

// The first match wins in both directions, so the rows with ticks must stand before plain
// kOpposite, whose 0 accepts any adjustment. An adjustment of 2 passes over the first row and
// stops at the second; one of 3 shows as plain kOpposite.
constexpr NamedConditionPrice kNamedConditionPrices[] = {
    {PriceKind::kOppositePlusOne, TaskPriceKind::kOpposite, 1},
    {PriceKind::kOppositePlusTwo, TaskPriceKind::kOpposite, 2},
    {PriceKind::kOpposite, TaskPriceKind::kOpposite},
    {PriceKind::kQueue, TaskPriceKind::kQueue},
    {PriceKind::kLast, TaskPriceKind::kLast},
    {PriceKind::kLimitUp, TaskPriceKind::kAnyOrLimitUp},
    {PriceKind::kLimitDown, TaskPriceKind::kAnyOrLimitDown},
    {PriceKind::kMarket, TaskPriceKind::kMarket},
};

// By PriceSource: rising, then falling.
constexpr TriggerCondition kRequestedTriggers[][2] = {
    {TriggerCondition::kLastAtOrAbove, TriggerCondition::kLastAtOrBelow},
    {TriggerCondition::kBidAtOrAbove, TriggerCondition::kBidAtOrBelow},
    {TriggerCondition::kAskAtOrAbove, TriggerCondition::kAskAtOrBelow},
};

QString PriceTextOfCondition(const ConditionOrder& order, int decimals) {
  if (order.price_mode == TaskPriceKind::kFixed) return FieldOfPrice(order.order_price, decimals);
  for (const auto& [name, mode, ticks] : kNamedConditionPrices) {
    if (mode == order.price_mode && (ticks == 0 || ticks == order.price_adjustment)) {
      return GetPriceTypeName(name);
    }
  }
  // Modes without a row are named by way of their code.
  return GetPriceTypeName(PriceKindOfCode(CodeOf(order.price_mode)));
}

// A named price leaves order_price as it was, and a fixed one leaves price_adjustment, so readers
// must look at price_mode first.
void SetConditionPrice(ConditionOrder& order, const QString& text) {
  for (const auto& [name, mode, ticks] : kNamedConditionPrices) {
    const QString word = GetPriceTypeName(name);
    // Whoever has typed a limit behind 市价 does not mean just any price.
    const bool matches =
        name == PriceKind::kMarket ? text.startsWith(word) && !text.back().isDigit() : text == word;
    if (!matches) continue;
    order.price_mode = mode;
    order.price_adjustment = ticks;
    return;
  }
  // Numbers end up here, and so does text that fits no row: "市价3500" fails the market row by its
  // last digit, is no number as a whole, and becomes a fixed price of 0.
  order.price_mode = TaskPriceKind::kFixed;
  order.order_price = PriceInField(text);
}

ConditionTrigger TriggerToShow(const ConditionOrder& order) {
  if (order.kind == ConditionKind::kAtTime) {
    return {.way = ConditionWay::kTime, .time = order.TriggerTime()};
  }
  if (!order.WatchesPrice()) return {.way = ConditionWay::kPreset};
  // The way is left at its default, kLocalPrice. A source beyond kAsk is shown as kAsk, the last
  // one that the terms offer.
  return {.source = std::min(order.price_source, PriceSource::kAsk),
          .confirmations = order.confirmations,
          .falling = order.kind == ConditionKind::kFalling,
          .price = order.trigger_price};
}

// Presets and times return early and leave price source, trigger price and confirmations
// untouched.
void SetConditionTrigger(ConditionOrder& order, const ConditionTrigger& trigger) {
  switch (trigger.way) {
    case ConditionWay::kPreset:
      order.kind = ConditionKind::kPreset;
      return;
    case ConditionWay::kTime:
      order.kind = ConditionKind::kAtTime;
      order.SetTriggerTime(trigger.time);
      return;
    case ConditionWay::kLocalPrice:
      order.kind = trigger.falling ? ConditionKind::kFalling : ConditionKind::kRising;
      // Brings the count into 1 to 6: 0 becomes 1, and 9 becomes 6.
      order.confirmations =
          std::clamp(trigger.confirmations, 1, ConditionTrigger::kMostConfirmations);
      break;
    case ConditionWay::kServerPrice:
      order.kind = trigger.falling ? ConditionKind::kServerFalling : ConditionKind::kServerRising;
      // Whatever count the terms carry is dropped for the server.
      order.confirmations = 1;
      break;
  }
  order.price_source = trigger.source;
  order.trigger_price = trigger.price;
}

}  // namespace

ConditionTerms TermsOfCondition(const ConditionOrder& order, int decimals) {
  // The day of validity shrinks to a yes or no, a negative time-out becomes 0 for none, and a
  // trailing distance shows only beside a stop loss that is set.
  return {.code = order.instrument_id.view(),
          .direction = order.direction,
          .offset = order.offset,
          .trigger = TriggerToShow(order),
          .price_text = PriceTextOfCondition(order, decimals),
          .volume = order.volume,
          .for_today = order.valid_until != 0,
          .time_out = std::max(order.time_out, 0),
          .reorder = order.reorder != 0,
          .stop_loss = order.stop_loss,
          .trailing_distance = IsPriceSet(order.stop_loss) ? order.trailing_distance : 0,
          .take_profit = order.take_profit};
}

ConditionOrder ConditionOfTerms(const ConditionTerms& terms, const CContractInfo& contract,
                                int32_t trading_day) {
  ConditionOrder order{.instrument_id = contract.instrument_id,
                       .direction = terms.direction,
                       .offset = terms.offset,
                       .volume = terms.volume,
                       .time_out = OrderScript::kNotWatched,
                       .valid_until = terms.for_today ? trading_day : 0,
                       .stock = contract.stock};
  SetConditionTrigger(order, terms.trigger);
  SetConditionPrice(order, terms.price_text);
  // A server order keeps kNotWatched and the default stops, even if the terms hold others.
  if (terms.IsForServer()) return order;

  const bool follows_book =
      order.price_mode == TaskPriceKind::kOpposite || order.price_mode == TaskPriceKind::kQueue;
  // Only a price taken from the book is watched for a time-out. With a fixed price, a time-out of
  // 30 is ignored and kNotWatched stays.
  if (follows_book && terms.time_out > 0) {
    order.time_out = terms.time_out;
    order.reorder = terms.reorder;
  }
  if (terms.offset == OffsetFlag::kOpen) {
    order.stop_loss = terms.stop_loss;
    order.trailing_distance = terms.trailing_distance;
    order.take_profit = terms.take_profit;
  }
  return order;
}

// The price source indexes a table of three rows, so it must not lie beyond kAsk. The flag picks
// the column: kLast with kServerFalling gives kLastAtOrBelow, and any other kind counts as rising.
ConditionOrderRequest RequestOfCondition(const ConditionOrder& order,
                                         const CContractInfo& contract) {
  const bool at_market = order.price_mode == TaskPriceKind::kMarket;
  const bool falling = order.kind == ConditionKind::kServerFalling;
  return {.order = {.exchange_id = contract.exchange_id,
                    .instrument_id = order.instrument_id,
                    .direction = order.direction,
                    .offset = order.offset,
                    .hedge = order.hedge,
                    .price_type = at_market ? OrderPriceType::kAnyPrice : OrderPriceType::kLimit,
                    .price = order.order_price,
                    .volume = order.volume},
          .trigger = kRequestedTriggers[CodeOf(order.price_source)][falling],
          .trigger_price = order.trigger_price,
          .expiry_day = order.valid_until};
}

}  // namespace vexa
