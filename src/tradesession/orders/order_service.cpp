// Sending, and what is said of a refusal.
#include "tradesession/orders/order_service.h"

#include <ranges>

#include "platform/os/clock.h"
#include "platform/os/format.h"
#include "platform/os/last_press.h"
#include "tradesession/book/trade_texts.h"

namespace vexa {
namespace {

constexpr const char* kOverCloseWordings[] = {"过平仓", "超过可平仓数量", "超过可平今数量",
                                              "大于可平仓数量", "超过可平数量"};
constexpr char kOverCloseRemedies[] =
    "\r\n\r\n\r\n解决方法：\r\n"
    "1. 如持仓数量显示不正确，请在持仓列表中点击鼠标右键，选择“刷新”；\r\n"
    "2. 登录交易时，电信用户请选择电信站点，联通用户请选择联通站点。";

// The last test before anything goes out, shared by SendOrder and InsertUnwaited. Its outcome has
// no order name, as none has been given yet.
std::optional<OrderOutcome> RefuseUnsent(const OrderTicket& ticket) {
  if (!ticket.price.IsValid()) return OrderOutcome{.text = "下单价格应大于 0。"};
  if (ticket.volume < 1) return OrderOutcome{.text = "下单数量不能小于1"};
  return std::nullopt;
}

// The values are filled in by position, so their order here has to follow the fields of
// OrderRequest.
OrderRequest RequestOf(const CContractInfo& contract, const OrderTicket& ticket) {
  return {contract.exchange_id, contract.instrument_id,
          ticket.direction,     OffsetFor(contract, ticket.offset),
          ticket.hedge,         ticket.price.type,
          ticket.price.value,   ticket.volume};
}

// Stops belong to lots that are opened; a closing ticket's stops are ignored.
OrderStops StopsOfOpening(const OrderTicket& ticket) {
  return ticket.offset == OffsetFlag::kOpen ? ticket.stops : OrderStops();
}

Gbk WithoutServerMessage(GbkView text) { return text.Left(text.Find("Server message:")); }

QString WithOverCloseHint(const QString& refusal) {
  const auto is_in_it = [&](const char* wording) { return refusal.contains(wording); };
  return std::ranges::any_of(kOverCloseWordings, is_in_it) ? refusal + kOverCloseRemedies : refusal;
}

// Only an answer to the user's own press takes the keyboard, and only while he waits for it.
TradeNotice::Focus FocusOfAnswer(uint32_t pressed_at) {
  constexpr uint32_t kPatience = 1000;
  // Both times are unsigned, so the difference stays right when the tick counter wraps. Any later
  // press means that the user has moved on, and the notice then leaves the focus where it is.
  const bool waits = TickCount() - pressed_at < kPatience && !WasPressedSince(pressed_at);
  return waits ? TradeNotice::Focus::kTradeWindow : TradeNotice::Focus::kStays;
}

}  // namespace

bool AskByPrompt(const Prompt& question) { return ShowPrompt(question) == Answer::kYes; }

QString RefusalText(const OrderOutcome& outcome) {
  if (!outcome.fate_unknown()) return outcome.text.ToQString();
  return outcome.text.ToQString() +
         "，柜台没有应答。委托可能已经报入，请以委托列表为准，不要重复下单。  ";
}

OrderError OrderService::CheckContract(GbkView code) const {
  if (!context_.state.armed()) return OrderError::kNotLoggedIn;
  if (context_.state.locked) return OrderError::kLocked;
  return contracts_.FindTradableContract(code) ? OrderError::kNone : OrderError::kNotTradable;
}

// Relies on CheckContract for the lookup, so the contract can be read without another test. A
// market order has no price to compare with the tick.
OrderError OrderService::CheckOrder(GbkView code, OrderPrice price, int volume) const {
  if (const OrderError error = CheckContract(code); error != OrderError::kNone) return error;
  const double tick = contracts_.FindTradableContract(code)->price_tick;
  if (!price.is_market() && !IsPriceOnTick(price.value, tick)) return OrderError::kOffTick;
  if (!price.IsValid()) return OrderError::kPriceNotPositive;
  return volume < 1 ? OrderError::kNoVolume : OrderError::kNone;
}

// Puts the ticket in line under a number of its own, lets SendWhatWaits act on it, and then ends
// earlier openings that it contradicts. True means that the order was accepted here, not by the
// broker. A ticket with a bad price or volume is reported to the user; a missing contract or a
// session that takes no orders gives false without a word.
bool OrderService::SendOrder(const OrderTicket& ticket) {
  const CContractInfo* contract = contracts_.FindTradableContract(ticket.instrument_id);
  if (!contract || !context_.state.TakesOrdersByHand()) return false;
  if (const std::optional<OrderOutcome> refusal = RefuseUnsent(ticket)) {
    TellOfRefusal(ticket, Conclude(*refusal, {}), TickCount());
    return false;
  }
  // An opening order may stand against a position on the other side. The key is kept with the
  // waiting order only if the book holds such a position.
  const PositionKey against{ticket.instrument_id, SideClosedBy(ticket.direction), ticket.hedge};
  const bool is_against = ticket.offset == OffsetFlag::kOpen && book_.FindPosition(against);
  const int id = last_new_order_++;
  on_their_way_[id] = {.order = {.exchange_id = contract->exchange_id,
                                 .instrument_id = ticket.instrument_id,
                                 .direction = ticket.direction,
                                 .offset = ticket.offset,
                                 .hedge = ticket.hedge,
                                 .price_type = ticket.price.type,
                                 .order_number = id,
                                 .volume = ticket.volume},
                       .ticket = ticket,
                       .against = is_against ? std::optional(against) : std::nullopt,
                       .pressed_at = TickCount()};
  // Worked out before the observers and SendWhatWaits run, so that it goes by the quote at the
  // time of the press.
  const bool may_fill_now = MayFillNow(ticket, *contract);
  context_.events.Tell(&TradeObserver::OnOrderByHand, GbkView(ticket.instrument_id), ticket.offset);
  SendWhatWaits();
  // An order that only rests in the queue may never fill, so it ends nothing that was asked for
  // earlier.
  if (!may_fill_now) return true;
  // Picks earlier openings in the same contract. After a close both directions go; after an
  // opening, only those the opposite way. A new sell to open therefore ends tasks that would open
  // by buying, and leaves those that would open by selling.
  const auto ends = [&](const CVexaOrderField& earlier, bool both_ways) {
    return !IsClosing(earlier.offset) && (both_ways || earlier.direction != ticket.direction) &&
           SameContract(earlier.instrument_id, ticket.instrument_id);
  };
  // Who presses 自动 again still wants what the press before has yet to open.
  const auto drops = [&](const OnItsWay& one) { return ends(one.AsOrder(), !ticket.is_auto); };
  if (IsClosing(ticket.offset)) DropOpenings(drops, "此后已平仓");
  end_tasks_(
      [&](const CVexaOrderField& earlier) { return ends(earlier, IsClosing(ticket.offset)); });
  return true;
}

// The time is that of the accepted answer or of the report that stood in for it, not that of the
// press.
bool OrderService::IsJustSent(int order_number) const {
  constexpr uint32_t kTimeToFill = 3000;
  const auto sent = by_hand_.find(order_number);
  return sent != by_hand_.end() && TickCount() - sent->second < kTimeToFill;
}

// Gives the number of a quick order that still holds up the contract, looking from the highest
// number down. An order not yet in the book counts for a short time after its acceptance. One with
// fills goes on counting until the pause since its last fill is over. The result 0 means that a
// quick order has been sent but has no number yet; no value means that nothing is in the way.
std::optional<int> OrderService::QuickOrderIn(GbkView code) const {
  constexpr uint32_t kPause = 1000;
  for (const auto& [number, quick] : quick_ | std::views::reverse) {
    if (quick.instrument_id != code) continue;
    const CVexaOrderField* order = book_.FindOrder(number);
    const bool may_fill = order ? IsOrderWorking(*order) : IsJustSent(number);
    const bool pauses = quick.filled > 0 && TickCount() - quick.pause_since < kPause;
    if (may_fill || pauses) return number;
  }
  const auto is_quick = [code](const Unanswered& order) {
    return order.ticket.is_quick && order.ticket.instrument_id == code;
  };
  return std::ranges::any_of(unanswered_, is_quick) ? std::optional(0) : std::nullopt;
}

void OrderService::ProlongPauseAfter(int order_number) {
  const CVexaOrderField* order = book_.FindOrder(order_number);
  // A working order already holds up the contract, so the pause is restarted only for one that has
  // ended.
  if (order && !IsOrderWorking(*order)) quick_[order_number].pause_since = TickCount();
}

// Behind the best order on its own side it only rests.
bool OrderService::MayFillNow(const OrderTicket& ticket, const CContractInfo& contract) {
  const QuotePrices quote = QuotePrices::Of(contract);
  const double best = ticket.direction == TradeDirection::kBuy ? quote.bid : quote.ask;
  // A price level with the best one on its own side counts as able to fill. With a bid of 100, a
  // buy at 100 passes and one at 99 does not; with an ask of 101, a sell at 102 does not. If that
  // side of the quote is empty, a fill is assumed to be possible.
  return ticket.price.is_market() || best == 0 ||
         SignOf(ticket.direction) * (ticket.price.value - best) > -kPriceTolerance;
}

void OrderService::EndOpenings(GbkView code) {
  EndOpenings([code](const auto& opening) { return SameContract(opening.instrument_id, code); });
}

void OrderService::EndOpenings(const OrderTest& picks) {
  EndUnsent([&picks](const auto& order) { return !IsClosing(order.offset) && picks(order); });
}

// Covers both stores of unsent orders: the ones on their way and the tasks. The result speaks of
// the tasks alone.
bool OrderService::EndUnsent(const OrderTest& picks) {
  if (!context_.state.TakesOrdersByHand()) return false;
  DropOpenings([&](const OnItsWay& one) { return picks(one.AsOrder()); }, "此后已平仓");
  return end_tasks_(picks);
}

// The ticket is a copy that each leg overwrites in turn. The first leg that fails ends the
// sending, and the legs before it stay sent. Without legs the result is false.
bool OrderService::SendOrderLegs(OrderTicket ticket, const std::vector<OrderLeg>& legs) {
  for (const OrderLeg& leg : legs) {
    ticket.offset = leg.offset;
    ticket.volume = leg.volume;
    if (!SendOrder(ticket)) return false;
  }
  return !legs.empty();
}

void OrderService::TellOfRefusal(const OrderTicket& ticket, const OrderOutcome& outcome,
                                 uint32_t pressed_at) const {
  context_.events.Tell(&TradeObserver::OnOrderRefused, GbkView(ticket.instrument_id),
                       ticket.offset);
  const QString text = outcome.text.empty() ? "手工下单" : RefusalText(outcome);
  context_.events.Notify(
      Format("委托（%s）%s：\r\n%s",
             OrderTermsText(ticket.instrument_id, ticket.direction, ticket.offset, ticket.volume),
             outcome.fate_unknown() ? "没有得到应答" : "没有成功", WithOverCloseHint(text)),
      "错误", PromptIcon::kWarning, FocusOfAnswer(pressed_at));
}

// Only orders that the user has cancelled or modified have a time here, so a refusal of any other
// leaves the focus alone.
TradeNotice::Focus OrderService::FocusAfterRefusal(int order_number) const {
  const auto pressed = pressed_at_.find(order_number);
  return pressed != pressed_at_.end() ? FocusOfAnswer(pressed->second) : TradeNotice::Focus::kStays;
}

// Sends without waiting for the answer. The outcome reaches told later, through OnOrderOutcome,
// EndLostOrders or the task posted below. An empty name means that nothing was sent.
OrderName OrderService::InsertUnwaited(const CContractInfo& contract, const OrderTicket& ticket,
                                       std::function<void(const OrderOutcome&)> told) {
  std::optional<OrderOutcome> refusal = RefuseUnsent(ticket);
  if (!refusal) {
    const OrderStops stops = StopsOfOpening(ticket);
    // Kept under the name the order is about to get, before it is sent, so that OnOrderReported
    // can find the stops by name even if the report comes ahead of the answer.
    if (stops.IsSet()) order_stops_.KeepSent(context_.gateway.TradeNameAhead(0), stops);
    if (const auto name = context_.gateway.TradeSendOrder(RequestOf(contract, ticket))) {
      unanswered_.push_back({*name, ticket, std::move(told)});
      NoteIfClose(ticket, *name);
      return *name;
    }
    refusal = OrderOutcome{TradeResult::kNoSession};
  }
  // Posted rather than called, so that the caller has its return value before told runs. The
  // callback is still whole here, since it is moved from only in the branch that returns.
  PostTask(context_.life.handle(),
           [this, refusal = *refusal, told = std::move(told)] { told(Conclude(refusal, {})); });
  return {};
}

// Lets the book know of the closing lots before any report does. Conclude takes the entry back if
// the order is refused.
void OrderService::NoteIfClose(const OrderTicket& ticket, const OrderName& name) {
  if (!IsClosing(ticket.offset)) return;
  book_.AddSentClose({name, PositionKey::AffectedBy(ticket), ticket.volume, TickCount()});
}

// Settles the entry that InsertUnwaited left, matched by name. An unknown fate settles nothing:
// the entry is marked as lost and stays until a report claims it, a list of orders arrives or the
// link is replaced.
void OrderService::OnOrderOutcome(const OrderOutcome& outcome) {
  const auto found = std::ranges::find(unanswered_, outcome.name, &Unanswered::name);
  if (found == unanswered_.end()) return;  // A report has come first.
  if (outcome.fate_unknown()) {
    found->lost = outcome;
    return RefreshSoon();
  }
  // Moved out and erased before told runs, because the callback may send another order and so
  // change unanswered_.
  const Unanswered order = std::move(*found);
  unanswered_.erase(found);
  if (outcome.ok() && order.ticket.is_quick) {
    by_hand_[outcome.order_number] = TickCount();
    quick_[outcome.order_number] = {order.ticket.instrument_id};
  }
  order.told(Conclude(outcome, StopsOfOpening(order.ticket)));
}

// Lost orders that no report has claimed by the time a list is complete are given up, still with
// their fate unknown.
void OrderService::OnOrdersListed() {
  // Another list follows.
  if (context_.state.link_up) EndLostOrders();
}

// The lost requests are concluded as not sent, with the text for a broken link. Entries not marked
// as lost stay and go on waiting.
void OrderService::OnLinkReplaced() {
  for (Unanswered& order : unanswered_) {
    if (!order.lost) continue;
    order.lost->fate = RequestFate::kNotSent;
    order.lost->text = kTradeLinkDownText;
  }
  EndLostOrders();
}

void OrderService::EndLostOrders() {
  // The partition is stable, so the callers hear of their orders in the order of sending. The lost
  // ones are copied out and erased first, as a callback may add to unanswered_.
  const auto first_lost = std::ranges::stable_partition(
      unanswered_, [](const Unanswered& order) { return !order.lost; });
  const std::vector<Unanswered> lost(first_lost.begin(), first_lost.end());
  unanswered_.erase(first_lost.begin(), first_lost.end());
  for (const Unanswered& order : lost) order.told(Conclude(*order.lost, {}));
}

// Every outcome of a sent order passes here before told gets it. Only a certain refusal frees the
// closing lots noted in the book; with an unknown fate they stay noted, since the order may have
// gone in.
OrderOutcome OrderService::Conclude(OrderOutcome outcome, const OrderStops& stops) {
  if (outcome.ok()) KeepStops(outcome.order_number, stops);
  if (!outcome.ok() && !outcome.fate_unknown()) book_.DropSentClose(outcome.name);
  outcome.text = WithoutServerMessage(outcome.text);
  LogOutcome(outcome);
  return outcome;
}

// The link brings a refresh along when it is back.
void OrderService::RefreshSoon() {
  // Whether the link is up is tested when the task runs, not when it is posted, and the task is
  // tied to the life of the service.
  PostTask(context_.life.handle(), [this] {
    if (context_.state.link_up) refresh_.Start();
  });
}

// Stops that are not set are not written, so the calls that pass empty ones leave an earlier entry
// alone.
void OrderService::KeepStops(int order_number, const OrderStops& stops) {
  if (!stops.IsSet() || order_stops_.Write(order_number, stops)) return;
  context_.events.Notify("写文件失败，委托的止损止盈未能保存：退出程序前有效，重新启动后不再有。  ",
                         "错误", PromptIcon::kError);
}

void OrderService::OnOrderReported(const CVexaOrderField& order) {
  const OrderName name{order.order_ref, order.front_id, order.session_id};
  // It stands in for an answer that has not come.
  OnOrderOutcome({TradeResult::kOk, order.order_number, {}, {}, name});
  // Looked up after OnOrderOutcome, which may just have made the entry; fills in the very first
  // report are then counted. Only a growing traded volume restarts the pause, so a repeated report
  // does not prolong it.
  const auto quick = quick_.find(order.order_number);
  if (quick != quick_.end() && quick->second.filled < order.traded_volume) {
    quick->second.filled = order.traded_volume;
    quick->second.pause_since = TickCount();
  }
  OnReportedByHand(order);
  // Moves stops kept under the order's name to its number.
  KeepStops(order.order_number, order_stops_.TakeSent(name));
}

void OrderService::LogOutcome(const OrderOutcome& outcome) const {
  if (outcome.ok()) {
    context_.log.WriteTradeLogNumbered(TradeLogCode::kOrderResult, "0|", outcome.order_number);
  } else {
    context_.log.WriteTradeLogPair(TradeLogCode::kOrderResult, "1||", outcome.text);
  }
}

// A refusal that arrives for an order which already has a number. A lost replacement has its own
// report and skips the notice below. If the book does not hold the order, its terms are unknown
// and the user gets the bare text.
void OrderService::OnOrderRejected(int order_number, GbkView text) const {
  const OrderOutcome outcome{.text = WithoutServerMessage(text)};
  LogOutcome(outcome);
  const QString refusal = WithOverCloseHint(outcome.text.ToQString());
  const CVexaOrderField* order = book_.FindOrder(order_number);
  if (order && replacements_.contains(order_number)) {
    return ReportLostReplacement(*order, refusal);
  }
  if (order) {
    context_.events.Tell(&TradeObserver::OnOrderRefused, GbkView(order->instrument_id),
                         order->offset);
  }
  context_.events.Notify(
      order ? Format("委托（%s）没有成功：\r\n%s", OrderTermsText(*order), refusal) : refusal,
      "错误", PromptIcon::kWarning, FocusAfterRefusal(order_number));
}

void OrderService::OnConditionRejected(const OrderOutcome& outcome) {
  LogOutcome(outcome);
  if (outcome.fate_unknown()) RefreshSoon();
  // All condition requests share one time of press, so the focus is judged by the latest of them.
  context_.events.Notify(RefusalText(outcome), "错误", PromptIcon::kWarning,
                         FocusOfAnswer(condition_pressed_at_));
}

// With an unknown fate the cancel may have worked, so the list is refreshed and the user is told
// to go by it.
void OrderService::OnConditionCancelFailed(RequestFate fate, const QString& why) {
  const bool may_be_done = fate == RequestFate::kUnknown;
  if (may_be_done) RefreshSoon();
  context_.events.Notify(
      may_be_done ? why + "\r\n\r\n条件单可能已经撤销，请以条件单列表为准。  " : why, "错误",
      PromptIcon::kError, FocusOfAnswer(condition_pressed_at_));
}

// Refuses a bad price or volume before the gateway is called. The time of the press is set before
// sending, so that it is in place when an answer comes. Only a successful sending is logged here;
// a refusal that comes back is logged in OnConditionRejected.
TradeResult OrderService::InsertServerCondition(const ConditionOrderRequest& request) {
  if (!context_.state.TakesOrdersByHand()) return TradeResult::kNoSession;
  const OrderPrice price{request.order.price_type, request.order.price};
  if (!price.IsValid() || request.order.volume < 1) return TradeResult::kFailed;
  condition_pressed_at_ = TickCount();
  const TradeResult result = context_.gateway.TradeInsertConditionalOrder(request);
  if (result == TradeResult::kOk) context_.log.WriteTradeLog(TradeLogCode::kConditionEvent, "0|");
  return result;
}

TradeResult OrderService::CancelServerCondition(const CancelConditionRequest& request) {
  if (!context_.state.TakesOrdersByHand()) return TradeResult::kNoSession;
  condition_pressed_at_ = TickCount();
  return context_.gateway.TradeCancelConditionOrder(request);
}

}  // namespace vexa
