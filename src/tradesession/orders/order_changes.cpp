// Cancels, and modifications: a cancel that is followed by a new order.
#include "marketdata/market/lookups.h"
#include "marketdata/market/trading_day.h"
#include "platform/os/clock.h"
#include "platform/os/format.h"
#include "tradesession/book/trade_texts.h"
#include "tradesession/orders/order_service.h"

namespace vexa {
namespace {

// Before and after it, the limits may be another day's.
bool IsDayRunning(STKPTR stock, int32_t trading_date) {
  // All three conditions must hold: the market is on the session's trading date, it is not waiting
  // for the next day, and that day has not ended for this type of contract. If one fails,
  // CheckLimits lets the price through unchecked.
  const TMarketData& market = *GetMarket(stock.market);
  return static_cast<int32_t>(market.GetTradingDate().ToYmd()) == trading_date &&
         !AwaitsNextDay(market) && !HasEndedFor(market, stock.type, trading_date);
}

}  // namespace

// Null, for an order that the book does not hold, gives false. A working order also needs
// something to name it by: a system id or an order number other than 0.
bool OrderService::CanBeCancelled(const CVexaOrderField* order) {
  return order && IsOrderWorking(*order) &&
         (!order->order_sys_id.empty() || order->order_number != 0);
}

// Logs a failure only. The request itself is logged by CancelByHand, so a cancel that ModifyOrder
// sends leaves no kCancelRequest entry.
TradeResult OrderService::CancelOneOrder(const CVexaOrderField& order, GbkView remark) {
  const TradeResult result = context_.gateway.TradeCancelOrder(order, remark);
  if (result != TradeResult::kOk) {
    context_.log.WriteTradeLog(TradeLogCode::kCancelFailure, FormatGbk("1|%i", CodeOf(result)));
  }
  return result;
}

// An order is in no list until its first report. Of a changed one that goes by the old number then.
std::vector<int> OrderService::OrdersToSweep(
    const std::function<bool(const CVexaOrderField&)>& picks) {
  std::vector<int> numbers;
  for (const CVexaOrderField& order : book_.orders()) {
    if (picks(order)) numbers.push_back(order.order_number);
  }
  for (const auto& [number, order] : on_their_way_) {
    if (picks(order.AsOrder())) numbers.push_back(number);
  }
  // The marks are set here, before the callers cancel, because CancelByHand enters the numbers in
  // cancelled_ itself. An order that the user had cancelled earlier gets no mark.
  for (const int number : numbers) {
    if (!IsCancelledByHand(number)) swept_.insert(number);
  }
  return numbers;
}

// Counts the order as skipped or as sent, and does neither while the session takes no orders by
// hand. An attempt counts as sent even if it fails; the failure is then noted as well.
void OrderService::CancelByHand(int order_number, CancelReport& report) {
  if (!context_.state.TakesOrdersByHand()) return;
  const CVexaOrderField* order = book_.FindOrder(order_number);
  const bool is_on_its_way = on_their_way_.contains(order_number);
  if (!is_on_its_way && !CanBeCancelled(order)) {
    ++report.skipped;
    return;
  }
  ++report.sent;
  // This comes before the book's order is used: a replacement waits under the old order's number,
  // so the book may still hold the ended order under it.
  if (is_on_its_way) return CancelOnItsWay(order_number);
  const TradeResult result = CancelByHand(*order);
  if (result != TradeResult::kOk) report.failure = result;
}

// The mark in cancelled_ and the time of the press are set before the cancel goes out, and both
// stay if it fails. FocusAfterRefusal reads that time to see whether the user still waits for an
// answer.
TradeResult OrderService::CancelByHand(const CVexaOrderField& order) {
  const int number = order.order_number;
  context_.log.WriteTradeLog(TradeLogCode::kCancelRequest, FormatGbk("%i|手动", number));
  cancelled_.insert(number);
  pressed_at_[number] = TickCount();
  // Even if a modification's cancel is on its way: that one may never be answered.
  DropChange(number);
  return CancelOneOrder(order, "手工撤单"_gbk);
}

// Stops at the first failure, so the numbers after it are neither tried nor counted. The overload
// that takes a filter tries all of its orders, and its report keeps the last failure.
CancelReport OrderService::CancelOrders(std::span<const int> order_numbers) {
  CancelReport report;
  for (const int number : order_numbers) {
    CancelByHand(number, report);
    if (report.failure != TradeResult::kOk) break;
  }
  return report;
}

CancelReport OrderService::CancelAllOrders() {
  ++sweep_count_;
  CancelReport report = CancelOrders(
      OrdersToSweep([](const CVexaOrderField& order) { return CanBeCancelled(&order); }));
  // Runs even if a failed cancel has cut the loop short, so that nothing unsent goes out after the
  // user has cancelled everything.
  report.ended_tasks = EndUnsent([](const auto&) { return true; });
  return report;
}

CancelReport OrderService::CancelOrders(const OrderFilter& filter) {
  // An order that is held back has no price yet.
  if (!filter.price) ++sweep_count_;
  CancelReport report;
  const auto picks = [&filter](const CVexaOrderField& order) { return filter.Picks(order); };
  for (const int number : OrdersToSweep(picks)) CancelByHand(number, report);
  if (!filter.price) report.ended_tasks = EndUnsent(picks);
  return report;
}

// No price, or a total of 0, leaves that part of the order as it is. The total includes the lots
// already traded, so it is compared with the order's whole volume.
OrderError OrderService::CheckChange(int order_number, std::optional<double> price,
                                     int total) const {
  const CVexaOrderField* order = book_.FindOrder(order_number);
  if (!order) return context_.state.armed() ? OrderError::kNoSuchOrder : OrderError::kNotLoggedIn;
  if (!IsOrderWorking(*order)) return OrderError::kHasEnded;
  // The volume of 1 is there only to pass CheckOrder's test; the total is judged below.
  const OrderError error = price ? CheckOrder(order->instrument_id, OrderPrice::Limit(*price), 1)
                                 : CheckContract(order->instrument_id);
  if (error != OrderError::kNone) return error;
  // Only a closing order that grows can ask for more than the position has. Without a position in
  // the book there is nothing to compare with, and the total passes.
  if (total > order->volume && IsClosing(order->offset)) {
    const std::optional<int> most = MostLotsOf(*order);
    if (most && total > *most) return OrderError::kNotClosable;
  }
  // The pointer cannot be null here: the check above has already found the contract by the same
  // code.
  return price ? CheckLimits(*contracts_.FindTradableContract(order->instrument_id), *price)
               : OrderError::kNone;
}

OrderError OrderService::CheckLimits(const CContractInfo& contract, double price) const {
  const STKPTR stock = contract.stock;
  const bool has_limits = contract.NameRecord() && context_.quotes.IsLive(stock) &&
                          IsDayRunning(stock, context_.trading_day);
  if (!has_limits) return OrderError::kNone;
  const QuotePrices quote = QuotePrices::Of(contract);
  const double slack = contract.price_tick / 2;
  if (quote.limit_up > 0 && price > quote.limit_up + slack) return OrderError::kAboveLimit;
  return price < quote.limit_down - slack ? OrderError::kBelowLimit : OrderError::kNone;
}

// The largest total that the closing order may be given, its own filled lots included. With 10
// lots in the position and 2 filled by this order the sum starts at 12; another close of 5 lots
// with 1 filled holds 4 of them, which leaves 8.
std::optional<int> OrderService::MostLotsOf(const CVexaOrderField& close) const {
  const PositionKey key = PositionKey::AffectedBy(close);
  const InvestorPosition_Lite* position = book_.FindPosition(key);
  if (!position) return std::nullopt;
  int lots = AddLots(position->volume, book_.FilledLots(close.order_number));
  for (const CVexaOrderField& other : book_.orders()) {
    const int number = other.order_number;
    // Its lots may be free by then.
    const bool may_go = IsCancelledByHand(number) || IsOrderBeingModified(number);
    if (number == close.order_number || may_go || !FreezesLots(other)) continue;
    if (PositionKey::AffectedBy(other) != key) continue;
    // A fill may come ahead of its order's report.
    const int filled = std::max(other.traded_volume, book_.FilledLots(number));
    // Adds a negative number, the other order's unfilled lots: 1 filled of 5 gives -4.
    lots = AddLots(lots, int64_t{filled} - other.volume);
  }
  return lots;
}

// Sends the cancel and records what the user wants in changes_. The new order is made only in
// OnOrderEnded, when the old one is reported as cancelled and its traded volume is final.
OrderError OrderService::ModifyOrder(int order_number, std::optional<double> price, int total,
                                     const OrderQuestion& ask) {
  const OrderError error = CheckChange(order_number, price, total);
  if (error != OrderError::kNone) return error;

  const CVexaOrderField* order = book_.FindOrder(order_number);
  // An order that is already being modified gets no second cancel; the new wishes just join the
  // ones recorded.
  const bool cancelling =
      CanBeCancelled(order) && (IsOrderBeingModified(order_number) ||
                                CancelOneOrder(*order, "手工撤单"_gbk) == TradeResult::kOk);
  // Taken before the question, because the service may be gone or the session locked by the time
  // it is answered. IsAlive has to be tested before context_ is read again.
  const Handle life = context_.life.handle();
  if (!cancelling) {
    const bool go_on = ask({"需要修改的委托撤单失败。是否继续修改？  ", " 确认", PromptIcon::kError,
                            PromptButtons::kYesNo});
    if (!go_on || !IsAlive(life) || context_.state.locked) return OrderError::kGivenUp;
  }
  pressed_at_[order_number] = TickCount();
  // A second modification overwrites only what it names: a new price followed by a new total keeps
  // both.
  Change& change = changes_[order_number];
  if (price) change.price = price;
  if (total > 0) change.total = total;
  context_.events.Tell(&TradeObserver::OnMarksChanged);
  return OrderError::kNone;
}

// True means that there were orders to move, not that they have moved. The first error ends the
// loop, and orders changed before it stay changed.
bool OrderService::MoveOrders(const OrderFilter& filter, double price, const OrderQuestion& ask) {
  std::vector<int> numbers = book_.WorkingOrders(filter);
  // An order already at this price is left out, as cancelling and replacing it would gain nothing.
  std::erase_if(numbers,
                [&](int number) { return SamePrice(book_.FindOrder(number)->limit_price, price); });
  const Handle life = context_.life.handle();
  for (const int number : numbers) {
    const OrderError error = ModifyOrder(number, price, 0, ask);
    if (error == OrderError::kNone) continue;
    const std::optional<Prompt> prompt = OrderErrorPrompt(error);
    if (prompt && IsAlive(life)) {
      context_.events.Notify(prompt->text, prompt->caption, prompt->icon,
                             TradeNotice::Focus::kTradeWindow);
    }
    break;
  }
  return !numbers.empty();
}

// The change is taken out whatever the order's end was, so it cannot act twice. Only a cancelled
// order is replaced; one that was filled or refused is not.
void OrderService::OnOrderEnded(const CVexaOrderField& order) {
  const auto found = changes_.extract(order.order_number);
  if (!found || order.status != OrderStatus::kCancelled) return;
  const Change& change = found.mapped();
  // A total of 5 with 2 lots traded leaves 3 for the new order. If the fills have already reached
  // the total, nothing is sent.
  const int volume = change.total > 0 ? change.total - order.traded_volume : PendingVolume(order);
  if (volume < 1) return;
  const OrderPrice price = change.price ? OrderPrice::Limit(*change.price)
                                        : OrderPrice{order.price_type, order.limit_price};
  const OrderTicket ticket{.instrument_id = order.instrument_id,
                           .direction = order.direction,
                           .offset = order.offset,
                           .hedge = order.hedge,
                           .price = price,
                           .volume = volume,
                           .stops = StopsOfReplacement(order, change),
                           .is_quick = quick_.contains(order.order_number)};
  // The replacement waits under the old order's number, so that a cancel by that number still
  // finds it.
  on_their_way_.insert_or_assign(order.order_number, OnItsWay{order, ticket});
  SendWhatWaits();
}

// A stop that the new price has passed would close the lots as soon as they are opened.
OrderStops OrderService::StopsOfReplacement(const CVexaOrderField& cancelled,
                                            const Change& change) const {
  OrderStops stops = order_stops_.Read(cancelled.order_number);
  if (!change.price) return stops;
  // The product is positive while the exit is still ahead of the price. For a buy with its stop
  // loss at 95, a new price of 100 gives 5 and keeps the stop; 94 gives -1 and drops it. The take
  // profit uses the opposite sign.
  const auto drop_if_passed = [&](double& exit, int gain, const char* name) {
    if (!IsPriceSet(exit)) return;
    if (gain * SignOf(cancelled.direction) * (exit - *change.price) > kPriceTolerance) return;
    exit = 0;
    context_.events.Notify(Format("%s 改单后的价格已达到或超过原%s，新委托不再带有%s。  ",
                                  cancelled.instrument_id, name, name),
                           "警告", PromptIcon::kWarning);
  };
  drop_if_passed(stops.stop_loss, -1, "止损价");
  drop_if_passed(stops.take_profit, 1, "止盈价");
  return stops;
}

// Observers are told only if there was a change to drop, so callers need not check first.
void OrderService::DropChange(int order_number) {
  if (changes_.erase(order_number) > 0) context_.events.Tell(&TradeObserver::OnMarksChanged);
}

bool OrderService::TakeBackCancelByHand(int order_number) {
  // Read before DropChange, which erases what it looks at.
  const bool was_changed = IsOrderBeingModified(order_number);
  DropChange(order_number);
  swept_.erase(order_number);
  return cancelled_.erase(order_number) > 0 || was_changed;
}

}  // namespace vexa
