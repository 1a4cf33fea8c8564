// Cancels, and modifications: a cancel that is followed by a new order.
#include "platform/os/clock.h"
#include "platform/os/format.h"
#include "tradesession/book/trade_texts.h"
#include "tradesession/orders/order_service.h"

namespace vexa {
namespace {

bool CanBeCancelled(const CVexaOrderField* order) {
  return order && IsOrderWorking(*order) &&
         (!order->order_sys_id.empty() || order->order_number != 0);
}

}  // namespace

TradeResult OrderService::CancelOneOrder(const CVexaOrderField& order, GbkView remark) {
  const TradeResult result = context_.gateway.TradeCancelOrder(order, remark);
  if (result != TradeResult::kOk) {
    context_.log.WriteTradeLog(TradeLogCode::kCancelFailure, FormatGbk("1|%i", CodeOf(result)));
  }
  return result;
}

CVexaOrderField OrderService::Replacement::AsOrder() const {
  CVexaOrderField order = cancelled;
  order.status = OrderStatus::kUnknown;
  order.limit_price = ticket.price.value;
  return order;
}

// A changed order is in no list between its cancel and the new one's first report. It goes by the
// old number then.
std::vector<int> OrderService::OrdersToCancel(
    const std::function<bool(const CVexaOrderField&)>& picks) const {
  std::vector<int> numbers;
  for (const CVexaOrderField& order : book_.orders()) {
    if (picks(order)) numbers.push_back(order.order_number);
  }
  for (const auto& [number, replacement] : awaited_replacements_) {
    if (picks(replacement.AsOrder())) numbers.push_back(number);
  }
  return numbers;
}

void OrderService::CancelByHand(int order_number, CancelReport& report) {
  if (!context_.state.TakesOrdersByHand()) return;
  const CVexaOrderField* order = book_.FindOrder(order_number);
  const bool is_replaced = awaited_replacements_.contains(order_number);
  if (!is_replaced && !CanBeCancelled(order)) {
    ++report.skipped;
    return;
  }
  ++report.sent;
  if (is_replaced) return CancelReplacement(order_number);
  const TradeResult result = CancelByHand(*order);
  if (result != TradeResult::kOk) report.failure = result;
}

TradeResult OrderService::CancelByHand(const CVexaOrderField& order) {
  const int number = order.order_number;
  context_.log.WriteTradeLog(TradeLogCode::kCancelRequest, FormatGbk("%i|手动", number));
  cancelled_.insert(number);
  pressed_at_[number] = TickCount();
  // Even if a modification's cancel is on its way: that one may never be answered.
  DropChange(number);
  return CancelOneOrder(order, "手工撤单"_gbk);
}

// One that has left can be cancelled once it is reported.
void OrderService::CancelReplacement(int cancelled) {
  const auto found = awaited_replacements_.find(cancelled);
  found->second.is_unwanted = true;
  if (!found->second.is_sent) awaited_replacements_.erase(found);
}

void OrderService::OnReplacementReported(const CVexaOrderField& order) {
  const auto found = std::ranges::find_if(awaited_replacements_, [&](const auto& awaited) {
    return awaited.second.order_number == order.order_number;
  });
  if (found == awaited_replacements_.end()) return;
  const bool is_unwanted = found->second.is_unwanted;
  awaited_replacements_.erase(found);
  if (is_unwanted && CanBeCancelled(&order)) std::ignore = CancelByHand(order);
}

CancelReport OrderService::CancelOrders(std::span<const int> order_numbers) {
  CancelReport report;
  for (const int number : order_numbers) {
    CancelByHand(number, report);
    if (report.failure != TradeResult::kOk) break;
  }
  return report;
}

CancelReport OrderService::CancelAllOrders() {
  return CancelOrders(
      OrdersToCancel([](const CVexaOrderField& order) { return CanBeCancelled(&order); }));
}

CancelReport OrderService::CancelOrders(const OrderFilter& filter) {
  CancelReport report;
  const auto picks = [&filter](const CVexaOrderField& order) { return filter.Picks(order); };
  for (const int number : OrdersToCancel(picks)) CancelByHand(number, report);
  return report;
}

OrderError OrderService::ModifyOrder(int order_number, std::optional<double> price, int total,
                                     const OrderQuestion& ask) {
  const CVexaOrderField* order = book_.FindOrder(order_number);
  if (!order) return context_.state.armed() ? OrderError::kNoSuchOrder : OrderError::kNotLoggedIn;
  const OrderError error = price ? CheckOrder(order->instrument_id, OrderPrice::Limit(*price), 1)
                                 : CheckContract(order->instrument_id);
  if (error != OrderError::kNone) return error;

  const bool cancelling =
      CanBeCancelled(order) && (IsOrderBeingModified(order_number) ||
                                CancelOneOrder(*order, "手工撤单"_gbk) == TradeResult::kOk);
  const Handle life = context_.life.handle();
  if (!cancelling) {
    const bool go_on = ask({"需要修改的委托撤单失败。是否继续修改？  ", " 确认", PromptIcon::kError,
                            PromptButtons::kYesNo});
    if (!go_on || !IsAlive(life) || context_.state.locked) return OrderError::kGivenUp;
  }
  pressed_at_[order_number] = TickCount();
  Change& change = changes_[order_number];
  if (price) change.price = price;
  if (total > 0) change.total = total;
  context_.events.Tell(&TradeObserver::OnMarksChanged);
  return OrderError::kNone;
}

bool OrderService::MoveOrders(const OrderFilter& filter, double price, const OrderQuestion& ask) {
  std::vector<int> numbers = book_.WorkingOrders(filter);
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

void OrderService::OnOrderEnded(const CVexaOrderField& order) {
  const auto found = changes_.extract(order.order_number);
  if (!found || order.status != OrderStatus::kCancelled) return;
  const Change& change = found.mapped();
  const int volume = change.total > 0 ? change.total - order.traded_volume : PendingVolume(order);
  if (volume < 1) return;
  const OrderPrice price = change.price ? OrderPrice::Limit(*change.price)
                                        : OrderPrice{order.price_type, order.limit_price};
  const OrderTicket ticket{order.instrument_id,
                           order.direction,
                           order.offset,
                           order.hedge,
                           price,
                           volume,
                           StopsOfReplacement(order, change)};
  awaited_replacements_.insert_or_assign(order.order_number, Replacement{order, ticket});
  if (context_.state.link_up) PlaceReplacements();
}

void OrderService::PlaceReplacements() {
  for (auto& [number, replacement] : awaited_replacements_) {
    if (std::exchange(replacement.is_sent, true)) continue;
    context_.log.WriteTradeLog(TradeLogCode::kCancelRequest, FormatGbk("%i|手动改单", number));
    // The order itself says where it goes, even if the quotes have lost its contract meanwhile.
    const CVexaOrderField& cancelled = replacement.cancelled;
    InsertUnwaited(
        CContractInfo{{cancelled.exchange_id, cancelled.instrument_id}}, replacement.ticket,
        [this, id = number](const OrderOutcome& outcome) { OnReplacementOutcome(id, outcome); });
  }
}

void OrderService::OnReplacementOutcome(int cancelled, const OrderOutcome& outcome) {
  const auto found = awaited_replacements_.find(cancelled);
  Replacement& replacement = found->second;
  if (outcome.ok()) {
    replacements_.insert(outcome.order_number);
    replacement.order_number = outcome.order_number;
    return;
  }
  if (outcome.fate == RequestFate::kNotSent && !replacement.is_unwanted) {
    replacement.is_sent = false;
    return;
  }
  const CVexaOrderField replaced = replacement.cancelled;
  awaited_replacements_.erase(found);
  if (outcome.fate == RequestFate::kNotSent) return;
  if (outcome.fate_unknown()) {
    context_.events.Notify(Format("委托（%s）已撤销，改单后的新委托没有得到应答：\r\n%s",
                                  OrderTermsText(replaced), RefusalText(outcome)),
                           "警告", PromptIcon::kWarning);
  } else {
    ReportLostReplacement(replaced, RefusalText(outcome));
  }
}

// A stop that the new price has passed would close the lots as soon as they are opened.
OrderStops OrderService::StopsOfReplacement(const CVexaOrderField& cancelled,
                                            const Change& change) const {
  OrderStops stops = order_stops_.Read(cancelled.order_number);
  if (!change.price) return stops;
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

void OrderService::DropChange(int order_number) {
  if (changes_.erase(order_number) > 0) context_.events.Tell(&TradeObserver::OnMarksChanged);
}

bool OrderService::TakeBackCancelByHand(int order_number) {
  const bool was_changed = IsOrderBeingModified(order_number);
  DropChange(order_number);
  return cancelled_.erase(order_number) > 0 || was_changed;
}

void OrderService::TellOfUnfinishedChanges() const {
  const auto tell = [this](const CVexaOrderField& order, const char* what_became_of_it) {
    context_.events.Notify(
        Format("委托（%s）的改单没有完成：原委托%s。  ", OrderTermsText(order), what_became_of_it),
        "警告", PromptIcon::kWarning);
  };
  for (const auto& [number, replacement] : awaited_replacements_) {
    tell(replacement.cancelled,
         replacement.is_sent ? "已撤销，新委托可能已经报入" : "已撤销，新委托没有报入");
  }
  for (const auto& [number, change] : changes_) {
    const CVexaOrderField* order = book_.FindOrder(number);
    if (order && IsOrderWorking(*order)) tell(*order, "可能已撤销，新委托没有报入");
  }
}

void OrderService::ReportLostReplacement(const CVexaOrderField& order,
                                         const QString& refusal) const {
  context_.events.Notify(
      Format("委托（%s）已撤销，改单后的新委托没有成功：\r\n%s", OrderTermsText(order), refusal),
      "错误", PromptIcon::kWarning);
}

}  // namespace vexa
