// Sending, and what is said of a refusal.
#include "tradesession/orders/order_service.h"

#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr const char* kOverCloseWordings[] = {"过平仓", "超过可平仓数量", "超过可平今数量",
                                              "大于可平仓数量", "超过可平数量"};
constexpr const char* kOverCloseRemedies[] = {
    "1. 如持仓数量显示不正确，请在持仓列表中点击鼠标右键，选择“刷新”；",
    "2. 对于上海期货交易所合约，今仓请使用“平今”，昨仓请使用“平仓”；",
    "3. 登录交易时，电信用户请选择电信站点，联通用户请选择联通站点。",
};

Gbk WithoutServerMessage(GbkView text) { return text.Left(text.Find("Server message:")); }

QString WithOverCloseHint(QString refusal, const char* indent) {
  const auto is_in_it = [&](const char* wording) { return refusal.contains(wording); };
  if (std::ranges::none_of(kOverCloseWordings, is_in_it)) return refusal;
  refusal += "\r\n\r\n\r\n解决方法：";
  for (const char* remedy : kOverCloseRemedies) refusal += Format("\r\n%s%s", indent, remedy);
  return refusal;
}

}  // namespace

bool AskByPrompt(const Prompt& question) { return ShowPrompt(question) == Answer::kYes; }

OrderError OrderService::CheckContract(GbkView code) const {
  if (!context_.state.armed()) return OrderError::kNotLoggedIn;
  if (context_.state.locked) return OrderError::kLocked;
  return contracts_.FindTradableContract(code) ? OrderError::kNone : OrderError::kNotTradable;
}

OrderError OrderService::CheckOrder(GbkView code, OrderPrice price, int volume) const {
  if (const OrderError error = CheckContract(code); error != OrderError::kNone) return error;
  const double tick = contracts_.FindTradableContract(code)->price_tick;
  if (!price.is_market() && !IsOnTickGrid(price.value, tick)) return OrderError::kOffTick;
  if (!price.IsValid()) return OrderError::kPriceNotPositive;
  return volume < 1 ? OrderError::kNoVolume : OrderError::kNone;
}

bool OrderService::SendOrder(const OrderTicket& ticket) {
  return SendAndReport(ticket, "\t\t\t\t\t\t\t ");
}

bool OrderService::SendOrderLegs(OrderTicket ticket, const std::vector<OrderLeg>& legs) {
  for (const OrderLeg& leg : legs) {
    ticket.offset = leg.offset;
    ticket.volume = leg.volume;
    if (!SendOrder(ticket)) return false;
  }
  return !legs.empty();
}

bool OrderService::SendAndReport(const OrderTicket& ticket, const char* hint_indent) {
  const CContractInfo* contract = contracts_.FindTradableContract(ticket.instrument_id);
  if (!contract || !context_.state.TakesOrdersByHand()) return false;
  const OrderOutcome outcome = Insert(*contract, ticket);
  if (outcome.ok()) return true;
  const QString text = outcome.text.empty() ? "手工下单" : outcome.text.ToQString();
  context_.events.Notify(
      ticket.offset == OffsetFlag::kOpen ? text : WithOverCloseHint(text, hint_indent), "错误",
      PromptIcon::kWarning, TradeNotice::Focus::kTradeWindow);
  return false;
}

OrderOutcome OrderService::Insert(const CContractInfo& contract, const OrderTicket& ticket) {
  OrderOutcome outcome;
  if (!ticket.price.IsValid()) {
    outcome.text = "下单价格应大于 0。";
  } else if (ticket.volume < 1) {
    outcome.text = "下单数量不能小于1";
  } else {
    outcome = context_.gateway.TradeInsertOrder(
        {contract.exchange_id, contract.instrument_id, ticket.direction,
         OffsetFor(contract, ticket.offset), ticket.hedge, ticket.price.type, ticket.price.value,
         ticket.volume});
  }
  const OrderStops stops = ticket.offset == OffsetFlag::kOpen ? ticket.stops : OrderStops();
  if (outcome.ok()) KeepStops(outcome.order_number, stops);
  if (outcome.text == kOrderTimedOutText) {
    if (stops.IsSet()) unclaimed_stops_.emplace_back(outcome.name, stops);
    PostTask(context_.life.handle(), [this] { refresh_.Start(); });
  }
  outcome.text = WithoutServerMessage(outcome.text);
  LogOutcome(outcome);
  return outcome;
}

void OrderService::KeepStops(int order_number, const OrderStops& stops) {
  if (!stops.IsSet() || order_stops_.Write(order_number, stops)) return;
  context_.events.Notify("写文件失败，委托的止损止盈设置无法保存。  ", "错误", PromptIcon::kError);
}

void OrderService::OnOrderReported(const CVexaOrderField& order) {
  const OrderName name{order.order_ref, order.front_id, order.session_id};
  const auto found =
      std::ranges::find(unclaimed_stops_, name, &std::pair<OrderName, OrderStops>::first);
  if (found == unclaimed_stops_.end()) return;
  KeepStops(order.order_number, found->second);
  unclaimed_stops_.erase(found);
}

void OrderService::LogOutcome(const OrderOutcome& outcome) const {
  if (outcome.ok()) {
    context_.log.WriteTradeLogNumbered(TradeLogCode::kOrderResult, "0|", outcome.order_number);
  } else {
    context_.log.WriteTradeLogPair(TradeLogCode::kOrderResult, "1||", outcome.text);
  }
}

void OrderService::OnOrderRejected(GbkView text) const {
  const OrderOutcome outcome{.text = WithoutServerMessage(text)};
  LogOutcome(outcome);
  context_.events.Notify(WithOverCloseHint(outcome.text.ToQString(), ""), "错误",
                         PromptIcon::kWarning, TradeNotice::Focus::kTradeWindow);
}

TradeResult OrderService::InsertServerCondition(const ConditionOrderRequest& request) {
  if (!context_.state.TakesOrdersByHand()) return TradeResult::kNoSession;
  const OrderPrice price{request.order.price_type, request.order.price};
  if (!price.IsValid() || request.order.volume < 1) return TradeResult::kFailed;
  const TradeResult result = context_.gateway.TradeInsertConditionalOrder(request);
  if (result == TradeResult::kOk) context_.log.WriteTradeLog(TradeLogCode::kConditionEvent, "0|");
  return result;
}

TradeResult OrderService::CancelServerCondition(const CancelConditionRequest& request) {
  if (!context_.state.TakesOrdersByHand()) return TradeResult::kNoSession;
  return context_.gateway.TradeCancelConditionOrder(request);
}

}  // namespace vexa
