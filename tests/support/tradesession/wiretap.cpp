/*
 * Stands between the session and the real gateway client, so that a test can watch, hold back or
 * drop replies. At login it gives the client its own mailbox in place of the session's, and each
 * reply passes the test's callbacks before it is sent on. The list of contracts is answered here,
 * from the broker's terms.
 */
#include "support/tradesession/wiretap.h"

namespace vexa {

Wiretap::Wiretap(ModelGateway& model) : GatewayClient(model.LinkMaker()), model_(model) {}

TradeResult Wiretap::TradeLogin(Handle receiver, const TradeLoginRequest& login) {
  mailbox_.emplace().On<TradeReply>([this, receiver](const TradeReply& reply) {
    funds_owed |= reply.code == ReplyCode::kOrderPush;
    // Comes before on_reply, so a test learns the outcome even if it holds the reply back.
    if (const auto* outcome = reply.As<OrderOutcome>()) on_outcome(*outcome);
    on_reply(reply, [&] { Send(receiver, reply); });
  });
  return GatewayClient::TradeLogin(mailbox_->handle(), login);
}

// Needs an earlier TradeLogin, which makes the mailbox. Posting there sends these replies through
// on_reply like the others.
TradeResult Wiretap::TradeQueryInstruments() {
  for (const char* code : {"cu2604", "rb2605", "IF2603", "m2605", "m2605-C-3000", "GC2604",
                           "SI2605", "si2605", "TA605", "wr2605"}) {
    BrokerInstrument terms = model_.broker().Contract(code).terms;
    terms.max_limit_volume = largest_order.value_or(terms.max_limit_volume);
    terms.max_market_volume = largest_order.value_or(terms.max_market_volume);
    Post(mailbox_->handle(), TradeReply{.code = ReplyCode::kInstrument, .data = terms});
  }
  Post(mailbox_->handle(), TradeReply{ReplyCode::kInstrument});
  return TradeResult::kOk;
}

TradeResult Wiretap::TradeQueryAccount(GbkView date, QueryTerms terms) {
  funds_owed = false;
  return GatewayClient::TradeQueryAccount(date, terms);
}

std::optional<OrderName> Wiretap::TradeSendOrder(const OrderRequest& order) {
  const std::optional<OrderName> name = GatewayClient::TradeSendOrder(order);
  // A refused order has no name and is not reported.
  if (name) on_order(order, *name);
  return name;
}

}  // namespace vexa
