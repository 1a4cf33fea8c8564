// Orders by hand between the press and the broker's first report.
#include "platform/os/clock.h"
#include "platform/os/format.h"
#include "tradesession/book/trade_texts.h"
#include "tradesession/orders/order_service.h"

namespace vexa {
namespace {

constexpr int kLongestWait = 10'000;

}  // namespace

CVexaOrderField OrderService::OnItsWay::AsOrder() const {
  CVexaOrderField reported = order;
  reported.status = OrderStatus::kUnknown;
  reported.limit_price = ticket.price.value;
  return reported;
}

// A report may never come of one that the exchange has refused.
bool OrderService::AwaitsAnswer(GbkView code) const {
  const auto has_no_answer = [code](const Unanswered& order) {
    return SameContract(order.ticket.instrument_id, code);
  };
  const auto waits = [code](const auto& entry) {
    const OnItsWay& one = entry.second;
    return one.is_new() && TickCount() - one.pressed_at <= kLongestWait &&
           SameContract(one.ticket.instrument_id, code);
  };
  return std::ranges::any_of(unanswered_, has_no_answer) ||
         std::ranges::any_of(on_their_way_, waits);
}

// A new order for a cancelled one leaves once the link is up. Lots that are opened behind a close
// do not outwait the time for its answer: by then the market is another.
void OrderService::SendWhatWaits() {
  DropOpenings([](const OnItsWay& one) { return TickCount() - one.pressed_at > kLongestWait; },
               "平仓委托没有及时得到应答");
  for (auto& [id, one] : on_their_way_) {
    if (one.is_sent || HasToWait(one)) continue;
    one.is_sent = true;
    if (!one.is_new()) {
      context_.log.WriteTradeLog(TradeLogCode::kCancelRequest, FormatGbk("%i|手动改单", id));
    }
    // The order itself says where it goes, even if the quotes have lost its contract meanwhile.
    InsertUnwaited(CContractInfo{{one.order.exchange_id, one.order.instrument_id}}, one.ticket,
                   [this, id](const OrderOutcome& outcome) { OnOutcomeByHand(id, outcome); });
  }
}

bool OrderService::HasToWait(const OnItsWay& one) const {
  if (!one.is_new()) return !context_.state.link_up;
  if (!one.against) return false;
  const auto has_no_number = [&](const auto& other) {
    const OrderTicket& ticket = other.second.ticket;
    return other.second.order_number == 0 && IsClosing(ticket.offset) &&
           PositionKey::AffectedBy(ticket) == *one.against;
  };
  // One that the broker keeps until the exchange opens holds nothing back for long.
  const auto may_be_refused = [&](const auto& close) {
    const auto known_for = static_cast<int32_t>(one.pressed_at - close.second.numbered_at);
    return close.second.position == *one.against && known_for < kLongestWait;
  };
  return std::ranges::any_of(on_their_way_, has_no_number) ||
         std::ranges::any_of(numbered_closes_, may_be_refused);
}

void OrderService::OnOutcomeByHand(int id, const OrderOutcome& outcome) {
  OnItsWay& one = on_their_way_.find(id)->second;
  if (outcome.ok()) {
    one.order_number = outcome.order_number;
    by_hand_[outcome.order_number] = TickCount();
    if (IsClosing(one.ticket.offset)) {
      numbered_closes_[outcome.order_number] = {PositionKey::AffectedBy(one.ticket), TickCount()};
    }
    one.is_new() ? void(pressed_at_[outcome.order_number] = one.pressed_at)
                 : void(replacements_.insert(outcome.order_number));
    return SendWhatWaits();
  }
  const bool has_left = outcome.fate != RequestFate::kNotSent;
  if (!one.is_new() && !has_left && !one.is_unwanted) {
    one.is_sent = false;
    return;
  }
  const OnItsWay failed = on_their_way_.extract(id).mapped();
  if (failed.is_new()) {
    TellOfRefusal(failed.ticket, outcome, failed.pressed_at);
  } else if (has_left) {
    TellOfFailedChange(failed.order, outcome);
  }
  if (IsClosing(failed.ticket.offset)) OnCloseFailed(PositionKey::AffectedBy(failed.ticket));
}

void OrderService::OnCloseFailed(const PositionKey& position) {
  ++failed_closes_;
  DropOpenings([&](const OnItsWay& opening) { return opening.against == position; },
               "平仓委托没有成功");
}

void OrderService::FollowClose(const CVexaOrderField& report) {
  const auto close = numbered_closes_.find(report.order_number);
  const bool is_taken = IsTakenByExchange(report);
  if (close == numbered_closes_.end() || (!is_taken && IsOrderWorking(report))) return;
  const PositionKey position = close->second.position;
  numbered_closes_.erase(close);
  is_taken ? SendWhatWaits() : OnCloseFailed(position);
}

// It can be cancelled from now on.
void OrderService::OnReportedByHand(const CVexaOrderField& order) {
  if (order.order_number == 0) return;  // Nor has one here that waits for its answer.
  FollowClose(order);
  const auto found = std::ranges::find_if(on_their_way_, [&](const auto& one) {
    return one.second.order_number == order.order_number;
  });
  if (found == on_their_way_.end()) return;
  const bool is_unwanted = found->second.is_unwanted;
  on_their_way_.erase(found);
  if (is_unwanted && CanBeCancelled(&order)) std::ignore = CancelByHand(order);
}

void OrderService::CancelOnItsWay(int id) {
  OnItsWay& one = on_their_way_.find(id)->second;
  one.is_unwanted = true;
  if (one.is_sent) return;
  if (one.is_new()) {
    return DropOpenings([&](const OnItsWay& other) { return &other == &one; }, "已撤单");
  }
  on_their_way_.erase(id);
}

void OrderService::DropOpenings(const std::function<bool(const OnItsWay&)>& picks,
                                const char* why) {
  std::erase_if(on_their_way_, [&](const auto& entry) {
    const OnItsWay& one = entry.second;
    if (one.is_sent || !one.is_new() || !picks(one)) return false;
    context_.events.Notify(Format("%s，委托（%s）没有发出。  ", why, OrderTermsText(one.order)),
                           "提示", PromptIcon::kWarning);
    return true;
  });
}

void OrderService::TellOfFailedChange(const CVexaOrderField& cancelled,
                                      const OrderOutcome& outcome) const {
  if (!outcome.fate_unknown()) return ReportLostReplacement(cancelled, RefusalText(outcome));
  context_.events.Notify(Format("委托（%s）已撤销，改单后的新委托没有得到应答：\r\n%s",
                                OrderTermsText(cancelled), RefusalText(outcome)),
                         "警告", PromptIcon::kWarning);
}

void OrderService::ReportLostReplacement(const CVexaOrderField& order,
                                         const QString& refusal) const {
  context_.events.Notify(
      Format("委托（%s）已撤销，改单后的新委托没有成功：\r\n%s", OrderTermsText(order), refusal),
      "错误", PromptIcon::kWarning);
}

QStringList OrderService::UnfinishedOrders() const {
  QStringList lines;
  const auto tell = [&lines](const char* wording, const CVexaOrderField& order) {
    lines += Format(wording, OrderTermsText(order));
  };
  for (const auto& [id, one] : on_their_way_) {
    if (one.is_new()) {
      if (one.order_number != 0) continue;
      tell(one.is_sent ? "委托（%s）还没有得到应答，可能已经报入。  "
                       : "委托（%s）还没有发出，交易结束后不再发出。  ",
           one.order);
    } else {
      tell(one.is_sent ? "委托（%s）的改单没有完成：原委托已撤销，新委托可能已经报入。  "
                       : "委托（%s）的改单没有完成：原委托已撤销，新委托没有报入。  ",
           one.order);
    }
  }
  for (const auto& [number, change] : changes_) {
    const CVexaOrderField* order = book_.FindOrder(number);
    if (order && IsOrderWorking(*order)) {
      tell("委托（%s）的改单没有完成：原委托可能已撤销，新委托没有报入。  ", *order);
    }
  }
  return lines;
}

void OrderService::TellOfUnfinishedOrders() const {
  for (const QString& line : UnfinishedOrders()) {
    context_.events.Notify(line, "警告", PromptIcon::kWarning);
  }
}

}  // namespace vexa
