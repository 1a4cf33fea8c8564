/*
 * Turns the session's state into records of the trade log, whose fields are told apart by their
 * place alone. Each list writer puts down one record per item and then the empty one, which comes
 * even when there was nothing to list. Condition orders and settings fill places that have no
 * value with 0 rather than leave them out, so that the later fields do not move. Nothing here
 * changes what it is given.
 */
#include "tradesession/log/log_records.h"

#include "core/no_value.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

// A stored 4125500 is logged as 4125.5000.
double SnapshotPrice(int32_t stored) { return ValueOrZero(stored) * 0.001; }

// Six fields without leading zeros: 09:05:00 on 5 March 2024 gives 2024|3|5|9|5|0.
Gbk TimeLogFields(CTime32 time) {
  const DateTimeFields at = time.ToFields();
  return FormatGbk("%u|%u|%u|%u|%u|%u", at.year, at.month, at.day, at.hour, at.minute, at.second);
}

void LogAutoStopTicks(const TradeLog& log, GbkView code, char side, const AutoStop& stop) {
  log.WriteTradeLog(TradeLogCode::kAutoStops,
                    FormatGbk("%s|%c|%u|%u|%u", code, side, stop.stop_loss_ticks,
                              stop.take_profit_ticks, stop.trailing_ticks));
}

// The stops are in percent with two decimals, but the trailing distance is still in ticks. The
// record code is the same as for stops in ticks, so only the decimals tell the two forms apart.
void LogAutoStopPrices(const TradeLog& log, GbkView code, char side, const AutoStop& stop) {
  log.WriteTradeLog(TradeLogCode::kAutoStops,
                    FormatGbk("%s|%c|%.2f|%.2f|%u", code, side, stop.stop_loss_percent,
                              stop.take_profit_percent, stop.trailing_ticks));
}

}  // namespace

void LogStopTriggerQuote(const TradeLog& log, GbkView code, const TriggerPrices& prices) {
  const DepthLevel bid = prices.quote().bids[0];
  const DepthLevel ask = prices.quote().asks[0];
  // The plus makes an int of a narrower volume, so that it prints as a number.
  Gbk text =
      FormatGbk("%s|%.4f|%.4f|%d|%.4f|%d", code, SnapshotPrice(prices.quote().last),
                SnapshotPrice(bid.price), +bid.volume, SnapshotPrice(ask.price), +ask.volume);
  const RecentTrades& recent = prices.recent();
  // Each recent trade adds three fields, so a record has 6 + 3 * kRecentTradeCount of them.
  for (int i = 0; i < kRecentTradeCount; ++i) {
    text += FormatGbk("|%.4f|%.4f|%.4f", SnapshotPrice(recent.last[i]),
                      SnapshotPrice(recent.bid[i]), SnapshotPrice(recent.ask[i]));
  }
  log.WriteTradeLog(TradeLogCode::kTriggerQuote, text);
}

void LogPositionStops(const TradeLog& log, std::span<const InvestorPosition_Lite> positions) {
  for (const InvestorPosition_Lite& position : positions) {
    // A position without stops leaves no record; one with several repeats its code, direction and
    // hedge in each.
    for (const StopOrder& entry : position.stops.entries) {
      log.WriteTradeLog(TradeLogCode::kStops,
                        FormatGbk("%s|%c|%c|%i|%.4f|%.4f|%.4f|%.4f|%i", position.instrument_id,
                                  CodeOf(position.direction), CodeOf(position.hedge), entry.volume,
                                  entry.stop_price, entry.float_step, entry.take_profit_price,
                                  entry.float_base, entry.expiry_day));
    }
  }
  log.WriteTradeLog(TradeLogCode::kStops, {});
}

Gbk ConditionLogFields(const ConditionOrder& order, int fourteenth) {
  // These three decide which fields apply. An order at a time, for instance, logs 0 for price
  // source, confirmations and trigger price if it does not watch the price.
  const bool by_price = order.WatchesPrice();
  const bool timed = order.kind == ConditionKind::kAtTime;
  // Only these two modes use the adjustment, the time-out, the reorder flag and the spare field. A
  // fixed price is logged in its own field instead.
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
  // The list is walked from its end, where the newest are.
  for (auto order = orders.rbegin(); order != orders.rend(); ++order) {
    if (order->IsOnServer()) continue;
    // The creation time takes six places, so the shared part has 26 fields. The order's number is
    // the 27th, and the firing time takes the next six.
    log.WriteTradeLog(TradeLogCode::kConditions,
                      FormatGbk("%s|%i|%s|", ConditionLogFields(*order, CodeOf(order->state)),
                                order->number, TimeLogFields(order->fired_at)));
  }
  log.WriteTradeLog(TradeLogCode::kConditions, {});
}

void LogTradeSettings(const TradeLog& log, const TradeSettings& s, HedgeFlag hedge) {
  Gbk text;
  // Puts a bar after each number, so the next group can follow directly.
  const auto add = [&](std::initializer_list<int> fields) {
    for (const int field : fields) text += FormatGbk("%i|", field);
  };
  // One setting becomes two flags: autopending 2 gives 1|0, 0 gives 0|1, and another value 0|0.
  add({s.express_order, s.direct_cancel_order, s.reset_to_now, s.reset_to_open, 0,
       s.autopending == 2, s.autopending == 0, s.default_price, s.auto_adjust_price});
  // This tenth field is a character, which add would write as a number.
  text += FormatGbk("%c|", CodeOf(hedge));
  add({0, s.price_offset, s.time_out, s.re_input_order, 0});
  add({s.stop_trigger_method_l, s.stop_trigger_l, s.stop_l_price, s.price_offset_s, s.time_out_s,
       s.re_input_order_s, 0});
  // Both groups log the same time-out and re-input setting, but each has its own price offset.
  add({s.stop_trigger_method_p, s.stop_trigger_p, s.stop_p_price, s.price_offset_s_sell,
       s.time_out_s, s.re_input_order_s, 0});
  add({s.stop_expired_default, 0, 0, 0, 0});
  log.WriteTradeLog(TradeLogCode::kSettings, text);
}

// Writes the stop even when it equals an empty one, unlike the list below, so a stop that was just
// cleared can be logged too.
void LogAutoStop(const TradeLog& log, GbkView code, const TradeProduct& product, size_t side) {
  const AutoStop& stop = product.defaults.auto_stops[side];
  const char side_code =
      CodeOf(side == ProductDefaults::kLong ? PositionDirection::kLong : PositionDirection::kShort);
  (product.is_option ? LogAutoStopPrices : LogAutoStopTicks)(log, code, side_code, stop);
}

void LogAutoStopSettings(const TradeLog& log, const ContractTable::Products& products) {
  for (const auto& [code, product] : products) {
    for (const size_t side : {ProductDefaults::kLong, ProductDefaults::kShort}) {
      // A product with stops on both sides gives two records, one with none gives no record.
      if (product.defaults.auto_stops[side] != AutoStop()) LogAutoStop(log, code, product, side);
    }
  }
  log.WriteTradeLog(TradeLogCode::kAutoStops, {});
}

}  // namespace vexa
