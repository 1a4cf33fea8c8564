/*
 * Holds orders that wait for a price, and hands each to the order desk once a quote meets it.
 * Accept checks a request and stores its record, Announce pushes it, and OnQuote tests the waiting
 * ones and calls Fire. A record leaves the waiting state once, by Cancel or by Fire, and stays
 * listed until EndDay. Whatever Accept lets in must be something that IsMet can judge, since
 * OnQuote relies on an answer.
 */
#include "sim/broker/condition_desk.h"

#include "platform/os/format.h"
#include "sim/broker/order_checks.h"

namespace vexa {
namespace {

// The four conditions on one price.
struct TriggerSource {
  TriggerCondition above;
  TriggerCondition at_or_above;
  TriggerCondition below;
  TriggerCondition at_or_below;
  // Gives the quote's whole units; IsMet turns them into a price with the contract's PriceOf.
  int32_t (*price)(const SimQuote&);
};

constexpr auto TriggerSources() {
  using enum TriggerCondition;
  return std::to_array<TriggerSource>({
      {kLastAbove, kLastAtOrAbove, kLastBelow, kLastAtOrBelow,
       [](const SimQuote& quote) { return quote.last; }},
      {kAskAbove, kAskAtOrAbove, kAskBelow, kAskAtOrBelow,
       [](const SimQuote& quote) { return quote.asks[0].price; }},
      {kBidAbove, kBidAtOrAbove, kBidBelow, kBidAtOrBelow,
       [](const SimQuote& quote) { return quote.bids[0].price; }},
  });
}

// Nothing for a character that is no condition.
std::optional<bool> IsMet(const BrokerContract& contract, TriggerCondition condition,
                          double trigger_price) {
  // Prices this close count as equal, so that rounding in a double decides nothing. With a trigger
  // of 3200, a price of 3200 meets both "at or" conditions and neither strict one.
  constexpr double kSamePrice = 1e-7;
  for (const TriggerSource& source : TriggerSources()) {
    const double price = contract.PriceOf(source.price(contract.Quote()));
    const bool is_above = price > trigger_price + kSamePrice;
    const bool is_below = price < trigger_price - kSamePrice;
    if (condition == source.above) return is_above;
    if (condition == source.at_or_above) return !is_below;
    // A price of 0 means that there is no trade or no such side in the book. Without this test, an
    // empty bid side would meet every condition below a trigger. The upward ones need no such
    // test, as Accept takes only triggers above 0.
    if (condition == source.below) return price > 0 && is_below;
    if (condition == source.at_or_below) return price > 0 && !is_above;
  }
  return std::nullopt;
}

bool IsWaiting(const ServerConditionOrder& record) {
  return record.status == OrderStatus::kNotTouched;
}

}  // namespace

PlacedOrder ConditionDesk::Accept(BrokerAccount& account, const gateway::InsertCondition& request,
                                  OrderName origin) {
  const OrderRequest& order = request.order;
  const BrokerContract* contract = office_.contracts.Find(order.instrument_id);
  // Has to come first: the contract is null for a code that is not listed, and the lines below
  // dereference it.
  if (BrokerRefusal refusal = CheckOrderTerms(contract, order)) return {.refusal = refusal};
  if (request.trigger_price <= 0 ||
      !IsMet(*contract, request.trigger, request.trigger_price).has_value()) {
    return {.refusal = "触发条件有误"};
  }
  // Taken after the checks, so a refused request uses up no number.
  const int32_t number = office_.next_order_number++;
  const ServerConditionOrder record{.exchange_id = contract->terms.exchange_id,
                                    .instrument_id = contract->terms.instrument_id,
                                    .order_ref = origin.order_ref,
                                    .order_sys_id = FormatGbk("T%d", number).view(),
                                    .insert_time = office_.Time().view(),
                                    .status_message = "未触发"_gbk.view(),
                                    .direction = order.direction,
                                    .offset = order.offset,
                                    .hedge = order.hedge,
                                    .price_type = order.price_type,
                                    .trigger = request.trigger,
                                    .time_condition = request.time_condition,
                                    .order_number = number,
                                    .volume = order.volume,
                                    .front_id = origin.front_id,
                                    .session_id = origin.session_id,
                                    .insert_date = office_.Date(),
                                    .trading_day = office_.trading_day,
                                    .limit_price = order.price,
                                    .trigger_price = request.trigger_price};
  account.conditions[number] = {record, contract};
  return {number};
}

// Accept pushes nothing, so the caller decides when the connections hear of the new record. The
// number must be one that Accept returned.
void ConditionDesk::Announce(BrokerAccount& account, int32_t number) {
  account.Push(account.conditions.at(number).record);
}

BrokerRefusal ConditionDesk::Cancel(BrokerAccount& account, int32_t number) {
  const auto found = account.conditions.find(number);
  if (found == account.conditions.end()) return "找不到该条件单";
  ServerConditionOrder& record = found->second.record;
  // The record stays in the map after a cancel, so a second attempt ends here and not at the
  // message for an unknown number.
  if (!IsWaiting(record)) return "条件单已触发或已撤销，不可撤单";
  record.status = OrderStatus::kCancelled;
  record.status_message = "已撤单"_gbk;
  record.cancel_time = office_.Time();
  account.Push(record);
  return std::nullopt;
}

void ConditionDesk::OnQuote(const SimInstrument& instrument) {
  for (auto& [id, account] : office_.accounts) {
    for (auto& [number, condition] : account.conditions) {
      auto& [record, contract] = condition;
      if (contract->instrument != &instrument || !IsWaiting(record)) continue;
      // A price met in another phase is not remembered: the condition fires only if a quote still
      // meets it in continuous trading.
      const bool trading = office_.phases.Of(*contract) == gateway::ExchangePhase::kContinuous;
      // The dereference relies on Accept, which refuses conditions that give no answer.
      if (trading && *IsMet(*contract, record.trigger, record.trigger_price)) {
        Fire(account, record);
      }
    }
  }
}

void ConditionDesk::EndDay() {
  for (auto& [id, account] : office_.accounts) {
    std::erase_if(account.conditions, [](const auto& numbered) {
      const ServerConditionOrder& record = numbered.second.record;
      // What carries over is both still waiting and good till cancelled; touched and cancelled
      // records go with the day.
      return !IsWaiting(record) || record.time_condition != TimeCondition::kGoodTillCancelled;
    });
  }
}

void ConditionDesk::Fire(BrokerAccount& account, ServerConditionOrder& record) {
  // Filled by position, so this must follow the order of OrderRequest's fields.
  const OrderRequest order{record.exchange_id, record.instrument_id, record.direction,
                           record.offset,      record.hedge,         record.price_type,
                           record.limit_price, record.volume};
  const PlacedOrder placed =
      orders_.Accept(account, order, {record.order_ref, record.front_id, record.session_id});
  // Set even if the order was refused, with the reason in the message, so a condition gets one
  // attempt. The push comes before Submit, so connections hear of the trigger ahead of what Submit
  // brings about.
  record.status = OrderStatus::kTouched;
  record.status_message = FormatGbk("[%s]%s", office_.Time(),
                                    placed.refusal ? "下单失败："_gbk + *placed.refusal : "已触发");
  account.Push(record);
  if (!placed.refusal) orders_.Submit(placed.number);
}

}  // namespace vexa
