#include "tradesession/orders/cancel_watch.h"

#include "platform/os/format.h"
#include "tradesession/book/trade_texts.h"

namespace vexa {

void CancelWatch::OnCancelFailed(const FailedCancel& cancel, const Gbk& why) {
  const int number = cancel.order_number;
  const bool is_retry = retries_.contains(number);
  const bool has_left = cancel.fate != RequestFate::kNotSent;
  // The user learns at once that his own has not left, and a task goes on as if there were none.
  // One that nobody watches is sent later.
  if (!has_left && !is_retry && orders_.TakeBackCancelByHand(number)) {
    context_.events.Tell(&TradeObserver::OnCancelFailed, number);
    const CVexaOrderField* kept = book_.FindOrder(number);
    return Report(why,
                  kept ? Format("委托（%s）的撤单没有发出：\r\n%s", OrderTermsText(*kept), why)
                       : why.ToQString(),
                  orders_.FocusAfterRefusal(number));
  }
  const bool goes_out_later =
      cancel.fate == RequestFate::kUnknown || (!has_left && (is_retry || tasks_.HasPlaced(number)));
  const CVexaOrderField* order = book_.FindOrder(number);
  if (order && order->status == OrderStatus::kCancelled) return;  // Another one has worked.
  if (!goes_out_later && !is_retry) {
    // Whose order has filled first goes on with the next one.
    const bool is_over = order && !IsOrderWorking(*order);
    return GiveUp(
        number, why,
        order ? Format("委托（%s）撤单失败：\r\n%s", OrderTermsText(*order), why) : why.ToQString(),
        is_over ? TradeNotice::Focus::kStays : orders_.FocusAfterRefusal(number));
  }
  if (!order || !IsOrderWorking(*order)) return;
  retries_[number] = goes_out_later ? Retry{} : Retry{State::kRefused, why};
  if (!context_.state.link_up) return;  // It brings a list along when it is back.
  if (!goes_out_later) return refresh_.Start();
  if (!is_retry) {
    context_.events.Notify(
        Format("委托（%s）的撤单没有得到应答，委托可能仍然有效。正在再次撤单。  ",
               OrderTermsText(*order)),
        "警告", PromptIcon::kWarning);
  }
  CancelAgain(*order);
}

void CancelWatch::OnOrdersListed() {
  if (!context_.state.link_up) return;
  for (const auto& [number, retry] : std::exchange(retries_, {})) {
    const CVexaOrderField* order = book_.FindOrder(number);
    if (!order || !IsOrderWorking(*order)) continue;
    if (retry.state == State::kUnanswered) {
      CancelAgain(*order);
    } else if (retry.state == State::kSentAgain) {
      retries_[number] = retry;
    } else {
      GiveUp(number, retry.refusal,
             Format("委托（%s）仍然有效，撤单失败：\r\n%s", OrderTermsText(*order), retry.refusal),
             TradeNotice::Focus::kStays);
    }
  }
}

void CancelWatch::CancelAgain(const CVexaOrderField& order) {
  retries_[order.order_number] = {State::kSentAgain};
  context_.log.WriteTradeLog(TradeLogCode::kCancelRequest,
                             FormatGbk("%i|再次撤单", order.order_number));
  orders_.CancelOneOrder(order, "再次撤单"_gbk);
}

void CancelWatch::GiveUp(int order_number, const Gbk& refusal, const QString& told,
                         TradeNotice::Focus focus) {
  orders_.DropChange(order_number);
  context_.events.Tell(&TradeObserver::OnCancelFailed, order_number);
  if (tasks_.HandleTaskCancelFailure(order_number, refusal.ToQString())) return;
  Report(refusal, told, focus);
}

void CancelWatch::Report(const Gbk& refusal, const QString& told, TradeNotice::Focus focus) const {
  context_.log.WriteTradeLogPair(TradeLogCode::kCancelFailure, "1|", refusal);
  context_.events.Notify(told, "错误", PromptIcon::kError, focus);
}

}  // namespace vexa
