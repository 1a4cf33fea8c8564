// Firing local condition orders: by the price, by the clock and by hand.
#include "platform/os/format.h"
#include "tradesession/conditions/condition_order_book.h"
#include "tradesession/contracts/traded_time.h"
#include "tradesession/log/trade_time.h"

namespace vexa {
namespace {

// Any kind but kRising comes out as falling, so the callers ask WatchesPrice() first.
PriceTrigger TriggerOfCondition(const ConditionOrder& order) {
  const bool rising = order.kind == ConditionKind::kRising;
  return {order.trigger_price, rising ? PriceTrigger::kRising : PriceTrigger::kFalling,
          order.price_source, order.confirmations};
}

double QuotedPrice(const QuotePrices& quote, PriceSource source) {
  if (source == PriceSource::kLast) return quote.last;
  return source == PriceSource::kBid ? quote.bid : quote.ask;
}

}  // namespace

// When its time came round last. Nothing when it did not hold then.
std::optional<CTime32> ConditionOrderBook::DueTime(const ConditionOrder& order, CTime32 now) const {
  const TradedTimes times(contracts_.FindTradableContract(order.instrument_id),
                          context_.trading_day);
  const auto due = times.Last(order.TriggerTime(), now);
  // What counts is the trading day to which the last time belongs, not its calendar date. If the
  // order holds until the 15th and that time is in the trading day of the 18th, the answer is
  // nothing, even though an earlier time held.
  const bool held = due && (order.valid_until == 0 || due->trading_day <= order.valid_until);
  return held ? std::optional(due->at) : std::nullopt;
}

// TriggerConditionOrder relies on the contract test, as it dereferences the result of the same
// lookup. An order under an open ConditionEdit is held back here without a change to its state.
bool ConditionOrderBook::MayFire(const ConditionOrder& order) const {
  return order.state == ConditionState::kArmed &&
         contracts_.FindTradableContract(order.instrument_id) &&
         std::ranges::count(being_edited_, order.key()) == 0;
}

// The stored quote may be from before a break, and the user has acted by hand since. A contract
// that has none would wait for it in vain.
bool ConditionOrderBook::HasItsPrice(const ConditionOrder& order) const {
  const bool needs_quote = order.price_mode != TaskPriceKind::kFixed && order.stock.IsValid();
  return !context_.quotes.IsDown() && (!needs_quote || context_.quotes.IsLive(order.stock));
}

void ConditionOrderBook::FireReached(STKPTR stock, const TriggerPrices& prices,
                                     std::vector<OrderScript>& tasks) {
  const size_t tasks_before = tasks.size();
  // The places are indices into orders_. The loop may change states but must not add, remove or
  // sort orders; the index is rebuilt only in SaveAndTell, after the loop.
  for (const size_t place : by_stock_.PlacesOf(stock)) {
    ConditionOrder& order = orders_[place];
    if (!order.WatchesPrice() || !prices.Reached(TriggerOfCondition(order))) continue;
    if (!MayFire(order)) continue;
    LogStopTriggerQuote(context_.log, order.instrument_id, prices);
    tasks.push_back(TriggerConditionOrder(order));
  }
  if (tasks.size() == tasks_before) return;
  // Comes before the save. The other way round, a stop in between would leave orders on the disk
  // as fired whose tasks were never handed to tasks_.
  tasks_.KeepForNextLogin(tasks);
  SaveAndTell();
}

std::vector<OrderScript> ConditionOrderBook::FireTimed(CTime32 now) {
  std::vector<OrderScript> tasks;
  QStringList missed;
  CTime32 minute_ago = now;
  minute_ago.PrevMinute();
  const CTime32 last_look = std::exchange(last_look_, now);
  for (ConditionOrder& order : orders_) {
    if (order.kind != ConditionKind::kAtTime || order.state != ConditionState::kArmed) continue;
    const std::optional<CTime32> due = DueTime(order, now);
    if (!due) continue;
    // The bound itself counts as missed: with minute_ago at 09:30:00, a due of 09:30:00 is
    // reported, while one of 09:30:01 can still fire.
    if (*due <= minute_ago) {
      if (const auto line = ReportMissed(order, *due, last_look)) missed.append(*line);
    } else if (MayFire(order) && HasItsPrice(order)) {
      tasks.push_back(TriggerConditionOrder(order));
    } else {
      // The order waits, and last_look_ goes back to just before its time, so that a later miss
      // does not pass for known. With due at 1000 and now at 1020 it becomes 999, and 1000 <= 999
      // fails in ReportMissed. std::min keeps the earliest when several orders wait.
      last_look_ = std::min(last_look_, CTime32(due->value() - 1));
    }
  }
  if (!missed.isEmpty()) {
    context_.events.Notify(missed.join("\r\n"), "警告", PromptIcon::kWarning);
  }
  if (missed.isEmpty() && tasks.empty()) return tasks;
  tasks_.KeepForNextLogin(tasks);
  SaveAndTell();
  return tasks;
}

// The machine was asleep, the account was not logged in or had no link, no quote came, or the user
// had the order's dialog open.
std::optional<QString> ConditionOrderBook::ReportMissed(ConditionOrder& order, CTime32 due,
                                                        CTime32 last_look) const {
  const bool for_today = order.valid_until == context_.trading_day;
  // A time is known when an earlier look already went past it, or when missed_at, which is stored
  // with the order, shows that it was reported before a restart.
  const bool known = due <= last_look || due == order.missed_at;
  // A time before the order was created is no miss. An order whose last day is today is not held
  // back by known, but it becomes kExpired below, so FireTimed skips it from then on.
  if (due <= order.created || (!for_today && known)) return std::nullopt;
  if (for_today) order.state = ConditionState::kExpired;
  order.missed_at = due;
  const DateTimeFields time = due.ToFields();
  const QString line =
      Format("条件单 %s(%02u:%02u:%02u) 错过了时间，没有下单，%s。  ", order.instrument_id,
             time.hour, time.minute, time.second, for_today ? "现已过期" : "将等到下一日");
  context_.log.WriteTradeLog(TradeLogCode::kMessage, "1|" + Gbk(line.trimmed()));
  return line;
}

// Does not ask MayFire, so a paused order, or one whose dialog is open, can be fired too. True
// means that one of the keys was local and unfinished, not that an order was placed.
bool ConditionOrderBook::FireByHand(Keys keys) {
  if (!context_.state.TakesOrdersByHand()) return false;
  std::vector<ConditionOrder*> chosen;
  for (const ConditionKey key : keys) {
    ConditionOrder* order = FindLocal(key);
    if (order && !order->IsFinished()) chosen.push_back(order);
  }
  if (chosen.empty()) return false;
  if (!context_.state.link_up) {
    context_.events.Notify("交易服务器未连接，条件单没有触发。  ", "提示", PromptIcon::kError,
                           TradeNotice::Focus::kTradeWindow);
    return true;
  }
  std::vector<OrderScript> tasks;
  for (ConditionOrder* order : chosen) {
    if (IsClosing(order->offset)) service_.EndOpenings(order->instrument_id);
    if (const auto task = TriggerByHand(*order)) tasks.push_back(*task);
  }
  // Kept, saved, then started. Starting first would let an order go out while the file still shows
  // it as armed, and after a crash it could fire again.
  tasks_.KeepForNextLogin(tasks);
  SaveConditionOrders();
  tasks_.StartOrderTasks(tasks);
  return true;
}

void ConditionOrderBook::MarkFired(ConditionOrder& order, ConditionState state) {
  order.state = state;
  order.fired_at = TradeTimeNow();
  LogEvent(FormatGbk("7|%s|%s", state == ConditionState::kFired ? "自动" : "手动",
                     ConditionLogFields(order, order.number)));
}

OrderScript ConditionOrderBook::TriggerConditionOrder(ConditionOrder& order) {
  MarkFired(order, ConditionState::kFired);
  OrderScript task = TaskOfCondition(order, *contracts_.FindTradableContract(order.instrument_id));
  auto& cause = std::get<FiredCondition>(task.cause);
  cause.by_itself = true;
  if (order.WatchesPrice()) cause.trigger = TriggerOfCondition(order);
  return task;
}

std::optional<OrderScript> ConditionOrderBook::TriggerByHand(ConditionOrder& order) {
  // Copied before MarkFired, so that a refused opening gets back its state, armed or paused, and
  // its old fired_at. The log entry stays.
  const ConditionOrder before = order;
  MarkFired(order, ConditionState::kFiredByHand);
  const CContractInfo* contract = contracts_.FindTradableContract(order.instrument_id);
  if (!contract) {
    context_.log.WriteTradeLog(TradeLogCode::kMessage,
                               FormatGbk("2|合约%s不可交易", order.instrument_id));
    context_.events.Notify(Format("合约 %s 不可交易。  ", order.instrument_id), "提示",
                           PromptIcon::kError, TradeNotice::Focus::kTradeWindow);
    return std::nullopt;
  }
  if (order.offset == OffsetFlag::kOpen && RefuseIfPassed(order, *contract)) {
    order = before;
    return std::nullopt;
  }
  return TaskOfCondition(order, *contract);
}

// The new position would be stopped out at once.
bool ConditionOrderBook::RefuseIfPassed(const ConditionOrder& order,
                                        const CContractInfo& contract) const {
  const struct {
    double price;
    int gain;
    int trigger_method;
    const char* name;
  } exits[] = {{order.stop_loss, -1, context_.settings.stop_trigger_method_l, "止损价"},
               {order.take_profit, 1, context_.settings.stop_trigger_method_p, "止盈价"}};
  const PositionDirection side = SideOpenedBy(order.direction);
  for (const auto& [price, gain, trigger_method, name] : exits) {
    const double now =
        QuotedPrice(QuotePrices::Of(contract), StopPriceSource(trigger_method, side));
    // The product is how far the price has gone past the exit. For a long position with a stop at
    // 100, a price of 99 gives -1 * 1 * (99 - 100) = 1 and is refused; 101 gives -1 and passes.
    // Reaching the exit exactly gives 0 and is refused as well.
    if (!IsPriceSet(price) || gain * SignOf(side) * (now - price) < -kPriceTolerance) continue;
    context_.log.WriteTradeLog(TradeLogCode::kMessage, FormatGbk("2|最新价已超过条件单的%s", name));
    context_.events.Notify(Format("最新价已达到或超过%s，请先修改%s。  ", name, name), "提示",
                           PromptIcon::kError, TradeNotice::Focus::kTradeWindow);
    return true;
  }
  return false;
}

}  // namespace vexa
